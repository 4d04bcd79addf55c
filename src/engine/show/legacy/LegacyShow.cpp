#include "show/legacy/LegacyShow.h"

#include "core/EngineLock.h"
#include "core/LogFileClass.h"
#include "core/MessageLogClass.h"
#include "core/ShowModified.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "show/ShowFiles.h"
#include "show/ShowSetup.h"
#include "show/legacy/LegacyFixtureTypes.h"
#include "show/legacy/LegacyReader.h"
#include "show/legacy/LegacyTexts.h"
#include "triggers/VariableClass.h"

namespace {
constexpr int none = -1;

int TenthsToMs(std::int32_t tenths) { return Saturate(tenths * 100.0); }

struct LegacyCue {
    struct Times {
        std::int32_t wait = 0;
        std::int32_t fade = 0;
    };

    explicit LegacyCue(LegacyReader& reader) {
        const auto readTimes = [&] { return Times{reader.I32(), reader.I32()}; };
        number = ParseLegacyCueTitle(reader.Text());
        hasOneTime = reader.U16() != 0;
        for (Times* times : {&position, &up, &down}) *times = readTimes();
        reader.Skip("ll");
        for (Times* times : {&beam, &colour}) *times = readTimes();
        levels = reader.Text();
        loopTitle = reader.Text();
        loopCount = reader.I32();
        follow = reader.I32();
        reader.Skip("w");
        label = reader.Text();
        reader.Skip("wtw");
        timecodeFrames = reader.I32();
        macro = reader.Text();
        reader.Skip("tw");
        isSkipped = reader.U16() != 0;
        reader.Skip("wll");
    }

    void CopyTimesTo(RunItemPartClass& part) const {
        using enum RunItemPartClass::Group;
        const auto set = [&](RunItemPartClass::Group group, const Times& times) {
            part.groups[group].delay = TenthsToMs(times.wait);
            part.groups[group].time = TenthsToMs(times.fade);
        };
        if (hasOneTime) return set(Up, position);
        set(Up, up);
        set(Down, down);
        set(Position, position);
        set(Colour, colour);
        for (const auto group : {Gobo, Lens, Special}) set(group, beam);
    }

    /// The target of a loop is still the number of a cue, which may come later.
    void CopyTo(CueClass& cue) const {
        constexpr double framesPerSecond = 30;
        cue.label = label;
        if (timecodeFrames > 0) {
            cue.smpteTimesMs.SetKey(
                static_cast<RowTableClass::Cell>(Saturate(timecodeFrames / framesPerSecond * 1000)));
        }
        if (!macro.isEmpty()) cue.cueMacro.script = ConvertLegacyMacro(macro);
        CopyTimesTo(cue.parts.front());
        if (follow != none) cue.followTime = TenthsToMs(follow);
        if (loopCount != none && loopTitle.size() > 4 && loopTitle.startsWith("Cue ")) {
            cue.loopCount = loopCount;
            cue.loopTarget = Handle(static_cast<std::uint32_t>(ParseLegacyCueTitle(loopTitle)));
        }
        cue.values = ParseLegacyLevels(levels);
        cue.UpdateTotalTime();
    }

    int number = 0;
    bool hasOneTime = false;  ///< which stands in the place of the position's
    bool isSkipped = false;
    Times position, up, down, beam, colour;  ///< in tenths of a second, as is the follow
    std::int32_t follow = none;
    std::int32_t loopCount = none;
    std::int32_t timecodeFrames = 0;
    QString levels, loopTitle, label, macro;
};

void ResolveLoopTargets(const CueListClass& list) {
    for (int position = 0; position < list.GetItemCount(); ++position) {
        CueClass& cue = *list.GetItem(position);
        const CueClass* const target = list.FindItemByNumber(static_cast<int>(cue.loopTarget.value()));
        if (cue.loopCount > 0 && target != nullptr) cue.loopTarget = target->handle;
    }
}

/// Reads the sections of one file into a new show.
class LegacyImport {
  public:
    explicit LegacyImport(const QByteArray& contents) : reader_(contents) {}

    /// The sections that every such file begins with.
    QString ReadHead() {
        for (const Section& section : headSections) {
            if (reader_.Expect(section.tag)) {
                ReadSection(section);
            } else {
                reader_.SetError(section.error);
            }
            if (!reader_.error().isEmpty()) break;
        }
        return reader_.error();
    }

    QString Read() {
        if (ReadHead().isEmpty()) {
            while (!reader_.AtEnd()) ReadNextSection();
        }
        return reader_.error();
    }

  private:
    /// One that the show has no use for has a layout, by which it is passed over; the others have a reader.
    struct Section {
        const char* tag;
        const char* error;
        const char* layout = "";
        void (LegacyImport::*read)() = nullptr;
    };
    static const Section headSections[2];
    static const Section sections[11];

    void ReadNextSection() {
        static const QStringList olderTags = {"!SUB", "!SB2", "!FKY", "!FK2", "!TEV", "!TE2", "!SEV", "!CUL", "!CL3"};
        const QString tag = reader_.Text();
        for (const Section& section : sections) {
            if (tag == section.tag) return ReadSection(section);
        }
        if (!olderTags.contains(tag)) reader_.Fail("Unrecognized data in show file, file has been damaged.");
    }

    void ReadSection(const Section& section) {
        section.read == nullptr ? reader_.Skip(section.layout) : (this->*section.read)();
        if (!reader_.Expect(section.tag)) reader_.SetError(section.error);
    }

    /// Calls as often as the file says, unless it ends before.
    template <class Read>
    void Repeat(int count, const Read& read) {
        for (int index = 0; index < count && !reader_.Failed(); ++index) read(index + 1);
    }

    void DropDefaultPatch() {
        if (std::exchange(hasOwnPatch_, true)) return;
        for (int output = outputDevices->GetOutputCount(); output > 0; --output) outputDevices->UnpatchOutput(output);
    }

    void ReadLegacyPatchSection() {
        DropDefaultPatch();
        const int outputs = reader_.U16();
        Repeat(reader_.U16(), [&](int channel) {
            outputDevices->GetOrCreateFixture(channel, false);
            reader_.Skip("wwwtwwtt");
        });
        StreamingDevicesClass::BindFixtures();
        if (!reader_.Failed()) outputDevices->SetOutputCount(outputs);
        Repeat(outputs, [&](int output) {
            const int channel = reader_.I16();
            reader_.Skip("wwwwt");
            if (channel >= 0 && !reader_.Failed()) outputDevices->PatchOutput(output, {channel, 1, 1});
        });
    }

    void ReadLegacyMovingLightPatchSection() {
        DropDefaultPatch();
        Repeat(reader_.I16(), [&](int) {
            const QString name = reader_.Text();
            const auto readNumber = [&](const char* unused) {
                const int number = reader_.I16();
                reader_.Skip(unused);
                return number;
            };
            const int quantity = readNumber("w");
            const int firstFixture = readNumber("w");
            const int firstOutput = readNumber("w");
            const int gap = readNumber("llltt");
            if (reader_.Failed() || quantity < 1) return;
            const LibraryFixtureClass* const type = FindLegacyFixtureType(name);
            if (type == nullptr) {
                PostToConsole(
                    QString("Not patched, for the library has no \"%1\": %2 fixtures from %3 on, at output %4")
                        .arg(name, QString::number(quantity), QString::number(firstFixture),
                             QString::number(firstOutput)),
                    MessageColour::Red);
                return;
            }
            for (int i = std::max(0, 1 - firstFixture); i < quantity; ++i) {
                outputDevices->PatchFixtureRange(QString::number(firstFixture + i), type->handle,
                                                 firstOutput + i * (gap + type->channelCount), 0);
            }
        });
    }

    void ReadLegacyCueListSection() {
        constexpr int externalTimecode = 1;
        CueListClass& list = *cueListPool->CreateImportedCueList(reader_.Text());
        reader_.Skip("llwwww");
        if (reader_.U16() != 0) list.smpteSource = externalTimecode;
        list.resetOnRelease = true;
        reader_.Skip("lwwwwwwwlwwtw");
        int count = reader_.I32();
        if (count >> 16 != 0) {
            reader_.SetError(LegacyReader::wrongCount);
            count = 1;
        }
        Repeat(count, [&](int) {
            if (!reader_.Expect("!CU4")) reader_.SetError("Error reading cue");
            const LegacyCue cue(reader_);
            if (cue.number != 0 && !cue.isSkipped && !reader_.Failed()) cue.CopyTo(*list.FindOrCreateItem(cue.number));
        });
        ResolveLoopTargets(list);
    }

    void ReadLegacyFunctionBarSection() {
        Repeat(reader_.I16(), [&](int) {
            VariablePageClass& page = *variablePagePool->CreatePage(reader_.Text());
            const int keys = reader_.I16();
            reader_.Skip("wllllttt");
            Repeat(keys, [&](int key) { ReadKey(*page.CreateVariable(), key); });
        });
    }

    void ReadKey(VariableClass& variable, int key) {
        reader_.Skip("t");
        variable.name = reader_.Text();
        variable.SetMatchList(QString::number(key));
        reader_.Skip("tl");
        const auto type = static_cast<VariableClass::Type>(reader_.U16());
        if (type <= VariableClass::Type::Radio) variable.type = type;
        reader_.Skip("wwt");
        const QString macros[] = {reader_.Text(), reader_.Text()};  // for the press and the release, as the messages
        const QString messages[] = {reader_.Text(), reader_.Text()};
        for (const int i : {0, 1}) {
            if (macros[i].isEmpty()) continue;
            MacroEntryClass& action = variable.actions.emplace_back();
            action.condition = i == 0 ? 1 : 0;
            action.macro.script = ConvertLegacyMacro(macros[i]);
            action.macro.message = messages[i];
        }
    }

    LegacyReader reader_;
    bool hasOwnPatch_ = false;
};

const LegacyImport::Section LegacyImport::headSections[] = {
    {"!VER", "Error reading show header", "wwll"},
    {"!ZZS", "Error reading show header", "t llll tt ww lll wwwwwwwwwwww l w ll ww ll ttttt"},
};
const LegacyImport::Section LegacyImport::sections[] = {
    {"!IFC", "Error reading Interface Setup", "L[l ww bbbb ll ttt L[lllll tt]]"},
    {"!UP2", "Error reading profiles", "C[twt] C[twt]"},
    {"!GRP", "Error reading groups", "C[ltt]"},
    {"!SB3", "Error reading submasters", "W[t W llll tttt [tt w t lll ttt]]"},
    {"!TE3", "Error reading time events", "L[t wlw tttt]"},
    {"!SE2", "Error reading SMPTE events", "L[t l tt]"},
    {"!MEV", "Error reading MIDI events", "L[t www lll tttt llllll]"},
    {"!PAT", "Error reading patch", "", &LegacyImport::ReadLegacyPatchSection},
    {"!MLP", "Error reading moving light patch", "", &LegacyImport::ReadLegacyMovingLightPatchSection},
    {"!CL4", "Error reading cue list", "", &LegacyImport::ReadLegacyCueListSection},
    {"!FK3", "Error reading function bar setup", "", &LegacyImport::ReadLegacyFunctionBarSection},
};
}  // namespace

QString CheckLegacyShow(const QByteArray& contents) { return LegacyImport(contents).ReadHead(); }

QString ImportLegacyShow(const QByteArray& contents) {
    if (contents.isEmpty()) return {};
    EngineGuard guard;
    const QString error = LegacyImport(contents).Read();
    ConnectShowObjects();
    SetShowModified(true);
    return error;
}
