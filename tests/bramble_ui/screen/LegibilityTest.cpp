/*
 * Fills a show with overlong names, walks through tabs, popups, setup and lock panels, and checks
 * that their texts neither collide nor lose their meaning. Look is the step that the walk repeats:
 * it names the place, has Read gather texts and faults, and takes pictures if asked for. Faults
 * only collect on the way and become failures at the end, so one run lists them together. MakeShow
 * has to run first, and each step has to clear away what it opened, because the next one starts
 * from there.
 */
#include "bramble_ui/RunningScreen.h"
#include "bramble_ui/ScreenText.h"
#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/EffectApi.h"
#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/PaletteApi.h"
#include "bramble_ui/facade/PatchApi.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/facade/ShowApi.h"
#include "bramble_ui/facade/TimeEventApi.h"
#include "bramble_ui/facade/WallStationSettings.h"
#include "bramble_ui/frame/StatusBar.h"
#include "bramble_ui/frame/strips/StripCode.h"
#include "bramble_ui/panels/record/RecordPanelParts.h"
#include "bramble_ui/prompts/Prompt.h"
#include "bramble_ui/screen/SecondDisplay.h"
#include "bramble_ui/widgets/GraphicsItemEditForm.h"
#include "bramble_ui/widgets/GraphicsItemIconButton.h"
#include "bramble_ui/widgets/GraphicsItemMemorySlider.h"
#include "bramble_ui/widgets/GraphicsItemPlaylist.h"

namespace {
constexpr int glideMs = 300;  ///< until the badges and grips of edit mode have come or gone
// MayBeCut knows long names by these words, so a word that MakeShow gives to Long has to stand
// here too. They differ within their first four letters, as Balcony and Ballroom do in the fourth.
const QStringList firstWords{"Balcony", "Ballroom", "Doorway",  "Evening", "Festival",
                             "Harvest", "Lantern",  "Merchant", "Sunrise", "Window"};

/// A name as people give them; what matters is its first word.
QString Long(const QString& word) { return word + " of the midsummer festival in the old theatre by the harbour"; }

/// Walks through the whole screen, by language and whether it is a compact edition, with a show full of long names.
/// Where TESSARY_SCREENSHOTS names a folder, it leaves a picture of each screen there.
struct Legibility : RunningScreen, testing::WithParamInterface<std::tuple<std::string, bool>> {
    // Language and edition are set here, before SetUp and the test body run.
    Legibility() {
        SetSetting("Language", QString::fromStdString(std::get<0>(GetParam())));
        editionFlag = std::get<1>(GetParam());
    }

    /// Only a long name may give way, and not with its first letters. They may stand in the line above.
    static bool MayBeCut(const QString& text) {
        // Letters needed to tell the words apart: "Sunrise of…" is a fair cut, "Sun…" is a fault.
        constexpr int enough = 4;
        // Numbers go out of the text because firstWords has none: "Ballroom 1 of the…" becomes
        // "Ballroom of the", with which the long name of Ballroom begins.
        static const QRegularExpression number("[0-9]+ ");
        const QString start = text.left(text.indexOf(u'…')).remove(number).trimmed();
        const auto beginsThere = [&](const QString& word) {
            // The last occurrence counts, so a label or another name before it does no harm.
            const qsizetype at = start.lastIndexOf(word.left(enough));
            return at >= 0 && Long(word).startsWith(start.sliced(at));
        };
        // A line without a first word passes if it is a piece of the ending that the long names
        // share. Nothing before the dots is a fault and needs its own check, since contains is
        // true for an empty text.
        return std::ranges::any_of(firstWords, beginsThere) || (!start.isEmpty() && Long("").contains(start));
    }
    void Read(QGraphicsItem& part) {
        const ScreenText text(part);
        for (const QString& fault : text.collisions()) faults.insert(place + ": " + fault);
        for (const QString& line : text.lines()) {
            if (line.contains(u'…') && !MayBeCut(line)) faults.insert(place + ": cut off: " + line);
            texts.insert(line);
        }
    }
    /// With every column of every form.
    void Look(const QString& where) {
        place = where;
        Screen().tabStrip()->setExpand(1);
        Refresh();
        // A popup covers what is below it, so only the popup is read.
        QGraphicsItem* const part = Screen().topPopup() ? Screen().topPopup() : &Screen();
        Read(*part);
        Shoot();
        for (auto* form : Items<GraphicsItemEditForm>(part)) {
            // Runs backwards so that the form is left at its first column, of which no second
            // picture is taken.
            for (int column = form->columnCount() - 1; column >= 0; --column) {
                form->selectColumn(column);
                Read(*part);
                if (column > 0) Shoot();
            }
        }
    }
    void Shoot() {
        if (!qEnvironmentVariableIsSet("TESSARY_SCREENSHOTS")) return;
        const auto& [language, isCompact] = GetParam();
        // With it_IT, the compact edition, the seventh picture and "popup 12" this gives
        // "it-compact-007-popup 12". The running number keeps two visits to a place apart, and a
        // slash would name a folder.
        Screenshot(QString("%1%2-%3-%4")
                       .arg(QString::fromStdString(language).left(2), isCompact ? "-compact" : "")
                       .arg(++pictures, 3, 10, QChar('0'))
                       .arg(QString(place).replace('/', ' ').simplified()));
    }

    void MakeShow();
    void LookAtQuestions();
    void LookAtSelector(const ToolStrip& strip, int selector);
    void LookAtTools();
    void LookAtEditor(ToolStrip& strip);
    void LookAtTabs();
    void LookAtPopups();
    void LookAtSetup();
    void LookAtLocks();

    QString place;
    int pictures = 0;
    // Sets, so a fault seen again at the same place is listed once.
    QSet<QString> faults, texts;
};

/// Of everything that can be named some have a long name, and some have none.
void Legibility::MakeShow() {
    // The four types take turns: lights 1, 5 and 9 are Moving Spots. The patch goes in steps of
    // 40, from 140 to 580.
    Run("local types = {'Moving Spot', 'Moving Profile', 'Moving Wash', 'Yoke with Scroller'}"
        "local modes = {'16 bit', '16 bit with Shutters', '16 bit', '16 bit'}"
        "for n = 1, 12 do KX.SetFixtureType(n, 'Generic', types[(n - 1) % 4 + 1], modes[(n - 1) % 4 + 1])"
        "  KX.PatchFixture(n, 100 + n * 40) end");
    Wait(0ms);
    // Takes the lights from the first up to but not including the last, counted from 0, whereas
    // the script above counts from 1. Selecting no group first clears what was selected.
    const auto select = [](int from, int to) {
        SelectionApi::selectGroup(GroupId::none);
        for (int light = from; light < to; ++light) SelectionApi::setFixtureSelected(light, true);
    };
    QStringList rooms;
    for (int room = 1; room <= 12; ++room) rooms += Long(QString("Ballroom %1").arg(room));
    RoomApi::setRoomNames(rooms);
    RoomApi::addNetworkStation({.id = 1, .name = Long("Doorway"), .controls = "BBBBFFFF"});
    RoomApi::addNetworkStation({.id = 2, .name = Long("Doorway"), .controls = "BBBB", .room = 1});

    // The calls with Selected in their names work on these lights, so the selection comes before
    // them.
    select(0, 12);
    PatchApi::setSelectedFixturesName(Long("Lantern"));
    PatchApi::setSelectedFixturesRoom(1);
    ProgrammerApi::setSelectedIntensity(80, 0);
    ProgrammerApi::setSelectedColor(Qt::yellow);
    ProgrammerApi::setSelectedPosition(30, 40);
    ProgrammerApi::setSelectedAttributeFraction(27, 0.5);
    for (int slot = 0; slot < 12; ++slot) {
        for (int family = 0; family < Family::count; ++family) {
            PaletteApi::recordPalette(family, slot, slot % 4 == 2 ? QString() : Long("Balcony"));
        }
    }
    PlaylistApi::setPlaylistName(0, Long("Merchant"));
    MemoryApi::renameMemoryPage(0, Long("Harvest"));
    for (int more = 2; more <= 12; ++more) {
        MemoryApi::addMemoryPage(more, Long("Harvest"));
        PlaylistApi::addPlaylist(more, Long("Merchant"));
    }
    for (const auto& [family, tool] : {std::pair{Family::intensity, EffectTool::wave},
                                       {Family::intensity, EffectTool::marquee},
                                       {Family::color, EffectTool::rainbow},
                                       {Family::position, EffectTool::ballyhoo},
                                       {Family::shape, EffectTool::iris}}) {
        EffectApi::startEffect(family, tool);
    }
    Wait(0ms);
    for (int item = 0; item < 12; ++item) {
        ProgrammerApi::setSelectedIntensity(item + 50, 0);
        // Items 2, 6 and 10 stay without a name. Counted from 1, item 2 is the third, which gives
        // the "Cue 3" and "Memory 3" that the test looks for at the end.
        CueApi::addCueToPlaylist(0, item, false, {}, item % 4 == 2 ? QString() : Long("Sunrise"));
        CueApi::setCueFadeTime(0, item, 0, 61.5 * item);
        CueApi::setCueDelayTime(0, item, 0, 2.5 * item);
        CueApi::setCueFollowMode(0, item, item % 4);
        ProgrammerApi::setSelectedIntensity(item + 50, 0);
        MemoryApi::recordMemoryLook(0, item, false);
        if (item % 4 != 2) MemoryApi::recordMemory(0, item, Long("Window"));
    }
    // The last second of the day makes a long time, 11:59:59 pm, and 127 has its seven lowest bits
    // set, one for each weekday.
    for (const auto type : {TimeEventType::atTime, TimeEventType::beforeSunset, TimeEventType::afterSunrise}) {
        TimeEventApi::addTimeEvent(Long("Evening"), QTime(23, 59, 59), type, 127);
    }
    ShowApi::saveCurrentShowAs(Long("Festival"));
    // Leaves one light of each type selected.
    select(0, 4);
    Wait(0ms);
}

/// Questions that cover the panel on screen.
void Legibility::LookAtQuestions() {
    for (QGraphicsItem* item : Screen().scene()->items()) {
        auto* const question = dynamic_cast<ExistsDialog*>(item);
        // These dialogs wait hidden in their panels, and are shown here without the clash that
        // would bring them up. A hidden parent means a panel that isn't on screen now.
        if (question == nullptr || !item->parentItem()->isVisible()) continue;
        question->show();
        Look("question");
        question->hide();
    }
}

void Legibility::LookAtSelector(const ToolStrip& strip, int selector) {
    TouchAt(strip.mapToScene(strip.toolRect(selector).center()));
    Look("selector");
    Press(ConsoleKey::edit);
    // The badges have to stand still before they are read, else they could seem to collide.
    QTest::qWait(glideMs);
    Look("edit");
    if (auto* const cell = Items<GraphicsItemIconButton>(Screen().mainRegion()).value(0))
        TouchAt(PlaceOf(cell, 0.8, 0.8));
    Look("form");
    Touch("cancel");
    Touch("done");
}

/// Of the strip that the current sub-item has.
void Legibility::LookAtTools() {
    Look("tools");
    LookAtQuestions();
    ToolStrip* const strip = Screen().toolStrips()->currentToolStrip();
    if (strip == nullptr) return;
    for (const ToolStripTool& tool : ToolStrip::Tools(strip->mainTools())) {
        strip->selectTool(tool.id);
        Look(tool.label);
        // In this view the encoder's key opens the values, and the same key closes them again.
        if (Screen().shownPanelId() == PanelId::SplitEncoderView) {
            Press(ConsoleKey::encoderA);
            Look("values");
            Press(ConsoleKey::encoderA);
        }
    }
    using namespace StripCode;
    for (const int selector : {morePlaylists, moreMemoryPages, leftPlaylist, rightPlaylist}) {
        // An empty rectangle means that this strip lacks the selector.
        if (!strip->toolRect(selector).isEmpty()) LookAtSelector(*strip, selector);
    }
    for (const char* const view : {"?", "A"}) {
        GraphicsButton* const button = Button(view);
        if (button == nullptr || button->mode() == GraphicsButton::Mode::Passive) continue;
        // Read while the finger still rests on it. A button that stays down after that is touched
        // once more, so that its view is off for the next step.
        FingerDown(PlaceOf(button));
        Look(view);
        FingerUp(PlaceOf(button));
        if (button->isDown()) TouchAt(PlaceOf(button));
    }
    if (Screen().currentTab() == Tab::Play) LookAtEditor(*strip);
}

/// Of the first cue, memory or time event, with each kind of action.
void Legibility::LookAtEditor(ToolStrip& strip) {
    strip.selectTool({});
    Refresh();
    if (auto* const cue = Items<GraphicsItemPlaylistItem>().value(0)) TouchAt(PlaceOf(cue, 0.3, 0.5));
    for (auto* memory : Items<GraphicsItemMemorySlider>()) {
        if (memory->sliderId() == 0) TouchAt(PlaceOf(memory, 0.5, 0.1));
    }
    Press(ConsoleKey::edit);
    QTest::qWait(glideMs);
    Look("edit");
    if (Button("add_action") != nullptr) Touch("add_action");
    for (auto* form : Items<GraphicsItemEditForm>()) {
        for (int kind = 1; kind <= 5; ++kind) {
            // The last column is looked up anew for each kind, since another kind of action may
            // have more or fewer columns.
            form->selectColumn(form->columnCount() - 1);
            Turn(0, 1);
            Read(Screen());
            Shoot();
        }
    }
    // Cancelling throws the added action away, so the show stays as MakeShow left it.
    if (Button("cancel") != nullptr) Touch("cancel");
    QTest::qWait(glideMs);
    Look("not edited");
}

void Legibility::LookAtTabs() {
    TabButtonControl& tabs = *Screen().tabStrip();
    for (const Tab tab : {Tab::Select, Tab::Control, Tab::Record, Tab::Play}) {
        TouchTab(tab);
        // A failed ASSERT ends only this function; the test goes on with the next part.
        ASSERT_EQ(Screen().currentTab(), tab);
        const auto& subItems = tabs.tab(tabs.currentIndex()).subItems;
        for (int subItem = 0; subItem < std::ssize(subItems); ++subItem) {
            tabs.setCurrentSubItem(subItem);
            LookAtTools();
        }
    }
}

void Legibility::LookAtPopups() {
    for (const PanelId popup :
         {PanelId::ConfirmRelease, PanelId::GroupSelector, PanelId::FilterSelector, PanelId::UpdateSelector,
          PanelId::PinFadeTime, PanelId::Power, PanelId::RoomCombine, PanelId::NetworkDeviceSelector}) {
        consoleDisplay->displayPopup(popup);
        Look(QString("popup %1").arg(int(popup)));
        Screen().closeTopPopup();
    }
    const auto see = [this](const QString& what) {
        Look(what);
        Screen().closeTopPopup();
    };
    prompt().askText(facadeCore, Long("Harvest"), "Harvest", PanelFieldDataFormat::Text, {});
    see("keyboard");
    prompt().askNumber(facadeCore, Long("Harvest"), 12.5, PanelFieldDataFormat::Seconds, {});
    see("keypad");
    // One field of each kind: 12 hours, 24 hours, timecode, a plain number and a date. 21:03:59
    // comes in both clocks.
    for (const Prompt::DateTimeField& field : {Prompt::DateTimeField{.value = QTime(21, 3, 59), .isTwelveHour = true},
                                               {.value = QTime(21, 3, 59)},
                                               {.value = QTime(1, 2, 3, 330), .isTimecode = true},
                                               {.value = 31},
                                               {.value = QDate(2026, 9, 30)}}) {
        prompt().askDateTime(facadeCore, Long("Harvest"), field, {});
        see("date and time");
    }
    prompt().ask(facadeCore, MessageBoxMode::YesNoCancel, Long("Harvest"), {});
    see("message");
}

void Legibility::LookAtSetup() {
    consoleDisplay->displayPopup(PanelId::Setup);
    for (GraphicsButton* page : Items<GraphicsButton>(Panel(PanelId::Setup)->leftRegion())) {
        TouchAt(PlaceOf(page));
        Look(page->text());
        // A setup page need not have each of these buttons, so those it lacks are skipped. What
        // opens is left by Cancel or, if there is no such button, by settings_cancel.
        for (const char* const opener : {"NewShow", "OpenShow", "ImportfromShow", "SaveShowAs", "CreateArchiveCopy",
                                         "DeleteShow", "EDIT", "PASSWORD"}) {
            if (Button(opener) == nullptr) continue;
            Touch(opener);
            Look(opener);
            Touch(Button("Cancel") != nullptr ? "Cancel" : "settings_cancel");
        }
        for (GraphicsButton* heading : Items<GraphicsButton>(Panel(PanelId::Setup)->mainRegion())) {
            // The blank at the end keeps Ballroom 10, 11 and 12 out.
            if (!heading->text().startsWith("Ballroom 1 ")) continue;
            TouchAt(PlaceOf(heading));
            Look("room");
            Touch("settings_cancel");
            break;
        }
    }
    Screen().closeTopPopup();
}

void Legibility::LookAtLocks() {
    for (int mode = 0; mode < 5; ++mode) {
        for (const int layout : {0, 3}) {
            // The settings are written before the lock panel is displayed, so that it comes up
            // with them. Five modes in two layouts make ten panels.
            SetSetting(WallStationKey::mode, mode);
            SetSetting(WallStationKey::layout, layout);
            SetSetting(WallStationKey::showMaster, 1);
            SetSetting(WallStationKey::page, mode == int(WallStationMode::Playlist) ? 0 : -1);
            Screen().displayLockPanel();
            Look(QString("lock %1 %2").arg(mode).arg(layout));
            Screen().dismissLockPanel("");
        }
    }
}

TEST_P(Legibility, EveryTextOfTheScreenCanBeRead) {
    MakeShow();
    LookAtTabs();
    ProgrammerApi::editCueInBlind(0, 0);
    Look("blind");
    // What stands before the colon gives way, so that the cue can still be told by its first word.
    EXPECT_TRUE(std::ranges::any_of(texts, [](const QString& line) { return line.contains("…:Sunrise"); }));
    ProgrammerApi::requestBlindExit(false);
    ProgrammerApi::setPinned(true);
    playbackState().setMemoryPin(true);
    // Refreshed by hand, so that both pins are on the bar before it is read.
    Items<StatusBar>().first()->refresh();
    Look("pins");
    ProgrammerApi::setPinned(false);
    playbackState().setMemoryPin(false);
    LookAtPopups();
    LookAtSetup();
    LookAtLocks();
    place = "second display";
    SecondDisplay second;
    second.timerInt();
    Read(*second.scene()->items(Qt::AscendingOrder).front()->topLevelItem());
    if (qEnvironmentVariableIsSet("TESSARY_SCREENSHOTS")) Screenshot("second", &second);
    for (const QString& fault : faults) ADD_FAILURE() << fault.toStdString();

    const bool isItalian = GetSetting("Language") == "it_IT";
    // A walk that read nothing would find no faults, so these texts must have been seen. The same
    // time event reads 11:59:59 pm in English and 23:59:59 in Italian, while "Cue 3" is alike in
    // both.
    for (const auto& [english, italian] : {std::pair{"Memory 3", "Memoria 3"},
                                           {"Group 3", "Gruppo 3"},
                                           {"Cue 3", "Cue 3"},
                                           {"Position Path", "Percorso"},
                                           {"Su Mo Tu We Th Fr Sa ", "do lu ma me gi ve sa "},
                                           {"11:59:59 pm", "23:59:59"},
                                           {"sACN Priority", "Priorità sACN"},
                                           {"PINNED, MEMORY PIN", "FISSATO, MEMORIE FISSATE"}}) {
        EXPECT_TRUE(texts.contains(isItalian ? italian : english)) << english;
    }
}

// Two languages by two editions make four runs.
INSTANTIATE_TEST_SUITE_P(Editions, Legibility, testing::Combine(testing::Values("en_US", "it_IT"), testing::Bool()));
}  // namespace
