#pragma once

#include <QObject>
#include <QStringList>
#include <QTimer>
#include <memory>

#include "EngineThreads.h"
#include "core/ScreenLink.h"

/// The engine as one object: the program's entry makes it, starts it and closes it, all on the GUI thread. It watches
/// for requests to end the program, which any thread may make, and passes them on.
class qvengine_qt : public QObject {
    Q_OBJECT

  public:
    explicit qvengine_qt(const QStringList& arguments, ScreenLink& screen = noScreen);
    ~qvengine_qt() override;

    /// Starts the engine and opens the show that the arguments name. Returns why it cannot start, for the operator to
    /// read; empty on success.
    QString StartEngine();

  public slots:
    /// The ordered shut-down; it runs once, however often it is asked for.
    void CloseEngine();

  signals:
    /// Somebody wants the program to end: an operator, who may still be asked, or a signal or the computer's end.
    void endRequested(bool isSomebodyThere);

  private:
    enum class Power { Stay, Restart, Off };

    void TimerEvent();
    void ReadSwitches();
    void ReadShowSwitches();

    const QStringList arguments_;
    ScreenLink& screen_;
    QTimer statusTimer_;
    std::unique_ptr<EngineLoopThread> loopThread_;
    Power power_ = Power::Stay;
    bool isRunning_ = false;
};

/// The system ends the program, not its operator: nobody has chosen to give up what is unsaved.
inline std::atomic<bool> endedBySignal = false;
