/*
 * Turns the raw bytes of the MIDI inputs into actions on the show. Feed runs them through the
 * parser of their port, which keeps a half-received message between calls, and hands finished
 * messages to Dispatch. From there notes go to the variable pages bound to their channel,
 * system-exclusive messages to show control and quarter frames to the timecode clocks. Feed holds
 * the engine lock all the while, as the code behind it expects.
 */
#include "triggers/midi/MidiInputClass.h"

#include <utility>

#include "core/EngineLock.h"
#include "core/EngineState.h"
#include "triggers/VariableClass.h"
#include "triggers/midi/ShowControl.h"
#include "triggers/timecode/TimecodeClocksClass.h"

namespace {
/// Status bytes; those below SystemExclusive have their channel in the low four bits.
enum Status : std::uint8_t {
    NoteOff = 0x80,
    NoteOn = 0x90,
    ProgramChange = 0xC0,
    PitchBend = 0xE0,
    SystemExclusive = 0xF0,
    QuarterFrame = 0xF1,
    EndOfExclusive = 0xF7,
    FirstRealTime = 0xF8,
};

constexpr qsizetype mostBytesAtOnce = 1023;
}  // namespace

MidiPortClass::Message MidiPortClass::NextMessage(QByteArrayView& bytes) {
    while (!bytes.isEmpty()) {
        const auto byte = static_cast<std::uint8_t>(bytes.front());
        bytes = bytes.sliced(1);
        if (byte >= FirstRealTime) {  // MIDI lets these through anywhere, also in the middle of another message
            realTime_ = byte;
            return {&realTime_, 1};
        }
        if (byte >= NoteOff) {
            // The end byte belongs to the system-exclusive message under way; another status byte
            // starts anew and drops what was half received.
            if (byte != EndOfExclusive || message_[0] != SystemExclusive) length_ = 0;
        } else if (length_ == 0) {
            // Data without a status byte borrows the last channel status: after 90 3C 64, the
            // bytes 3C 00 become 90 3C 00. Before the first such status there is nothing to
            // borrow.
            if (runningStatus_ == 0) continue;
            message_[length_++] = runningStatus_;
        }
        message_[length_++] = byte;
        // The reset forgets the running status too, so later data is skipped until a status byte
        // comes.
        if (length_ == message_.size()) {
            *this = {};
            bytes = {};
        } else if (IsComplete()) {
            if (message_[0] < SystemExclusive) runningStatus_ = message_[0];
            return Message(message_).first(std::exchange(length_, 0));
        }
    }
    return {};
}

/// What the console doesn't know is never complete; the next status byte drops it.
bool MidiPortClass::IsComplete() const {
    const std::uint8_t status = message_[0];
    // Statuses 0xC0 to 0xDF carry one data byte, the other channel messages two.
    if (status < SystemExclusive) return length_ == (status >= ProgramChange && status < PitchBend ? 2 : 3);
    if (status == SystemExclusive) return message_[length_ - 1] == EndOfExclusive;
    return status == QuarterFrame && length_ == 2;
}

void MidiInputClass::Feed(int port, QByteArrayView bytes) {
    EngineGuard guard;
    if (port < 0 || port >= std::ssize(ports_)) return;
    bytes = bytes.first(std::min(bytes.size(), mostBytesAtOnce));
    while (!bytes.isEmpty()) {
        const MidiPortClass::Message message = ports_[port].NextMessage(bytes);
        // Messages are cut even while the engine isn't ready, which keeps the parser in step with
        // the sender.
        if (!message.empty() && engineReady) Dispatch(port, message);
    }
}

void MidiInputClass::Dispatch(int port, MidiPortClass::Message message) const {
    const std::uint8_t status = message[0];
    switch (status < SystemExclusive ? status & 0xF0 : status) {
        case NoteOff:
            return NoteToVariables(status & 0x0F, message[1], false);
        case NoteOn:
            // MIDI senders may use a note-on with velocity 0 as a note-off.
            return NoteToVariables(status & 0x0F, message[1], message[2] != 0);
        case SystemExclusive:
            return mscParse(QByteArrayView(message.data(), std::ssize(message)));
        case QuarterFrame:
            return timecodeClocks.mtcQuarterFrame(port, message[1]);
    }
}

void MidiInputClass::NoteToVariables(int channel, int note, bool isOn) const {
    // A copy, for a variable's action may bind the pages anew.
    for (const Handle handle : std::set(pagesOfChannels_[channel])) {
        const VariablePageClass* const page = variablePagePool->Find(handle);
        // Notes count from 0, the names from 1: note 60 looks for "61".
        VariableClass* const variable =
            page == nullptr ? nullptr : page->FindVariableMatching(QString::number(note + 1));
        if (variable != nullptr) variable->SetValue(isOn ? page->OnValue() : "0", VariableSource::Button);
    }
}

void MidiInputClass::BindChannelPage(int channel, Handle page) {
    if (channel >= 0 && channel < std::ssize(pagesOfChannels_)) pagesOfChannels_[channel].insert(page);
}
