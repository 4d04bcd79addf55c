#include "triggers/PowerPoint.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <QByteArray>
#include <QString>

void SendPowerPointCommand(int machine, SlideCommand command, int slide) {
    constexpr std::uint16_t port = 13578;
    const int sender = socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (sender < 0) return;
    const int on = 1;
    setsockopt(sender, SOL_SOCKET, SO_BROADCAST, &on, sizeof(on));
    const sockaddr_in everybody{AF_INET, htons(port), {htonl(INADDR_BROADCAST)}, {}};
    const QByteArray text = QString::asprintf("%d,%d,%d", machine, static_cast<int>(command), slide).toLatin1();
    sendto(sender, text.data(), static_cast<std::size_t>(text.size()), 0, reinterpret_cast<const sockaddr*>(&everybody),
           sizeof(everybody));
    close(sender);
}
