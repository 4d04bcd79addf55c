#pragma once

#include <QString>
#include <array>
#include <string_view>
#include <variant>

#include "programming/keys/KeyCode.h"

class CmdLineClass;
class SessionClass;
class SoftKeysClass;

/// The pages of soft keys. A new one has a row in the tables of SoftKeyPages.cpp too, which say what its keys are and,
/// for the upper row, when it is there.
enum class SoftKeyPage : std::uint8_t {
    // For the upper row. The first one that fits what the operator does is there.
    ConfirmAction,
    ConfirmItem,
    Snapshot,
    Routing,
    PatchByFixture,
    Output,
    TimeEvents,
    Variables,
    Tools,
    Select,
    Cue,
    PalettePages,
    Look,
    Record,
    Update,
    Goto,
    Load,
    Undo,
    Delete,
    View,
    Attributes,
    Main,
    Nothing,

    // For the lower row. A page of the upper one brings its own along, and keys open others.
    RecordType,
    LookRecordType,
    LookType,
    CueLists,
    LookPages,
    SubPages,
    Filter,
    Times,
    Follow,
    Palettes,
    Manufacturers,
    FixtureChannels,
    FixtureTypes,
    Profiles,
    DimmerProfiles,
    OutputGroups,
    Park,
    SelectedFixtures,
    EffectEncoders,
    EffectPresets,
    AttributeOffsets,
    AttributeInverts,
    AttributeProfiles,
    CueParts,
    Protocols,
    RouteSources,
    DisplayGroups,
    UpdateItems,
    ModifyFixture,
    Reports,
    FadeProfiles,
    System,
};
constexpr std::size_t softKeyPageCount = static_cast<std::size_t>(SoftKeyPage::System) + 1;

/// A view or dialog that a key asks the screen for, by its number there.
enum class ScreenRequest : std::uint32_t {
    None = 0,
    SaveShow = 0x17000104,
    PatchByFixture = 0x17000204,
    PatchByOutput = 0x17000205,
    LiveDisplay = 0x17000211,
    Effects = 0x17000216,
    Fan = 0x17000217,
    Patch = 0x17000220,
    PatchRouting = 0x17000221,
    ChaseEffects = 0x17000222,
};

/// A key that opens a page in the lower row, to choose what the key that it types is about.
struct OpensPage {
    SoftKeyPage page;
    Key key = Key::None;
    friend bool operator==(const OpensPage&, const OpensPage&) = default;
};

/// The attribute on one of the encoders, from 0.
struct EncoderKey {
    int encoder;
    friend bool operator==(const EncoderKey&, const EncoderKey&) = default;
};

/// What a key does that is none of these. Called when it goes down; returns the key that it types, or none.
struct SoftKeyPress {
    SoftKeysClass& softKeys;
    SessionClass& session;
    CmdLineClass& line;
    std::int32_t value;
    bool isRepeated;  ///< by the tool key
};
using SoftKeyDeed = Key (*)(const SoftKeyPress& press);

using SoftKeyFunction = std::variant<Key, OpensPage, ScreenRequest, EncoderKey, SoftKeyDeed>;

/// Where a key stands on its page, from 0, and whether it is there only while Shift is held.
struct SoftKeyPlace {
    constexpr SoftKeyPlace(int index, bool isShifted = false) : index(index), isShifted(isShifted) {}
    int index;
    bool isShifted;
};
constexpr SoftKeyPlace Shifted(int index) { return {index, true}; }

/// A key that never changes. Its label begins with "~" when the key opens a page, and with "]" when it only shows where
/// the operator is. The value goes with the key that it types.
struct SoftKeyRow {
    SoftKeyPlace place;
    std::u16string_view label;
    SoftKeyFunction function = Key::None;
    std::int32_t value = 0;
};

/// A key of a page as it is now.
struct SoftKey {
    QString label;  ///< empty: there is none
    SoftKeyFunction function = Key::None;
    std::int32_t value = 0;
    bool isHighlighted = false;
    friend bool operator==(const SoftKey&, const SoftKey&) = default;
};
/// What a key is, and what with Shift.
using SoftKeyPair = std::array<SoftKey, 2>;
