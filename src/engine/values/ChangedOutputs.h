#pragma once

#include <bit>
#include <cstdint>
#include <utility>
#include <vector>

/// The outputs whose fixtures show something new since the outputs were last computed. The evaluation of values adds
/// them, the build of the universes takes them. Guarded by the engine lock.
class ChangedOutputs {
  public:
    /// An index from 0.
    void Add(int output) {
        const auto word = static_cast<std::size_t>(output) / wordBits;
        if (word >= words_.size()) words_.resize(word + 1);
        words_[word] |= std::uint64_t(1) << output % wordBits;
        isEmpty_ = false;
    }
    /// Each once and ascending, so that a walk over them comes to each fixture only once. Holds until the next call.
    const std::vector<int>& Take() {
        taken_.clear();
        if (std::exchange(isEmpty_, true)) return taken_;
        int first = 0;
        for (std::uint64_t& word : words_) {
            for (; word != 0; word &= word - 1) taken_.push_back(first + std::countr_zero(word));
            first += wordBits;
        }
        return taken_;
    }

  private:
    static constexpr int wordBits = 64;

    std::vector<std::uint64_t> words_;  ///< a bit for each output
    std::vector<int> taken_;
    bool isEmpty_ = true;
};

inline ChangedOutputs changedOutputs;
