#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>

class TelnetSessionClass;

/// What the API server needs of higher layers, which put it here at the system start. All are called in the tick.
struct ApiPeers {
    /// Takes up to so many of the bytes that came in on the console's serial line.
    std::function<std::string(std::size_t)> readSerialInput = [](std::size_t) { return std::string(); };
    std::function<void(std::string_view)> sendSerialData = [](std::string_view) {};
    /// Takes a whole frame of a QZM device.
    std::function<void(std::string_view)> handleQzmFrame = [](std::string_view) {};
    /// Answers what a tracking backup asks for; the text is the request without its first word.
    std::function<void(TelnetSessionClass&, std::string_view)> handleXfer = [](TelnetSessionClass&, std::string_view) {
    };
    /// The line to a console that lends its keys is over; none of them is held any longer.
    std::function<void()> releaseLentShift = [] {};
};

inline ApiPeers apiPeers;
