#pragma once

#include "Connections.h"

/// What a console has whatever show is open, as far as it needs no thread and no port: the connections between the
/// layers, the venue's records, the console's session and the Lua session. The system start makes one, and so does
/// every test of a running console. No show is open when it is made or deleted.
class ConsoleObjects {
  public:
    explicit ConsoleObjects(ScreenLink& screen = noScreen);
    ~ConsoleObjects();

  private:
    const LayerConnections connections_;
};
