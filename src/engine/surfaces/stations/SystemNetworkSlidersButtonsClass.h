#pragma once

#include <memory>
#include <vector>

#include "outputs/quillnet/QuillnetNodeTable.h"
#include "records/SystemListClass.h"

/// A wall station with faders and buttons, and the memories that it plays.
struct NetworkStationClass {
    static constexpr qint32 muted = -1;

    QString name;
    qint32 nodeId = 0;  ///< on the Quillnet network
    qint32 room = 0;    ///< counted from 0; -1 none. The settings of a room's space go before the station's own
    qint32 mute = 0;    ///< live unless it is "muted"
    qint32 firstFaderMemory = 0;
    qint32 firstButtonMemory = 0;
    qint32 page = 0;  ///< a memory page; without one of that place the station plays nothing
    qint32 spareA = 1;
    QString layout;  ///< a letter for each control: "F" a fader, "S" a switch, any other a button
    std::array<qint32, 2> spareB = {};
    qint32 masterFader = 0;  ///< the fader, counted from 1, that is the page's master; 0 none
    std::array<qint32, 2> spareC = {};

    // Not kept in files.
    /// What a button that is held down plays, and in which rooms it was pressed.
    struct Press {
        int page = 0;
        int memory = 0;
        std::vector<int> rooms = {};
    };
    std::vector<Press> presses;  ///< by port

    void Transfer(QtFieldStream& fields);
};

/// The wall stations that the show knows. They are all kept or, when one is damaged, all left out.
class SystemNetworkSlidersButtonsClass : public SystemListClass<NetworkStationClass> {
  public:
    SystemNetworkSlidersButtonsClass() : SystemListClass("!NSX", 1) {}
    /// Their lamps go dark first.
    void OnRelease() override;

    /// The stations of the security domain that the show doesn't know yet, as the Quillnet device lists them.
    QStringList ListNewStations() const;
    /// Its lamps go dark.
    void RemoveStation(qint32 nodeId);
    /// The station shows where it is.
    static void IdentifyStation(qint32 nodeId, bool isOn);

    // --- In StationPlayback.cpp ---

    /// Plays the memories whose controls moved, and lights the stations' lamps.
    void Apply();
    void BlankFeedback() const;
    static void BlankFeedback(const NetworkStationClass& station);

  protected:
    void ReadFromStream(QDataStream& stream, int version) override;
};
inline std::unique_ptr<SystemNetworkSlidersButtonsClass> networkSlidersButtons;

/// The tick's row.
void FollowWallStations();
