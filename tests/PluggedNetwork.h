#pragma once

#include <arpa/inet.h>
#include <fcntl.h>
#include <linux/if_tun.h>
#include <net/if.h>
#include <net/route.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <QDeadlineTimer>
#include <array>
#include <cstdint>
#include <cstring>

/// A network of its own, plugged into the computer for the length of a test, of which everything that leaves by it can
/// be read. The system sends multicasts by the one that was plugged in last, if it leads everywhere.
class PluggedNetwork {
  public:
    enum Kind : short { Cable = IFF_TAP, Tunnel = IFF_TUN };

    PluggedNetwork(const char* name, const char* address, bool leadsEverywhere = false, Kind kind = Cable)
        : cable_(open("/dev/net/tun", O_RDWR | O_CLOEXEC)), name_(name) {
        ifreq request{};
        std::strcpy(request.ifr_name, name);
        request.ifr_flags = static_cast<short>(kind | IFF_NO_PI);
        isPlugged_ = ioctl(cable_, TUNSETIFF, &request) == 0;
        SetAddress(address, leadsEverywhere);
    }
    ~PluggedNetwork() { close(cable_); }
    PluggedNetwork(const PluggedNetwork&) = delete;
    PluggedNetwork& operator=(const PluggedNetwork&) = delete;
    /// False where the system allows no such thing.
    bool IsPlugged() const { return isPlugged_; }

    /// 0.0.0.0 stands for none.
    void SetAddress(const char* address, bool leadsEverywhere) const {
        ifreq request{};
        std::strcpy(request.ifr_name, name_);
        const int control = socket(AF_INET, SOCK_DGRAM, 0);
        const sockaddr_in own{AF_INET, 0, {inet_addr(address)}, {}};
        std::memcpy(&request.ifr_addr, &own, sizeof own);
        ioctl(control, SIOCSIFADDR, &request);
        request.ifr_flags = IFF_UP | IFF_MULTICAST | IFF_BROADCAST;
        ioctl(control, SIOCSIFFLAGS, &request);
        rtentry everywhere{};
        everywhere.rt_dst.sa_family = everywhere.rt_genmask.sa_family = AF_INET;
        everywhere.rt_flags = RTF_UP;
        everywhere.rt_dev = request.ifr_name;
        if (leadsEverywhere) ioctl(control, SIOCADDRT, &everywhere);
        close(control);
    }
    /// In place of that of the address's class.
    void SetNetmask(const char* netmask) const {
        ifreq request{};
        std::strcpy(request.ifr_name, name_);
        const sockaddr_in mask{AF_INET, 0, {inet_addr(netmask)}, {}};
        std::memcpy(&request.ifr_netmask, &mask, sizeof mask);
        const int control = socket(AF_INET, SOCK_DGRAM, 0);
        ioctl(control, SIOCSIFNETMASK, &request);
        close(control);
    }
    /// At the other end, so that the system keeps its address.
    void PullCable() const {
        int hasCarrier = 0;
        ioctl(cable_, TUNSETCARRIER, &hasCarrier);
    }

    /// Whether a UDP packet leaves to that port.
    bool Carries(std::uint16_t port, int timeoutMs) const {
        constexpr std::size_t protocolAt = 23, portAt = 36;
        constexpr std::uint8_t udp = 17;
        const QDeadlineTimer end(timeoutMs);
        while (!end.hasExpired()) {
            pollfd cable{cable_, POLLIN, 0};
            std::array<std::uint8_t, 2048> frame{};
            if (poll(&cable, 1, static_cast<int>(end.remainingTime())) <= 0) break;
            if (read(cable_, frame.data(), frame.size()) < 0) break;
            if (frame[protocolAt] == udp && frame[portAt] * 256 + frame[portAt + 1] == port) return true;
        }
        return false;
    }

  private:
    const int cable_;
    const char* const name_;
    bool isPlugged_ = false;
};
