#pragma once

#include <QString>
#include <QStringList>

// What the program calls itself, by the edition that runs and the build that it is.

/// Sets the edition flags by the program's command line, whose first argument is the program itself.
void ReadEditionSwitches(const QStringList& arguments);

QString ProductDisplayName();
/// The picture of the start, and of a locked console.
QString SplashImagePath();
/// The day and time of the build's last commit, as "Feb 15 2022 14:57:28".
QString BuildDateText();
/// How many commits led to the build.
QString BuildRevision();
QString VersionText();
/// The version of the engine that show files name, "11.0.0".
QString EngineVersionText();
QString FullVersionText();
