/*
 * Numbers and owns the keys of a list and tracks their recent use, which arrives through each
 * key's signal. The playlist list also drives the refresh of its keys with one timer.
 */
#include "bramble_ui/frame/softkeys/SoftkeyList.h"

#include "bramble_ui/frame/softkeys/PlaybackSoftkey.h"

namespace {
constexpr qsizetype settledPlaces = 5;
// The left side counts from 0x2000, the right from 0x2100.
constexpr int firstPlaylistId = 0x2000, idsPerSide = 0x100;
constexpr int refreshMs = 40;
}  // namespace

void SoftkeyList::append(Softkey* key) {
    key->setParent(this);
    key->setId(firstId_ + static_cast<int>(keys_.size()));
    connect(key, &Softkey::softkeyUsed, this, &SoftkeyList::softkeyUsed);
    keys_.append(key);
}

QMap<QString, QList<Softkey*>> SoftkeyList::categories() const {
    QMap<QString, QList<Softkey*>> categories;
    for (Softkey* key : keys_) categories[key->category()].append(key);
    return categories;
}

void SoftkeyList::softkeyUsed(Softkey* key) {
    const qsizetype place = used_.indexOf(key);
    // A key at place 5 or later, or a new one, goes to the front and pushes the fifth out of the
    // settled places.
    if (place >= 0 && place < settledPlaces) return;
    used_.removeOne(key);
    used_.prepend(key);
    emit usedSoftkeysChanged();
}

PlaylistSoftkeys::PlaylistSoftkeys(int side, QObject* parent)
    : SoftkeyList(firstPlaylistId + idsPerSide * side, parent) {
    for (int function = 0; function <= static_cast<int>(PlaybackSoftkey::lastInList); ++function) {
        append(new PlaybackSoftkey(static_cast<PlaybackSoftkey::Function>(function), side, this));
        tickTimer_.callOnTimeout(keys().last(), &Softkey::timerTick);
    }
    tickTimer_.start(refreshMs);
}
