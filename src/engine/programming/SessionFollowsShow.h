#pragma once

#include "show/ShowSetup.h"

/// Lets the console's session begin with the first lists and pages of a show that opens. What it knew of the last one
/// has gone with that (core/OfShow.h).
class SessionFollowsShow : public ShowListener {
    void PrepareShow() override;
};
inline SessionFollowsShow sessionFollowsShow;
