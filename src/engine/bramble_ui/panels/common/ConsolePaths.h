#pragma once

#include <QString>

/// The programs and files of the console's own system, which a desktop doesn't have. Tests put harmless ones in their
/// place.
struct ConsolePaths {
    QString sudo = "sudo";
    QString calibrationTool = "/usr/local/sbin/pixcircal";
    QString serialNumberTool = "/usr/local/sbin/burnserial";
    QString lightSensor = "/sys/class/i2c-adapter/i2c-2/2-005a/psals_data";
    QString usbSerialPort = "/dev/ttyUSB0";
    QString media = "/media";  ///< where USB sticks are mounted, as "sd..."
    QString memoryCard = "/media/mmcblk0p2";

    QString customLogo() const { return memoryCard + "/customlogo.png"; }
    /// Empty while there is none.
    QString usbStickFolder() const;
};
inline ConsolePaths consolePaths;
