#pragma once

#include "show/ShowSetup.h"

/// The console's session begins anew with every show that opens: what it knew of the last one names other things now.
class SessionFollowsShow : public ShowListener {
    void PrepareShow() override;
};
inline SessionFollowsShow sessionFollowsShow;
