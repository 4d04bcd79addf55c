#include "values/AttributeClass.h"

#include <algorithm>

#include "core/LogFileClass.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"

const QString* ValueTextCache::Find(const Key& key) {
    const auto found =
        std::ranges::find_if(entries_, [&](const Entry& entry) { return entry.lastUse > 0 && entry.key == key; });
    if (found == entries_.end()) return nullptr;
    found->lastUse = ++uses_;
    return &found->text;
}

void ValueTextCache::Insert(const Key& key, const QString& text) {
    *std::ranges::min_element(entries_, {}, &Entry::lastUse) = {key, text, ++uses_};
}

void AttributeClass::OnRelease() {
    while (fadePool != nullptr && firstFade != nullptr) fadePool->Remove(firstFade->handle);
    OnAllocate();
}

const LibraryTypeAttribute* AttributeClass::GetLibraryDefinition() const {
    const LibraryFixtureClass* const type = fixture == nullptr ? nullptr : fixture->GetType();
    return type == nullptr ? nullptr : type->FindAttribute(GetAttributeIndex());
}

QString AttributeClass::GetName() const {
    const LibraryTypeAttribute* const definition = GetLibraryDefinition();
    return definition == nullptr ? "Intensity" : definition->name;
}

bool AttributeClass::HasPlainDefault() const {
    const std::uint32_t kind = static_cast<std::uint32_t>(defaultValue) >> 24;
    return kind < 0x70 || kind >= 0x80;
}

AttributeOptionRecord* AttributeClass::GetOptionRecord() {
    if (options != nullptr) return options;
    if (fixture == nullptr) {
        engineLog.Write("can't find fixture" + SourcePlace(), LogCode::CriticalSoftware);
        return nullptr;
    }
    return fixture->GetOptionRecordFor(handle, true);
}

void AttributeClass::AddFade(FadeClass& fade) {
    FadeClass** place = &firstFade;
    while (*place != nullptr && (*place)->handle < fade.handle) place = &(*place)->nextOfAttribute;
    fade.nextOfAttribute = *place;
    fade.attribute = this;
    *place = &fade;
}

void AttributeClass::DropFade(FadeClass& fade) {
    FadeClass** place = &firstFade;
    while (*place != nullptr && *place != &fade) place = &(*place)->nextOfAttribute;
    if (*place != nullptr) *place = fade.nextOfAttribute;
    fade.nextOfAttribute = nullptr;
    fade.attribute = nullptr;
}
