#pragma once

#include "bramble_ui/facade/FacadeCore.h"

/// The masters over the whole stage, and the way of its levels out of the console.
class OutputApi {
  public:
    static double grandMasterLevel();
    static void setGrandMaster(double level, int fadeMs = 0);
    static bool isGrandMasterBlackout();
    static void setGrandMasterBlackout(bool isOn);

    /// The master over all memory pages.
    static double faderMasterLevel();
    static void setFaderMaster(double level, int fadeMs = 0);
    static bool isFaderMasterBlackout();
    static void setFaderMasterBlackout(bool isOn);

    static bool outputsEnabled();
    /// Not so either on a stand-by that follows its main console.
    static bool isSending();
    static void setOutputsEnable(bool isEnabled);

    /// Replaces the show's routes and its DMX input by those that the console's settings ask for.
    static void rebuildOutputRouting();

    // --- For the EngineInterface alone ---

    /// Announces masters that a macro or a script has moved.
    static void followMasters();
};
