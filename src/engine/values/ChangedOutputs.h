#pragma once

#include <vector>

/// The outputs whose fixtures show something new since the outputs were last computed, each once. The evaluation of
/// values fills the list, the build of the universes reads and clears it. Guarded by the engine lock.
class ChangedOutputs {
  public:
    /// Below 0 is no output.
    void Add(int output) {
        if (output < 0) return;
        const auto index = static_cast<std::size_t>(output);
        if (index >= isListed_.size()) isListed_.resize(index + 1);
        if (isListed_[index]) return;
        isListed_[index] = true;
        outputs_.push_back(output);
    }
    void Clear() {
        for (const int output : outputs_) isListed_[static_cast<std::size_t>(output)] = false;
        outputs_.clear();
    }
    const std::vector<int>& outputs() const { return outputs_; }

  private:
    std::vector<int> outputs_;
    std::vector<char> isListed_;
};

inline ChangedOutputs changedOutputs;
