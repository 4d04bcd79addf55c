/*
 * Runs an entry line with on-screen keys, a validator and two ways to end. begin sets the format
 * and the text, and activate gives the line the focus. Screen keys come through processKeyPress
 * and the repeat timer to typeKey, while the PC's typing keys go to the line itself. OK, Cancel
 * and the keys that stand for them meet in buttonDownOkCancel, which calls accept or emits
 * editingCancelled.
 */
#include "bramble_ui/prompts/EntryPanel.h"

#include <QKeyEvent>

#include "bramble_ui/widgets/Anchored.h"
#include "bramble_ui/widgets/Resources.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/ConsoleControls.h"
#include "core/LogFileClass.h"

namespace {
// The living panels, entered by the constructor and erased by the destructor. The list owns none
// of them.
std::vector<EntryPanel*> allEntries;

QFont keyFont() {
    QFont font = theme().font22px;
    font.setPixelSize(44);
    return font;
}
}  // namespace

class EntryPanel::Validator : public QValidator {
  public:
    explicit Validator(EntryPanel* panel) : QValidator(panel), panel_(*panel) {}
    // An empty line is accepted without asking judge, so the operator can delete everything under
    // any format.
    State validate(QString& text, int&) const override { return text.isEmpty() ? Acceptable : panel_.judge(text); }

  private:
    const EntryPanel& panel_;
};

EntryPanel* EntryPanel::visibleEntry() {
    EntryPanel* found = nullptr;
    for (EntryPanel* panel : allEntries) {
        const bool isKeyboard = panel->format_.editor == FieldFormat::Editor::Keyboard;
        // A keypad is taken only when nothing was found yet, while a keyboard replaces an earlier
        // find. So the order in which the two were created doesn't matter.
        if (panel->isVisible() && (found == nullptr || isKeyboard)) found = panel;
    }
    return found;
}

EntryPanel::EntryPanel(const QRectF& rect, QGraphicsItem* parentItem, int hintControl, Repeat repeat)
    : BasePanel(nullptr, rect, parentItem), repeat_(repeat) {
    setHeaderHeight(40);
    setHintControlId(hintControl);
    // Without this flag a graphics item can't take the focus and gets no key events.
    setFlag(ItemIsFocusable);
    connect(&repeatTimer_, &QTimer::timeout, this, &EntryPanel::buttonDownKeyRepeat);
    allEntries.push_back(this);
}

EntryPanel::~EntryPanel() { std::erase(allEntries, this); }

void EntryPanel::build() {
    caption_ = new GraphicsItemText(headerRegion(), theme().font18px);
    caption_->centreInParent();
    entry_ = new GraphicsItemLineEdit(QRectF(0, 0, mainWidth(), entryHeight), mainRegion());
    entry_->setBrush(theme().entryColor);
    entry_->setPen(QPen(theme().backgroundColor));
    entry_->setFont(keyFont());
    entry_->setClearPixmap(ui::icon(":/images/gray-circle-white-x.png"));
    entry_->setValidator(new Validator(this));
}

GraphicsButton* EntryPanel::addKey(const QRectF& place, const QString& id, const QString& icon) {
    auto* const key = new GraphicsButton(place, mainRegion(), icon.isEmpty() ? id : QString(), id);
    key->setTextFont(keyFont());
    key->setPixmap(ui::icon(icon, QSize(64, 64)));
    connect(key, &GraphicsButton::buttonDown, this, &EntryPanel::processKeyPress);
    connect(key, &GraphicsButton::buttonUp, this, &EntryPanel::processKeyRelease);
    return key;
}

void EntryPanel::addAnswerKey(const QRectF& place, Answer answer) {
    const bool isOk = answer == Ok;
    auto* const key = new GraphicsButton(place, mainRegion(), {}, int(answer), isOk ? "OK" : "Cancel");
    key->setPixmap(ui::icon(isOk ? ":/images/icons/ok.png" : ":/images/icons/cancel.png", QSize(64, 64)));
    connect(key, &GraphicsButton::buttonDown, this, &EntryPanel::buttonDownOkCancel);
}

void EntryPanel::begin(const QString& caption, const QString& text, PanelFieldDataFormat format) {
    // The format comes before the text, because judge may need it as soon as the text changes.
    format_ = fieldFormat(format);
    lastKey_.clear();
    caption_->setText(caption);
    // Emptied first, so that a refused text doesn't leave the former one standing.
    entry_->clear();
    using Echo = GraphicsItemLineEdit::EchoMode;
    entry_->setEchoMode(format_.has(FieldFormat::Hidden) ? Echo::Password : Echo::Normal);
    entry_->setText(text);
    entry_->selectAll();
}

void EntryPanel::activate(QVariant context) {
    BasePanel::activate(context);
    entry_->setFocus();
}

void EntryPanel::buttonDown(QVariant key) {
    // Only these two pass. Another console code could equal Cancel or Ok, which are 0 and 1, and
    // would end the entry.
    if (key == ConsoleKey::edit || key == ConsoleKey::release) buttonDownOkCancel(key);
}

void EntryPanel::keyPressEvent(QKeyEvent* event) {
    if (!isVisible()) return event->ignore();
    if (event->key() == Qt::Key_Escape) {
        buttonDownOkCancel(ConsoleKey::release);
    } else if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) {
        buttonDownOkCancel(ConsoleKey::edit);
    } else {
        entry_->keyPressEvent(event);
    }
    // Accepted even when the line had no use for the key, so that it goes no further.
    event->accept();
}

void EntryPanel::buttonDownOkCancel(const QVariant& value) {
    // toInt gives 0 for a value that is no number, and 0 is Cancel.
    const int code = value.toInt();
    if (code == Ok || code == ConsoleKey::edit) {
        // Stopped before accept, so that a key still held can't type into a finished entry.
        repeatTimer_.stop();
        accept();
    } else if (code == Cancel || code == ConsoleKey::release) {
        engineLog.Write(kind() + " edit cancelled", LogCode::Input);
        repeatTimer_.stop();
        emit editingCancelled();
    }
}

void EntryPanel::processKeyPress(const QVariant& key) {
    lastKey_ = key.toString();
    typeKey(lastKey_);
    entry_->setFocus();
    // A second key pressed while the timer runs doesn't restart the delay: it is now lastKey_, and
    // the next tick types it.
    if (!repeatTimer_.isActive() && repeats(lastKey_)) repeatTimer_.start(repeat_.first);
}

void EntryPanel::buttonDownKeyRepeat() {
    // Ends the repeat when no release has come: begin has cleared lastKey_, or the panel was
    // hidden while the key was held.
    if (lastKey_.isEmpty() || !isVisible()) return repeatTimer_.stop();
    typeKey(lastKey_);
    // The first, separate wait is over. The key now repeats at this interval until a new start
    // sets the first one again.
    repeatTimer_.setInterval(repeat_.next);
}

void EntryPanel::typeKey(const QString& id) {
    const bool isLeft = id == "LEFT";
    if (id == "BACK") {
        entry_->backspace();
    } else if (!isLeft && id != "RIGHT") {
        entry_->insert(id);
    } else if (entry_->hasSelectedText()) {
        // A selection collapses to one of its ends: with "bc" selected in "abcd", LEFT goes to 1
        // and RIGHT to 1 + 2 = 3.
        entry_->setCursorPosition(entry_->selectionStart() + (isLeft ? 0 : int(entry_->selectedText().size())));
    } else {
        entry_->cursorForward(false, isLeft ? -1 : 1);
    }
}
