#pragma once

#include <QByteArray>
#include <functional>

/// Where the keys go while this console is only the hardware of another one. The hardware link fills it in.
struct MainConsole {
    int stationNumber = 0;  ///< of this console, among those of the other one
    std::function<void(const QByteArray& line, bool isRelease)> sendLine;
    std::uint32_t address = 0;  ///< IPv4; 0 none
};
inline MainConsole mainConsole;
