#pragma once

/// Names one of the timecode clocks, or none: four follow the MIDI inputs, 32 are the console's own. Cue lists, scripts
/// and macros each number them in a way of their own; a number that names no clock gives none.
class ClockId {
  public:
    static constexpr int externalCount = 4;
    static constexpr int internalCount = 32;

    constexpr ClockId() = default;
    /// Both count from 0.
    static constexpr ClockId External(int source) { return Among(source, 0, externalCount); }
    static constexpr ClockId Internal(int index) { return Among(index, externalCount, internalCount); }

    /// 0 to 3 external, 101 to 132 internal.
    static constexpr ClockId FromEngine(int id) {
        return id < firstInternal ? External(id) : Internal(id - firstInternal);
    }
    /// 1 to 4 external, 101 to 116 internal.
    static constexpr ClockId FromCueList(int source) {
        if (source < 1 || source >= firstInternal + internalCountOfCueLists) return {};
        return source < firstInternal ? External(source - 1) : Internal(source - firstInternal);
    }
    /// 1 to 4 external, 102 to 133 internal.
    static constexpr ClockId FromScript(int number) { return number < 1 ? ClockId() : FromEngine(number - 1); }
    /// The internal clocks, from 0.
    static constexpr ClockId FromMacro(int choice) { return Internal(choice); }

    constexpr explicit operator bool() const { return slot_ >= 0; }
    constexpr bool IsExternal() const { return slot_ >= 0 && slot_ < externalCount; }
    constexpr bool IsInternal() const { return slot_ >= externalCount; }
    /// Among the clocks of its kind, from 0.
    constexpr int index() const { return IsInternal() ? slot_ - externalCount : slot_; }
    /// Among all clocks, from 0.
    constexpr int slot() const { return slot_; }
    /// The internal clock that runs along with an external one, and carries it over a disturbance.
    constexpr ClockId Mirror() const { return Internal(internalCountOfCueLists + index()); }

    friend constexpr bool operator==(ClockId, ClockId) = default;

  private:
    static constexpr int firstInternal = 101;
    static constexpr int internalCountOfCueLists = 16;

    static constexpr ClockId Among(int index, int firstSlot, int count) {
        ClockId id;
        if (index >= 0 && index < count) id.slot_ = firstSlot + index;
        return id;
    }

    int slot_ = -1;
};
