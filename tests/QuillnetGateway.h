#pragma once

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <QDeadlineTimer>
#include <QMessageAuthenticationCode>
#include <atomic>
#include <mutex>
#include <thread>

#include "core/SettingsStore.h"

/// Stands in for a device on the Quillnet network: a gateway, or with letters for its ports a wall station. It speaks
/// the real protocol on real sockets, from an address and on a thread of its own, and shares no code with the console's
/// side. It answers for its properties, and takes new ones only in envelopes that are signed with its key.
///
///     QuillnetGateway::PutConsoleInDomain();   // before the network thread is made
///     QuillnetGateway station(7, "Foyer", "FFB");
///     TickUntil([&] { station.Announce(); return !networkSlidersButtons->ListNewStations().isEmpty(); });
///     station.MoveControl(0, 255);
class QuillnetGateway {
  public:
    static inline const QByteArray domain = "Theatre";
    static inline const QByteArray userKey = QByteArray(32, 'u');
    static inline const QByteArray adminKey = QByteArray(32, 'a');
    static inline const QByteArray recoveryKey = QByteArray(32, 'r');
    static constexpr quint32 everybody = 0xEFFFEDFF;

    static void PutConsoleInDomain() {
        SetSetting("QuillnetDomainName", QString(domain));
        SetSetting("QuillnetUserKey", userKey);
        SetSetting("QuillnetAdminKey", adminKey);
        SetSetting("QuillnetRecoveryKey", recoveryKey);
    }

    /// Its address ends in the low byte of its id.
    QuillnetGateway(quint32 id, const QByteArray& name, const QByteArray& letters = {}, const QByteArray& key = userKey,
                    char gangs = 0)
        : id_(id), address_(0x0A656400 | (id & 0xFF)), key_(key), own_(Bind(address_)), groups_(Bind(INADDR_ANY)) {
        for (const quint32 group : {everybody, 0xEFFFED01}) {
            const ip_mreq membership{{htonl(group)}, {}};
            setsockopt(groups_, IPPROTO_IP, IP_ADD_MEMBERSHIP, &membership, sizeof membership);
        }
        ports_[0] = {{1025, name}, {2562, domain}, {2306, Number(letters.size() << 24 | quint8(gangs), 4)}};
        for (int port = 1; port <= letters.size(); ++port) {
            ports_[port] = {{2308, Number(0, 3)}, {2309, Number(0, 1)}, {2310, letters.mid(port - 1, 1).trimmed()}};
        }
        thread_ = std::thread([this] { Run(); });
    }
    ~QuillnetGateway() {
        isStopping_ = true;
        thread_.join();
        close(own_);
        close(groups_);
    }

    // --- What it does; controls count from 0 ---

    /// May be called in a loop; one in 50 ms goes out. To each the console answers with a bundle of questions, and on a
    /// busy machine a flood of them costs what a test sends once and waits for.
    void Announce(quint32 type = 0x030501) {
        if (!nextAnnounce_.hasExpired()) return;
        nextAnnounce_.setRemainingTime(50);
        Send(Item(0x0302, Number(id_, 4) + Number(address_, 4) + Number(type, 4)) +
                 Sign(Item(0x0303, Item(2562, domain)), key_, 0xEFFFED02),
             0xEFFFED02);
    }
    void MoveControl(int control, int value) {
        const std::lock_guard guard(mutex_);
        ports_[control + 1][2309] = Number(value, 1);
        Send(Item(0x0228, Number((control + 1) << 16, 4) + Item(2309, Number(value, 1))));
    }
    void Send(const QByteArray& pdus, quint32 to = everybody) const { SendRaw(Header(id_, to) + pdus); }
    void SendRaw(const QByteArray& datagram) const {
        const sockaddr_in group{AF_INET, htons(3792), {htonl(everybody)}, {}};
        sendto(own_, datagram.data(), datagram.size(), 0, reinterpret_cast<const sockaddr*>(&group), sizeof group);
    }

    // --- What it has got ---

    QByteArray Property(int id, int port = 0) const {
        const std::lock_guard guard(mutex_);
        const QByteArray value = ports_.value(port).value(id);
        return {value.constData(), value.size()};  // the thread sanitiser can't follow bytes that two threads share
    }
    /// Red, green and blue of every control, as "0,0,20 0,0,100".
    QString Lamps() const {
        QStringList lamps;
        for (QByteArray lamp; !(lamp = Property(2308, int(lamps.size()) + 1)).isEmpty();) {
            lamps += QString("%1,%2,%3").arg(quint8(lamp[0])).arg(quint8(lamp[1])).arg(quint8(lamp[2]));
        }
        return lamps.join(' ');
    }
    /// The whole datagrams of other devices whose first PDU is of this type.
    QByteArrayList Datagrams(int type) const {
        const std::lock_guard guard(mutex_);
        const QByteArrayList datagrams = datagrams_.value(type);
        return {datagrams.begin(), datagrams.end()};  // nor a shared list
    }

    // --- The wire format ---

    static QByteArray Number(quint64 value, int size) {
        return QByteArray::fromHex(QByteArray::number(value, 16).rightJustified(16, '0')).right(size);
    }
    static quint64 NumberAt(const QByteArray& bytes, int at, int size) {
        return bytes.mid(at, size).toHex().toULongLong(nullptr, 16);
    }
    static QByteArray Header(quint32 from, quint32 to) {
        return QByteArray::fromHex("ed01 0200 0001 c000 0000 0000") + Number(from, 4) + Number(to, 4);
    }
    /// A PDU or a property.
    static QByteArray Item(int type, const QByteArray& content = {}) {
        return Number(type, 2) + Number(content.size(), 2) + content.leftJustified((content.size() + 3) / 4 * 4, '\0');
    }
    static QList<std::pair<int, QByteArray>> Items(QByteArray bytes) {
        QList<std::pair<int, QByteArray>> items;
        for (; bytes.size() >= 4; bytes.remove(0, 4 + (NumberAt(bytes, 2, 2) + 3) / 4 * 4)) {
            items.append({int(NumberAt(bytes, 0, 2)), bytes.mid(4, NumberAt(bytes, 2, 2))});
        }
        return items;
    }
    static QByteArray KeyId(const QByteArray& key) {
        quint32 sum = ~0U;
        for (const char byte : key) {
            for (int bit = 0; bit < 8; ++bit) sum ^= quint32(byte >> bit & 1) << (31 - bit);
            for (int bit = 0; bit < 8; ++bit) sum = sum >> 31 != 0 ? sum << 1 ^ 0x04C11DB7 : sum << 1;
        }
        return Number(sum, 4);
    }
    QByteArray Sign(const QByteArray& pdus, const QByteArray& key, quint32 to = everybody, quint64 echo = 0) const {
        const QByteArray part = Number(id_, 4) + Number(to, 4) + Number(echo, 8) + Number(++counter_, 8) + pdus;
        return Item(0x0700, KeyId(key) + Tag(part, key) + part);
    }
    /// The payload of a signed envelope; empty when it isn't signed with this key.
    static QByteArray Verify(const QByteArray& content, const QByteArray& key) {
        return content.startsWith(KeyId(key) + Tag(content.mid(20), key)) ? content.mid(44) : QByteArray();
    }

  private:
    static QByteArray Tag(const QByteArray& part, const QByteArray& key) {
        return QMessageAuthenticationCode::hash(part, key, QCryptographicHash::Md5);
    }
    static int Bind(quint32 address) {
        const int socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
        const int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        const sockaddr_in own{AF_INET, htons(3792), {htonl(address)}, {}};
        return bind(socket, reinterpret_cast<const sockaddr*>(&own), sizeof own) == 0 ? socket : -1;
    }

    void Run() {
        while (!isStopping_) {
            pollfd sockets[] = {{own_, POLLIN, 0}, {groups_, POLLIN, 0}};
            poll(sockets, 2, 5);
            for (const pollfd& socket : sockets) {
                QByteArray bytes(16384, Qt::Uninitialized);
                const ssize_t size = recv(socket.fd, bytes.data(), bytes.size(), MSG_DONTWAIT);
                if (size >= 24 && NumberAt(bytes, 12, 4) != id_) Take(bytes.left(size));
            }
        }
    }
    void Take(const QByteArray& datagram) {
        const std::lock_guard guard(mutex_);
        datagrams_[int(NumberAt(datagram, 20, 2))] += datagram;
        if (NumberAt(datagram, 16, 4) != id_) return;
        const auto asker = quint32(NumberAt(datagram, 12, 4));
        for (const auto& [type, content] : Items(datagram.mid(20))) {
            if (type == 0x0222) Send(Item(0x0223, Answer(0, content)), asker);
            if (type == 0x0227) {
                Send(Item(0x0228, content.left(4) + Answer(int(NumberAt(content, 0, 2)), content.mid(4))), asker);
            }
            for (const auto& [write, properties] : Items(type == 0x0700 ? Verify(content, key_) : QByteArray())) {
                const int port = write == 0x0402 ? int(NumberAt(properties, 0, 2)) : 0;
                for (const auto& [id, value] : Items(properties.mid(port == 0 ? 0 : 4))) ports_[port][id] = value;
            }
        }
    }
    QByteArray Answer(int port, const QByteArray& ids) const {
        QByteArray properties;
        for (int at = 0; at < ids.size(); at += 2) {
            const int id = int(NumberAt(ids, at, 2));
            if (id != 0) properties += Item(id, ports_.value(port).value(id));
        }
        return properties;
    }

    const quint32 id_;
    const quint32 address_;
    const QByteArray key_;
    const int own_;
    const int groups_;
    QDeadlineTimer nextAnnounce_;
    mutable std::atomic<quint64> counter_ = 0;
    std::atomic<bool> isStopping_ = false;

    mutable std::mutex mutex_;
    QMap<int, QMap<int, QByteArray>> ports_;  ///< the properties of each; port 0 is the device itself
    QMap<int, QByteArrayList> datagrams_;
    std::thread thread_;
};
