/*
 * Puts questions to the operator through four pop-ups that are built once and then reused, and
 * carries the answer back to a callback of the asker. An ask fills its pop-up, open() records who
 * asked and shows it, and a signal of the pop-up leads to answer(), which closes it before the
 * callback runs. Only the message box has a queue; a new text, number or date question takes the
 * place of the one before it. Each showing of the box is counted, so that the holder of a Notice
 * can change or close only what it put up itself.
 */
#include "bramble_ui/prompts/Prompt.h"

#include <QKeyEvent>
#include <QScopedValueRollback>

#include "bramble_ui/frame/PopupHost.h"
#include "bramble_ui/prompts/PanelUtility_DateTimeEditor.h"
#include "bramble_ui/prompts/PanelUtility_Numpad.h"
#include "bramble_ui/prompts/PanelUtility_QWERTY.h"

namespace {
// Set by the constructor and cleared by the destructor; prompt() may be called only in between.
Prompt* theOne = nullptr;

/// A script may go on for a whole night, and somebody has to touch each of its messages away.
constexpr int mostWaitingMessages = 10;

/// The others only tell of work that is being done.
bool needsAnswer(MessageBoxMode mode) {
    using enum MessageBoxMode;
    return mode != Wait && mode != Progress && mode != ProgressCancel;
}
}  // namespace

Prompt& prompt() { return *theOne; }

// Runs in the constructor's initialiser list and writes to a Question, so the Question members
// must stay declared before the pop-up pointers.
template <class Popup>
Popup* Prompt::adopt(Popup* popup, Question& question) {
    popup->build();
    popup->setVisible(false);
    question.popup = popup;
    // A pop-up without this signal is adopted just the same. The empty QVariant is what answer()
    // takes for a cancel.
    if constexpr (requires { &Popup::editingCancelled; }) {
        connect(popup, &Popup::editingCancelled, this, [this, &question] { answer(question, {}); });
    }
    return popup;
}

Prompt::Prompt(PopupHost& host, BasePanel* root, const QRectF& rect, QGraphicsItem* parentItem)
    : host_(host),
      dateTimeEditor_(adopt(new PanelUtility_DateTimeEditor(root, rect, parentItem), dateTime_)),
      keyboard_(adopt(new PanelUtility_QWERTY(rect, parentItem), text_)),
      keypad_(adopt(new PanelUtility_Numpad(rect, parentItem), number_)),
      messageBox_(adopt(new PanelUtility_MessageBox(root, rect, parentItem), message_)) {
    theOne = this;
    connect(keyboard_, &PanelUtility_QWERTY::editingComplete, this,
            [this](const QString& text) { answer(text_, text); });
    connect(keypad_, &PanelUtility_Numpad::editingComplete, this,
            [this](const QVariant& value) { answer(number_, value); });
    connect(dateTimeEditor_, &PanelUtility_DateTimeEditor::editingComplete, this,
            [this] { answer(dateTime_, dateTimeEditor_->value()); });
    using Box = PanelUtility_MessageBox;
    for (const auto& button : {std::pair(&Box::okPressed, Answer::Ok),
                               {&Box::yesPressed, Answer::Yes},
                               {&Box::noPressed, Answer::No},
                               {&Box::cancelPressed, Answer::Cancel}}) {
        // The answer goes first: when its callback asks again, that follow-up gets the free box,
        // and askNext() leaves the waiting messages where they are.
        connect(messageBox_, button.first, this, [this, button] {
            answer(message_, int(button.second));
            askNext();
        });
    }
}

Prompt::~Prompt() { theOne = nullptr; }

void Prompt::open(Question& question, QObject* asker, ValueTaker done, Action cancelled) {
    // A question still open here loses its callbacks uncalled; only the pop-up pointer is carried
    // over.
    question = {question.popup, asker, std::move(done), std::move(cancelled)};
    host_.showPopup(question.popup);
}

void Prompt::answer(Question& question, const QVariant& value) {
    // Emptied before anything else runs, so a callback may open the same question again without
    // having it wiped, and a second answer finds no asker.
    const Question asked = std::exchange(question, {question.popup});
    {
        // The question is already empty while the pop-up closes; this keeps isAsking() true for
        // the asker until then, and ends before the callback runs.
        const QScopedValueRollback<const QObject*> closing(beingAnswered_, asked.asker);
        host_.closePopup(asked.popup);
    }
    // The QPointer is null once the asker has been destroyed, even if that happened during
    // closePopup(); callbacks that may refer to it are then not run.
    if (asked.asker == nullptr) return;
    if (value.isValid() && asked.done) asked.done(value);
    if (!value.isValid() && asked.cancelled) asked.cancelled();
}

void Prompt::askText(QObject* asker, const QString& caption, const QString& initial, PanelFieldDataFormat format,
                     std::function<void(const QString&)> done, Action cancelled) {
    keyboard_->display(caption, initial, format);
    open(
        text_, asker, [done](const QVariant& text) { done(text.toString()); }, std::move(cancelled));
}

void Prompt::askNumber(QObject* asker, const QString& title, const QVariant& initial, PanelFieldDataFormat format,
                       ValueTaker done, Action cancelled) {
    keypad_->display(title, initial, format);
    open(number_, asker, std::move(done), std::move(cancelled));
}

void Prompt::askDateTime(QObject* asker, const QString& title, const DateTimeField& field, ValueTaker done,
                         Action cancelled) {
    dateTimeEditor_->edit(field.value, field.isTimecode);
    dateTimeEditor_->setTwelveHourMode(field.isTwelveHour);
    dateTimeEditor_->setTitle(title);
    open(dateTime_, asker, std::move(done), std::move(cancelled));
}

void Prompt::ask(QObject* asker, MessageBoxMode mode, const QString& text, std::function<void(Answer)> answered) {
    const bool isAsking = host_.isPopupOpen(messageBox_) && needsAnswer(messageBox_->mode());
    // A box that only shows work gives way to whatever comes next. With a YesNo box open, an Ok
    // message waits and a Wait message is dropped; with a Wait box open, either replaces it.
    if (!isAsking) return show({asker, mode, text, std::move(answered)});
    // Work that is only shown goes on behind the question.
    if (needsAnswer(mode)) waiting_.push_back({asker, mode, text, std::move(answered)});
}

bool Prompt::isSaid(const QString& text) const {
    // The box keeps its text after closing, so the text counts only while the pop-up is open.
    const bool isShown = host_.isPopupOpen(messageBox_) && messageBox_->text() == text;
    return isShown || std::ranges::find(waiting_, text, &Message::text) != waiting_.end();
}

void Prompt::withdraw(const QString& text) {
    // The waiting copies go first. After that isSaid() can be true only of the open box, and
    // closing it cannot bring up the same text again.
    std::erase_if(waiting_, [&text](const Message& message) { return message.text == text; });
    if (isSaid(text)) close(Notice(notices_));
}

void Prompt::showMessage(const QString& text) {
    if (isSaid(text)) return;
    // Messages of showMessage() carry this object as their asker, so the limit never drops a
    // question that a panel has asked.
    const auto isOfThese = [this](const Message& message) { return message.asker == this; };
    if (std::ranges::count_if(waiting_, isOfThese) == mostWaitingMessages) {
        // With ten waiting, the oldest of them makes room for the new one.
        waiting_.erase(std::ranges::find_if(waiting_, isOfThese));
    }
    ask(this, MessageBoxMode::Ok, text, {});
}

void Prompt::askNext() {
    // A message whose asker is gone is skipped and leaves the box closed, so the loop goes on to
    // the next; a shown one ends it.
    while (!waiting_.empty() && !host_.isPopupOpen(messageBox_)) {
        const Message next = std::move(waiting_.front());
        waiting_.pop_front();
        if (next.asker != nullptr) show(next);
    }
}

void Prompt::show(const Message& message) {
    const auto& [asker, mode, text, answered] = message;
    // From here on, every Notice given out earlier is stale.
    ++notices_;
    messageBox_->setMode(mode);
    messageBox_->setText(text);
    // The callback is copied, because the message belongs to the caller and may be gone by the
    // time a button is pressed.
    const auto done = [answered = answered](const QVariant& button) {
        if (answered) answered(Answer(button.toInt()));
    };
    // There is no cancel action, so close() can pass an empty value without anybody being
    // answered.
    open(message_, asker, done, {});
}

void Prompt::askYesNo(QObject* asker, const QString& text, Action yes, Action no) {
    ask(asker, MessageBoxMode::YesNo, text, [yes, no](Answer answer) {
        // Every answer but Yes counts as No, and an empty action is passed over.
        if (const Action& chosen = answer == Answer::Yes ? yes : no) chosen();
    });
}

Prompt::Notice Prompt::showWait(const QString& text) { return notify(this, MessageBoxMode::Wait, text, {}); }

/// None while a question is open.
Prompt::Notice Prompt::notify(QObject* asker, MessageBoxMode mode, const QString& text,
                              std::function<void(Answer)> answered) {
    // The count rises only if ask() shows the box. From 4 to 5 gives Notice 5; still 4 gives -1,
    // which matches no showing, as the count starts at 0 and goes up.
    const int before = notices_;
    ask(asker, mode, text, std::move(answered));
    return Notice(notices_ == before ? -1 : notices_);
}

Prompt::Notice Prompt::showProgress(QObject* asker, const QString& text, Action cancelled) {
    const auto mode = cancelled ? MessageBoxMode::ProgressCancel : MessageBoxMode::Progress;
    return notify(asker, mode, text, [cancelled](Answer) {
        if (cancelled) cancelled();
    });
}

void Prompt::setProgress(Notice notice, double fraction) {
    if (notice == Notice(notices_)) messageBox_->setProgress(fraction);
}

void Prompt::close(Notice notice) {
    // Notice 5 closes nothing once the sixth showing has begun, so finished work cannot take down
    // a question that replaced its box.
    if (notice != Notice(notices_)) return;
    answer(message_, {});
    askNext();
}

bool Prompt::isAsking(const QObject* asker) const {
    const auto isOpenFor = [&](const Question* question) {
        return question->asker == asker && host_.isPopupOpen(question->popup);
    };
    return asker == beingAnswered_ ||
           std::ranges::any_of(std::array{&text_, &number_, &dateTime_, &message_}, isOpenFor);
}

bool Prompt::isEntryOpen() const { return EntryPanel::visibleEntry() != nullptr; }

bool Prompt::takeKeyEvent(QKeyEvent* event) {
    // A release goes on: it may belong to a console key that was pressed before the entry opened.
    EntryPanel* const entry = event->type() == QEvent::KeyPress ? EntryPanel::visibleEntry() : nullptr;
    if (entry != nullptr) entry->keyPressEvent(event);
    // True for each press while an entry is visible, whether or not the entry made use of the key.
    return entry != nullptr;
}
