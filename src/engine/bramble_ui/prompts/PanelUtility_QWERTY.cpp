/*
 * Takes text from on-screen keys that change their letters with what is being typed. display
 * starts an edit and picks the first layout; after that each move of the cursor, Shift or the
 * number key picks the next through setLayout, the one place that relabels the keys. judge tests
 * the text against the field's format, and accept completes it, logs it and sends it off. build
 * has to run first, as setLayout writes to the keys it makes.
 */
#include "bramble_ui/prompts/PanelUtility_QWERTY.h"

#include "bramble_ui/widgets/Resources.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/ConsoleControls.h"
#include "core/LogFileClass.h"

using namespace std::chrono_literals;
using Rule = FieldFormat::Rule;

namespace {
constexpr int hintControl = 4004;
/// Three rows of letter keys: how many keys each has, and at which cell it begins.
constexpr std::pair<int, double> letterRows[] = {{10, 0}, {9, 0.5}, {8, 1}};
// Both strings need one character for each letter key, 10 + 9 + 8 = 27, in the order in which
// build adds the keys.
const QString capitals = "QWERTYUIOPASDFGHJKLZXCVBNM.";
const QString symbols = "1234567890@#+&-()[]!|<>{}:.";

// Covers plain ranges such as 'a' to 'z'; an accented letter is in none of them and leaves the
// layout as it is.
bool isBetween(QChar letter, char first, char last) { return letter >= first && letter <= last; }
}  // namespace

PanelUtility_QWERTY::PanelUtility_QWERTY(const QRectF& rect, QGraphicsItem* parentItem)
    : EntryPanel(rect, parentItem, hintControl, {400ms, 200ms}) {}

void PanelUtility_QWERTY::build() {
    EntryPanel::build();
    const int width = mainWidth() / 10;
    const int height = (mainHeight() - entryHeight) / 4;
    const auto cell = [&](double column, int row, int columns = 1) {
        return QRectF(column * width, entryHeight + row * height, columns * width - theme().gap, height - theme().gap);
    };
    for (int row = 0; const auto& [count, first] : letterRows) {
        // The keys are made blank and get label and value from setLayout. The second row begins
        // half a cell in, so its fourth key stands at column 3.5.
        for (int key = 0; key < count; ++key) letterKeys_.push_back(addKey(cell(first + key, row), {}));
        ++row;
    }
    addKey(cell(0, 2), "LEFT", ":/images/left arrow key.png");
    addKey(cell(9, 2), "RIGHT", ":/images/right arrow key.png");
    addAnswerKey(cell(0, 3), Cancel);
    shiftKey_ = addKey(cell(1, 3), "SHIFT");
    shiftKey_->setText("Shift");
    spaceKey_ = addKey(cell(2, 3, 5), " ", ":/images/space graphic.png");
    numbersKey_ = addKey(cell(7, 3), "NUMBERS");
    numbersKey_->setTextFont(theme().font22px);
    addKey(cell(8, 3), "BACK", ":/images/backspace key.png");
    addAnswerKey(cell(9, 3), Ok);
    // Has to wait for the Shift and number keys, which it also relabels.
    setLayout(layout_);
    connect(&entry(), &GraphicsItemLineEdit::cursorPositionChanged, this, &PanelUtility_QWERTY::cursorPositionChanged);
}

void PanelUtility_QWERTY::display(const QString& caption, const QString& initialValue, PanelFieldDataFormat code) {
    // Comes before the log line, because forLog asks the format of the current edit whether the
    // text is hidden.
    begin(caption, initialValue, code);
    engineLog.Write("Display Keyboard " + caption + " [" + forLog(initialValue) + "]", LogCode::Input);
    // Called directly, so that the layout suits the opening text even if the cursor has not moved.
    // A capitals lock from an earlier edit carries over here.
    format().allowsCapitals() ? cursorPositionChanged() : setLayout(Layout::Small);
    const bool isLogged = !format().has(FieldFormat::Hidden);
    for (GraphicsButton* key : letterKeys_) key->setLogged(isLogged);
    spaceKey_->setLogged(isLogged);
}

void PanelUtility_QWERTY::buttonDown(QVariant key) {
    ConsoleKey::IsShift(key.toInt()) ? processKeyPress("SHIFT") : EntryPanel::buttonDown(key);
}

void PanelUtility_QWERTY::typeKey(const QString& id) {
    const EngineTime now = GetEngineTimeMs();
    const bool isDouble = shiftPressed_ && now - *shiftPressed_ < 500ms;
    // Any key clears the time, so only two Shifts in a row within half a second count as double.
    // From small letters, Shift at 0 ms gives one capital and again at 300 ms locks capitals; one
    // more at 900 ms is single and returns to small letters.
    shiftPressed_.reset();
    if (id == "SHIFT") {
        shiftPressed_ = now;
        setLayout(isDouble ? Layout::Capitals : layout_ == Layout::Small ? Layout::OneCapital : Layout::Small);
    } else if (id == "NUMBERS") {
        setLayout(layout_ == Layout::Symbols ? Layout::Small : Layout::Symbols);
    } else {
        EntryPanel::typeKey(id);
    }
}

/// The letters before the cursor choose the layout for the next one.
void PanelUtility_QWERTY::cursorPositionChanged() {
    // The lock outlasts typing; setting it again lets setLayout drop it if the field allows no
    // capitals.
    if (layout_ == Layout::Capitals) return setLayout(layout_);
    // The two spaces let the last two characters be read even from an empty text, and make its
    // start look like the start of a word.
    const QString before = "  " + entry().text().left(entry().cursorPosition());
    const QChar last = before.back();
    // After "J" the next letter is to be small. After "JO" the layout stays as it is, since
    // somebody is typing capitals on purpose.
    const bool isFirstCapital = isBetween(last, 'A', 'Z') && !isBetween(before[before.size() - 2], 'A', 'Z');
    if ((last == ' ' || last == '.') && format().allowsCapitals()) {
        setLayout(Layout::OneCapital);
    } else if (isFirstCapital || isBetween(last, 'a', 'z')) {
        setLayout(Layout::Small);
    } else if (isBetween(last, '0', '9')) {
        setLayout(Layout::Symbols);
    }
}

void PanelUtility_QWERTY::setLayout(Layout layout) {
    // A field without capitals falls back to small letters whatever was asked for, but symbols are
    // open to every field.
    layout_ = layout == Layout::Symbols || format().allowsCapitals() ? layout : Layout::Small;
    const QString labels = layout_ == Layout::Symbols ? symbols
                           : layout_ == Layout::Small ? capitals.toLower()
                                                      : capitals;
    for (qsizetype place = 0; GraphicsButton * key : letterKeys_) {
        key->setText(labels[place++]);
        // The value follows the label, so a press types the character that is shown.
        key->setButtonValue(key->text());
    }
    const char* const icon = layout_ == Layout::OneCapital ? ":/images/arrow key uppercase.png"
                             : layout_ == Layout::Capitals ? ":/images/arrow key uppercase lock.png"
                                                           : ":/images/arrow key lowercase.png";
    shiftKey_->setPixmap(ui::icon(icon, QSize(64, 64)));
    numbersKey_->setText(layout_ == Layout::Symbols ? "ABC" : "123");
}

QValidator::State PanelUtility_QWERTY::judge(QString& text) const {
    static const QRegularExpression small(R"(\A[a-z0-9]*\z)");
    static const QRegularExpression showName(R"(\A(?!.*[@<>+/\\:])['’#!\p{Pd}\p{L}\p{M}\p{N}_*()-{}&$%(\s*)]+\z)",
                                             QRegularExpression::DotMatchesEverythingOption);
    static const QRegularExpression bytes(R"(\A(0[xX][a-fA-F0-9]{2}\s){0,32}\z)");
    const auto state = [](bool isAllowed) { return isAllowed ? QValidator::Acceptable : QValidator::Invalid; };
    const bool isPassword = format().code == PanelFieldDataFormat::Password;
    // A longest text of 0 means no limit.
    if (format().longestText > 0 && text.size() > format().longestText) return QValidator::Invalid;
    switch (format().rule) {
        case Rule::SmallLettersAndDigits:
            // Caps Lock, or a password that somebody remembers with capitals: they count as small letters.
            return state(small.match(isPassword ? text.toLower() : text).hasMatch());
        case Rule::ShowName:
            return state(showName.match(text).hasMatch());
        case Rule::HexBytes: {
            // Each byte needs a space behind it to be complete. "0x9" and "0x90 0" can still
            // become valid and are Intermediate, "0x90 " is Acceptable, and "0x9z" matches in
            // neither way and is refused.
            const auto found = bytes.match(text, 0, QRegularExpression::PartialPreferCompleteMatch);
            return found.hasPartialMatch() ? QValidator::Intermediate : state(found.hasMatch());
        }
        default:
            return state(format().rule == Rule::AnyText);
    }
}

void PanelUtility_QWERTY::accept() {
    QString text = entry().text();
    // Nothing is emitted for an empty required field, so the edit stays open.
    if (text.isEmpty() && format().has(FieldFormat::Required)) return;
    if (format().rule == Rule::HexBytes) {
        // Supplies the space that the last byte needs: "0x90" becomes "0x90 ", and "0x90 0x" is
        // filled up to "0x90 0x00 ". Reading the text back makes sure that what is sent is what
        // the entry holds.
        entry().setText(text + (text.endsWith("0x", Qt::CaseInsensitive) ? "00 " : " "));
        text = entry().text();
    }
    // The copy in text still goes to the asker after the entry is emptied.
    if (format().has(FieldFormat::Hidden)) entry().clear();
    engineLog.Write("Keyboard edit complete  [" + forLog(text) + "]", LogCode::Input);
    emit editingComplete(text);
}
