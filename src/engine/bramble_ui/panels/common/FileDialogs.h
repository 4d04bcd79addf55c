#pragma once

#include <QString>
#include <functional>

class QObject;

// The desktop's way of choosing a file. The dialog is Qt's own, so that a console without a desktop has it too; the
// screen goes on while it is open, and it ends with the asker.

/// No answer when it is cancelled.
void askForFile(QObject* asker, const QString& title, const QString& folder, const QString& filter,
                std::function<void(const QString&)> chosen);
/// An empty answer when it is cancelled.
void askForFolder(QObject* asker, const QString& title, const QString& folder,
                  std::function<void(const QString&)> answered);
