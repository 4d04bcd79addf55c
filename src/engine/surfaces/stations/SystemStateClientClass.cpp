/*
 * Cuts the bytes of one station into frames and builds the frames that go back. Take turns a body
 * of 12 bytes into the subscription by which QueueUpdates filters. When more than 1 MiB waits in
 * unsent_, updates are dropped until it is empty; then TakeRefreshWish asks for the whole state.
 */
#include "surfaces/stations/SystemStateClientClass.h"

#include <utility>

#include "core/Bytes.h"

namespace {
// A frame is the magic, the length of its body, and the body.
constexpr std::uint32_t magic = 0xFEED0000;
constexpr qsizetype magicSize = 4;
constexpr qsizetype subscriptionSize = 12;
constexpr std::size_t recordsPerFrame = 125;
constexpr qsizetype farBehind = 1 << 20;
}  // namespace

bool SystemStateClientClass::Take(QByteArrayView bytes) {
    received_ += bytes;
    ByteReader reader(received_);
    while (true) {
        // A body of another length is dropped as it arrives and never collected: of 100 bytes with
        // 30 here, 70 remain for later calls.
        toDiscard_ -= reader.Take(std::min(toDiscard_, reader.Remaining())).size();
        if (reader.Remaining() < magicSize) break;
        // Reads ahead on a copy, so an incomplete frame stays in received_ from its magic on.
        ByteReader frame = reader;
        if (frame.Big<std::uint32_t>() != magic) return false;
        const qsizetype length = frame.Big<std::uint32_t>();
        ByteReader body(frame.Take(length == subscriptionSize ? length : 0));
        if (frame.Failed()) break;
        reader = frame;
        if (length != subscriptionSize) {
            toDiscard_ = length;
            continue;
        }
        lowestFixture_ = body.Big<std::int32_t>();
        highestFixture_ = body.Big<std::int32_t>();
        families_ = body.Big<std::uint32_t>();
        isNewlySubscribed_ = true;
    }
    // Fewer than 20 bytes stay: less than one whole subscription frame.
    received_.remove(0, reader.Position());
    return true;
}

bool SystemStateClientClass::TakeRefreshWish() {
    // Worked out before the return, so that one call clears both flags and one refresh serves
    // both.
    const bool hasCaughtUp = unsent_.isEmpty() && std::exchange(hasMissedUpdates_, false);
    return std::exchange(isNewlySubscribed_, false) || hasCaughtUp;
}

bool SystemStateClientClass::Wants(const AttributeState& state) const {
    const auto fixture = static_cast<std::int32_t>(state.attribute.fixtureNumber());
    return (state.family & families_) != 0 && fixture >= lowestFixture_ && fixture <= highestFixture_;
}

void SystemStateClientClass::QueueUpdates(std::span<const AttributeState> states) {
    // Measured before adding, so a single batch may go past the limit.
    hasMissedUpdates_ |= unsent_.size() > farBehind;
    if (hasMissedUpdates_ || !IsSubscribed()) return;
    for (std::size_t first = 0; first < states.size(); first += recordsPerFrame) {
        ByteWriter body;
        // Splits before it filters: 300 states make groups of 125, 125 and 50, and each frame
        // holds what is wanted of its group.
        for (const AttributeState& state : states.subspan(first, std::min(recordsPerFrame, states.size() - first))) {
            if (!Wants(state)) continue;
            body.Big(state.attribute.value());
            body.Big(state.value);
            body.Big(state.flags);
        }
        if (body.bytes().isEmpty()) continue;
        ByteWriter head;
        head.Big(magic);
        head.Big(static_cast<std::uint32_t>(body.bytes().size()));
        unsent_.append(head.bytes()).append(body.bytes());
    }
}
