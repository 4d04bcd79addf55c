#pragma once

#include "show/ShowSetup.h"

/// Scripts and the API follow the show that opens: its serial sessions are opened and its Lua files run.
class ScriptsFollowShow : public ShowListener {
    void PrepareShow() override;
    void ShowStarted() override;
    void ShowEnded() override;
};
inline ScriptsFollowShow scriptsFollowShow;
