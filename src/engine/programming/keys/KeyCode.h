#pragma once

#include <cstdint>

/// What happened to a key.
enum class KeyEvent : int { Press = 2, Release = 3 };

/// A key as surfaces, scripts and remote consoles name it. The keys of the command line's keywords stand with their
/// texts in KeywordTables.cpp; here are those that the code knows by name.
enum class Key : std::uint32_t {
    None = 0x141200FF,  ///< in place of a key that was dealt with

    // --- The keypad and the keys around it ---
    Digit0 = 0x14120000,
    Clear = 0x1412000A,  ///< takes back what was typed last
    Minus = 0x1412000B,
    Thru = 0x1412000C,
    Plus = 0x1412000D,
    At = 0x1412000F,
    Point = 0x14120011,
    Enter = 0x14120012,
    Tool = 0x14120013,  ///< does what the last tool did
    View = 0x14120014,
    Look = 0x14120016,
    Group = 0x14120019,
    Shift = 0x1412001B,
    Delete = 0x1412001C,
    SecondModifier = 0x1412001D,
    Undo = 0x1412001E,
    Update = 0x14120021,
    RecordPanel = 0x14120022,
    Up = 0x14120025,
    Down = 0x14120026,
    BlackoutA = 0x14120031,
    Color = 0x14120033,
    Position = 0x14120034,
    Gobo = 0x14120035,
    Lens = 0x14120036,
    Special = 0x14120038,
    NextFixture = 0x1412003A,
    Encoder1 = 0x1412003B,  ///< pushed; each has a second key behind it
    UpperSoftKey1 = 0x14120043,
    LowerSoftKey1 = 0x1412004F,
    RunMacro1 = 0x14120077,
    RecordMacro1 = 0x14120083,

    // --- Command keys ---
    Load = 0x14300007,
    On = 0x1430000B,
    Cue = 0x14300012,
    Previous = 0x14300013,
    Next = 0x14300014,
    AtFull = 0x14300015,
    ThruOn = 0x1430001E,
    Record = 0x1430001F,
    RemDim = 0x14300024,
    Time = 0x14300027,
    Delay = 0x14300028,
    Follow = 0x14300029,
    Protected = 0x14300031,
    RemoveDelta = 0x14300046,
    FinishValue = 0x14300090,  ///< ends the value being typed; no operator presses it
    ClearLine = 0x14300091,
    Fixture = 0x14300092,
    Output = 0x14300093,
    PatchFixture = 0x14300094,
    Redo = 0x14300099,
    AtLook = 0x143000A2,
    AtCue = 0x143000A6,
    UpperSoftKey1Shifted = 0x143000B1,
    PositionTime = 0x143000BE,
    AttributeValue = 0x143000C3,
    AttributeTime = 0x143000C4,
    CueTime = 0x143000C6,
    Effects = 0x143000C7,  ///< of the selected fixtures
    InTime = 0x143000CA,
    RecordPanelShifted = 0x143000CB,
    ChaseEffects = 0x143000CE,
    PaletteMatch = 0x143000DB,
    UnparkOutput = 0x143000E4,
    ReleaseCapture = 0x143000E5,
    LowerSoftKey1Shifted = 0x143000F1,
    Palette = 0x14310002,
    CueList = 0x14310003,
    LookPage = 0x14310004,
    Goto = 0x14310008,
    Label = 0x1431000A,
    Text = 0x1431000B,
    ToggleLock = 0x1431000C,
    ChooseTool = 0x1431002E,
    Lock = 0x1431002F,
    Unlock = 0x14310030,
    DimmerProfile = 0x1431003A,
    Mark = 0x14310048,
    Proportional = 0x1431004A,
    CollapsePart = 0x1431004C,
    DeletePart = 0x1431004D,
    EncoderSecondKey1 = 0x14310052,
    LookByNumber = 0x14310056,
    GroupByNumber = 0x14310057,
    AddRoute = 0x14310064,
    FirstInput = 0x14310067,  ///< of the eight protocols that levels can come in by
    LiveOutput = 0x14310073,
    Snapshot = 0x14310080,
    FirstHoldingVariable = 0x14310090,
    PreviousFixture = 0x1431009C,
    AssignPart = 0x1431009F,
    Park = 0x143100A7,
    HighlightOutput = 0x143100A9,
    HighlightNextOutput = 0x143100AA,
    HighlightPreviousOutput = 0x143100AB,
    Preview = 0x143100B0,
    RecordPressed = 0x143100B2,  ///< in the memory of keys: the record key, when it opened the screen's panel
    AtPalette = 0x143100C0,
    Question = 0x143100FE,  ///< a command asks whether the operator is sure

    IntensityWheel = 0x14328600,  ///< the wheel's number follows in the last byte
    Trackball = 0x14328701,       ///< its way follows as the key's value: across in the high half, down in the low
    AttributeWheel = 0x14328800,
    WingButton1 = 0x14321101,
    LookButton1 = 0x14160000,
    FirstWingKey = 0x14160063,
    FirstCharacter = 0x14340020,  ///< the blank; the other printable characters follow in the order of their codes
};

constexpr std::uint32_t ValueOf(Key key) { return static_cast<std::uint32_t>(key); }
constexpr Key operator+(Key key, int steps) { return Key(ValueOf(key) + static_cast<std::uint32_t>(steps)); }
/// How far a key lies behind the first of a row of count keys; -1 when it is none of them.
constexpr int IndexInRow(Key key, Key first, int count) {
    const std::uint32_t index = ValueOf(key) - ValueOf(first);
    return index < static_cast<std::uint32_t>(count) ? static_cast<int>(index) : -1;
}
/// The number on a digit key; -1 for other keys.
constexpr int DigitOf(Key key) { return IndexInRow(key, Key::Digit0, 10); }
