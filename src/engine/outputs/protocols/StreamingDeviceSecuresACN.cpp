/*
 * Puts a tail behind each sACN packet and checks the one on packets that arrive. The tail is 28
 * bytes: 4 of key id, 8 with mode and packet number, 16 of tag. The base class asks for it once
 * the header is complete, since the tag covers header and levels too. The key is shared by all
 * threads and copied out under its lock for each packet, so a new one counts from the next packet
 * on.
 */
#include "outputs/protocols/StreamingDeviceSecuresACN.h"

#include <cryptopp/blake2.h>
#include <cryptopp/misc.h>

#include <algorithm>

#include "core/Bytes.h"

namespace {
constexpr unsigned keyIdSize = 4;
constexpr unsigned tagSize = 16;

const CryptoPP::byte* Data(QByteArrayView bytes) { return reinterpret_cast<const CryptoPP::byte*>(bytes.data()); }

QByteArray Finish(CryptoPP::BLAKE2s& hash) {
    QByteArray digest(hash.DigestSize(), Qt::Uninitialized);
    hash.Final(reinterpret_cast<CryptoPP::byte*>(digest.data()));
    return digest;
}

// The digest length is itself an input of BLAKE2, so this is not the beginning of a longer hash.
QByteArray KeyId(const SecuredSacnKey::Bytes& key) {
    CryptoPP::BLAKE2s hash(false, keyIdSize);
    hash.Update(key.data(), key.size());
    return Finish(hash);
}

QByteArray MakeTag(std::initializer_list<QByteArrayView> pieces, const SecuredSacnKey::Bytes& key) {
    CryptoPP::BLAKE2s hash(key.data(), key.size(), nullptr, 0, nullptr, 0, false, tagSize);
    // Hashing piece by piece gives the same tag as hashing them joined, so the sender's three
    // pieces match the receiver's single one.
    for (const QByteArrayView piece : pieces) hash.Update(Data(piece), static_cast<std::size_t>(piece.size()));
    return Finish(hash);
}
}  // namespace

void SecuredSacnKey::Set(const QByteArray& key) {
    const std::lock_guard guard(mutex_);
    // Cleared first, so that a 20-byte key leaves 12 zeros and nothing of the key before it.
    bytes_ = {};
    std::copy_n(key.begin(), std::min<qsizetype>(key.size(), std::ssize(bytes_)), bytes_.begin());
}

SecuredSacnKey::Bytes SecuredSacnKey::Get() const {
    const std::lock_guard guard(mutex_);
    return bytes_;
}

QByteArray Seal(QByteArrayView header, QByteArrayView levels, const SecuredSacnKey::Bytes& key,
                std::uint64_t packetNumber) {
    constexpr std::uint64_t sequenceMode = 2;
    ByteWriter tail;
    tail.Put(KeyId(key));
    // The mode takes the top byte and the mask keeps the number out of it: number 5 becomes
    // 0x0200000000000005.
    tail.Big(sequenceMode << 56 | (packetNumber & 0x00FFFFFFFFFFFFFF));
    tail.Put(MakeTag({header, levels, tail.bytes()}, key));
    return tail.bytes();
}

bool VerifyTag(QByteArrayView datagram, const SecuredSacnKey::Bytes& key) {
    // Without this check there might be no 16 bytes to cut off.
    if (datagram.size() < tagSize) return false;
    const QByteArray tag = MakeTag({datagram.chopped(tagSize)}, key);
    return CryptoPP::VerifyBufsEqual(Data(tag), Data(datagram.last(tagSize)), tagSize);
}

StreamingDeviceSecuresACN::StreamingDeviceSecuresACN(const QUuid& cid, std::uint32_t bootNonce)
    : StreamingDeviceE131Class(cid, ProtocolType::SecuredSacn, E131Vector::Secured),
      packetCounter_(std::uint64_t{bootNonce} << 32) {}

QByteArray StreamingDeviceSecuresACN::MakeTail(QByteArrayView header, QByteArrayView levels) {
    return Seal(header, levels, securedSacnKey.Get(), packetCounter_++);
}

bool StreamingDeviceSecuresACN::IsGenuine(QByteArrayView datagram) const {
    return VerifyTag(datagram, securedSacnKey.Get());
}
