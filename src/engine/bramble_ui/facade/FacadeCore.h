#pragma once

#include <QColor>
#include <QObject>

class PlaybackStateClass;

/// What the engine has to tell the touch screen. Every signal is emitted on the GUI thread while the engine lock is
/// free, also for changes that scripts or stations made; a slot may call any operation of the facade.
///
/// The operations are the static functions of the subjects (PlaylistApi, SelectionApi ...), so that a panel includes
/// only those that it uses. They are for the GUI thread, while the EngineInterface lives. Each takes the engine lock
/// itself. With an index that names nothing, or without a show, a setter does nothing and a getter gives its default.
/// Times are seconds, levels 0 to 100000, masters 0 to 1; indices count from 0.
class FacadeCore : public QObject {
    Q_OBJECT

  public:
    using QObject::QObject;

    virtual PlaybackStateClass& playbackState() = 0;

  signals:
    void showFileOpened();
    void memoryPagesChanged();

    void fixtureSelectionChanged();
    /// The encoder banks and tool codes are those of a new selection.
    void activeAttributesChanged();
    void previousSelectionsChanged();

    void grandMasterChanged();
    void faderMasterChanged();

    void blindModeEntered();
    void blindModeExited();

    void domainChanged(const QString& name);

    // --- For the screen alone, which has the message box and the lamps ---

    void messageRaised(const QString& text);
    /// Yes is answered with blindModeUpdateItem, No with blindModeUpdateItemCancelled.
    void blindUpdateAsked(const QString& question);
    /// Nobody needs to answer that any more.
    void blindUpdateSettled(const QString& question);
    /// Yes is answered with fullReleaseAllItems.
    void confirmFullReleaseAllItems();
    void releaseKeyLightChanged(const QColor& color, quint32 blink);
};

/// Null before the touch screen starts and after it has stopped.
inline FacadeCore* facadeCore = nullptr;

inline PlaybackStateClass& playbackState() { return facadeCore->playbackState(); }

/// The four kinds of attributes as the touch screen numbers them.
namespace Family {
enum : int { all = -1, intensity, color, position, shape, count };
}
