#pragma once

#include <QString>

/// All that the engine asks of a screen. Called from any thread, also under the engine lock: the implementation only
/// queues the wish for the GUI thread. This base is the console without a screen.
class ScreenLink {
  public:
    virtual ~ScreenLink() = default;

    virtual void Beep() {}
    /// By so many pixels.
    virtual void MovePointer(int /*x*/, int /*y*/) {}
    virtual void ClickPointer(bool /*isPress*/) {}
    virtual void ShowPowerPanel() {}
    virtual void RequestScreenShot() {}
    /// A macro has released them all, the last one last.
    virtual void PlaylistsReleased() {}
    /// The console joined the security domain of that name, or left it.
    virtual void DomainChanged(const QString& /*name*/) {}
    /// Another device wants the console's Quillnet output to begin at that universe.
    virtual void QuillnetOffsetWritten(int /*offset*/) {}
};

inline ScreenLink noScreen;
/// Never null.
inline ScreenLink* screenLink = &noScreen;
