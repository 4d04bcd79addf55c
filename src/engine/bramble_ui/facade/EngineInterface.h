#pragma once

#include <QTimer>
#include <QTranslator>
#include <memory>
#include <optional>

#include "bramble_ui/facade/OutputApi.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/facade/SettingsApi.h"
#include "bramble_ui/facade/ShowApi.h"

/// The touch screen's one way to the engine, and the life of that way: it loads the settings and the language, opens
/// the show, follows what others do to the engine, saves in time, and saves and closes the show in the end. The screen
/// owns it; the engine runs before it and after it. Its header brings the subjects that the screen itself needs.
class EngineInterface : public FacadeCore {
    Q_OBJECT

  public:
    /// A clean start forgets all settings and begins with a default show.
    EngineInterface(QObject* parent, bool cleanStart);
    ~EngineInterface() override;

    PlaybackStateClass& playbackState() override { return *playbackState_; }

    /// What the timer does; for tests, which move the clock themselves.
    static void followEngine();

  private:
    class ShowWatcher;

    /// The message box that a script, a failed save or the stand-by's link has asked for, if any.
    static void showEngineMessages();

    std::optional<PlaybackStateClass> playbackState_;
    std::unique_ptr<ShowWatcher> showWatcher_;
    QTranslator translator_;
    QTimer timer_;
};
