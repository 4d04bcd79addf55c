#pragma once

#include <QString>

/// A name of the fixture library or of a new show as the console's country spells it.
QString ApplyRegionalSpelling(QString text);
