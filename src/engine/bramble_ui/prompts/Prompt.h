#pragma once

#include <QPointer>
#include <deque>
#include <functional>

#include "bramble_ui/prompts/PanelUtility_MessageBox.h"
#include "bramble_ui/widgets/PanelFieldDataFormat.h"

class PanelUtility_DateTimeEditor;
class PanelUtility_Numpad;
class PanelUtility_QWERTY;
class PopupHost;
class QKeyEvent;

/// How every panel asks the operator: it owns the keyboard, the keypad, the date editor and the message box. Each of
/// the four has one question at most; a message waits until the one before it is answered. Its answer goes once to
/// whoever asked, after the pop-up has closed, so the answer may ask the next question. A question that is replaced by
/// another, is taken down, or whose asker is gone, is never answered. The tab panel owns the one that prompt() gives.
/// GUI thread only.
class Prompt : public QObject {
  public:
    using Action = std::function<void()>;
    using ValueTaker = std::function<void(const QVariant&)>;
    enum class Answer { Ok, Yes, No, Cancel };

    Prompt(PopupHost& host, BasePanel* root, const QRectF& rect, QGraphicsItem* parentItem);
    ~Prompt() override;

    void askText(QObject* asker, const QString& caption, const QString& initial, PanelFieldDataFormat format,
                 std::function<void(const QString&)> done, Action cancelled = {});
    void askNumber(QObject* asker, const QString& title, const QVariant& initial, PanelFieldDataFormat format,
                   ValueTaker done, Action cancelled = {});
    struct DateTimeField {
        QVariant value;  ///< a QDateTime, a QDate, a QTime, or an int for a mask of weekdays; the answer is of its type
        bool isTimecode = false;
        bool isTwelveHour = false;
    };
    void askDateTime(QObject* asker, const QString& title, const DateTimeField& field, ValueTaker done,
                     Action cancelled = {});

    /// Accept answers as Yes.
    void ask(QObject* asker, MessageBoxMode mode, const QString& text, std::function<void(Answer)> answered);
    void askYesNo(QObject* asker, const QString& text, Action yes, Action no = {});
    /// A message with this text is open, or waits.
    bool isSaid(const QString& text) const;
    /// Its reason has gone; nobody is answered.
    void withdraw(const QString& text);
    /// A box with OK. What one says that is open or waits is not said again, and only the newest wait.
    void showMessage(const QString& text);

    /// Stands for one showing of the box: what is done with it afterwards does nothing once the box says something
    /// else.
    enum class Notice : int {};
    Notice showWait(const QString& text);
    /// With `cancelled` the box has a Cancel button.
    Notice showProgress(QObject* asker, const QString& text, Action cancelled = {});
    void setProgress(Notice notice, double fraction);
    /// Nobody is answered.
    void close(Notice notice);

    /// One of the pop-ups is open for the asker, or is just closing: an activation then is a return, not a new visit.
    bool isAsking(const QObject* asker) const;
    /// A keyboard or keypad is on screen, be it the lock screen's own.
    bool isEntryOpen() const;
    /// Types a press of the PC keyboard there, and says whether it did.
    bool takeKeyEvent(QKeyEvent* event);

  private:
    struct Question {
        BasePanel* popup = nullptr;
        QPointer<QObject> asker{};
        ValueTaker done{};
        Action cancelled{};
    };
    template <class Popup>
    Popup* adopt(Popup* popup, Question& question);
    void open(Question& question, QObject* asker, ValueTaker done, Action cancelled);
    /// An invalid value cancels.
    void answer(Question& question, const QVariant& value);

    struct Message {
        QPointer<QObject> asker;
        MessageBoxMode mode;
        QString text;
        std::function<void(Answer)> answered;
    };
    void show(const Message& message);
    void askNext();
    Notice notify(QObject* asker, MessageBoxMode mode, const QString& text, std::function<void(Answer)> answered);

    PopupHost& host_;
    std::deque<Message> waiting_;  ///< until the question before them is answered
    Question text_, number_, dateTime_, message_;
    PanelUtility_DateTimeEditor* const dateTimeEditor_;
    PanelUtility_QWERTY* const keyboard_;
    PanelUtility_Numpad* const keypad_;
    PanelUtility_MessageBox* const messageBox_;
    const QObject* beingAnswered_ = nullptr;
    int notices_ = 0;
};

/// Only while there is a touch screen.
Prompt& prompt();
