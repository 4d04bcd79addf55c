#include "surfaces/stations/SystemNetworkSlidersButtonsClass.h"

void NetworkStationClass::Transfer(QtFieldStream& fields) {
    qint32 key = nodeId;
    fields(key);
    fields.Version(1);
    fields(name, nodeId, room, mute, firstFaderMemory, firstButtonMemory, page, spareA, layout, spareB, masterFader,
           spareC);
    layout = layout.toUpper();
}

void SystemNetworkSlidersButtonsClass::ReadFromStream(QDataStream& stream, int version) {
    SystemListClass::ReadFromStream(stream, version);
    if (stream.status() != QDataStream::Ok) items.clear();
}
