#include "values/FadeClass.h"

#include "values/AttributeClass.h"

void FadeClass::OnRelease() {
    // While the pool itself goes, the objects around it may be gone already.
    if (fadePool != nullptr) {
        if (attribute != nullptr) attribute->DropFade(*this);
        for (const FadeClass* fade : {effectIn, effectOut, effectSpares[0], effectSpares[1]}) {
            if (fade != nullptr) fadePool->Remove(fade->handle);
        }
    }
    OnAllocate();
}

void MapFadesClass::Remove(Handle handle) {
    if (FadeClass* const fade = Find(handle)) fade->OnRelease();
    PtrMapClass::Remove(handle);
}
