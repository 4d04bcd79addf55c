/*
 * Says which keys each soft-key page has and which page the upper row shows. ChooseUpperPage takes
 * the first row of upperPages whose test fits the line, GetCompanionPage gives the lower page that
 * comes with it, and MakePage fills a draft from the pages table: first the constant keys, then
 * the function that adds those that depend on the current state. Small functions at the top do
 * what no single key code can, and return the key to type afterwards, or none. The pages table
 * must keep the order of SoftKeyPage, and upperPages is ordered by priority.
 */
#include "programming/softkeys/SoftKeyPages.h"

#include <algorithm>
#include <ranges>

#include "core/ShowModified.h"
#include "programming/SessionClass.h"
#include "programming/commands/PaletteCommand.h"
#include "programming/line/EnablePredicates.h"
#include "triggers/TimeEventClass.h"
#include "values/FixtureClass.h"
#include "values/Programmer.h"
#include "values/SelectionText.h"

// --- Drafts ---

void SoftKeyDraft::Set(SoftKeyPlace place, SoftKey key) {
    // The index must not be negative, as the cast would turn it into a huge size.
    const auto index = static_cast<std::size_t>(place.index);
    // Grows the page only as far as needed: place 11 on an empty draft makes 12 pairs, and those
    // skipped keep an empty label, which means no key.
    if (index >= keys.size()) keys.resize(index + 1);
    // The first of the pair is the plain key, the second the one with Shift. Setting one leaves
    // the other as it was.
    keys[index][place.isShifted ? 1 : 0] = std::move(key);
}

// The labels point into the rows' own text, so that text must outlive every copy of the key.
// String literals do; text built at run time would not.
void SoftKeyDraft::Set(std::span<const SoftKeyRow> rows) {
    for (const auto& [place, label, function, value] : rows) {
        // Not copied: this runs after every key that is typed.
        const QString text =
            QString::fromRawData(reinterpret_cast<const QChar*>(label.data()), static_cast<qsizetype>(label.size()));
        Set(place, {text, function, value});
    }
}

namespace {
using Page = SoftKeyPage;

// --- What the constant keys do ---

Key AddTimeEvent(const SoftKeyPress&) {
    // The event goes on the first page in order. With no pool or no page, the key does nothing and
    // the show isn't marked as modified.
    if (timeEventPagePool == nullptr || timeEventPagePool->orderedPages.empty()) return Key::None;
    timeEventPagePool->Find(timeEventPagePool->orderedPages.front())->CreateEvent();
    // Comes after the event is created, so that the schedule is built with it.
    timeEventPagePool->RebuildSchedule();
    SetShowModified(true);
    return Key::None;
}

// Keeps the selection of the output buffer as text in storedSelection. There is one such text, so
// storing again replaces it.
Key StoreSelection(const SoftKeyPress& press) {
    press.line.Clear();
    press.softKeys.storedSelection = FormatSelectionAsText(press.session.state.GetOutputBuffer());
    return Key::None;
}

// The counterpart of StoreSelection. The new selection is begun before the text is applied, so
// that the stored fixtures go into it.
Key RecallSelection(const SoftKeyPress& press) {
    press.line.Clear();
    press.session.BeginNewSelection();
    SelectFixturesFromText(press.session.state.GetOutputBuffer(), press.softKeys.storedSelection);
    return Key::None;
}

/// For what only one computer has.
Key NotAvailable(const SoftKeyPress& press) {
    // The operator gets a message instead of a dead key, and no key is typed.
    press.session.messageLog.Post("Not available on this console");
    return Key::None;
}

// --- Pages that never change ---

constexpr SoftKeyRow confirmAction[] = {{0, u"Yes", Key::Enter}, {1, u"No", Key::Undo}};

// An answer has to be typed and then entered, so both go through TypeThenEnter with the answer's
// key code as the value. Cancel needs no Enter.
constexpr SoftKeyRow confirmItem[] = {
    {0, u"Replace", TypeThenEnter, ValueOf(Key::AnswerReplace)},
    {1, u"Merge", TypeThenEnter, ValueOf(Key::AnswerMerge)},
    {2, u"Cancel", Key::Undo},
};

constexpr SoftKeyRow timeEvents[] = {
    {0, u"Add Event", AddTimeEvent},
    {1, u"Delete Event", Key::Delete},
    {11, u"Live Display", ScreenRequest::LiveDisplay},
};

// The number has no name in ScreenRequest. Braces accept it because the enum has a fixed
// underlying type.
constexpr SoftKeyRow variables[] = {
    {0, u"Add Variable", ScreenRequest{0x1700021A}},
    {1, u"Delete Variable", Key::Delete},
    {11, u"Live Display", ScreenRequest::LiveDisplay},
};

// At places 0, 1, 2 and 10, Shift changes the label but types the same key. Only place 7 does
// something else with Shift: it stores the selection that the plain key recalls.
constexpr SoftKeyRow select[] = {
    {0, u"Levels >0%", Key::SelectLit},
    {Shifted(0), u">0% [QL Only]", Key::SelectLit},
    {1, u"Levels Going Up", Key::SelectGoingUp},
    {Shifted(1), u"Up  [QL Only]", Key::SelectGoingUp},
    {2, u"Levels Going Dn", Key::SelectGoingDown},
    {Shifted(2), u"Down [QL Only]", Key::SelectGoingDown},
    {3, u"Captured Attributes", Key::SelectCaptured},
    {4, u"Using Palette", ScreenRequest{0x1700020F}},
    {5, u"Pattern", Key::SelectPattern},
    {6, u"Random Order", Key::SelectRandomOrder},
    {7, u"Recall", RecallSelection},
    {Shifted(7), u"Store", StoreSelection},
    {8, u"Odd", Key::SelectOdd},
    {9, u"Even", Key::SelectEven},
    {10, u"Invert", Key::SelectInvert},
    {Shifted(10), u"Invert [QL Only]", Key::SelectInvert},
    {11, u"Previous", Key::SelectPrevious},
};

// Types the same keys at places 0 to 8 as the filter page below, under other labels, but has none
// for effects and times.
constexpr SoftKeyRow undo[] = {
    {0, u"All", Key::AllAttributes},
    {1, u"None", Key::FilterNoAttributes},
    {2, u"Attr Only", Key::FilterAttributes},
    {3, u"Intensity", Key::FilterIntensity},
    {4, u"Position", Key::FilterPosition},
    {5, u"Color", Key::FilterColor},
    {6, u"Gobo", Key::FilterGobo},
    {7, u"Lens", Key::FilterLens},
    {8, u"Special", Key::FilterSpecial},
};

// Two keys open DisplayGroups: the first also types DisplayGroup, the last only opens the page.
constexpr SoftKeyRow view[] = {
    {0, u"~Display Group", OpensPage{Page::DisplayGroups, Key::DisplayGroup}},
    {1, u"~Cue List", OpensPage{Page::CueLists}},
    {2, u"~Look Page", OpensPage{Page::LookPages}},
    {3, u"~Fixtures", OpensPage{Page::DisplayGroups}},
};

// Offered for cues and when no target is known; looks get the next table. The places differ:
// Selected is at 4 here and at 2 there, so a key can't be found by its place alone.
constexpr SoftKeyRow recordType[] = {
    {0, u"Live", Key::RecordLive},
    {1, u"Delta", Key::RecordDelta},
    {2, u"Block CueList", Key::RecordBlockCueList},
    {3, u"Block All", Key::RecordBlockAll},
    {4, u"Selected", Key::RecordSelected},
};

constexpr SoftKeyRow lookRecordType[] = {
    {0, u"Live", Key::RecordLive},
    {1, u"Delta", Key::RecordDelta},
    {2, u"Selected", Key::RecordSelected},
    {3, u"All", Key::RecordAll},
};

constexpr SoftKeyRow lookType[] = {
    {0, u"Additive (HTP)", Key::Additive},
    {1, u"Assertive (LTP)", Key::Assertive},
    {2, u"Exclusive", Key::Exclusive},
    {3, u"Inhibitive", Key::Inhibitive},
};

// Comes along with the Cue and Record pages, and opens from the "~Attr Filter" keys.
constexpr SoftKeyRow filter[] = {
    {0, u"Int & Attr ", Key::AllAttributes},  {1, u"No Attr", Key::FilterNoAttributes},
    {2, u"Attr Only", Key::FilterAttributes}, {3, u"$ +Int. ", Key::FilterIntensity},
    {4, u"$ +Pos. ", Key::FilterPosition},    {5, u"$ +Col. ", Key::FilterColor},
    {6, u"$ +Gobo ", Key::FilterGobo},        {7, u"$ +Lens ", Key::FilterLens},
    {8, u"$ +Spec. ", Key::FilterSpecial},    {9, u"$ +FX ", Key::FilterEffects},
    {10, u"$ +Time ", Key::FilterTimes},
};

constexpr SoftKeyRow follow[] = {
    {0, u"Wait for Go", Key::WaitForGo},
    {1, u"After Fade", Key::FollowAfterFade},
    {2, u"Immediate", Key::FollowImmediate},
    {3, u"In Time", Key::FollowInTime},
};

// Comes along with the Snapshot page, and opens from "~Input" on the Look page once something
// follows the look command.
constexpr SoftKeyRow protocols[] = {
    {0, u"DMX", Key::Dmx},           {1, u"Shownet", Key::FirstInput},   {2, u"E1.31", Key::Sacn},
    {3, u"Quillnet", Key::Quillnet}, {4, u"Color Kinetics", Key::KiNet}, {5, u"Artnet", Key::ArtNet},
};

constexpr SoftKeyRow routeSources[] = {
    {0, u"Disabled", Key::RouteDisabled},
    {1, u"Live", Key::LiveOutput},
    {2, u"Blind", Key::BlindOutput},
    {3, u"Live + Blind", Key::LiveAndBlindOutput},
};

// The two "~From" keys open another page of the lower row, which takes the place of this one.
constexpr SoftKeyRow displayGroups[] = {
    {0, u"Fixtures", Key::DisplayFixtures},
    {1, u"~From Cue List", OpensPage{Page::CueLists}},
    {2, u"~From Look Page", OpensPage{Page::LookPages}},
    {3, u"Parked Fixtures", Key::DisplayParkedFixtures},
    {4, u"Active Fixtures", Key::DisplayActiveFixtures},
};

// Comes along with the Update page. "~Items" there brings it back after another lower page was
// opened.
constexpr SoftKeyRow updateItems[] = {
    {0, u"$ +Pals ", Key::PalettesThenCue},
    {1, u"$ +TB Cue", Key::TrackbackThenCue},
    {2, u"$ +TB Cue $+Pals", Key::TrackbackPalettesCue},
    {3, u"Pals Only", Key::PalettesOnly},
};

constexpr SoftKeyRow modifyFixture[] = {{0, u"Copy To", Key::CopyShowData}, {1, u"Move To", Key::MoveShowData}};

// The places match those of the times page: position is at 4 and special at 8 on both. Places 2
// and 3 stay empty, since follow has no profile here.
constexpr SoftKeyRow fadeProfiles[] = {
    {0, u"Up Profile", Key::UpProfile},
    {1, u"Down Profile", Key::DownProfile},
    {4, u"Position Profile", Key::PositionProfile},
    {5, u"Color Profile", Key::ColorFadeProfile},
    {6, u"Gobo Profile", Key::GoboProfile},
    {7, u"Lens Profile", Key::LensProfile},
    {8, u"Special Profile", Key::SpecialProfile},
};

constexpr SoftKeyRow system[] = {
    {0, u"Exit Corvane ", Key::Exit},   {3, u"Manage Files", NotAvailable}, {5, u"Notepad", NotAvailable},
    {7, u"Media Player", NotAvailable}, {9, u"Remote UI", NotAvailable},    {10, u"Task Manager", NotAvailable},
};

// --- All pages ---

constexpr struct {
    Page page;
    // Refers to the tables above without copying them, so they must be constants that last as long
    // as this one.
    std::span<const SoftKeyRow> keys;
    // Null when the constant keys are the whole page. Snapshot and Nothing have neither keys nor a
    // function, and so stay empty.
    void (*make)(SoftKeyDraft& page) = nullptr;
} pages[] = {
    {Page::ConfirmAction, confirmAction},
    {Page::ConfirmItem, confirmItem},
    {Page::Snapshot, {}},
    {Page::Routing, {}, MakeRouting},
    {Page::PatchByFixture, {}, MakePatchByFixture},
    {Page::Output, {}, MakeOutput},
    {Page::TimeEvents, timeEvents},
    {Page::Variables, variables},
    {Page::Tools, {}, MakeTools},
    {Page::Select, select},
    {Page::Cue, {}, MakeCue},
    {Page::PalettePages, {}, MakePalettePages},
    {Page::Look, {}, MakeLook},
    {Page::Record, {}, MakeRecord},
    {Page::Update, {}, MakeUpdate},
    {Page::Goto, {}, MakeGoto},
    {Page::Load, {}, MakeLoad},
    {Page::Undo, undo},
    {Page::Delete, {}, MakeDelete},
    {Page::View, view},
    {Page::Attributes, {}, MakeAttributes},
    {Page::Main, {}, MakeMain},
    {Page::Nothing, {}},
    {Page::RecordType, recordType},
    {Page::LookRecordType, lookRecordType},
    {Page::LookType, lookType},
    {Page::CueLists, {}, MakeCueLists},
    {Page::LookPages, {}, MakeLookPages},
    {Page::SubPages, {}, MakeSubPages},
    {Page::Filter, filter},
    {Page::Times, {}, MakeTimes},
    {Page::Follow, follow},
    {Page::Palettes, {}, MakePalettes},
    {Page::Manufacturers, {}, MakeManufacturers},
    {Page::FixtureChannels, {}, MakeFixtureChannels},
    {Page::FixtureTypes, {}, MakeFixtureTypes},
    {Page::Profiles, {}, MakeProfiles},
    {Page::DimmerProfiles, {}, MakeDimmerProfiles},
    {Page::OutputGroups, {}, MakeOutputGroups},
    {Page::Park, {}, MakePark},
    {Page::SelectedFixtures, {}, MakeSelectedFixtures},
    {Page::EffectEncoders, {}, MakeEffectEncoders},
    {Page::EffectPresets, {}, MakeEffectPresets},
    {Page::AttributeOffsets, {}, MakeAttributeOffsets},
    {Page::AttributeInverts, {}, MakeAttributeInverts},
    {Page::AttributeProfiles, {}, MakeAttributeProfiles},
    {Page::CueParts, {}, MakeCueParts},
    {Page::Protocols, protocols},
    {Page::RouteSources, routeSources},
    {Page::DisplayGroups, displayGroups},
    {Page::UpdateItems, updateItems},
    {Page::ModifyFixture, modifyFixture},
    {Page::Reports, {}, MakeReports},
    {Page::FadeProfiles, fadeProfiles},
    {Page::System, system},
};
// A page added to the enum without a row here stops the build. softKeyPageCount is taken from
// System, so that one has to stay last.
static_assert(std::size(pages) == softKeyPageCount);
// Each row must stand at the index that is its page's number, because MakePage looks it up without
// a search. ConfirmItem is 1, so it must be the second row; swapping two rows stops the build.
static_assert(std::ranges::all_of(pages, [](const auto& row) { return &row - pages == static_cast<int>(row.page); }));

// --- The choice of the upper page ---

template <TokenId... commands>
bool Types(const CmdLineClass& line) {
    // True when the first token is one of the commands. An empty or executed line fits none of
    // them, so the upper row then falls through to the pages chosen by mode.
    return !line.IsEmptyOrExecuted() && ((line.GetFirstTokenId() == commands) || ...);
}
template <TokenId question>
bool Asks(const CmdLineClass& line) {
    // A question stands at the end of the line, behind the command that raised it, so the last
    // token is tested.
    return !line.IsEmptyOrExecuted() && line.GetLastTokenId() == question;
}

bool PatchesOutputs(const CmdLineClass& line) {
    // The output page fits in output patch mode whatever is typed, but in live or blind only while
    // the line begins with Output.
    const Handle mode = line.session().state.currentBuffer;
    return IsOutputPatchMode(line) || ((mode == liveBuffer || mode == blindBuffer) && Types<TokenId::Output>(line));
}
bool HasAttributes(const CmdLineClass& line) {
    // With no typed fixture selected this fails, and the choice goes on to Main, which needs only
    // the programming mode.
    return IsProgrammingMode(line) && line.session().FindSelectedFixtureWithType() != nullptr;
}

/// The first one that fits is shown. With it comes a page of the lower row.
constexpr struct {
    // The order of the rows is the priority. When Record raises a question, both ConfirmAction and
    // Record fit, and the question must win. Attributes has to stand before Main, which fits
    // wherever it does.
    Page page;
    bool (*fits)(const CmdLineClass& line);
    // Nothing means that the page brings no lower page along.
    Page companion = Page::Nothing;
} upperPages[] = {
    {Page::ConfirmAction, Asks<TokenId::Question>},
    {Page::ConfirmItem, Asks<TokenId::ItemExists>},
    {Page::Snapshot, Types<TokenId::Snapshot, TokenId::SelectedSnapshot>, Page::Protocols},
    {Page::Routing, IsRoutingMode},
    {Page::PatchByFixture, IsFixturePatchMode},
    {Page::Output, PatchesOutputs},
    {Page::TimeEvents, IsTimeEventsMode},
    {Page::Variables, IsVariablesMode},
    {Page::Tools, Types<TokenId::ChooseTool>},
    {Page::Select, Types<TokenId::Select>},
    {Page::Cue, Types<TokenId::Cue, TokenId::SelectedCue>, Page::Filter},
    {Page::PalettePages, IsPaletteOpen, Page::Palettes},
    {Page::Look, Types<TokenId::Look, TokenId::RecallLook, TokenId::Group, TokenId::SelectedLook>, Page::SubPages},
    {Page::Record, Types<TokenId::Record, TokenId::SelectiveRecord>, Page::Filter},
    {Page::Update, Types<TokenId::Update, TokenId::SelectiveUpdate, TokenId::SelectionMark, TokenId::Mark>,
     Page::UpdateItems},
    {Page::Goto, Types<TokenId::Goto, TokenId::SelectedGoto>, Page::CueLists},
    {Page::Load, Types<TokenId::Load, TokenId::SelectedLoad>, Page::CueLists},
    {Page::Undo, Types<TokenId::Undo, TokenId::SelectedUndo>},
    {Page::Delete, Types<TokenId::Delete, TokenId::RemoveFrom>, Page::CueLists},
    {Page::View, Types<TokenId::View, TokenId::SelectedView>, Page::DisplayGroups},
    {Page::Attributes, HasAttributes},
    {Page::Main, IsProgrammingMode},
    {Page::Nothing, [](const CmdLineClass&) { return true; }},
};
}  // namespace

// The search can't come up empty, because the last row fits any line. That row has to stay there,
// and to stay last.
SoftKeyPage ChooseUpperPage(const CmdLineClass& line) {
    return std::ranges::find_if(upperPages, [&line](const auto& row) { return row.fits(line); })->page;
}

// Takes pages of the upper row only. A page such as Times has no row in upperPages, so the search
// would find nothing to read the companion from.
SoftKeyPage GetCompanionPage(SoftKeyPage page) {
    return std::ranges::find(upperPages, page, [](const auto& row) { return row.page; })->companion;
}

// The constant keys go in first, so the page's function can replace any of them. Keys already in
// the draft stay unless their place is set again.
void MakePage(SoftKeyPage page, SoftKeyDraft& draft) {
    const auto& [id, keys, make] = pages[static_cast<std::size_t>(page)];
    draft.Set(keys);
    if (make != nullptr) make(draft);
}

// Types two keys with one press: the one in value is handled here at once, and Enter is returned
// to be typed after it. "Merge" on the ConfirmItem page thus gives the answer and confirms it.
Key TypeThenEnter(const SoftKeyPress& press) {
    press.line.HandleKey(Key(press.value));
    return Key::Enter;
}
