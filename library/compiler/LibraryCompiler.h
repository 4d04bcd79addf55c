#pragma once

#include <QByteArray>
#include <QStringList>

/// Turns the text of the fixture library into the file that the console reads. Returns what is wrong with the text as
/// "file:line: why", or nothing.
QString CompileLibrary(const QStringList& files, QByteArray& library);
