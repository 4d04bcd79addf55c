#pragma once

#include <QString>
#include <span>
#include <vector>

#include "core/Handle.h"

class FixtureClass;

// The fixtures that an operator has selected, and what they are called on the command line. Guarded by the engine lock.

/// In the order of their selection; first those whose order nobody knows.
std::vector<FixtureClass*> GetSelectedFixtures(Handle buffer);
void DeselectAllFixtures(Handle buffer);

/// In the order of their selection, as "1 thru 5+8"; a long text ends in "...".
QString FormatSelectedFixtures(Handle buffer);

/// A selection that is being put together; the fixtures change when it is applied.
class SelectionDraft {
  public:
    explicit SelectionDraft(Handle buffer);

    /// The fixtures of these numbers, in this order; with onlyLit those that give light. A look that is given here will
    /// give them their values where the operator sets a level.
    void Add(std::uint32_t first, std::uint32_t last, bool onlyLit = false, Handle look = {});
    void Remove(std::uint32_t first, std::uint32_t last);

    void Apply() const;

  private:
    struct Entry {
        FixtureClass* fixture;
        int order = 0;  ///< 0: not selected
        Handle look = {};
    };
    std::span<Entry> Find(std::uint32_t first, std::uint32_t last);

    Handle buffer_;
    int lastOrder_ = 0;
    std::vector<Entry> entries_;  ///< every patched fixture
};
