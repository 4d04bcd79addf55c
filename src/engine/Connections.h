#pragma once

#include <functional>
#include <vector>

#include "core/ScreenLink.h"

/// Connects every hook by which a layer reaches those that stand on it, and puts each back as it was at the end. No
/// other code of the product assigns a hook. Made before a second thread runs, deleted after the last has ended.
class LayerConnections {
  public:
    explicit LayerConnections(ScreenLink& screen = noScreen);
    ~LayerConnections();
    LayerConnections(const LayerConnections&) = delete;
    LayerConnections& operator=(const LayerConnections&) = delete;

  private:
    template <class Hook>
    void Connect(Hook& hook, std::type_identity_t<Hook> answer);

    std::vector<std::function<void()>> undo_;
};
