/*
 * Makes and opens the envelopes that protect Quillnet messages, and holds the keys and the name of
 * the console's domain. A signed part carries both device ids, a counter of the recipient and a
 * fresh number of the console's own, so that an answer can be tied to a recent message. The
 * builders return nothing for an empty payload or an unusable key; when an encrypted envelope is
 * the payload of a signed one, a failure of the inner thus empties the outer.
 */
#include "outputs/quillnet/QuillnetSecurity.h"

#include <cryptopp/aes.h>
#include <cryptopp/blake2.h>
#include <cryptopp/misc.h>
#include <cryptopp/modes.h>
#include <cryptopp/osrng.h>

#include <QMessageAuthenticationCode>

#include "core/ScreenLink.h"
#include "core/SettingKeys.h"

using namespace quillnet;

namespace {
constexpr qsizetype tagSize = 16;
constexpr qsizetype blockSize = CryptoPP::AES::BLOCKSIZE;

const CryptoPP::byte* In(QByteArrayView bytes) { return reinterpret_cast<const CryptoPP::byte*>(bytes.data()); }
CryptoPP::byte* Out(QByteArray& bytes) { return reinterpret_cast<CryptoPP::byte*>(bytes.data()); }
std::size_t SizeOf(QByteArrayView bytes) { return static_cast<std::size_t>(bytes.size()); }

QByteArray RandomBytes(qsizetype count) {
    QByteArray bytes(count, '\0');
    CryptoPP::OS_GenerateRandomBlock(false, Out(bytes), SizeOf(bytes));
    return bytes;
}

QByteArray UnsecuredKey() { return QCryptographicHash::hash("Quillnet Unsecured", QCryptographicHash::Sha256); }

QByteArray MakeTag(QByteArrayView signedPart, const QByteArray& key) {
    return QMessageAuthenticationCode::hash(signedPart.toByteArray(), key, QCryptographicHash::Md5);
}

/// The key has its full size, and the text is of whole blocks.
template <class Cipher>
QByteArray RunCipher(QByteArray text, const QByteArray& key, QByteArrayView initialVector) {
    Cipher(In(key), SizeOf(key), In(initialVector)).ProcessString(Out(text), SizeOf(text));
    return text;
}

/// Everybody knows the id of an empty key, and could sign with it.
bool IsNamed(const QByteArray& key, std::uint32_t keyId) { return !key.isEmpty() && KeyId(key) == keyId; }
}  // namespace

// The nonce fills the upper half: 5 starts the counter at 0x500000000, and a later start with 6
// lies above the 2^32 numbers before it. Loading may end in DomainChanged, so screenLink must be
// set before.
QuillnetSecurity::QuillnetSecurity(std::uint32_t deviceId, std::uint32_t bootNonce)
    : deviceId_(deviceId), counter_(std::uint64_t{bootNonce} << 32) {
    LoadSecurity(false);
}

void QuillnetSecurity::LoadSecurity(bool regenerate) {
    const QVariant stored[] = {GetSetting("QuillnetUserKey"), GetSetting("QuillnetAdminKey"),
                               GetSetting("QuillnetRecoveryKey"), GetSetting(SettingKeys::quillnetDomain.name)};
    // One missing value renews all, so that stored keys and new ones never mix. Stored values are
    // taken over without telling the screen.
    if (regenerate || !std::ranges::all_of(stored, &QVariant::isValid)) {
        userKey = adminKey = recoveryKey = localKey_ = RandomBytes(keySize);
        WriteSetting(SettingKeys::quillnetDomainJoined, false);
        SetDomainName("Locally Secured");
        return;
    }
    userKey = stored[0].toByteArray();
    adminKey = stored[1].toByteArray();
    recoveryKey = stored[2].toByteArray();
    domainName_ = stored[3].toString();
}

bool QuillnetSecurity::IsUnsecured() const {
    const QByteArray known = UnsecuredKey();
    // Anyone can compute this key, so it is enough that one of the two equals it.
    return userKey == known || adminKey == known;
}

void QuillnetSecurity::SetDomainName(const QString& name) {
    domainName_ = name;
    screenLink->DomainChanged(name);
}

// OpenSignedEnvelope reads these fields in the same order. Each call uses up a number of the
// counter.
QByteArray QuillnetSecurity::MakeSignedPart(const Recipient& to, QByteArrayView payload) {
    return Pack(deviceId_, to.id, to.counter, ++counter_).append(payload);
}

QByteArray QuillnetSecurity::BuildSignedEnvelope(const Recipient& to, QByteArrayView payload, const QByteArray& key) {
    if (payload.isEmpty() || key.isEmpty()) return {};
    const QByteArray signedPart = MakeSignedPart(to, payload);
    return MakeItem(SignedEnvelope, Pack(KeyId(key)).append(MakeTag(signedPart, key)).append(signedPart));
}

QByteArray QuillnetSecurity::BuildDigestEnvelope(const Recipient& to, QByteArrayView payload, const QByteArray& key) {
    if (payload.isEmpty() || key.size() != keySize) return {};
    const QByteArray signedPart = MakeSignedPart(to, payload);
    QByteArray digest(CryptoPP::BLAKE2s::DIGESTSIZE, '\0');
    CryptoPP::BLAKE2s(In(key), SizeOf(key)).CalculateDigest(Out(digest), In(signedPart), SizeOf(signedPart));
    return MakeItem(DigestEnvelope, Pack(KeyId(key)).append(digest).append(signedPart));
}

QByteArray QuillnetSecurity::BuildEncryptedEnvelope(QByteArrayView payload, const QByteArray& key) {
    if (payload.isEmpty() || key.size() != keySize) return {};
    // Fills the last block with zeros: 20 bytes get -20 & 15 = 12 more, 32 get none. Opening
    // doesn't remove them.
    const QByteArray blocks = payload.toByteArray().append(-payload.size() & (blockSize - 1), '\0');
    const QByteArray initialVector = RandomBytes(blockSize);
    const QByteArray text = RunCipher<CryptoPP::CBC_Mode<CryptoPP::AES>::Encryption>(blocks, key, initialVector);
    return MakeItem(EncryptedEnvelope, Pack(KeyId(key)).append(initialVector).append(text));
}

QByteArray QuillnetSecurity::BuildAnnouncedDomain() {
    const QByteArray properties =
        MakeItem(DomainName, domainName_.toLatin1()) + MakeItem(RecoveryKeyId, Pack(KeyId(recoveryKey))) +
        MakeItem(AdminKeyId, Pack(KeyId(adminKey))) + MakeItem(UserKeyId, Pack(KeyId(userKey)));
    // A group has no counter to echo: the console's own stands in for it, and uses up a number.
    const std::uint64_t echo = counter_ + 2;
    const QByteArray envelope =
        BuildSignedEnvelope({announceGroup, echo}, MakeItem(AnnounceProperties, properties), userKey);
    // Must follow the building: from 100 the echo is 102, the envelope itself takes 101, and the
    // next one gets 103.
    counter_ = echo;
    return envelope;
}

QuillnetSecurity::Opened QuillnetSecurity::OpenSignedEnvelope(QByteArrayView content, const Header& header) const {
    constexpr std::uint64_t mostBehind = 10;
    ByteReader reader(content);
    const auto keyId = reader.Big<std::uint32_t>();
    // The admin key is tried first, so where both keys are the same, as after LoadSecurity has
    // made new ones, the sender counts as admin.
    const Level level = IsNamed(adminKey, keyId) ? Level::Admin : Level::User;
    if (!IsNamed(KeyOf(level), keyId)) return {Opened::Verdict::Forged};
    const QByteArrayView tag = reader.Take(tagSize);
    // Taken before the fields are read, so that the tag covers the ids and counters as well as the
    // payload.
    const QByteArrayView signedPart = reader.Ahead();
    const Header named{reader.Big<std::uint32_t>(), reader.Big<std::uint32_t>()};
    const auto echo = reader.Big<std::uint64_t>();
    const auto senderCounter = reader.Big<std::uint64_t>();
    // The echo is compared only in messages addressed to this device; a group has no counter to
    // echo. With the counter at 100, an echo of 90 still passes and 89 is old.
    const bool isOld = named.destination == deviceId_ && echo < counter_ - mostBehind;
    if (reader.Failed() || named.source != header.source || named.destination != header.destination || isOld) {
        return {Opened::Verdict::Misplaced};
    }
    const QByteArray rightTag = MakeTag(signedPart, KeyOf(level));
    // Takes the same time wherever the bytes differ, and needs a whole tag, which the test of
    // Failed() has ensured.
    if (!CryptoPP::VerifyBufsEqual(In(tag), In(rightTag), tagSize)) return {Opened::Verdict::Forged};
    // The payload is a view into content and lasts no longer than it.
    return {Opened::Verdict::Genuine, level, senderCounter, reader.Ahead()};
}

QByteArray QuillnetSecurity::OpenEncryptedEnvelope(QByteArrayView content) const {
    ByteReader reader(content);
    const auto keyId = reader.Big<std::uint32_t>();
    const QByteArrayView initialVector = reader.Take(blockSize);
    if (reader.AtEnd() || reader.Remaining() % blockSize != 0) return {};
    for (const QByteArray* key : {&userKey, &adminKey, &recoveryKey}) {
        // The id picks one of the three keys, and RunCipher needs it at full size. With no match
        // the result is empty.
        if (key->size() != keySize || KeyId(*key) != keyId) continue;
        return RunCipher<CryptoPP::CBC_Mode<CryptoPP::AES>::Decryption>(reader.Ahead().toByteArray(), *key,
                                                                        initialVector);
    }
    return {};
}
