/*
 * Builds the bytes of an older show file piece by piece. Each method appends to the same buffer
 * and returns the object, so calls chain in the order of the file. The constructor has already
 * written the two opening sections; patch and cue lists follow as the test adds them, each between
 * two copies of its tag.
 */
#pragma once

#include <QByteArray>

/// Writes a show in the older format. Fields that the import has no use for get values that would show if it took them.
struct LegacyFile {
    struct Cue {
        QByteArray title;
        QByteArray levels{};
        bool hasOneTime = true;
        QByteArray loopTitle{};
        int loopCount = -1;
        int follow = -1;
        int frames = 0;
        QByteArray macro{};
        bool isSkipped = false;
    };

    LegacyFile() {
        Text("!VER").Words(2).Longs(2).Text("!VER");
        Text("!ZZS").Texts(1).Longs(4).Texts(2).Words(2).Longs(3).Words(12).Longs(1).Words(1).Longs(2).Words(2);
        Longs(2).Texts(5).Text("!ZZS");
    }

    LegacyFile& Word(int value) { return Number(value, 2); }
    LegacyFile& Long(int value) { return Number(value, 4); }
    // The length goes first as two bytes, so "AB" becomes 02 00 41 42; a text must stay below
    // 65536 bytes.
    LegacyFile& Text(const QByteArray& text) {
        Word(static_cast<int>(text.size())).bytes += text;
        return *this;
    }
    // Writes the filler 77 and calls itself for the rest, so the count must not be negative.
    LegacyFile& Words(int count) { return count == 0 ? *this : Word(77).Words(count - 1); }
    LegacyFile& Longs(int count) { return count == 0 ? *this : Long(7777).Longs(count - 1); }
    LegacyFile& Texts(int count) { return count == 0 ? *this : Text("unused").Texts(count - 1); }

    /// The channel of each output.
    LegacyFile& Patch(int channels, std::initializer_list<int> outputs) {
        Text("!PAT").Word(static_cast<int>(outputs.size())).Word(channels);
        while (channels-- > 0) Words(3).Texts(1).Words(2).Texts(2);
        // An output's position in the list is its place in the file; only its channel is real, the
        // rest is filler.
        for (const int channel : outputs) Word(channel).Words(4).Texts(1);
        return Text("!PAT");
    }
    /// The five pairs of times of every cue are 1 and 2 tenths of a second, up to 9 and 10.
    LegacyFile& CueList(const QByteArray& name, std::initializer_list<Cue> cues) {
        Text("!CL4").Text(name).Longs(2).Words(4).Word(1).Longs(1).Words(7).Longs(1).Words(2).Texts(1).Words(1);
        Long(static_cast<int>(cues.size()));
        for (const Cue& cue : cues) {
            // Two fillers split the ten times after the sixth.
            Text("!CU4").Text(cue.title).Word(cue.hasOneTime).Long(1).Long(2).Long(3).Long(4).Long(5).Long(6).Longs(2);
            Long(7).Long(8).Long(9).Long(10).Text(cue.levels).Text(cue.loopTitle).Long(cue.loopCount).Long(cue.follow);
            Words(1).Text("Label of " + cue.title).Words(1).Texts(1).Words(1).Long(cue.frames).Text(cue.macro);
            Texts(1).Words(1).Word(cue.isSkipped).Words(1).Longs(2);
        }
        return Text("!CL4");
    }

    QByteArray bytes;

  private:
    LegacyFile& Number(int value, int size) {
        // Lowest byte first: 258 in two bytes is 02 01, and -1 in four is FF FF FF FF.
        for (int byte = 0; byte < size; ++byte) bytes += static_cast<char>(value >> 8 * byte);
        return *this;
    }
};
