#pragma once

#include <QByteArray>
#include <cstdint>
#include <optional>

/// One message between the console and its hardware server, laid out as in the Device Management Protocol of ANSI
/// E1.17: a command, the address of a property or a range of them, and data.
struct DmpPdu {
    enum Vector : int { NoVector = -1, SetProperty = 2, GetPropertyReply = 3, Event = 4, SyncEvent = 17 };
    enum DataType : int {
        NoAddress = -1,
        Single = 0x00,
        RangeWithOneItem = 0x10,
        RangeWithArray = 0x20,
        RangeWithSeries = 0x30,
    };
    /// The first two bytes of a message hold its length in these bits.
    static constexpr int lengthBits = 0x0FFF;

    int vector = SetProperty;
    int dataType = Single;
    bool isRelative = false;  ///< the address counts from the last one of the message before
    std::int32_t firstAddress = 0;
    std::int32_t addressIncrement = 1;
    std::int32_t addressCount = 1;
    QByteArray data = {};

    /// With addresses of two bytes. Empty when the data is too long for one message.
    QByteArray toByteArray() const;
    /// Nothing for a message whose header is of an unknown kind or whose address is cut short.
    static std::optional<DmpPdu> parse(QByteArrayView message);
};
