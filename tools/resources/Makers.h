#pragma once

#include <QStringList>

// Each reads from the folder of the resources' sources and writes into the other one.

/// Every row of icons.tsv, in its size and in twice that. Gives the names of the files.
QStringList MakePictures(const QString& sources, const QString& target);
/// The encoders' clicks. Gives the names of the files.
QStringList MakeClicks(const QString& target);
/// Hints.json and the pictures of hints.tsv in every language.
void MakeHints(const QString& sources, const QString& target);
/// docs/user-guide.md as a PDF, and as the help page of each edition.
void MakeGuide(const QString& sources, const QString& target);
