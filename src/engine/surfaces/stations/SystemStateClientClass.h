#pragma once

#include <QByteArray>
#include <span>
#include <string_view>

#include "core/Handle.h"

/// How an attribute stands after a tick.
struct AttributeState {
    Handle attribute;
    std::int32_t value;
    std::uint32_t flags;
    std::uint32_t family;
};

/// What the console keeps of one station that follows its state: what the station has subscribed to, and the bytes that
/// it has still to get. It knows no socket.
///
/// Its memory is bounded whatever the station does. One that falls far behind gets nothing new until it has read what
/// waits, and then the whole state again.
class SystemStateClientClass {
  public:
    /// Takes bytes of the station. False when they are no frames: the connection is to be closed.
    bool Take(QByteArrayView bytes);
    bool IsSubscribed() const { return families_ != 0; }
    /// True once, when the station needs the whole state.
    bool TakeRefreshWish();

    /// Adds those that the station has subscribed to.
    void QueueUpdates(std::span<const AttributeState> states);
    std::string_view unsent() const { return {unsent_.constData(), static_cast<std::size_t>(unsent_.size())}; }
    void MarkSent(qsizetype count) { unsent_.remove(0, count); }

  private:
    bool Wants(const AttributeState& state) const;

    std::int32_t lowestFixture_ = -1;
    std::int32_t highestFixture_ = -1;
    std::uint32_t families_ = 0;
    bool isNewlySubscribed_ = false;
    bool hasMissedUpdates_ = false;
    QByteArray received_;      ///< the beginning of a frame
    qsizetype toDiscard_ = 0;  ///< what is still to come of a frame that means nothing here
    QByteArray unsent_;
};
