#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <linux/capability.h>
#include <net/if.h>
#include <net/route.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <QApplication>
#include <QTemporaryDir>
#include <clocale>
#include <cstring>

#include "Support.h"
#include "core/CrashHandler.h"

namespace {
/// Gives the test a network of its own, with nothing on it but the loopback device, so that its ports and packets
/// never meet another test's or a running engine's. Where the system refuses, the test shares the machine's network.
void EnterOwnNetwork() {
    // Who isn't root may do this only in a user space of his own, where he has every right at first.
    const bool isRoot = getuid() == 0;
    const QByteArray user = QByteArray::number(getuid());
    const QByteArray group = QByteArray::number(getgid());
    if (unshare(isRoot ? CLONE_NEWNET : CLONE_NEWUSER | CLONE_NEWNET) != 0) return;
    if (!isRoot) {
        WriteWholeFile("/proc/self/setgroups", "deny");
        WriteWholeFile("/proc/self/uid_map", user + ' ' + user + " 1");
        WriteWholeFile("/proc/self/gid_map", group + ' ' + group + " 1");
    }
    const int control = socket(AF_INET, SOCK_DGRAM, 0);
    ifreq loopback{};
    std::strcpy(loopback.ifr_name, "lo");
    loopback.ifr_flags = IFF_UP | IFF_MULTICAST;
    ioctl(control, SIOCSIFFLAGS, &loopback);
    // An address like those of stage networks, and the way to all others, broadcasts and multicasts included.
    ifreq stage{};
    std::strcpy(stage.ifr_name, "lo:1");
    const sockaddr_in address{AF_INET, 0, {inet_addr("10.101.50.1")}, {}};
    std::memcpy(&stage.ifr_addr, &address, sizeof address);
    ioctl(control, SIOCSIFADDR, &stage);
    rtentry everywhere{};
    everywhere.rt_dst.sa_family = everywhere.rt_genmask.sa_family = AF_INET;
    everywhere.rt_flags = RTF_UP;
    everywhere.rt_dev = loopback.ifr_name;
    ioctl(control, SIOCADDRT, &everywhere);
    close(control);
    if (!isRoot) {
        __user_cap_header_struct self{_LINUX_CAPABILITY_VERSION_3, 0};
        const __user_cap_data_struct noRights[_LINUX_CAPABILITY_U32S_3]{};
        syscall(SYS_capset, &self, noRights);
    }
}
}  // namespace

int main(int argc, char** argv) {
    crashHelperMain(argc, argv);
    EnterOwnNetwork();
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    // Settings, logs and shows of a test never touch the real home.
    const QTemporaryDir home;
    for (const char* name : {"HOME", "XDG_CONFIG_HOME", "XDG_RUNTIME_DIR"}) qputenv(name, home.path().toLocal8Bit());
    qputenv("XDG_CONFIG_DIRS", home.filePath("machine").toLocal8Bit());
    testing::InitGoogleTest(&argc, argv);
    const QApplication application(argc, argv);
    std::setlocale(LC_NUMERIC, "C");  // as the program does
    return RUN_ALL_TESTS();
}
