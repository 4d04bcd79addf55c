#pragma once

#include <QStringList>

// The name that is offered for a new cue. It counts on from the numbers in which the names around it end; the cue's
// place in its playlist does not depend on it.

QString nameForCueAtEnd(const QStringList& names);
QString nameForCueBeside(const QStringList& names, int entry, bool isAfter);
