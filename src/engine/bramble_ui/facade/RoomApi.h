#pragma once

#include <QList>
#include <QStringList>
#include <optional>
#include <set>

#include "bramble_ui/facade/FacadeCore.h"

/// Rooms that are joined, and what the wall stations in them play.
struct SpaceData {
    QString name{};
    int page = -1;  ///< a memory page; -1 none
    int buttonOffset = 0;
    int sliderOffset = 0;
    int masterSlider = 0;  ///< counted from 1; 0 none
    int sensorMode = 0;    ///< off, occupancy, vacancy
    int photocellMode = 0;
    quint32 roomMask = 0;
    bool isMuted = false;

    bool holds(int room) const;
};

/// A wall station on the network.
struct NetworkStationData {
    static constexpr int global = -1;

    quint32 id = 0;
    QString name{};
    QString controls{};  ///< a letter for each: "B" a button, "F" a fader, "S" a switch
    int room = global;   ///< the space of a room says what its stations play; a global one has settings of its own
    int page = 0;
    int buttonOffset = 0;
    int sliderOffset = 0;
    int masterSlider = 0;
    bool isMuted = false;

    int buttonCount() const { return static_cast<int>(controls.count('B')); }
    int faderCount() const { return static_cast<int>(controls.count('F')); }

    /// From a line of discoveredNetworkStations, as it is to join a show; nothing for a line that is cut short.
    static std::optional<NetworkStationData> fromLine(const QString& line);
};

/// The venue: its rooms, the spaces into which they are joined, and its wall stations. There is one space for each
/// room. Every change that the show file keeps marks the show as modified.
class RoomApi {
  public:
    static constexpr int roomLimit = 32;

    static QStringList roomNames();
    /// Rooms and spaces come and go at the end; a new room is alone in its new space. Names beyond the limit are lost.
    static void setRoomNames(const QStringList& names);
    static void renameRoom(int room, const QString& name);

    static QList<SpaceData> spaces();
    /// All but its rooms and its mute.
    static void setSpace(int space, const SpaceData& data);
    /// The room leaves its space, whose memories fade out in it, and takes on the light of the rooms that it joins.
    static void moveRoomToSpace(int room, int space);
    /// These two answer whether it is muted now.
    static bool toggleSpaceMute(int space);
    static bool toggleRoomStationsMute(int room);
    /// One of them at least.
    static bool roomStationsMuted(int room);

    // --- Stations ---

    static QList<NetworkStationData> networkStations();
    /// Takes the place of a station of the same id.
    static void addNetworkStation(const NetworkStationData& station);
    /// Nothing happens when the show has none of that id.
    static void changeNetworkStation(const NetworkStationData& station);
    static void removeNetworkStation(quint32 id);
    /// The memory pages whose master a station is. Whoever changes stations asks before, and hands them to the next one
    /// afterwards: a page gets its light again once no station is its master any more.
    static std::set<int> masteredPages();
    static void raiseUnmasteredPages(const std::set<int>& before);
    /// The station shows where it is.
    static void identifyStation(quint32 id, bool isOn);
    /// Tells the station itself.
    static void renameQuillnetDevice(quint32 id, const QString& name);

    /// Those of the security domain that the show doesn't know: "id,name,controls".
    static QStringList discoveredNetworkStations();
    static QStringList knownQuillnetDomains();
    /// Without it the console sees no station of its domain. It is gone with every restart, unless the settings hold
    /// the domain's keys.
    static bool needsDomainPassword();
    /// "address,name" of each other console that is on line.
    static QStringList networkDeviceList();
    static void setQuillnetDomainPassword(const QByteArray& hash);
};
