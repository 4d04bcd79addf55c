#pragma once

#include <QKeyEvent>
#include <QSet>
#include <QTimer>

#include "core/ConsoleControls.h"

/// The console's key for which a key of the PC keyboard stands; -1 when there is none.
ConsoleKeyCode lookupKeyboardKey(int qtKey);
/// What a key of the console does in that DisplayState, and which PC keys work it; empty when there is nothing to say.
QString keyToolTip(ConsoleKeyCode code, int displayState);

/// Lets the PC keyboard work the console's keys. A key that is held is one press, and letting it go releases the
/// console key that it pressed, whatever the modifiers are by then and whoever takes the keyboard meanwhile. PC keys
/// that stand for the same console key hold it together.
class PcKeyboard : public QObject {
    Q_OBJECT

  public:
    /// To be made after every other filter of the application that may take a key's release.
    explicit PcKeyboard(QObject* parent);

    /// For the events that reach the main window; false when the key stands for nothing.
    bool press(const QKeyEvent& event);
    bool release(const QKeyEvent& event);
    /// The window has lost the keyboard, and will hear of no release.
    void releaseAll();

  signals:
    void keyChanged(ConsoleKeyCode code, bool isDown);

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    struct Release {
        quint32 key;
        quint64 time;
    };

    bool isRepeat(const QKeyEvent& press) const;
    bool isEndOfTyping(const QKeyEvent& event);
    bool isHeld(ConsoleKeyCode code) const;
    void letGo(quint32 key);
    void finishRelease();
    void filterFirst();

    QMap<quint32, ConsoleKeyCode> held_;  ///< by the PC's key
    QSet<quint32> typing_;                ///< the keys whose press went to a keyboard or keypad of the screen
    std::optional<Release> lastRelease_;
    QTimer releaseTimer_;  ///< runs while the last release may still turn out to be half of a repeat
};
