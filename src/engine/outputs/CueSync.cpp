/*
 * Packs a cue number and a list name into bytes that travel as levels, reads them back, and queues
 * such cues between threads. A packet has two bytes "KX", a version byte, four bytes of cue number
 * and 256 of name, 263 in all.
 */
#include "outputs/CueSync.h"

#include <algorithm>

#include "core/Bytes.h"
#include "records/ShowFileStream.h"

using namespace std::chrono_literals;

namespace {
constexpr QByteArrayView manufacturer = "KX";
constexpr std::uint8_t version = 1;
constexpr qsizetype nameSize = 256;
}  // namespace

QByteArray MakeCueSync(const CueSync& sync) {
    const QByteArray name = sync.listName.toUtf8().left(nameSize);
    ByteWriter packet;
    packet.Put(manufacturer);
    packet.Big(version);
    packet.Big(sync.cueNumber);
    packet.Put(name);
    packet.Zeros(nameSize - name.size());
    return packet.bytes();
}

std::optional<CueSync> ParseCueSync(std::uint8_t startCode, QByteArrayView levels) {
    constexpr qsizetype smallest = 25;
    ByteReader reader(levels);
    if (startCode != cueSyncStartCode || levels.size() < smallest) return {};
    if (reader.Take(manufacturer.size()) != manufacturer || reader.Big<std::uint8_t>() != version) return {};
    const auto cueNumber = reader.Big<std::int32_t>();
    const QByteArrayView name = reader.Take(std::min(reader.Remaining(), nameSize));
    // A name that fills all 256 bytes has no zero behind it; the search then stops at the end and
    // the whole is taken.
    return CueSync{cueNumber, TextFromFile(name.first(std::ranges::find(name, '\0') - name.begin()))};
}

void CueSyncQueue::Add(const CueSync& sync) {
    constexpr auto copyTime = 500ms;
    constexpr std::size_t most = 100;
    const std::lock_guard guard(mutex_);
    const EngineTime now = GetEngineTimeMs();
    // lastAdded_ moves only when a sync is queued: the same cue at 0, 200 and 600 ms counts at 0
    // and 600. A full queue leaves last_ alone too.
    const bool isCopy = sync == last_ && now < lastAdded_ + copyTime;
    if (isCopy || syncs_.size() >= most) return;
    last_ = sync;
    last_.listName.detach();  // shared with nothing that another thread frees
    lastAdded_ = now;
    syncs_.push_back(sync);
}

std::vector<CueSync> CueSyncQueue::Take() {
    const std::lock_guard guard(mutex_);
    return std::exchange(syncs_, {});
}
