/*
 * Joins the hardware link to the engine's tick. While a show is open, FollowHardware empties the
 * MIDI and contact mailboxes into it, and FindContacts takes over the contacts' present state
 * once; between shows DropHardwareInput empties the same mailboxes into nothing. The functions
 * offered to the engine first check hardwareInterface, which may be null.
 */
#include "surfaces/hardware/HardwareLines.h"

#include "playback/rooms/MemoryControl.h"
#include "surfaces/hardware/HardwareInterface.h"
#include "surfaces/hardware/HardwareReports.h"
#include "triggers/midi/MidiInputClass.h"

namespace {
OfShow<bool> areContactsFound;

/// What the contacts report between two shows is dropped. The first show follows them all the same, and so does one
/// that is taken up again.
void FindContacts(HardwareReports& reports) {
    const HardwareReports::State state = reports.state();
    const bool isFirstShow = !std::exchange(reports.havePlayedContacts, true);
    for (std::size_t contact = 0; contact < state.contacts.size(); ++contact) {
        if (!state.isContactSeen[contact]) continue;
        const bool isClosed = state.contacts[contact] != 0;
        // The last input is set first, so that TriggerContact is called with a value that already
        // stands there.
        if (!isFirstShow && !MemoryControl::isTakenUp) MemoryControl::lastInputs.values[contact] = isClosed;
        MemoryControl::TriggerContact(static_cast<int>(contact), isClosed);
    }
    areContactsFound = true;
}
}  // namespace

void FollowHardware() {
    if (hardwareInterface == nullptr) return;
    HardwareReports& reports = hardwareInterface->reports();
    reports.midi.Drain([](const QByteArray& bytes) { midiInput.Feed(0, bytes); });
    reports.contacts.Drain(
        [](const ControlEvent& contact) { MemoryControl::TriggerContact(contact.index, contact.value != 0); });
    // Follows the draining, so the state it reads is at least as new as the changes just played.
    if (!areContactsFound) FindContacts(reports);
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
    // Neither waits nor looks for the end of a line: it returns what has come in, which may be
    // nothing.
    return hardwareInterface->readSerialInput(static_cast<qsizetype>(most)).toStdString();
}

void WriteSerialLine(std::string_view bytes) {
    if (hardwareInterface != nullptr) hardwareInterface->sendSerialData(bytes);
}
