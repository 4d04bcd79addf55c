/*
 * Builds the soft keys for programming: the main page, the attributes of selected fixtures, and
 * the lower rows and tools that go with them. MakeMain and MakeAttributes lay out the upper keys,
 * then call OfferSelectedFixtures and OfferEditedEffect in that order, so that an effect being
 * edited has the last word on the lower row. The other pages fill in the rows chosen that way or
 * opened by a key. Functions behind keys either return a key to be typed or do their work at once
 * and return none.
 */
#include "core/EngineState.h"
#include "library/LibraryFixtureClass.h"
#include "lua/LuaSessionClass.h"
#include "lua/RegisteredReports.h"
#include "playback/looks/LookPageClass.h"
#include "programming/EffectEditing.h"
#include "programming/SessionClass.h"
#include "programming/keys/OwnKeys.h"
#include "programming/line/EnablePredicates.h"
#include "programming/softkeys/SoftKeyPages.h"
#include "records/ShowSettings.h"
#include "values/FixtureClass.h"
#include "values/Programmer.h"
#include "values/ValueCommands.h"

// The soft keys beside the selected fixtures and their values.

namespace {

Key SelectUnlessShifted(const SoftKeyPress& press) { return press.session.state.IsShifted() ? Key::None : Key::Select; }

/// Like the key of the family on the console. But where that brings a palette, behind "At", the screen can offer them
/// all.
Key ChooseFamily(const SoftKeyPress& press) {
    const bool followsAt = press.session.GetProgrammer().keys.last.key == Key::At;
    // Without "At" before it, or where the family's key would type a keyword anyway, the key goes
    // through as it is.
    if (!followsAt || TypesKeyword(press.session)) return Key(press.value);
    TakeBackLast(press.line);
    // Queued as a plain number in place of being returned as a key, after the last entry of the
    // line was taken back. Returning none keeps the family key from being typed as well.
    press.session.QueueKey(static_cast<std::uint32_t>(press.value));
    return Key::None;
}

/// The choice of a timing part stays until one is assigned.
void OfferSelectedFixtures(SoftKeyDraft& page) {
    const bool isAssigned = page.line.HasToken(TokenId::AssignPart) || page.line.HasToken(TokenId::SelectionAssignPart);
    // The cue parts stay open while neither assigning token is on the line. Choosing a part puts
    // one there, and the row returns to the selected fixtures.
    if (page.lower != SoftKeyPage::CueParts || isAssigned) page.lower = SoftKeyPage::SelectedFixtures;
}

Key KeyEffectEncoder(const SoftKeyPress& press) { return ChooseEffectParameter(press.session, press.value); }
Key KeyEffectPreset(const SoftKeyPress& press) { return StartPreset(press.session, press.value); }

/// While effects are edited their parameters take the place of what the first keys and the lower row have otherwise.
void OfferEditedEffect(SoftKeyDraft& page) {
    SessionClass& session = page.session;
    if (FindEditedEffect(session) == nullptr) {
        const bool isOfEffects = page.lower == SoftKeyPage::EffectEncoders || page.lower == SoftKeyPage::EffectPresets;
        // Only the two effect pages are closed here; any other lower page was chosen by someone
        // else and stays.
        if (isOfEffects) page.lower = SoftKeyPage::Nothing;
        return;
    }
    for (int i = 0; i < effectEncoderCount; ++i) {
        // A bit for each encoder, the lowest for the first: a value of 4 shows encoder 2 as held.
        const bool isHeld = (session.GetProgrammer().encoders.held >> i & 1) != 0;
        page.Set(i, {GetEffectSlotText(session, i), EncoderKey{i}, 0, isHeld});
        // The caller has already filled the page, so the shifted halves are emptied, or its old
        // keys would still answer with Shift.
        page.Set(Shifted(i), {});
    }
    page.Set(9, {GetEditedEffectText(session), Key::Effects});
    page.Set(Shifted(9), {});
    page.lower = SoftKeyPage::EffectEncoders;
}
}  // namespace

// --- Nothing that has a type is selected ---

void MakeMain(SoftKeyDraft& page) {
    static constexpr SoftKeyRow keys[] = {
        {0, u"Patch", ScreenRequest::Patch},
        {Shifted(0), u"Log Feedback"},
        {1, u"Show Options", ScreenRequest{0x1700020B}},
        {Shifted(1), u"~System", OpensPage{SoftKeyPage::System}},
        {2, u"Hardware Setup", ScreenRequest{0x17000202}},
        {Shifted(2), u"Reports", OpensPage{SoftKeyPage::Reports}},
        {4, u"Display", ScreenRequest{0x17000218}},
        {5, u"Output", Key::Output},
        {7, u"Save Show", ScreenRequest::SaveShow},
        {10, u"Status", ScreenRequest{0x1700021F}},
        {11, u"Select", SelectUnlessShifted},
    };
    SessionClass& session = page.session;
    page.Set(keys);
    if (consoleBuild) page.Set(3, {"Control Panel", ScreenRequest{0x17000301}});
    const Handle mode = session.state.currentBuffer;
    // Tools and the cue list are left out in these two buffers; other buffers have both.
    if (mode != lookEditBuffer && mode != blindBuffer2) {
        page.Set(6, {"Choose Tool", Key::ChooseTool});
        page.Set(8, {"$Cue List$Scrl Lock", ScreenRequest{0x1700021E}, 0, true});
    }
    const bool hasSelection = session.FindSelectedFixture() != nullptr;
    if (CanRunEffects(page.line)) {
        // Chase effects come forward when nothing is selected, and the ordinary effects then move
        // to the shifted half of the same key.
        page.Set(9, hasSelection ? SoftKey{"Effects", Key::Effects} : SoftKey{"Chase Effects", Key::ChaseEffects});
        if (!hasSelection) page.Set(Shifted(9), {"Effects", Key::Effects});
    }

    const TokenId command = page.line.GetFirstTokenId();
    // The lower row appears as soon as a selection is being typed, before any fixture is selected.
    // With "At" as the last token the line no longer counts as selecting, though an existing
    // selection still brings the row.
    const bool isSelecting =
        !page.line.isExecuted() && page.line.GetLastTokenId() != TokenId::At &&
        (command == TokenId::Fixture || command == TokenId::Group || command == TokenId::Selection);
    if (hasSelection || isSelecting) OfferSelectedFixtures(page);
    OfferEditedEffect(page);
}

// --- Fixtures with a type are selected ---

void MakeAttributes(SoftKeyDraft& page) {
    SessionClass& session = page.session;
    // Neither pointer is checked: this page may be made only while a fixture with a type is
    // selected.
    const LibraryFixtureClass& type = *session.FindSelectedFixtureWithType()->GetType();
    const LibraryEncoderPage* const encoders = FindEncoderPage(session);
    const ProgrammerBlock& programmer = session.GetProgrammer();
    // Without an encoder page these keys stay empty, and so does the key of an attribute that this
    // type doesn't have. The others keep their places, so key and encoder numbers agree.
    for (int i = 0; encoders != nullptr && i < std::ssize(encoders->attributeIds); ++i) {
        const auto* const attribute = type.FindAttribute(encoders->attributeIds[static_cast<std::size_t>(i)]);
        const bool isHeld = (programmer.encoders.held >> i & 1) != 0;
        if (attribute != nullptr) page.Set(i, {attribute->name, EncoderKey{i}, 0, isHeld});
    }

    constexpr int firstFamily = 4;
    for (int i = 0; i < std::ssize(encoderFamilies); ++i) {
        const auto& [key, family, name] = encoderFamilies[i];
        const int count = type.pageCounts[static_cast<std::size_t>(i)];
        // The page number is remembered for the family and not for the type, so it may be too high
        // here. With page 3 remembered and a type that has 2, the key reads "[2 of 2]".
        const int shown = std::min(programmer.encoders.pages[static_cast<std::size_t>(i)], count);
        page.Set(firstFamily + i,
                 {count < 1 ? "]" + QString(name) + " " : QString(name) + QString(" [%1 of %2]").arg(shown).arg(count),
                  ChooseFamily, static_cast<std::int32_t>(key)});
    }
    // While times are entered, the time keys take the place of the effects key.
    if (session.entryMode == SessionClass::EntryMode::Time) {
        page.Set(9, {"Cue Time", Key::CueTime});
        page.Set(10, {"All Time", Key::AllTime});
    } else if (CanRunEffects(page.line)) {
        page.Set(9, {"Effects", Key::Effects});
    }
    page.Set(11, {"Select", SelectUnlessShifted});
    // Has to stay before the next call, which may put the effect's parameters in the lower row
    // instead.
    OfferSelectedFixtures(page);
    OfferEditedEffect(page);
}

// --- Beside both ---

void MakeEffectEncoders(SoftKeyDraft& page) {
    // Goes on where OfferEditedEffect stops: that puts the first effectEncoderCount slots on the
    // upper keys, and the rest follow here.
    for (int slot = effectEncoderCount; slot < effectEncoderCount + effectKeyCount; ++slot) {
        page.Append({GetEffectSlotText(page.session, slot), KeyEffectEncoder, slot});
    }
}

void MakeEffectPresets(SoftKeyDraft& page) {
    for (std::int32_t place = 0; const EffectPresetText& preset : ListPresetsForSelection(page.session)) {
        // The value is the preset's place in this list, so StartPreset has to count in the same
        // order.
        page.Append({preset.name, KeyEffectPreset, place++});
    }
}

void MakeSelectedFixtures(SoftKeyDraft& page) {
    static constexpr SoftKeyRow always[] = {
        {Shifted(2), u"In Time", Key::InTime},
        {5, u"Force Delta", Key::ForceDelta},
        {Shifted(5), u"Remove Delta", Key::RemoveDelta},
        {6, u"Knockout", Key::Knockout},
        {7, u"Park", Key::Park},
        {Shifted(7), u"UnPark", Key::Unpark},
        {8, u"Rem Dim", Key::RemDim},
        {10, u"~Cue Part ", OpensPage{SoftKeyPage::CueParts}},
    };
    static constexpr SoftKeyRow withEncoders[] = {
        {1, u"Mark", Key::Mark},
        {3, u"Home", Key::Home},
        {4, u"All Atts", Key::AllAttributeValues},
        {11, u"Text Match", Key::Palette},
    };
    static constexpr SoftKeyRow onStage[] = {{2, u"@Prop", Key::Proportional}};
    static constexpr SoftKeyRow blind[] = {{2, u"@Live", Key::AtLive}, {3, u"Atts @Live", Key::AttributesAtLive}};
    page.Set(always);
    if (FindEncoderPage(page.session) != nullptr) page.Set(withEncoders);
    // Comes last on purpose. In blind its second key lies on place 3 and replaces Home from the
    // encoder keys; on stage Home stays.
    page.Set(page.session.state.IsBlind() ? std::span<const SoftKeyRow>(blind) : onStage);
}

void MakeCueParts(SoftKeyDraft& page) {
    constexpr int partCount = 26;
    // One page serves three commands. A collapse or delete token on the line decides which;
    // without either, the keys assign.
    const Key command = page.line.HasToken(TokenId::CollapsePart) ? Key::CollapsePart
                        : page.line.HasToken(TokenId::DeletePart) ? Key::DeletePart
                                                                  : Key::AssignPart;
    if (command == Key::AssignPart) {
        // Part 1 stands for no part of its own when assigning, hence "Clear". For the other two
        // commands -1 means all parts. Either way the lettered parts start at 2.
        page.Append({"Clear Part ", command, 1});
    } else {
        page.Append({"All Parts ", command, -1});
    }
    // The letter follows from the number: part 2 is B and part 26 is Z.
    for (int part = 2; part <= partCount; ++part)
        page.Append({"Part " + QString(QChar('A' - 1 + part)), command, part});
}

// --- Tools ---

namespace {
using HighlightMode = SessionState::HighlightMode;

Key ToggleHighlight(const SoftKeyPress& press) {
    const HighlightMode mode{press.value};
    // Pressing the key of the active mode switches it off, and the key of the other mode changes
    // over directly.
    SetHighlight(press.session.state, press.session.state.highlightMode == mode ? HighlightMode::Off : mode);
    return Key::None;
}

Key ToggleTimecodeLearning(const SoftKeyPress& press) {
    // Like Flip and Fan, this ends a highlight or lowlight before doing its own work.
    SetHighlight(press.session.state, HighlightMode::Off);
    press.session.state.isLearningTimecode = !press.session.state.isLearningTimecode;
    return Key::None;
}

Key Flip(const SoftKeyPress& press) {
    SetHighlight(press.session.state, HighlightMode::Off);
    FlipPositions(press.session.state);
    press.session.GetProgrammer().isSelectionFinished = true;
    return Key::None;
}

/// The screen offers the shapes; the tool key then switches the fan on and off.
Key Fan(const SoftKeyPress& press) {
    SetHighlight(press.session.state, HighlightMode::Off);
    if (press.isRepeated) {
        press.session.isFanning = !press.session.isFanning;
        // The fan starts afresh both when it is switched on and when it is switched off.
        press.session.fan.Restart();
    } else {
        press.softKeys.AskScreen(ScreenRequest::Fan);
    }
    return Key::None;
}
}  // namespace

void MakeTools(SoftKeyDraft& page) {
    static constexpr SoftKeyRow tools[] = {
        {4, u"SMPTE Learn", ToggleTimecodeLearning},
        {5, u"Flip", Flip},
        {6, u"Fan", Fan},
        {7, u"Highlight", ToggleHighlight, static_cast<int>(HighlightMode::Highlight)},
        {8, u"Lowlight", ToggleHighlight, static_cast<int>(HighlightMode::Lowlight)},
        {9, u"Rem Dim", Key::RemDim},
        {10, u"Color Picker", ScreenRequest{0x17000219}},
        {11, u"Auto Fix. Check", ScreenRequest{0x17000208}},
        {12, u"Fixture Check", ScreenRequest{0x1700020A}},
        {13, u"Output Check", ScreenRequest{0x17000209}},
        {14, u"Fixture Offset", ScreenRequest{0x1700021C}},
        {15, u"Snapshot", Key::Snapshot},
    };
    constexpr int wingCount = 4;
    for (int wing = 0; wing < wingCount; ++wing) {
        const ButtonWingPage* const entry = page.session.FindButtonWingPage(wing);
        const LookPageClass* const looks =
            entry == nullptr ? nullptr : PtrMapClass::Find(lookPagePool, entry->lookPage);
        // A wing shows the name of its look page, or a letter if it has no page or the page no
        // longer exists: wing 2 reads "Bank C".
        const QString bank = looks == nullptr ? "Bank " + QString(QChar('A' + wing)) : looks->name;
        // The requests for the four wings are consecutive numbers, so the wing is simply added to
        // the first.
        page.Append({bank, ScreenRequest{0x17000212U + static_cast<std::uint32_t>(wing)}});
    }
    // The tools begin at place 4, which leaves the first four places to the wings.
    page.Set(tools);
}

static Key KeyPrintReport(const SoftKeyPress& press) {
    // A place beyond the end of the list, or a missing Lua session, prints nothing.
    if (press.value >= std::ssize(registeredReports) || luaSession == nullptr) return Key::None;
    const RegisteredReport& report = registeredReports[static_cast<std::size_t>(press.value)];
    // The call is put together as Lua source, so name and title have to go in as quoted strings.
    // The title also makes the file name: "Cues" gives "Cues.pdf".
    luaSession->RunScript(
        "KXReport.RunReport(" + LuaQuoted(report.objectName.toUtf8()) + ", " +
            LuaQuoted(report.title.toUtf8() + ".pdf") +
            ", {top_margin=0.75, bottom_margin=0.75, left_margin=0.75, right_margin=0.75, orientation='landscape'})",
        {}, std::chrono::seconds(30));
    return Key::None;
}

void MakeReports(SoftKeyDraft& page) {
    for (std::int32_t place = 0; const RegisteredReport& report : registeredReports) {
        // The value is the place in registeredReports, which KeyPrintReport uses as its index when
        // the key is pressed.
        page.Append({report.title, KeyPrintReport, place++});
    }
}
