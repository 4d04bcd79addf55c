#pragma once

#include <QDir>

#include "core/EngineState.h"

/// What the names of the program's log files begin with.
inline QString LogBasePath() { return consoleBuild ? QString("/opt/System") : QDir::homePath() + "/System"; }
