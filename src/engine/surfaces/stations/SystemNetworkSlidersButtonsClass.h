#pragma once

#include <memory>

#include "records/SystemListClass.h"

/// A wall station with faders and buttons, and the memories that it plays.
struct NetworkStationClass {
    QString name;
    qint32 nodeId = 0;  ///< on the Quillnet network
    qint32 room = 0;    ///< counted from 0; -1 none. The settings of a room's space go before the station's own
    qint32 mute = 0;    ///< -1 muted
    qint32 firstFaderMemory = 0;
    qint32 firstButtonMemory = 0;
    qint32 page = 0;  ///< a memory page; below 0 the station plays nothing
    qint32 spareA = 1;
    QString layout;  ///< a letter for each control: "F" a fader, "S" a switch, any other a button
    std::array<qint32, 2> spareB = {};
    qint32 masterFader = 0;  ///< the fader, counted from 1, that is the page's master; 0 none
    std::array<qint32, 2> spareC = {};

    void Transfer(QtFieldStream& fields);
};

/// The wall stations that the show knows. They are all kept or, when one is damaged, all left out.
class SystemNetworkSlidersButtonsClass : public SystemListClass<NetworkStationClass> {
  public:
    SystemNetworkSlidersButtonsClass() : SystemListClass("!NSX", 1) {}

  protected:
    void ReadFromStream(QDataStream& stream, int version) override;
};
inline std::unique_ptr<SystemNetworkSlidersButtonsClass> networkSlidersButtons;
