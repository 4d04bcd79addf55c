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
    AtZero = 0x14120010,
    Point = 0x14120011,
    Enter = 0x14120012,
    Tool = 0x14120013,  ///< does what the last tool did
    View = 0x14120014,
    Release = 0x14120015,  ///< of the current cue list
    Look = 0x14120016,
    StepBack = 0x14120017,
    StepForward = 0x14120018,
    Group = 0x14120019,
    Shift = 0x1412001B,
    Delete = 0x1412001C,
    SecondModifier = 0x1412001D,
    Undo = 0x1412001E,
    Update = 0x14120021,
    RecordPanel = 0x14120022,
    Up = 0x14120025,
    Down = 0x14120026,
    ChooseListA = 0x1412002B,
    HaltBackA = 0x1412002C,
    GoA = 0x1412002D,  ///< A is the first cue list, B the second
    ChooseListB = 0x1412002E,
    HaltBackB = 0x1412002F,
    GoB = 0x14120030,
    BlackoutA = 0x14120031,
    BlackoutB = 0x14120032,
    Color = 0x14120033,
    Position = 0x14120034,
    Gobo = 0x14120035,
    Lens = 0x14120036,
    ChoosePalette = 0x14120037,
    Special = 0x14120038,
    Highlight = 0x14120039,
    NextFixture = 0x1412003A,
    Encoder1 = 0x1412003B,  ///< pushed; each has a second key behind it
    UpperSoftKey1 = 0x14120043,
    LowerSoftKey1 = 0x1412004F,
    Variable1 = 0x1412005F,
    RunMacro1 = 0x14120077,
    RecordMacro1 = 0x14120083,

    // --- Playback panel and button wings ---
    PreviousListGroup = 0x14150030,
    NextListGroup = 0x14150031,
    LookButton1 = 0x14160000,
    FirstWingKey = 0x14160063,
    WingANextPage = 0x14160066,
    WingBPreviousPage = 0x14160067,
    WingBNextPage = 0x14160069,
    WingCPreviousPage = 0x1416006A,
    WingCNextPage = 0x1416006C,
    WingDPreviousPage = 0x1416006D,
    WingDNextPage = 0x1416006F,
    WingAPreviousPage = 0x14160081,
    WheelMove = 0x14210000,  ///< for the screen: the wheel's number and its steps follow in the last two bytes

    // --- Command keys ---
    DisplayLive = 0x14300001,
    DisplayBlind = 0x14300002,
    Load = 0x14300007,
    On = 0x1430000B,
    Cue = 0x14300012,
    Previous = 0x14300013,
    Next = 0x14300014,
    AtFull = 0x14300015,
    ReleaseA = 0x14300017,
    ReleaseB = 0x14300018,
    StepBackA = 0x14300019,
    StepBackB = 0x1430001A,
    StepForwardA = 0x1430001B,
    StepForwardB = 0x1430001C,
    ThruOn = 0x1430001E,
    Record = 0x1430001F,
    FadersOnFixedPage = 0x14300020,
    FadersOnButtonPage = 0x14300021,
    OnePageSet = 0x14300022,
    TwoPageSets = 0x14300023,
    RemDim = 0x14300024,
    Time = 0x14300027,
    Delay = 0x14300028,
    Follow = 0x14300029,
    Block = 0x1430002A,
    Unblock = 0x1430002B,
    Protected = 0x14300031,
    SelectionUndo = 0x14300034,  ///< these stand for their command behind typed fixtures
    SelectiveUpdate = 0x14300035,
    SelectiveRecord = 0x14300036,
    SelectionLoad = 0x14300037,
    RemoveFrom = 0x14300038,
    SelectionGoto = 0x14300039,
    SelectionView = 0x14300040,
    SelectionRedo = 0x14300041,
    SelectionCue = 0x14300042,
    SelectionLook = 0x14300043,
    SelectionGroup = 0x14300044,
    ClearValues = 0x14300045,
    RemoveDelta = 0x14300046,
    FinishValue = 0x14300090,  ///< ends the value being typed; no operator presses it
    ClearLine = 0x14300091,
    Fixture = 0x14300092,
    Output = 0x14300093,
    PatchFixture = 0x14300094,
    Redo = 0x14300099,
    FirstCue = 0x1430009A,
    LastCue = 0x1430009B,
    AtLook = 0x143000A2,
    Select = 0x143000A3,
    AtCue = 0x143000A6,
    UpdateBlindCue = 0x143000A7,  ///< for the screen: the cue that is edited blind is to be updated
    UpperSoftKey1Shifted = 0x143000B1,
    PositionTime = 0x143000BE,
    AttributeValue = 0x143000C3,
    AttributeTime = 0x143000C4,
    CueTime = 0x143000C6,
    Effects = 0x143000C7,  ///< of the selected fixtures
    InTime = 0x143000CA,
    RecordPanelShifted = 0x143000CB,
    ReleaseAll = 0x143000CD,
    EffectParameter = 0x143000C8,
    ChaseEffects = 0x143000CE,
    ParkInGroupA = 0x143000D0,
    RecordSelected = 0x143000D4,
    RecordSelectedShifted = 0x143000D5,
    Recorded = 0x143000D6,  ///< for the screen: something was recorded
    ShutDown = 0x143000D7,  ///< for the screen: the program ends
    PaletteMatch = 0x143000DB,
    UnparkFromGroupA = 0x143000E0,
    UnparkOutput = 0x143000E4,
    ReleaseCapture = 0x143000E5,
    ToggleParkGroupA = 0x143000E6,
    LowerSoftKey1Shifted = 0x143000F1,

    // --- Keys that only soft keys and the screen have ---
    Palette = 0x14310002,
    CueList = 0x14310003,
    LookPage = 0x14310004,
    Goto = 0x14310008,
    Label = 0x1431000A,
    Text = 0x1431000B,
    ToggleLock = 0x1431000C,
    AllAttributes = 0x1431000D,
    ChooseTool = 0x1431002E,
    Lock = 0x1431002F,
    Unlock = 0x14310030,
    Blind = 0x14310032,
    FixtureType = 0x14310033,
    DimmerProfile = 0x1431003A,
    ColorProfile = 0x1431003B,
    GoboWheel = 0x1431003C,
    OutputGroup = 0x1431003E,
    FixtureChannel = 0x14310044,
    Invert = 0x14310045,
    Offset = 0x14310046,
    SelectSubPage = 0x14310047,
    Mark = 0x14310048,
    SelectionMark = 0x14310049,
    Proportional = 0x1431004A,
    CollapsePart = 0x1431004C,
    DeletePart = 0x1431004D,
    EncoderSecondKey1 = 0x14310052,
    LookByNumber = 0x14310056,
    GroupByNumber = 0x14310057,
    SubPageUp = 0x1431005A,
    SubPageDown = 0x1431005B,
    AnswerMerge = 0x1431005C,
    AnswerReplace = 0x1431005D,
    ClearIndependentTiming = 0x1431005E,
    AttributeProfile = 0x1431005F,
    AddRoute = 0x14310064,
    FirstInput = 0x14310067,  ///< of the eight protocols that levels can come in by
    LiveOutput = 0x14310073,
    Snapshot = 0x14310080,
    SelectionSnapshot = 0x14310081,
    FirstHoldingVariable = 0x14310090,
    PreviousFixture = 0x1431009C,
    NextTypedFixture = 0x1431009D,
    AssignPart = 0x1431009F,
    Park = 0x143100A7,
    HighlightOutput = 0x143100A9,
    HighlightNextOutput = 0x143100AA,
    HighlightPreviousOutput = 0x143100AB,
    Preview = 0x143100B0,
    RunNext = 0x143100B1,
    RecordPressed = 0x143100B2,  ///< in the memory of keys: the record key, when it opened the screen's panel
    AtPalette = 0x143100C0,
    Question = 0x143100FE,  ///< a command asks whether the operator is sure

    // --- Wheels, faders and buttons of the surface ---
    WingButton1 = 0x14321101,
    IntensityWheel = 0x14328600,  ///< the wheel's number follows in the last byte
    Trackball = 0x14328701,       ///< its way follows as the key's value: across in the high half, down in the low
    AttributeWheel = 0x14328800,

    // --- The keyboard ---
    FirstCharacter = 0x14340020,  ///< the blank; the other printable characters follow in the order of their codes
};

constexpr std::uint32_t ValueOf(Key key) { return static_cast<std::uint32_t>(key); }
/// A key as it waits in a session's queue: marked with what happened to it.
constexpr std::uint32_t CodeOf(Key key, KeyEvent event) {
    return ValueOf(key) | (event == KeyEvent::Press ? 0x400000U : 0x800000U);
}
constexpr Key operator+(Key key, int steps) { return Key(ValueOf(key) + static_cast<std::uint32_t>(steps)); }
/// How far a key lies behind the first of a row of count keys; -1 when it is none of them.
constexpr int IndexInRow(Key key, Key first, int count) {
    const std::uint32_t index = ValueOf(key) - ValueOf(first);
    return index < static_cast<std::uint32_t>(count) ? static_cast<int>(index) : -1;
}
/// The number on a digit key; -1 for other keys.
constexpr int DigitOf(Key key) { return IndexInRow(key, Key::Digit0, 10); }
