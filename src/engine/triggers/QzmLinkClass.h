#pragma once

#include <QByteArray>
#include <cstdint>
#include <map>

#include "core/Handle.h"

class VariableClass;

/// Talks to QZM devices, through the API sessions that run in their mode: their buttons and sliders set the variables
/// of the pages that are bound to them, and their lamps follow those. A frame begins with the only 0 in it and has at
/// most 31 bytes. The link is silent while a show is open that has no port for it. Guarded by the engine lock.
class QzmLinkClass {
  public:
    /// The header is 0 to 7. A message that doesn't fit into a frame is dropped.
    void SendCommand(int header, std::uint8_t command, QByteArrayView data) const;
    void SendDeviceValue(std::uint8_t device, std::uint8_t value, bool isOn) const;
    // Both are false, and send nothing, for a number outside its range: devices 0 to 255, scenes to 15, lock 0 or 1.
    bool SetScene(int device, int scene) const;
    bool SetLock(int device, int lock) const;

    void HandlePacket(QByteArrayView frame) const;
    /// The header bits, and behind them the message.
    static QByteArray DecodeFrame(QByteArrayView frame);

    void BindDevicePage(std::uint8_t device, Handle page) { bindings_[device] = page; }
    void ClearBindings() { bindings_.clear(); }

  private:
    VariableClass* FindVariable(std::uint8_t device, int number) const;
    void SetVariable(std::uint8_t device, int number, int value) const;
    void SwitchVariable(std::uint8_t device, int number, bool isOn) const;

    std::map<std::uint8_t, Handle> bindings_;
};

inline QzmLinkClass qzmLink;
