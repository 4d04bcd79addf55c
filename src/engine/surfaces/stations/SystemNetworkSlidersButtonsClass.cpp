/*
 * Loads and edits the show's list of wall stations, and keeps two things outside it in step: the
 * lamps, and the last inputs by which playback tells what has moved.
 */
#include "surfaces/stations/SystemNetworkSlidersButtonsClass.h"

#include "outputs/quillnet/StreamingDeviceQuillnetClass.h"
#include "playback/rooms/MemoryControl.h"

void NetworkStationClass::Transfer(QtFieldStream& fields) {
    // The node id comes twice; the key is a local copy, so nodeId itself is set by the list below.
    qint32 key = nodeId;
    fields(key);
    fields.Version(1);
    fields(name, nodeId, room, mute, firstFaderMemory, firstButtonMemory, page, spareA, layout, spareB, masterFader,
           spareC);
    // ListControls compares with capital letters; a small "f" would count as a button.
    layout = layout.toUpper();
}

void SystemNetworkSlidersButtonsClass::ReadFromStream(QDataStream& stream, int version) {
    // Without these, the first value of each port is new again to TakeMoves.
    MemoryControl::lastInputs.stations.clear();
    SystemListClass::ReadFromStream(stream, version);
    if (stream.status() != QDataStream::Ok) items.clear();
}

void SystemNetworkSlidersButtonsClass::OnRelease() {
    // Needs the items, so it comes before the release.
    BlankFeedback();
    SystemListClass::OnRelease();
}

QStringList SystemNetworkSlidersButtonsClass::ListNewStations() const {
    std::vector<std::uint32_t> known;
    for (const NetworkStationClass& station : items) known.push_back(static_cast<std::uint32_t>(station.nodeId));
    const StreamingDeviceQuillnetClass* const quillnet = FindQuillnet();
    return quillnet == nullptr ? QStringList() : quillnet->ListDomainMembers(known);
}

void SystemNetworkSlidersButtonsClass::RemoveStation(qint32 nodeId) {
    MemoryControl::lastInputs.stations.erase(static_cast<std::uint32_t>(nodeId));
    std::erase_if(items, [=](const NetworkStationClass& station) {
        const bool goes = station.nodeId == nodeId;
        if (goes) BlankFeedback(station);
        return goes;
    });
}

void SystemNetworkSlidersButtonsClass::IdentifyStation(qint32 nodeId, bool isOn) {
    if (auto* const quillnet = FindQuillnet()) quillnet->SetNodeIdentify(static_cast<std::uint32_t>(nodeId), isOn);
}
