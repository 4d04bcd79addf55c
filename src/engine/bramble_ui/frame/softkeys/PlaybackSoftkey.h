#pragma once

#include "bramble_ui/frame/softkeys/Softkey.h"
#include "bramble_ui/frame/softkeys/TapTempo.h"

/// A soft key that works on the playlist of the left or the right playback, whichever that is at the moment. A key
/// outside a PlaylistSoftkeys shows its state when its owner calls timerTick.
class PlaybackSoftkey : public Softkey {
    Q_OBJECT

  public:
    enum class Function {
        Go,
        PauseBack,
        PlaylistRelease,
        StepFwd,
        StepBack,
        Lock,
        ChaseFwd,
        ChaseRev,
        ChaseBounce,
        ChaseRnd,
        ChaseBuild,
        ChaseNeg,
        Rate2X,
        Rate4X,
        Rate0_5X,
        Rate1_5X,
        TapSync,
        HardChase,
        Solo,
        Restart,
        MTCLearn,
        AllowMSC,
        // No list holds these.
        SoftChase,
        TimecodeStart,
        TimecodeStop,
        TimecodeReset,
        TimecodeResetTime,
        EditLock,
        ChaseToggle,
        AutoRun,
        ResetOnRel,
    };
    static constexpr Function lastInList = Function::AllowMSC;

    /// Side 0 is the left one.
    PlaybackSoftkey(Function function, int side, QObject* parent = nullptr);

    int side() const { return side_; }

    void performDownAction() override;
    void performShiftDownAction() override;
    void performUpAction() override;

  signals:
    /// Of TimecodeResetTime, whose owner asks for the time.
    void keyDown();

  protected:
    void updateButton(GraphicsButton* button) override;

  private:
    struct Row;
    static const Row& rowOf(Function function);
    static Legend legendOf(const Row& row);
    int playlist() const;
    void tap();

    const Function function_;
    const int side_;
    TapTempo tempo_;
};
