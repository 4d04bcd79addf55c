#pragma once

#include <QList>
#include <QStringList>

#include "bramble_ui/facade/FacadeCore.h"

/// The effects that run. An effect is named by the number of its handle.
class EffectApi {
  public:
    /// Fills both lists anew with those that move a family: a line about each, and its name.
    static void runningEffects(int family, QStringList& descriptions, QList<int>& effects);
    static void stopEffect(int effect);
};
