/*
 * Translates between MIDI Show Control messages and the cue lists, in both directions. Incoming
 * messages pass mscParse, which checks the frame and drops echoes of the console's own messages;
 * Obey then reads the command, and its handler picks a list through ChooseList and acts on it.
 * SendMsc builds outgoing messages and notes them in sentMessages, the state that both directions
 * share. A list takes part in incoming commands only if its midiShowControl is set.
 */
#include "triggers/midi/ShowControl.h"

#include <array>
#include <deque>

#include "core/Bytes.h"
#include "core/OutgoingGate.h"
#include "playback/cues/CueListClass.h"
#include "triggers/midi/MidiOutput.h"
#include "triggers/timecode/TimecodeText.h"

namespace {
/// Real time, the device, show control, lighting. The console sends as device 1 and listens to all.
constexpr QByteArrayView header("\xF0\x7F\x01\x02\x01");
// The device byte lies between the two parts of the header that mscParse compares, so a message
// for another device number is obeyed as well.
constexpr qsizetype deviceAt = 2;
constexpr char endOfMessage = '\xF7';

enum Command : std::uint8_t { Go = 1, Stop = 2, Resume = 3, TimedGo = 4, Reset = 0x0A };

/// What a command is about, as texts; either may be empty.
struct Target {
    QString cue;
    QString list;
};

// The texts are separated by a zero byte: 35 00 32 gives cue "5" and list "2". Without a separator
// the list stays empty.
Target ReadTarget(QByteArrayView data) {
    constexpr qsizetype longestText = 18;
    std::array<QString, 2> texts;  // a third one, the cue path, means nothing to the console
    auto text = texts.begin();
    for (const char byte : data) {
        // The byte that ends a text is dropped, be it a zero, one with its top bit set or the one
        // after the 18th character.
        if (static_cast<signed char>(byte) > 0 && text->size() < longestText) {
            *text += QLatin1Char(byte);
        } else if (++text == texts.end()) {
            break;
        }
    }
    return {texts[0], texts[1]};
}

// Reads five bytes, with the frame rate in bits 5 and 6 of the hours. For example 61 02 03 0A 32
// is 1:02:03 at 30 frames, frame 10 and 50 hundredths: 3723000 + 10 * 33 + 16 = 3723346 ms.
// Whether the bytes sufficed is for the caller to check.
int mscDecodeTime(ByteReader& reader) {
    const int hours = reader.Big<std::uint8_t>();
    const int minutes = reader.Big<std::uint8_t>() & 0x3F;
    const int seconds = reader.Big<std::uint8_t>() & 0x3F;
    const int frames = reader.Big<std::uint8_t>();
    const int last = reader.Big<std::uint8_t>() & 0x7F;
    const int hundredths = (frames & 0x20) != 0 ? 0 : last;  // with that flag the last byte is a status
    const int frameLength = FrameLength(static_cast<FrameRate>(hours >> 5 & 3));
    return TimecodeMs(hours & 0x1F, minutes, seconds) + (frames & 0x1F) * frameLength + frameLength * hundredths / 100;
}

/// Null for a list that doesn't allow show control, and for one that is named without a cue.
CueListClass* ChooseList(const Target& target, bool mayGoByName) {
    CueListClass* list = nullptr;
    if (target.list.isEmpty()) {
        list = cueListPool->GetListByIndex(0);
    } else if (!target.cue.isEmpty()) {
        // The name is tried before the number, so a list that is called "2" wins over the list
        // numbered 2.
        if (mayGoByName) list = cueListPool->FindListByName(target.list);
        if (list == nullptr) list = cueListPool->FindListByNumberPrefix(ParseThousandths(target.list));
    }
    return list != nullptr && list->midiShowControl ? list : nullptr;
}

void mscGo(const Target& target, std::optional<int> time = {}) {
    CueListClass* const list = ChooseList(target, true);
    if (list == nullptr) return;
    // Without a cue the list takes its next step, and a time that came along is not used.
    if (target.cue.isEmpty()) return list->Go(nullptr);
    const int number = ParseThousandths(target.cue);
    // Cue 0 releases the list. The time sent with it counts only if the command names no list.
    if (number == 0) return list->Release(time && target.list.isEmpty() ? *time : CueTime::Release, true);
    CueClass* const cue = list->FindItemByNumber(number);
    if (cue == nullptr || list->HasJustGoneTo(*cue)) return;
    const int fade = time.value_or(CueTime::Own);
    // A cue that a plain go would reach is run as that go, unless a time is given, which needs a
    // Goto to carry it. Other cues are jumped to.
    if (!list->IsReachedByGo(*cue)) {
        cue->GotoWithMessage(fade, fade);
    } else if (time) {
        cue->Goto(fade, fade);
    } else {
        list->Go(nullptr);
    }
}

void mscTimedGo(ByteReader& reader) {
    const int time = mscDecodeTime(reader);
    if (!reader.Failed()) mscGo(ReadTarget(reader.Ahead()), time);
}

// Finds a named list by its number only, as mscResume does. A list that is halted or idle is left
// alone, so a repeated stop doesn't reach HaltOrBack again.
void mscStop(const Target& target) {
    CueListClass* const list = ChooseList(target, false);
    if (list != nullptr && !list->IsHaltedOrIdle()) list->HaltOrBack();
}

void mscResume(const Target& target) {
    if (CueListClass* const list = ChooseList(target, false)) list->Resume();
}

void mscReset() {
    for (const Handle handle : cueListPool->orderedLists) {
        CueListClass* const list = cueListPool->Find(handle);
        if (list != nullptr && list->midiShowControl) list->Release(CueTime::Release, true);
    }
}

/// What the console has said a moment ago. A sequencer that passes its input on says it back.
class SentMessages {
  public:
    void Add(const QByteArray& message) {
        ForgetOld();
        messages_.push_back({message, GetEngineTimeMs()});
    }
    /// Each counts once.
    bool TakeEcho(QByteArrayView message) {
        ForgetOld();
        const auto echo = std::ranges::find_if(messages_, [=](const Sent& sent) { return sent.message == message; });
        if (echo == messages_.end()) return false;
        // Only one entry goes: of a message sent twice, two echoes are dropped and a third copy is
        // obeyed.
        messages_.erase(echo);
        return true;
    }

  private:
    struct Sent {
        QByteArray message;
        EngineTime time;
    };
    // Entries are added in order of time, so the old ones are at the front and the search can end
    // at the first young one.
    void ForgetOld() {
        constexpr std::chrono::milliseconds longestWay(500);
        const EngineTime now = GetEngineTimeMs();
        while (!messages_.empty() && now - messages_.front().time > longestWay) messages_.pop_front();
    }
    std::deque<Sent> messages_;
} sentMessages;  // guarded by the engine lock

void Obey(QByteArrayView message) {
    // Leaves the command and its data, without the header and the end byte. mscParse has checked
    // that both are there.
    ByteReader reader(message.sliced(header.size()).chopped(1));
    switch (reader.Big<std::uint8_t>()) {
        case Go:
            return mscGo(ReadTarget(reader.Ahead()));
        case Stop:
            return mscStop(ReadTarget(reader.Ahead()));
        case Resume:
            return mscResume(ReadTarget(reader.Ahead()));
        case TimedGo:
            return mscTimedGo(reader);
        case Reset:
            return mscReset();
    }
}
}  // namespace

void mscParse(QByteArrayView message) {
    // The size is tested first, since the slices here and in Obey need a message longer than the
    // header.
    const bool isForLights = message.size() > header.size() && message.startsWith(header.first(deviceAt)) &&
                             message.sliced(deviceAt + 1).startsWith(header.last(2)) && message.endsWith(endOfMessage);
    if (!isForLights || sentMessages.TakeEcho(message)) return;
    outgoingGate.Obey(CueLink::ShowControl, [&] { Obey(message); });
}

void SendMsc(ShowControl command, int cueNumber, const QString& listName) {
    const QByteArray cue = FormatThousandths(cueNumber).toLatin1();
    QByteArray list = listName.toLatin1();
    if (cue.size() + list.size() + 10 >= 128) return;
    // A byte with its top bit set would be a status byte, and break the message off.
    std::ranges::replace_if(
        list, [](char byte) { return (byte & 0x80) != 0; }, '?');
    if (command == ShowControl::Go) {
        // A go names its list by the leading digits alone: "2 Main" becomes "2", and "Main"
        // becomes empty.
        list.truncate(std::ranges::find_if(list, [](char byte) { return byte < '0' || byte > '9'; }) - list.begin());
    }
    QByteArray message = header.toByteArray() + static_cast<char>(command) + cue;
    // A go without a list number ends after the cue; the other commands keep the separator even
    // before an empty name.
    if (command != ShowControl::Go || !list.isEmpty()) message += '\0' + list;
    message += endOfMessage;
    outgoingGate.Announce(CueLink::ShowControl, [&] {
        // Noted before it is sent, so that even an echo that returns at once is recognized.
        sentMessages.Add(message);
        SendMidi(message);
    });
}
