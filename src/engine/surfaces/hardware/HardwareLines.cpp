#include "surfaces/hardware/HardwareLines.h"

#include "playback/rooms/MemoryControl.h"
#include "surfaces/hardware/HardwareInterface.h"
#include "surfaces/hardware/HardwareReports.h"
#include "triggers/midi/MidiInputClass.h"

void FollowHardware() {
    if (hardwareInterface == nullptr) return;
    HardwareReports& reports = hardwareInterface->reports();
    reports.midi.Drain([](const QByteArray& bytes) { midiInput.Feed(0, bytes); });
    reports.contacts.Drain([](const ControlEvent& contact) {
        if (contact.isFirst && MemoryControl::isTakenUp) return;
        MemoryControl::TriggerContact(contact.index, contact.value != 0);
    });
}

void DropHardwareInput() {
    if (hardwareInterface == nullptr) return;
    hardwareInterface->reports().midi.Drain([](const QByteArray&) {});
    hardwareInterface->reports().contacts.Drain([](const ControlEvent&) {});
}

void WriteMidiLine(QByteArrayView bytes) {
    if (hardwareInterface != nullptr) hardwareInterface->sendMidiData(bytes);
}

std::string ReadSerialLine(std::size_t most) {
    if (hardwareInterface == nullptr) return {};
    return hardwareInterface->readSerialInput(static_cast<qsizetype>(most)).toStdString();
}

void WriteSerialLine(std::string_view bytes) {
    if (hardwareInterface != nullptr) hardwareInterface->sendSerialData(bytes);
}
