/*
 * Answers requests for the console's own properties and applies what other devices write to them.
 * One table gives each known id its reader, its writer, the level needed to write it and sometimes
 * a fixed size; both entry points look ids up there. Values come from the settings, the security
 * object, the fields of QuillnetProperties or constants. An encrypted request gets its reply
 * encrypted inside a signed envelope, any other gets a bare one.
 */
#include "outputs/quillnet/QuillnetProperties.h"

#include "core/Edition.h"
#include "core/ScreenLink.h"
#include "core/SettingKeys.h"

using namespace quillnet;

namespace {
/// Nothing: the property is left out of the reply.
using Answer = std::optional<QByteArray>;

struct Request {
    QuillnetProperties& console;
    const Origin& origin;
    QuillnetSecurity::Recipient requester;

    QuillnetSecurity& security() const { return console.security; }
};

QByteArray ToWire(const QString& text) { return text.left(longestQuillnetText).toLatin1(); }
QString FromWire(QByteArrayView text) { return QString::fromLatin1(text).left(longestQuillnetText); }

Answer ReadName(const Request&) {
    const QString name = ReadSetting(SettingKeys::consoleName);
    return ToWire(name.isEmpty() ? ProductDisplayName() : name);
}

Answer ReadHardwareAddress(const Request& request) {
    // The lower three bytes of the id follow three fixed ones: 0x01020304 ends in 02 03 04. Ids
    // that differ only in the top byte share an address.
    return QByteArray::fromHex("024d58") + Pack(request.console.deviceId).mid(1);
}

// The section leaves out what follows the last colon: a time of 12:34:56 becomes 12:34.
Answer ReadVersion(const Request&) { return ToWire(VersionText() + " " + BuildDateText().section(':', 0, -2)); }

/// Never leaves in the clear: either the whole reply is encrypted, or this value is.
Answer ReadSacnPassword(const Request& request) {
    QuillnetSecurity& security = request.security();
    if (security.IsUnsecured()) return {};
    const QByteArray password = GetSetting(SettingKeys::securedSacnPassword.name).toByteArray();
    // AnswerGetProperties encrypts the whole reply in this case. Otherwise the value carries its
    // own envelopes under the user key; an empty password or a key of the wrong size makes them
    // empty, and the property goes out without a value.
    if (request.origin.isEncrypted) return password;
    return security.BuildDigestEnvelope(request.requester, security.BuildEncryptedEnvelope(password, security.userKey),
                                        security.userKey);
}

// The key is a template argument, so each instance is a plain function whose address fits a row; a
// lambda that captured the key would not.
template <QByteArray QuillnetSecurity::*key>
Answer ReadKey(const Request& request) {
    const bool mayKnow = request.origin.isEncrypted || request.origin.level == Level::Admin;
    return mayKnow && !request.security().IsUnsecured() ? Answer(request.security().*key) : Answer();
}

template <QByteArray QuillnetSecurity::*key>
Answer ReadKeyId(const Request& request) {
    return Pack(KeyId(request.security().*key));
}

template <QByteArray QuillnetSecurity::*key>
void WriteKey(QuillnetProperties& console, QByteArrayView value) {
    // Any other size keeps the old key: BuildEncryptedEnvelope and BuildDigestEnvelope make
    // nothing with a key of the wrong size.
    if (value.size() == QuillnetSecurity::keySize) console.security.*key = value.toByteArray();
}

void WriteName(QuillnetProperties&, QByteArrayView name) { WriteSetting(SettingKeys::consoleName, FromWire(name)); }

void WriteOffset(QuillnetProperties&, QByteArrayView offset) {
    screenLink->QuillnetOffsetWritten(ByteReader(offset).Big<std::uint16_t>());
}

void WriteStoredWord(QuillnetProperties& console, QByteArrayView word) {
    console.storedWord = ByteReader(word).Big<std::uint32_t>();
}

void JoinDomain(QuillnetProperties& console, QByteArrayView name) {
    WriteSetting(SettingKeys::quillnetDomainJoined, true);
    console.security.SetDomainName(FromWire(name));
}

// New random keys replace those of the domain, so envelopes made with the old ones no longer open.
void Leave(QuillnetProperties& console, QByteArrayView) { console.security.LoadSecurity(true); }

constexpr qsizetype asDeclared = -1;

/// What isn't listed here reads as empty, and writing it does nothing.
struct PropertyRow {
    Property id;
    // Null gives an empty value, whereas a reader that returns nothing keeps the property out of
    // the reply.
    Answer (*read)(const Request&) = nullptr;
    void (*write)(QuillnetProperties&, QByteArrayView) = nullptr;
    // Compared with >=, so Level must keep Admin above User.
    Level writer = Level::User;
    /// Of a written value, whatever its length says. With 0 the properties inside it follow as if they stood alone.
    qsizetype size = asDeclared;
};

using Security = QuillnetSecurity;
constexpr PropertyRow propertyRows[] = {
    {DeviceName, ReadName, WriteName},
    {HardwareAddress, ReadHardwareAddress},
    {IpAddress, [](const Request& request) -> Answer { return Pack(request.console.address); }},
    {Netmask, [](const Request& request) -> Answer { return Pack(request.console.netmask); }},
    {RouterAddress, [](const Request&) -> Answer { return Pack(0xC0A80001); }},
    {.id = DeviceClass, .read = [](const Request&) -> Answer { return Pack(0x02000003); }, .size = 4},
    {.id = DeviceId,
     .read = [](const Request& request) -> Answer { return Pack(request.console.deviceId); },
     .size = 4},
    {SacnPassword, ReadSacnPassword},
    {.id = PropertyBlock, .size = 0},
    {LeaveDomain, nullptr, Leave, Level::Admin},
    {.id = UniverseOffset, .write = WriteOffset, .size = 2},
    {SoftwareVersion, ReadVersion},
    {ModelName, [](const Request&) -> Answer { return "ZAZUZ"; }},
    {.id = SecondPropertyBlock, .size = 0},
    {StoredWord, [](const Request& request) -> Answer { return Pack(request.console.storedWord); }, WriteStoredWord,
     Level::User, 4},
    {DomainName, [](const Request& request) -> Answer { return ToWire(request.security().domainName()); }, JoinDomain,
     Level::Admin},
    {RecoveryKey, ReadKey<&Security::recoveryKey>, WriteKey<&Security::recoveryKey>, Level::Admin},
    {AdminKey, ReadKey<&Security::adminKey>, WriteKey<&Security::adminKey>, Level::Admin},
    {UserKey, ReadKey<&Security::userKey>, WriteKey<&Security::userKey>, Level::Admin},
    {RecoveryKeyId, ReadKeyId<&Security::recoveryKey>},
    {AdminKeyId, ReadKeyId<&Security::adminKey>},
    {UserKeyId, ReadKeyId<&Security::userKey>},
};

PropertyRow FindRow(std::uint16_t id) {
    const auto* const row = std::ranges::find(propertyRows, id, &PropertyRow::id);
    // An unlisted id keeps its number and gets no functions, so it is answered with an empty
    // value, and a written one is stepped over by its declared length.
    return row == std::end(propertyRows) ? PropertyRow{Property{id}} : *row;
}
}  // namespace

QByteArray QuillnetProperties::AnswerGetProperties(QByteArrayView ids, const Origin& origin,
                                                   std::uint64_t peerCounter) {
    constexpr qsizetype longestReply = 8192;  // anybody may ask, and for one property a thousand times
    const Request request{*this, origin, {origin.source, peerCounter}};
    const QByteArray onlyName = Pack(std::uint16_t{DeviceName});
    QByteArray properties;
    // The length is tested before each property, so a reply can exceed the limit by the last one.
    for (ByteReader reader(ids.isEmpty() ? onlyName : ids); !reader.AtEnd() && properties.size() < longestReply;) {
        const PropertyRow row = FindRow(reader.Big<std::uint16_t>());
        if (row.id == 0) continue;  // padding
        if (const Answer value = row.read == nullptr ? QByteArray() : row.read(request)) {
            properties += MakeItem(row.id, *value);
        }
    }
    if (properties.isEmpty()) return {};
    const QByteArray reply = MakeItem(PropertyReply, properties);
    if (!origin.isEncrypted) return reply;
    const QByteArray& key = security.KeyOf(origin.level);
    return security.BuildSignedEnvelope(request.requester, security.BuildEncryptedEnvelope(reply, key), key);
}

void QuillnetProperties::ApplyProperties(QByteArrayView properties, Level level) {
    for (ByteReader reader(properties); !reader.AtEnd(); SkipPadding(reader)) {
        const PropertyRow row = FindRow(reader.Big<std::uint16_t>());
        const qsizetype declared = reader.Big<std::uint16_t>();
        // A block has size 0: its declared length is read and ignored, nothing is taken, and the
        // next round reads the first property inside it, with that property's own level check.
        const QByteArrayView value = reader.Take(row.size == asDeclared ? declared : row.size);
        // What came before a truncated property stays applied. The level was settled before the
        // loop, so a key written midway doesn't change what the rest may do.
        if (!reader.Failed() && row.write != nullptr && level >= row.writer) row.write(*this, value);
    }
}
