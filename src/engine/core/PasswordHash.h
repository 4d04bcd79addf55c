#pragma once

#include <QByteArray>
#include <QString>

// Passwords are kept only as 32-byte scrypt hashes. One hash takes noticeable time: call these when a password is
// typed or stored, never in the tick.

QByteArray HashPassword(const QString& password);
/// With the installation's own salt. Empty, meaning "no password set", when the password or the salt is missing.
QByteArray HashWallStationPassword(const QString& password);
