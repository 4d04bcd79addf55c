#pragma once

#include <QObject>

#include "core/ScreenLink.h"

/// The engine's way to the GUI thread, where this object lives. It works the bell and the pointer itself; what needs
/// the touch screen leaves as a signal, always from the event loop and so never under the engine lock.
class QueuedScreenLink : public QObject, public ScreenLink {
    Q_OBJECT

  public:
    void Beep() override;
    void MovePointer(int x, int y) override;
    void ClickPointer(bool isPress) override;
    void ShowPowerPanel() override;
    void RequestScreenShot() override;
    void PlaylistsReleased() override;
    void DomainChanged(const QString& name) override;
    void QuillnetOffsetWritten(int offset) override;

  signals:
    void powerPanelRequested();
    void screenShotRequested();
    void playlistsReleased();
    void domainChanged(const QString& name);
    void quillnetOffsetWritten(int offset);

  private:
    template <class Act>
    void queue(Act&& act) {
        QMetaObject::invokeMethod(this, std::forward<Act>(act), Qt::QueuedConnection);
    }
};
