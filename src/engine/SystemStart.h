#pragma once

#include "EngineThreads.h"
#include "core/ScreenLink.h"

/// Brings up what lives as long as the program: the console's settings, its session, the script session, the API
/// ports and the housekeeping thread. Once, on the GUI thread.
void SystemStart(ScreenLink& screen, const BackgroundThreadClass::PowerRequest& requestPower);

/// Takes everything down again in order, the open show included, and closes the log. Once, on the GUI thread, after
/// the loop thread has ended and without the engine lock.
void SystemShutdown();
