/*
 * Keeps the constant table of macro step kinds and answers from it what a step is called, which
 * arguments it takes, whether it can run and how it reads. A stored step brings a kind number and
 * its arguments; FindRow picks the row that the running edition has for that kind, and Execute or
 * Describe goes on from there. Execute checks the number of arguments against the row and calls
 * the row's function in the macro namespace. Describe pairs each argument with its descriptor and
 * turns it into text. FindItem and Describe both get the public form of a row from ItemOf.
 */
#include "scripting/macros/AvailMacroClass.h"

#include <algorithm>
#include <array>

#include "core/EngineState.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "scripting/macros/MacroSteps.h"

namespace {
using Type = MacroArgDescriptor::Type;

// --- The arguments ---

struct Descriptor {
    // Null marks an unused place in Row::descriptors, which ItemOf leaves out.
    const char* prompt = nullptr;
    Type type = Type::Text;
    // Its layout depends on the type. A Choice has a value in front and then the entries, each a
    // name, byte 1 and the value, with byte 2 as the end of each part. A Range or Bounded has
    // three numbers with byte 1 between them, of which the last two are the limits.
    const char* data = "";
};

// Off has the value 0 and on the value 1. An octal escape takes at most three digits, so \0010 is
// byte 1 followed by the digit 0; with fewer leading zeros the escape would swallow that digit.
constexpr const char* onOffList = "1\002off\0010\002on\0011\002";
constexpr Descriptor cueList{"cue list", Type::CueList};
constexpr Descriptor cue{"cue", Type::Cue};
constexpr Descriptor look{"look", Type::Look};
constexpr Descriptor onOff{"on/off", Type::Choice, onOffList};
constexpr Descriptor offOn{"off/on", Type::Choice, onOffList};
// The values are 0x0100200C and 0x0100200D in decimal, the same two that macro::DBOOfMaster
// compares with, so both places must change together.
constexpr Descriptor master{"DBO", Type::Choice, "16785420\002DBO-A\00116785420\002DBO-B\00116785421\002"};
constexpr Descriptor enable{"enable/disable", Type::Choice, "1\002disable\0010\002enable\0011\002"};
// Has the same prompt as the descriptor above, but here 1 mutes the stations, whereas there 1
// turns the outputs on.
constexpr Descriptor mute{"enable/disable", Type::Choice, "1\002unmute\0010\002mute\0011\002"};
constexpr Descriptor room{"Room", Type::Number};
// The values count from 0 while the names count from 1: Internal 3 is stored as 2.
constexpr Descriptor internalClock{"Clock", Type::Choice,
                                   "0\002Internal 1\0010\002Internal 2\0011\002Internal 3\0012\002"};
// In milliseconds; the upper limit of 86400000 is 24 hours.
constexpr Descriptor clockTime{"Time", Type::Range, "0\0010\00186400000"};
// The sample shows what macro::SendMidi reads: numbers with blanks between them.
constexpr Descriptor midiData{"Midi data", Type::Text, "0x90 0x40 0x40"};
constexpr Descriptor priority{"Priority", Type::Bounded, "100\0011\001200"};
constexpr Descriptor audioFile{"audio file name", Type::File,
                               "\001MP3 Audio (*.mp3)|*.mp3|Windows Audio (*.wma)|*.wma|Windows Audio (*.asf)|*.asf|"
                               "All Files (*.*)|*.*"};
constexpr Descriptor machine{"machine_id", Type::Range, "0\0010\001100"};
constexpr Descriptor slide{"slide_number", Type::Range, "1\0011\0011000"};
constexpr Descriptor port{"port", Type::Range, "1\0011\00116"};
constexpr Descriptor lineSettings{"setup string", Type::Text, "9600,N,8,1"};
constexpr Descriptor outputText{"output string", Type::Text};
constexpr Descriptor lightLevel{"level", Type::Range, "0\0010\00110"};
constexpr Descriptor device{"device_id", Type::Range, "1\0011\001255"};
constexpr Descriptor scene{"scene_id", Type::Range, "0\0010\00115"};
constexpr Descriptor lockUnlock{"lock(1)/unlock(0)", Type::Range, "0\0010\0011"};
constexpr Descriptor downUp{"down(1)/up(0)", Type::Range, "0\0010\0011"};

/// How many arguments a step needs to run.
struct Count {
    // Steps such as macro::SerialWrite index their arguments unchecked, so this must cover the
    // highest index that the row's function reads. It can differ from the number of descriptors:
    // ResetInternalTimecode describes two arguments but needs three, because its function takes
    // the time from the third.
    std::size_t least;
    std::size_t most;
};
constexpr Count Exactly(std::size_t count) { return {count, count}; }
// Without an upper limit, a step that carries more arguments than its function reads still runs.
constexpr Count AtLeast(std::size_t count) { return {count, SIZE_MAX}; }

// --- The kinds ---

/// How a step reads.
enum class Form {
    Name,         ///< whatever the arguments
    Call,         ///< the name and an argument for each descriptor; empty when they are more or fewer
    CallOrDoubt,  ///< the same, but then "name(?)"
    // Only the text is missing; Execute runs such a step like the others.
    Empty,
};

/// What an edition calls a kind; it lacks those that have no name.
struct Wording {
    // Null where the edition lacks the kind, which makes FindRow pass over the row.
    const char* name = nullptr;
    const char* syntax = nullptr;
};

// One kind with its wording for both editions. A kind may have more than one row, as DBO and
// Poweroff do, and FindRow takes the first that fits, so the order of such rows counts.
struct Row {
    MacroKind kind;
    Wording product;
    Wording legacy;
    const char* help;
    // Filled from the front and in the order of the stored arguments, since Describe matches the
    // two by position.
    std::array<Descriptor, 2> descriptors;
    Count count;
    // To be called only after the arguments have been checked against count, as Execute does.
    void (*execute)(macro::Arguments);
    Form form;
    // The row counts only while editionFlag is set. Poweroff shows the effect: with the flag its
    // first row is found and the step reboots, without it the search goes on to the second, Power
    // Off.
    bool isForControllers = false;  ///< goes before the next row there

    // The table is constant, so the edition is chosen here at each call and not when the table is
    // built.
    const Wording& wording() const { return productMode ? product : legacy; }
};

// Shared by the two DBO rows. The product's row takes on/off alone, the other one takes the master
// before it.
constexpr const char* dboHelp = "Perform a 'DBO' on the specified GM";
constexpr const char* dboSyntax = "DBO(DBO-A|DBO-B,on|off)";

using enum MacroKind;
// clang-format off
constexpr Row rows[] = {
    // In every edition
    {Go, {"Go", R"(Go("cue list"))"}, {"CueListGo", R"(CueListGo("cue list"))"},
     "Perform a 'Go' on the specified cue list", {cueList}, Exactly(1), macro::Go, Form::Call},
    {HaltBack, {"Pause / Back", R"(HaltBack("cue list"))"}, {"CueListHaltBack", R"(CueListHaltBack("cue list"))"},
     "Perform a 'Halt/Back' on the specified cue list", {cueList}, Exactly(1), macro::HaltBack, Form::Call},
    {Halt, {"Pause", R"(Halt("cue list"))"}, {"CueListHalt", R"(CueListHalt("cue list"))"},
     "Perform a 'Halt' on the specified cue list", {cueList}, Exactly(1), macro::Halt, Form::Call},
    {ReleaseCueList, {"Release", R"(Release("cue list"))"}, {"CueListRelease", R"(CueListRelease("cue list"))"},
     "Releases the specified cue list", {cueList}, Exactly(1), macro::ReleaseCueList, Form::Call},
    {AssertCueList, {"Assert", R"(Assert("cue list"))"}, {"CueListAssert", R"(CueListAssert("cue list"))"},
     "Asserts the specified cue list", {cueList}, Exactly(1), macro::AssertCueList, Form::Call},
    {GotoCue, {"Goto", R"(Goto("cue list",cue))"}, {"CueListGotoAndHalt", R"(CueListGotoAndHalt("cue list",cue))"},
     "Goto the specified cue and halt", {cue}, Exactly(1), macro::GotoCue, Form::CallOrDoubt},
    {GotoCueAndRun, {"Goto", R"(Goto("cue list",cue))"},
     {"CueListGotoAndExecuteFollows", R"(CueListGotoAndExecuteFollows("cue list",cue))"},
     "Goto the specified cue and run any follows", {cue}, Exactly(1), macro::GotoCueAndRun, Form::CallOrDoubt},
    {DBO, {"DBO", dboSyntax}, {}, dboHelp, {onOff}, AtLeast(1), macro::DBO, Form::Empty},
    {DBO, {}, {"DBO", dboSyntax}, dboHelp, {master, onOff}, AtLeast(2), macro::DBOOfMaster, Form::Call},
    {MediaPlayerPlayFile, {"Play Sound", "MediaPlayerPlayFile"}, {"MediaPlayerPlayFile", "MediaPlayerPlayFile"},
     "Play File in Media Player", {audioFile}, AtLeast(0), macro::Retired, Form::Empty},

    // In the product
    {MemoryMaster, {"Memory Blackout", dboSyntax}, {},
     "Perform a Memory Blackout", {offOn}, AtLeast(1), macro::MemoryMaster, Form::Call},
    {BumpLookUp, {"Bump Off", "BumpMemory(look)"}, {},
     "Bump a look", {look}, AtLeast(1), macro::BumpLookUp, Form::CallOrDoubt},
    {BumpLookDown, {"Bump On", "BumpMemory(look)"}, {},
     "Bump a look", {look}, AtLeast(1), macro::BumpLookDown, Form::CallOrDoubt},
    {ReleaseAll, {"Release Lights", "Release All"}, {},
     "Release all captured lights", {}, AtLeast(0), macro::ReleaseAll, Form::Name},
    {ReleaseAllMemories, {"Release All", "Release All"}, {},
     "Release all memories", {}, AtLeast(0), macro::ReleaseAllMemories, Form::Name},
    {ReleaseAllPlaylists, {"Release All", "Release All"}, {},
     "Release all playlists", {}, AtLeast(0), macro::ReleaseAllPlaylists, Form::Name},
    {ReleaseDLTL, {"Release Locks", "Release Locks"}, {},
     "Release desk locks and tech locks", {}, AtLeast(0), macro::ReleaseDLTL, Form::Name},
    {LockoutPellix, {"Pellix Lockout", "Lockout Pellix"}, {},
     "Lockout all pellix connections", {onOff}, AtLeast(0), macro::Retired, Form::Name},
    {StopAllEffects, {"Stop All Effects", "Stop Effects"}, {},
     "Stop all running Effects", {}, AtLeast(0), macro::StopAllEffects, Form::Name},
    {SendMidi, {"Send Midi", "Send Midi"}, {},
     "Send Midi", {midiData}, AtLeast(1), macro::SendMidi, Form::Name},
    {sACNPriority, {"sACN Priority", "sACN Priority"}, {},
     "sACN Priority", {priority}, AtLeast(1), macro::sACNPriority, Form::Name},
    {StartInternalTimecode, {"Start Timecode", "Start Internal Timecode"}, {},
     "Start Internal Timecode", {internalClock}, AtLeast(1), macro::StartInternalTimecode, Form::Name},
    {StopInternalTimecode, {"Pause Timecode", "Stop Internal Timecode"}, {},
     "Stop Internal Timecode", {internalClock}, AtLeast(1), macro::StopInternalTimecode, Form::Name},
    {ResetInternalTimecode, {"Reset Timecode", "Reset Internal Timecode"}, {},
     "Reset Internal Timecode", {internalClock, clockTime}, AtLeast(3), macro::ResetInternalTimecode, Form::Name},
    {Poweroff, {"Reboot", "Reboot"}, {}, "Reboot the controller", {}, AtLeast(0), macro::Reboot, Form::Name, true},
    {Poweroff, {"Power Off", "Power Off"}, {}, "Power off the console", {}, AtLeast(0), macro::Poweroff, Form::Name},
    {OutputDisableEnable, {"Outputs", "Enable/Disable Outputs"}, {},
     "Enable/Disable all DMX/Ethernet outputs", {enable}, AtLeast(1), macro::OutputDisableEnable, Form::Name},
    {StationMute, {"Station Mute", "Mute Stations In Room"}, {},
     "Enable/Disable all NSB Stations in a room", {room, mute}, AtLeast(2), macro::StationMute, Form::Name},

    // In the engine alone
    {PowerPointFirstSlide, {}, {"PowerPointFirstSlide", "PowerPointFirstSlide(machine_id)"},
     "Go to the first PowerPoint slide on machine_id",
     {machine}, Exactly(1), macro::PowerPoint<SlideCommand::First>, Form::Call},
    {PowerPointLastSlide, {}, {"PowerPointLastSlide", "PowerPointLastSlide(machine_id)"},
     "Go to the last PowerPoint slide on machine_id",
     {machine}, Exactly(1), macro::PowerPoint<SlideCommand::Last>, Form::Call},
    {PowerPointPrevSlide, {}, {"PowerPointPrevSlide", "PowerPointPrevSlide(machine_id)"},
     "Go to the previous PowerPoint slide on machine_id",
     {machine}, Exactly(1), macro::PowerPoint<SlideCommand::Previous>, Form::Call},
    {PowerPointNextSlide, {}, {"PowerPointNextSlide", "PowerPointNextSlide(machine_id)"},
     "Go to the next PowerPoint slide on machine_id",
     {machine}, Exactly(1), macro::PowerPoint<SlideCommand::Next>, Form::Call},
    {PowerPointGotoSlide, {}, {"PowerPointGotoSlide", "PowerPointGotoSlide(machine_id,slide_number)"},
     "Go to the specified PowerPoint slide on machine_id",
     {machine, slide}, Exactly(2), macro::PowerPoint<SlideCommand::Goto>, Form::Call},
    {FixtureCheckForward, {}, {"FixtureCheckForward", "FixtureCheckForward"},
     "Step forward if in fixture check", {}, Exactly(0), macro::FixtureCheckForward, Form::Call},
    {FixtureCheckBack, {}, {"FixtureCheckBack", "FixtureCheckBack"},
     "Step back if in fixture check", {}, Exactly(0), macro::FixtureCheckBack, Form::Call},
    {MediaPlayerPlay, {}, {"MediaPlayerPlay", "MediaPlayerPlay"},
     "Start Media Player Playing", {}, AtLeast(0), macro::Retired, Form::Call},
    {MediaPlayerStop, {}, {"MediaPlayerStop", "MediaPlayerStop"},
     "Stop Media Player", {}, AtLeast(0), macro::Retired, Form::Call},
    {MediaPlayerPause, {}, {"MediaPlayerPause", "MediaPlayerPause"},
     "Pause Media Player", {}, AtLeast(0), macro::Retired, Form::Call},
    {SerialOpen, {}, {"SerialOpen", R"(SerialOpen(1 to 16,"9600,N,8,1"))"},
     "Serial Port Open", {port, lineSettings}, Exactly(2), macro::SerialOpen, Form::Call},
    {SerialWrite, {}, {"SerialWrite", R"(SerialWrite(1 to 16,"output string"))"},
     "Serial Port Write Data", {port, outputText}, Exactly(2), macro::SerialWrite, Form::Call},
    {SetConsoleLights, {}, {"HardwareConsoleLights", "HardwareConsoleLights(level)"},
     "Set the console lights to level (0 to 10)", {lightLevel}, Exactly(1), macro::SetConsoleLights, Form::Call},
    {QZMSetScene, {}, {"QZMSetScene", "QZMSetScene(device_id,scene_id)"},
     "Set the QZM device_id (0 to 255) to the specified scene_id (0 to 15)",
     {device, scene}, Exactly(2), macro::QZMSetScene, Form::Call},
    {QZMLockCommand, {}, {"QZMLockCommand", "QZMLockCommand(device_id,0/1)"},
     "Set the QZM device_id (0 to 255) to Locked (1) or Unlocked (0)",
     {device, lockUnlock}, Exactly(2), macro::QZMLockCommand, Form::Call},
    {BumpLook, {}, {"BumpLook", "BumpLook(look)"},
     "Bump a look", {look, downUp}, Exactly(2), macro::BumpLook, Form::CallOrDoubt},
};
// clang-format on

const Row* FindRow(MacroKind kind) {
    // The first match wins. For DBO outside the product, the first row has no legacy name, so the
    // search goes on to the row that also takes a master.
    const auto row = std::ranges::find_if(rows, [&](const Row& candidate) {
        return candidate.kind == kind && candidate.wording().name != nullptr &&
               (editionFlag || !candidate.isForControllers);
    });
    // Null covers both a kind that the table doesn't hold and one that this edition lacks; callers
    // treat the two alike.
    return row == std::end(rows) ? nullptr : row;
}

// --- The texts of arguments ---

QString Quoted(const QString& text) { return '"' + text + '"'; }

/// For steps that name their cue by its handle alone, as those of the touch screen do.
QString DescribeCue(Handle handle) {
    // The cue is looked up through its list because the text needs the list's name as well; if
    // either is gone, the text is empty.
    const CueListClass* const list = GetCueListOfCue(handle);
    const CueClass* const item = list == nullptr ? nullptr : list->FindCue(handle);
    return item == nullptr ? QString() : Quoted(list->name) + "," + FormatThousandths(item->number);
}

QString DescribeLook(Handle handle) {
    if (!handle) return {};
    const LookClass* const item = lookPool->Find(handle);
    const LookPageClass* const page = item == nullptr ? nullptr : item->GetPage();
    if (page == nullptr) return "??";
    return page->name + "/" + FormatThousandths(item->number) + (item->label.isEmpty() ? "" : " [" + item->label + "]");
}

QString DescribeArgument(const MacroArgDescriptor& descriptor, const StoredMacroClass::Argument& argument) {
    switch (descriptor.type) {
        case Type::Text:
            return Quoted(argument.text);
        case Type::Cue:
            // A text stored with the step goes before the handle, and is used as it stands,
            // without added quotes.
            return argument.text.isEmpty() ? DescribeCue(macro::HandleOf(argument)) : argument.text;
        case Type::Look:
            return DescribeLook(macro::HandleOf(argument));
        case Type::CueList: {
            // Unlike a missing look, a missing cue list leaves an empty text, so the step reads as
            // its name with empty brackets.
            const CueListClass* const list = cueListPool->Find(macro::HandleOf(argument));
            return list == nullptr ? QString() : Quoted(list->name);
        }
        case Type::Choice:
            for (const auto& [name, value] : descriptor.GetChoices()) {
                if (value == argument.value) return name;
            }
            return "??";
        // The other types show their bare number, so the second argument of BumpLook reads as 1 or
        // 0, not as down or up.
        default:
            return QString::number(argument.value);
    }
}

AvailMacroItemClass ItemOf(const Row& row) {
    AvailMacroItemClass item{
        static_cast<std::uint32_t>(row.kind), row.wording().name, row.help, row.wording().syntax, {}};
    // Rows with fewer than two descriptors leave the rest of the array without a prompt. Dropping
    // those places gives the item its true number of arguments, which Describe compares with the
    // step's.
    for (const Descriptor& descriptor : row.descriptors) {
        if (descriptor.prompt != nullptr)
            item.descriptors.push_back({descriptor.prompt, descriptor.type, descriptor.data});
    }
    return item;
}
}  // namespace

std::optional<AvailMacroItemClass> AvailMacroClass::FindItem(MacroKind kind) {
    // Uses only the constant table and the edition's switches and touches no object of a show, so
    // it needs no engine lock.
    const Row* const row = FindRow(kind);
    return row == nullptr ? std::nullopt : std::optional(ItemOf(*row));
}

void AvailMacroClass::Execute(const StoredMacroClass::Step& step) {
    // The kind number comes from the show as it was stored; one that the table doesn't know finds
    // no row and the step is passed over.
    const Row* const row = FindRow(MacroKind{step.kindId});
    const std::size_t count = step.arguments.size();
    // The null test must stand first, as the others read the row. The count keeps the functions
    // within their arguments: a SerialWrite step with one argument is dropped here, before its
    // function could read a second.
    if (row != nullptr && count >= row->count.least && count <= row->count.most) row->execute(step.arguments);
}

QString AvailMacroClass::Describe(const StoredMacroClass::Step& step) {
    const Row* const row = FindRow(MacroKind{step.kindId});
    if (row == nullptr || row->form == Form::Empty) return {};
    const AvailMacroItemClass item = ItemOf(*row);
    // Returned before the arguments are looked at, so these kinds keep their name even where the
    // arguments don't match.
    if (row->form == Form::Name) return item.name;
    // Compares with the descriptors, not with the row's count. A BumpLookDown step with two
    // arguments therefore runs, since it needs at least one, but reads "Bump On(?)".
    if (step.arguments.size() != item.descriptors.size())
        return row->form == Form::Call ? QString() : item.name + "(?)";
    QStringList texts;
    for (std::size_t i = 0; i < step.arguments.size(); ++i)
        texts += DescribeArgument(item.descriptors[i], step.arguments[i]);
    // A legacy DBO step with the arguments 16785421 and 1 gives the texts DBO-B and on, and so
    // reads "DBO(DBO-B,on)". A kind without arguments, such as FixtureCheckForward, reads as its
    // bare name.
    return texts.isEmpty() ? item.name : item.name + "(" + texts.join(',') + ")";
}
