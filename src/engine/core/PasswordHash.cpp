/*
 * Derives password hashes with scrypt, through one helper that both public functions share. They
 * differ in the salt: one passes none, the other reads it from the machine settings at each call,
 * so its hashes match only while that setting stays the same.
 */
#include "core/PasswordHash.h"

#include <cryptopp/scrypt.h>
#include <cryptopp/secblock.h>

#include <algorithm>

#include "core/SettingsStore.h"

namespace {
// These three and the hash size shape the result: after a change to one of them, hashes stored
// earlier no longer match.
constexpr CryptoPP::word64 cost = 1024;
constexpr CryptoPP::word64 blockSize = 8;
constexpr CryptoPP::word64 parallelisation = 16;
constexpr std::size_t hashSize = 32;

const CryptoPP::byte* Bytes(const QByteArray& array) { return reinterpret_cast<const CryptoPP::byte*>(array.data()); }

QByteArray Hash(const QString& password, const QByteArray& salt) {
    const QByteArray utf8 = password.toUtf8();
    // As many bytes as the password has characters: the hashes of stored passwords rely on it.
    const auto secretSize = static_cast<std::size_t>(std::min(password.size(), utf8.size()));
    CryptoPP::SecByteBlock hash(hashSize);
    CryptoPP::Scrypt().DeriveKey(hash, hash.size(), Bytes(utf8), secretSize, Bytes(salt),
                                 static_cast<std::size_t>(salt.size()), cost, blockSize, parallelisation);
    // The size is passed because a hash may contain zero bytes, at which a plain C string would
    // end.
    return QByteArray(reinterpret_cast<const char*>(hash.data()), hashSize);
}
}  // namespace

QByteArray HashPassword(const QString& password) { return Hash(password, {}); }

QByteArray HashWallStationPassword(const QString& password) {
    const QByteArray salt = GetMachineSetting("WallStationPasswordSalt").toByteArray();
    if (salt.isEmpty() || password.isEmpty()) return {};
    return Hash(password, salt);
}
