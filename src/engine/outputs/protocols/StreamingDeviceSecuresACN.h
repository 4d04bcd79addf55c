#pragma once

#include <array>
#include <mutex>

#include "outputs/protocols/StreamingDeviceE131Class.h"

/// The key that the sender and the receivers of secured sACN share. Every thread may set and read it.
class SecuredSacnKey {
  public:
    using Bytes = std::array<std::uint8_t, 32>;

    /// A shorter key is filled up with zeros; of a longer one only the beginning counts.
    void Set(const QByteArray& key);
    Bytes Get() const;

  private:
    mutable std::mutex mutex_;
    Bytes bytes_{};
};
inline SecuredSacnKey securedSacnKey;

/// sACN with a tag behind each packet that only those can make who know the key; others are not listened to.
class StreamingDeviceSecuresACN : public StreamingDeviceE131Class {
  public:
    /// The nonce, new for each start of the program, keeps packets apart from those of earlier starts.
    StreamingDeviceSecuresACN(const QUuid& cid, std::uint32_t bootNonce);

  protected:
    QByteArray MakeTail(QByteArrayView header, QByteArrayView levels) override;
    bool IsGenuine(QByteArrayView datagram) const override;

  private:
    std::uint64_t packetCounter_;
};

/// What goes behind a packet: which key it was, the packet's number, and the tag over all before it.
QByteArray Seal(QByteArrayView header, QByteArrayView levels, const SecuredSacnKey::Bytes& key,
                std::uint64_t packetNumber);
bool VerifyTag(QByteArrayView datagram, const SecuredSacnKey::Bytes& key);
