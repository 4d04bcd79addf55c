#pragma once

#include <memory>

#include "show/ShowSetup.h"

class RemoteHardwareClient;
class SessionClass;

/// The engine's side of the control panels. It makes their driver, and on a station that only lends its keys the line
/// to the main console; a program that was started without hardware has neither. Guarded by the engine lock, but for
/// ServeRemoteLink.
class HardwareLinkClass {
  public:
    explicit HardwareLinkClass(SessionClass& session);
    ~HardwareLinkClass();
    HardwareLinkClass(const HardwareLinkClass&) = delete;
    HardwareLinkClass& operator=(const HardwareLinkClass&) = delete;

    /// On the loop thread, without the engine lock.
    void ServeRemoteLink();

  private:
    std::unique_ptr<RemoteHardwareClient> remoteLink_;
};
inline std::unique_ptr<HardwareLinkClass> hardwareLink;

/// The tick's row: the page buttons follow what was recorded, deleted or paged to.
void FollowPanels();
/// Whether a panel is there. No panel reports itself, so this holds only for the moment that they get after the start.
bool IsHardwareOnline();

inline class PanelsFollowShow : public ShowListener { void PrepareShow() override; } panelsFollowShow;
