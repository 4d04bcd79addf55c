#include "outputs/quillnet/StreamingDeviceQuillnetClass.h"

#include <QRandomGenerator>

#include "core/EngineState.h"
#include "core/SettingsStore.h"

namespace {
constexpr quint32 idCount = 0xFFFFFF;
constexpr quint32 engineAloneMark = 0x29000000;

quint32 ChooseDeviceId() {
    const quint32 random = QRandomGenerator::global()->bounded(idCount);
    if (!productMode) return random | engineAloneMark;
    int stored = 0;
    return GetSettingInt("QuillnetID", stored) ? static_cast<quint32>(stored) : random;
}
}  // namespace

StreamingDeviceQuillnetClass::StreamingDeviceQuillnetClass() : deviceId(ChooseDeviceId()) {}
