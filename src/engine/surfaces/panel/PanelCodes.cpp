/*
 * Turns a panel's code into the image of its lamps. The code is looked up first among the current
 * panels, which are passed on to the overload that takes a PanelType, then in a table whose rows
 * each hold a small function. That function calls parts of a Painter, which all write into the
 * painter's one image at the places they are given. Parts that read the page set or the fader mode
 * use panelDriver unchecked, so a table row that calls them must be marked Driver.
 */
#include <algorithm>

#include "playback/cues/CueListClass.h"
#include "programming/panel/FixedPages.h"
#include "programming/panel/USBDriverClass.h"
#include "surfaces/panel/LampImage.h"
#include "surfaces/panel/LampSources.h"

// The older panels, whose lamps are laid out by a table.

namespace {
/// What a lamp of two colours shows. It has two bytes, the second colour's first.
enum class Colour { Dark = 0, Second = 1, First = 2, Both = 3 };
/// Whether the lamps of a row have one colour or two.
enum Width { Plain = 1, Coloured = 2 };

// Counted in lamps, not bytes: a Plain row takes 16 bytes of the image, a Coloured one 32.
constexpr int rowLength = 16;

/// Writes the parts that panels are made of. Places are bytes of the image.
class Painter {
  public:
    explicit Painter(SessionClass& session) : session_(session) {}

    // The place isn't checked, so it must lie within the 127 bytes of the image.
    void Set(int place, Lamp lamp) { image[static_cast<std::size_t>(place)] = lamp; }
    // Takes two bytes, so the next part may begin at place + 2. Colour::Second at place 42 turns
    // byte 42 on and byte 43 off; Colour::First does the reverse.
    void Set(int place, Colour colour) {
        Set(place, OnIf(colour == Colour::Second || colour == Colour::Both));
        Set(place + 1, OnIf(colour == Colour::First || colour == Colour::Both));
    }

    // Both first and count are in buttons, whatever the width. With place 64 and Coloured, the
    // fourth button (i = 3) writes bytes 70 and 71.
    void PageButtons(int place, Width width, int first, int count = rowLength) {
        for (int i = 0; i < count; ++i) {
            const Lamp lamp = GetPageButtonLamp(first + i);
            width == Plain ? Set(place + i, lamp) : Set(place + 2 * i, ColourOf(lamp));
        }
    }

    /// Two rows of looks. With one set of pages both are channels; with two they are the same looks of two scenes.
    void Scenes(int place, Width width, int first, int firstChannelBelow) {
        // With place 0, Plain, first 0 and firstChannelBelow 32, one set shows channel looks 0 to
        // 15 in bytes 0 to 15 and looks 32 to 47 in bytes 16 to 31. With two sets both rows show
        // looks 0 to 15, the upper from scene C and the lower from scene D.
        const bool isOneSet = panelDriver->pageSet() == USBDriverClass::PageSet::One;
        Looks(place, width, isOneSet ? channelLookPage : sceneCLookPage, first);
        Looks(place + width * rowLength, width, isOneSet ? channelLookPage : sceneDLookPage,
              isOneSet ? firstChannelBelow : first);
    }
    void PageSet(int place) {
        Set(place, panelDriver->pageSet() == USBDriverClass::PageSet::One ? Colour::First : Colour::Second);
    }

    /// Rows of what a wing's faders move; each begins 48 looks behind the one before.
    void FaderRows(int first, int rows) {
        // With first 16 and three rows, the rows start at 16, 64 and 112, and their lamps at bytes
        // 0, 32 and 64. Looks of type None are shown here too, unlike in Scenes.
        for (int row = 0; row < rows; ++row) {
            const int place = row * Coloured * rowLength;
            IsOnButtonPage() ? PageButtons(place, Coloured, first + 48 * row)
                             : Looks(place, Coloured, channelLookPage, first + 48 * row, true);
        }
    }
    void FaderMode(int place) { Set(place, IsOnButtonPage() ? Colour::First : Colour::Second); }

    /// Three lamps of two colours: release, selected, and a little further halt.
    void CueList(int place, int index) {
        // Writes place to place + 3 and place + 8 to place + 9; the four bytes between are left
        // alone. A missing list leaves all of them dark, while an empty one still shows whether it
        // is selected.
        const CueListClass* const list = FindCueListAt(index);
        if (list == nullptr) return;
        Set(place + 2, IsSelected(session_, *list) ? Colour::First : Colour::Both);
        if (list->GetItemCount() == 0) return;
        // A release fade under way wins over the released state.
        Set(place, list->run.releaseFade ? Colour::Both : list->run.isReleased ? Colour::Second : Colour::First);
        const bool isRunning = !list->run.activeCues.empty();
        // Both colours mean that the two facts agree: cues are active but the list is halted or
        // idle, or no cue is active and yet the list is neither. Active cues that run on give
        // First, and a list at rest without cues gives Second.
        Set(place + 8, list->IsHaltedOrIdle() == isRunning ? Colour::Both : isRunning ? Colour::First : Colour::Second);
    }

    void Blackout(int place) {
        // One grand master in blackout is enough. Without show settings the lamp is dark.
        const bool isBlack =
            showSettings != nullptr && std::ranges::any_of(showSettings->grandMasters, &GrandMaster::isBlackout);
        Set(place, isBlack ? Colour::Second : Colour::Dark);
    }

    /// The session's mode, the tool key, and the soft keys in three rows of four from the bottom up.
    void Keypad(int place) {
        // Takes 19 bytes, from place to place + 18, with one byte a lamp.
        const Handle mode = session_.state.currentBuffer;
        Set(place, OnIf(mode == liveBuffer || mode == lookEditBuffer));
        Set(place + 1, OnIf(session_.state.IsBlind()));
        Set(place + 2, OnIf(session_.IsEditingLook()));
        Set(place + 3, OnIf(mode == outputPatchMode || mode == fixturePatchMode || mode == routingMode));
        // The entry mode picks which of two neighbouring lamps may light; the other keeps the dark
        // value it started with. Outside live and blind both are dark.
        Set(place + (session_.entryMode == SessionClass::EntryMode::Level ? 4 : 5), OnIf(IsLiveOrBlind(session_)));
        Set(place + 6, GetToolLamp(session_));
        for (int key = 0; key < SoftKeysClass::keyCount; ++key) {
            // Rows go down in the image while keys count up: key 0 lands on place + 15, key 3 on
            // place + 18, key 4 on place + 11 and key 8 on place + 7, right behind the tool lamp.
            Set(place + 15 - key / 4 * 4 + key % 4, GetSoftKeyLamp(session_, SoftKeysClass::Upper, key));
        }
    }

    /// The wing that shows one bank of looks at a time.
    void Bank() {
        // Lamps of banks and looks alternate in the image: a bank's lamp, then a row of five
        // looks. The page keys at 12 and 25 sit in the gaps between, so the starts can't be worked
        // out by a fixed step.
        constexpr int bankLamps[] = {0, 6, 13, 19, 26};
        constexpr int rowStarts[] = {1, 7, 14, 20, 27};
        const int bank = session_.wingBank;
        // The bank indexes this array directly, so it must be 0 to 4.
        Set(bankLamps[bank], Lamp::On);
        Set(33, OnIf((session_.surfaceMode & SessionClass::ScreenTakesPanelKeys) != 0));
        const ButtonWingPage* const page = session_.FindButtonWingPage(bank);
        // Without a page the bank's lamp and lamp 33 are still shown, and the rest stays dark.
        if (page == nullptr) return;
        const int index = session_.GetButtonWingPage(bank);
        Set(12, OnIf(index > 0));
        // Lit while another page follows: of three pages, index 1 lights it and index 2 doesn't.
        Set(25, OnIf(index + 1 < std::ssize(showSettings->paletteLists[static_cast<std::size_t>(bank)])));
        // A look that exists lights its lamp, playing or not. Look 7 of the page is in the second
        // row, third column, so its lamp is 7 + 2 = 9.
        for (int i = 0; i < 25; ++i)
            Set(rowStarts[i / 5] + i % 5, OnIf(FindLookAt(page->lookPage, page->lookOffset + i) != nullptr));
    }

    // Starts dark, and the parts rely on that wherever they return early or skip a lamp.
    LampImage image{};

  private:
    static bool IsOnButtonPage() { return panelDriver->faderMode() == USBDriverClass::FaderMode::ButtonPage; }
    // Squeezes the kinds of blinking into colours, for these lamps are told no more than on or
    // off. Any lit state besides the two blinks named here becomes First.
    static Colour ColourOf(Lamp lamp) {
        if (lamp == Lamp::Off) return Colour::Dark;
        return lamp == Lamp::FastBlink ? Colour::Both : lamp == Lamp::SlowBlink ? Colour::Second : Colour::First;
    }
    // Meant for a look that plays, as Looks has checked: Both then stands for a level above
    // nothing but below full. A bump wins over the level.
    static Colour ColourOf(const LookClass& look) {
        return look.IsBumped() ? Colour::Second : look.GetLevel() >= fullLevel ? Colour::First : Colour::Both;
    }

    void Looks(int place, Width width, Handle page, int first, bool ofEveryType = false) {
        for (int i = 0; i < rowLength; ++i) {
            const LookClass* const look = FindLookAt(page, first + i);
            if (!IsPlaying(look) || (look->type == LookType::None && !ofEveryType)) continue;
            width == Plain ? Set(place + i, Lamp::On) : Set(place + 2 * i, ColourOf(*look));
        }
    }

    SessionClass& session_;
};

enum Needs { Nothing, Driver };

// clang-format off
constexpr struct {
    const char* code;
    Needs needs;  ///< stays dark without it
    // The lambdas capture nothing, so they convert to plain function pointers and the table can be
    // constexpr.
    void (*paint)(Painter& p);
} olderPanels[] = {
    {"WQ2K", Nothing, [](Painter& p) { p.Blackout(0); }},
    {"WQ2J", Nothing, [](Painter& p) { p.Blackout(0); p.Keypad(2); }},
    {"WQ2H", Nothing, [](Painter& p) { p.PageButtons(0, Coloured, 0); p.CueList(32, 0); p.Blackout(42); }},
    {"WQ2G", Nothing, [](Painter& p) { p.Bank(); }},
    {"WQ2F", Nothing, [](Painter& p) { p.PageButtons(0, Plain, 0); p.PageButtons(16, Plain, 24); }},
    {"WQ2E", Nothing, [](Painter& p) { p.CueList(0, 0); p.Blackout(10); p.PageButtons(12, Plain, 16, 8);
                                       p.PageButtons(20, Plain, 40, 8); p.Keypad(28); }},
    {"WQ2D", Nothing, [](Painter& p) { p.CueList(0, 0); p.Blackout(10); p.PageButtons(12, Plain, 0); p.Keypad(28); }},
    {"WQ2C", Driver,  [](Painter& p) { p.Scenes(0, Coloured, 0, 32); p.PageButtons(64, Coloured, 0); }},
    {"WQ2B", Driver,  [](Painter& p) { p.Scenes(0, Plain, 0, 32); p.PageButtons(32, Plain, 0); }},
    {"WQ1M", Driver,  [](Painter& p) { p.Scenes(0, Coloured, 0, 48); p.PageButtons(64, Coloured, 0); }},
    {"WQ1L", Driver,  [](Painter& p) { p.Scenes(0, Plain, 0, 48); p.PageButtons(32, Plain, 0); }},
    {"WQ1K", Driver,  [](Painter& p) { p.Scenes(0, Coloured, 16, 64); p.PageButtons(64, Coloured, 16); }},
    {"WQ1J", Driver,  [](Painter& p) { p.Scenes(0, Plain, 16, 64); p.PageButtons(32, Plain, 16); }},
    {"WQ2A", Driver,  [](Painter& p) { p.Scenes(0, Coloured, 16, 48); p.CueList(68, 0); p.PageSet(78); }},
    {"WQ1N", Driver,  [](Painter& p) { p.CueList(4, 0); p.Scenes(14, Plain, 16, 48); p.PageSet(46); }},
    {"WQ1H", Driver,  [](Painter& p) { p.Scenes(0, Coloured, 32, 80); p.CueList(68, 0); p.PageSet(78); }},
    {"WQ1G", Driver,  [](Painter& p) { p.CueList(4, 0); p.Scenes(14, Plain, 32, 80); p.PageSet(46); }},
    {"WQ1F", Driver,  [](Painter& p) { p.FaderRows(0, 3); }},
    {"WQ1E", Driver,  [](Painter& p) { p.FaderRows(16, 3); }},
    {"WQ1D", Driver,  [](Painter& p) { p.FaderRows(32, 2); p.CueList(64, 1); p.CueList(74, 0); p.FaderMode(84); }},
    {"WQ1C", Driver,  [](Painter& p) { p.PageButtons(0, Coloured, 0, 32); p.CueList(64, 1); p.CueList(74, 0); }},
    {"WQ1B", Driver,  [](Painter& p) { p.CueList(0, 1); p.CueList(10, 0); p.PageButtons(20, Plain, 0, 32); }},
    {"WQ1A", Nothing, [](Painter& p) { p.Set(0, Lamp::On); }},
};

constexpr std::pair<const char*, PanelType> currentPanels[] = {
    {"WQ3A", PanelType::Programming},
    {"WQ3C", PanelType::ProgrammingWithTwoMasters},
    {"WQ3B", PanelType::Looks},
    {"WQ2N", PanelType::LookWing},
    {"WQ2M", PanelType::Playback},
    {"WQ2L", PanelType::ButtonWing},
};
// clang-format on
}  // namespace

std::optional<LampImage> BuildPanelImage(SessionClass& session, const QString& code, int panelId) {
    // The tables are compared as they stand, so their codes must be in capitals.
    const QString wanted = code.toUpper();
    for (const auto& [known, type] : currentPanels) {
        if (wanted == known) return BuildPanelImage(session, type, panelId);
    }
    for (const auto& panel : olderPanels) {
        if (wanted != panel.code) continue;
        Painter painter(session);
        // A known panel whose driver is missing still gets an image, a dark one. The caller can so
        // tell it from an unknown code, which gets none.
        if (panel.needs == Nothing || panelDriver != nullptr) panel.paint(painter);
        return painter.image;
    }
    return {};
}
