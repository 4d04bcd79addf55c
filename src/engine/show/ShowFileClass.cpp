#include "show/ShowFileClass.h"

#include "core/MessageLogClass.h"
#include "core/PtrMapClass.h"

ShowFileClass::ShowFileClass() {
    if (consoleMessageLog != nullptr) consoleMessageLog->Clear();
    showSettings = &settings;
    patchStamp = 1;
}

ShowFileClass::~ShowFileClass() {
    showSettings = nullptr;
    patchStamp = -1;
}
