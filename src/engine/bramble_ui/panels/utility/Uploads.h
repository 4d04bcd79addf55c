#pragma once

#include <QString>

class QObject;

// Files that leave the console over the network. The operator sees the progress, can cancel, and is told of a failure.

/// Lets the operator choose another console, and sends it the open show.
void sendShowToConsole(QObject* asker);
/// `row` is "address,name".
void uploadShowToConsole(const QString& row);
