#pragma once

#include <optional>
#include <vector>

#include "core/OfShow.h"
#include "programming/softkeys/SoftKey.h"

/// What the operator has chosen on soft keys for the open show.
struct SoftKeyChoices {
    std::uint32_t manufacturer = 0;  ///< whose fixture types are offered; 0: dimmers
    QString storedSelection;         ///< of the key that brings it back
};

/// The two rows of twelve soft keys of a session, which offer what fits the work at hand. The upper row follows the
/// session and its command line; the lower one offers what may be chosen for that. Guarded by the engine lock.
class SoftKeysClass : public OfShow<SoftKeyChoices> {
  public:
    enum Row { Upper, Lower };
    static constexpr int keyCount = 12;

    explicit SoftKeysClass(SessionClass& session) : session_(session) {}

    /// Makes both rows fit. Belongs after every key, and before the labels are read when others may have changed what
    /// the operator works on.
    void Update();
    /// Begins anew with the first pages, and without a tool.
    void Restart();

    /// What a key of the rows types; none when it types nothing. Other keys come back as they are.
    KeyStroke HandleKey(const KeyStroke& stroke);
    /// Presses the tool again that was pressed last. Without one the operator chooses.
    KeyStroke RepeatTool();

    /// Counted from 0; empty where there is no key. Marks stand before the text: "]" for a key that does nothing now,
    /// "+" for one that does something else with Shift, "~" for one that opens a page, "^" for what is on. A colour may
    /// stand behind it, as in "Red^FF0000".
    QString GetKeyLabel(Row row, int key) const;
    /// Moves whenever a key of the row looks different.
    int changeStamp(Row row) const { return rows_[row].changeStamp; }

    /// Opens a page in the lower row. It stays until the operator types something else.
    void OpenPage(SoftKeyPage page);
    /// Ends what is being typed, and asks the screen for a view. Where the session has a mode for it, it changes to
    /// that; the choice of effects is offered in the lower row.
    void AskScreen(ScreenRequest request);
    /// The last one.
    ScreenRequest screenRequest() const { return screenRequest_; }

  private:
    struct ShownRow {
        SoftKeyPage page = SoftKeyPage::Nothing;
        std::vector<SoftKeyPair> keys;
        int changeStamp = 0;
    };
    /// Pages with more keys than fit have a last key that turns to the others.
    struct Turn {
        const char* label;
        int firstKey;
    };
    static std::optional<Turn> FindTurn(const ShownRow& row, int firstKey, bool isShiftHeld);

    /// Makes the keys of a row anew; returns the page that the lower one should show.
    SoftKeyPage Fill(Row row);
    int& FirstKeyOf(SoftKeyPage page) { return firstKeys_[static_cast<std::size_t>(page)]; }
    int FirstKeyOf(SoftKeyPage page) const { return firstKeys_[static_cast<std::size_t>(page)]; }
    const SoftKeyPair* FindKey(Row row, int key) const;
    KeyStroke PressKey(Row row, int key, KeyEvent event, bool isTap);
    KeyStroke Press(const SoftKey& key, KeyEvent event, bool isTap, bool isRepeated = false);

    SessionClass& session_;
    std::array<ShownRow, 2> rows_;
    std::array<int, softKeyPageCount> firstKeys_{};  ///< the first that the row shows
    std::vector<SoftKeyPair> scratch_;
    /// What went down comes up again, though the row may show something else by then.
    std::array<std::array<SoftKey, keyCount>, 2> heldKeys_;
    bool wasShiftHeld_ = false;
    std::optional<int> openedAt_;  ///< the command line's change stamp when a key opened the lower page
    SoftKey tool_;
    ScreenRequest screenRequest_ = ScreenRequest::None;
};
