#pragma once

#include <QString>
#include <vector>

/// A report that a script has offered for the soft keys.
struct RegisteredReport {
    QString objectName;  ///< of the global Lua table that prints it
    QString title;
};
/// In the order of registering; emptied with the show. Guarded by the engine lock.
inline std::vector<RegisteredReport> registeredReports;
