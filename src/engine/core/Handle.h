#pragma once

#include <compare>
#include <cstdint>
#include <functional>

/// What an object is, as the top byte of its handle tells it. Fixtures and attributes have the top bit set instead.
enum class HandleKind : std::uint8_t {
    None = 0x00,
    Effect = 0x04,
    TimeEvent = 0x05,
    TimeEventPage = 0x06,
    CueList = 0x08,
    LookPage = 0x09,
    Variable = 0x0B,
    VariablePage = 0x0C,
    Profile = 0x0D,
    Fade = 0x0F,
    Session = 0x18,
    LibraryColour = 0x7B,
    LibraryGobo = 0x7C,
    LibraryMode = 0x7D,
    Look = 0x7E,
    Cue = 0x7F,
    Fixture = 0x80,
};

/// The name of an engine object: outside its pool an object is known by this number alone, in memory and in files.
/// The empty handle (0) names nothing.
class Handle {
  public:
    constexpr Handle() = default;
    constexpr explicit Handle(std::uint32_t value) : value_(value) {}

    /// The fixture of that number, 1 to maxFixtureNumber.
    static constexpr Handle Fixture(std::uint32_t number) { return Handle(0x80000000 | number); }
    /// One attribute of a fixture, named by its id in the fixture library.
    static constexpr Handle Attribute(std::uint32_t attributeId, std::uint32_t fixtureNumber) {
        return Handle(0x80000000 | attributeId << 20 | fixtureNumber);
    }
    static constexpr std::uint32_t maxFixtureNumber = 0xFFFFF;

    constexpr std::uint32_t value() const { return value_; }
    constexpr explicit operator bool() const { return value_ != 0; }

    constexpr bool IsFixtureOrAttribute() const { return (value_ & 0x80000000) != 0; }
    constexpr HandleKind kind() const {
        return IsFixtureOrAttribute() ? HandleKind::Fixture : static_cast<HandleKind>(value_ >> 24);
    }
    constexpr std::uint32_t serial() const { return value_ & 0x00FFFFFF; }

    constexpr std::uint32_t fixtureNumber() const { return value_ & 0x000FFFFF; }
    constexpr std::uint32_t attributeId() const { return value_ >> 20 & 0x7FF; }
    /// The fixture that an attribute belongs to.
    constexpr Handle fixture() const { return Handle(value_ & 0x800FFFFF); }

    friend constexpr auto operator<=>(Handle, Handle) = default;

  private:
    std::uint32_t value_ = 0;
};

template <>
struct std::hash<Handle> {
    std::size_t operator()(Handle handle) const noexcept { return std::hash<std::uint32_t>()(handle.value()); }
};
