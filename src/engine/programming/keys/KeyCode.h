#pragma once

#include <cstdint>

#include "core/Handle.h"

/// What happened to a key.
enum class KeyEvent : int { Press = 2, Release = 3 };

/// A key as surfaces, scripts and remote consoles name it. A key without a name here is a keyword's, and its number
/// stands once, with its text in KeywordTables.cpp.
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
    Help = 0x14120020,
    Update = 0x14120021,
    RecordPanel = 0x14120022,
    Edit = 0x14120023,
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
    Encoder1 = 0x1412003B,  ///< pushed; EncoderSecondKey1 and its neighbours are the keys behind them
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
    Move = 0x14300008,
    Copy = 0x14300009,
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
    ReleaseInTime = 0x1430001D,
    ThruOn = 0x1430001E,
    Record = 0x1430001F,
    FadersOnFixedPage = 0x14300020,
    FadersOnButtonPage = 0x14300021,
    OnePageSet = 0x14300022,
    TwoPageSets = 0x14300023,
    RemDim = 0x14300024,
    PageUp = 0x14300025,
    Time = 0x14300027,
    Delay = 0x14300028,
    Follow = 0x14300029,
    Block = 0x1430002A,
    Unblock = 0x1430002B,
    Link = 0x1430002C,
    Loops = 0x1430002D,
    MoveInBlackTime = 0x1430002E,
    CueOnly = 0x1430002F,
    Track = 0x14300030,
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
    UnpatchFixture = 0x14300096,
    Redo = 0x14300099,
    FirstCue = 0x1430009A,
    LastCue = 0x1430009B,
    FlashFixture = 0x1430009D,
    AtLook = 0x143000A2,
    Select = 0x143000A3,
    AddFixture = 0x143000A4,
    DeleteFixture = 0x143000A5,
    AtCue = 0x143000A6,
    UpdateBlindCue = 0x143000A7,  ///< for the screen: the cue that is edited blind is to be updated
    SelectLit = 0x143000A9,
    SelectGoingUp = 0x143000AA,
    SelectGoingDown = 0x143000AB,
    SelectCaptured = 0x143000AC,
    SelectPrevious = 0x143000AD,
    SelectInvert = 0x143000AE,
    SelectEven = 0x143000AF,
    SelectOdd = 0x143000B0,
    UpperSoftKey1Shifted = 0x143000B1,
    PositionTime = 0x143000BE,
    ColorTime = 0x143000BF,
    GoboTime = 0x143000C0,
    LensTime = 0x143000C1,
    SpecialTime = 0x143000C2,
    AttributeValue = 0x143000C3,
    AttributeTime = 0x143000C4,
    AllTime = 0x143000C5,
    CueTime = 0x143000C6,
    Effects = 0x143000C7,  ///< of the selected fixtures
    InTime = 0x143000CA,
    RecordPanelShifted = 0x143000CB,
    ReleaseAll = 0x143000CD,
    EffectParameter = 0x143000C8,
    ReleaseValues = 0x143000C9,
    ChaseEffects = 0x143000CE,
    ParkInGroupA = 0x143000D0,
    ParkInGroupB = 0x143000D1,
    ParkInGroupC = 0x143000D2,
    ParkInGroupD = 0x143000D3,
    RecordSelected = 0x143000D4,
    RecordSelectedShifted = 0x143000D5,
    Recorded = 0x143000D6,  ///< for the screen: something was recorded
    ShutDown = 0x143000D7,  ///< for the screen: the program ends
    Exit = 0x143000DA,
    PaletteMatch = 0x143000DB,
    UnparkFromGroupA = 0x143000E0,
    UnparkFromGroupB = 0x143000E1,
    UnparkFromGroupC = 0x143000E2,
    UnparkFromGroupD = 0x143000E3,
    UnparkOutput = 0x143000E4,
    ReleaseCapture = 0x143000E5,
    ToggleParkGroupA = 0x143000E6,
    SelectPattern = 0x143000EE,
    SelectRandomOrder = 0x143000EF,
    LowerSoftKey1Shifted = 0x143000F1,

    // --- Keys that only soft keys and the screen have ---
    Palette = 0x14310002,
    CueList = 0x14310003,
    LookPage = 0x14310004,
    InRecordedTime = 0x14310005,
    AndFollow = 0x14310006,
    AtLevel = 0x14310007,
    Goto = 0x14310008,
    MinusSubs = 0x14310009,
    Label = 0x1431000A,
    Text = 0x1431000B,
    ToggleLock = 0x1431000C,
    AllAttributes = 0x1431000D,
    FilterNoAttributes = 0x1431000E,
    FilterAttributes = 0x1431000F,
    FilterIntensity = 0x14310010,
    FilterPosition = 0x14310012,
    FilterColor = 0x14310013,
    FilterGobo = 0x14310014,
    FilterLens = 0x14310015,
    FilterSpecial = 0x14310016,
    FilterEffects = 0x14310017,
    FilterTimes = 0x14310018,
    UpTime = 0x14310019,
    DownTime = 0x1431001A,
    FollowTime = 0x1431001B,
    WaitForGo = 0x1431001C,
    FollowAfterFade = 0x1431001D,
    FollowImmediate = 0x1431001E,
    FollowInTime = 0x1431001F,
    RecordLive = 0x14310022,
    RecordDelta = 0x14310023,
    RecordBlockCueList = 0x14310024,
    RecordBlockAll = 0x14310025,
    RecordAll = 0x14310027,
    Inhibitive = 0x14310028,
    Additive = 0x14310029,
    Assertive = 0x1431002A,
    Exclusive = 0x1431002B,
    CueState = 0x1431002D,
    ChooseTool = 0x1431002E,
    Lock = 0x1431002F,
    Unlock = 0x14310030,
    UseSubs = 0x14310031,
    Blind = 0x14310032,
    FixtureType = 0x14310033,
    SwapPosition = 0x14310036,
    DimmerProfile = 0x1431003A,
    ColorProfile = 0x1431003B,
    GoboWheel = 0x1431003C,
    OutputGroup = 0x1431003E,
    CaptureAt = 0x14310043,
    FixtureChannel = 0x14310044,
    Invert = 0x14310045,
    Offset = 0x14310046,
    SelectSubPage = 0x14310047,
    Mark = 0x14310048,
    SelectionMark = 0x14310049,
    Proportional = 0x1431004A,
    MoveFade = 0x1431004B,
    CollapsePart = 0x1431004C,
    DeletePart = 0x1431004D,
    TrackbackThenCue = 0x1431004E,
    PalettesOnly = 0x1431004F,
    PalettesThenCue = 0x14310051,
    EncoderSecondKey1 = 0x14310052,
    LookByNumber = 0x14310056,
    GroupByNumber = 0x14310057,
    Merge = 0x14310058,
    Replace = 0x14310059,
    SubPageUp = 0x1431005A,
    SubPageDown = 0x1431005B,
    AnswerMerge = 0x1431005C,
    AnswerReplace = 0x1431005D,
    ClearIndependentTiming = 0x1431005E,
    AttributeProfile = 0x1431005F,
    SelectChannels = 0x14310060,
    AtLive = 0x14310061,
    AttributesAtLive = 0x14310062,
    AllAttributeValues = 0x14310063,
    AddRoute = 0x14310064,
    DeleteRoute = 0x14310065,
    FirstInput = 0x14310067,  ///< of the eight protocols that levels can come in by
    ShowNet = FirstInput,
    Quillnet = 0x14310068,
    Sacn = 0x14310069,
    KiNet = 0x1431006A,
    ArtNet = 0x1431006B,
    Dmx = 0x1431006C,
    DmxSparePins = 0x1431006E,
    BlindOutput = 0x14310071,
    RouteDisabled = 0x14310072,
    LiveOutput = 0x14310073,
    LiveAndBlindOutput = 0x14310074,
    RouteNotes = 0x14310075,
    Snapshot = 0x14310080,
    SelectionSnapshot = 0x14310081,
    FirstHoldingVariable = 0x14310090,
    PreviousFixture = 0x1431009C,
    NextTypedFixture = 0x1431009D,
    Home = 0x1431009E,
    AssignPart = 0x1431009F,
    DisplayGroup = 0x143100A0,
    DisplayFixtures = 0x143100A1,
    DisplayParkedFixtures = 0x143100A2,
    DisplayActiveFixtures = 0x143100A3,
    ForceDelta = 0x143100A4,
    Knockout = 0x143100A5,
    CopyFrom = 0x143100A6,
    Park = 0x143100A7,
    Unpark = 0x143100A8,
    HighlightOutput = 0x143100A9,
    HighlightNextOutput = 0x143100AA,
    HighlightPreviousOutput = 0x143100AB,
    Preview = 0x143100B0,
    RunNext = 0x143100B1,
    RecordPressed = 0x143100B2,  ///< in the memory of keys: the record key, when it opened the screen's panel
    AtPalette = 0x143100C0,
    TrackbackPalettesCue = 0x143100C1,
    CopyShowData = 0x143100C3,
    MoveShowData = 0x143100C4,
    UpProfile = 0x143100C5,
    DownProfile = 0x143100C6,
    PositionProfile = 0x143100C7,
    ColorFadeProfile = 0x143100C8,
    GoboProfile = 0x143100C9,
    LensProfile = 0x143100CA,
    SpecialProfile = 0x143100CB,
    Question = 0x143100FE,  ///< a command asks whether the operator is sure

    // --- Wheels, faders and buttons of the surface ---
    WingButton1 = 0x14321101,
    TrackballLeft = 0x14321301,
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

/// A key that goes down or up, and what comes with it: a fader's position, the way of a wheel, the handle of a page, a
/// family of attributes, a part. Most keys have no value.
struct KeyStroke {
    constexpr KeyStroke(Key key = Key::None, std::int32_t value = 0) : key(key), value(value) {}
    constexpr KeyStroke(Key key, KeyEvent event, std::int32_t value = 0) : key(key), event(event), value(value) {}

    constexpr bool isPress() const { return event == KeyEvent::Press; }
    constexpr Handle handle() const { return Handle(static_cast<std::uint32_t>(value)); }

    Key key;
    KeyEvent event = KeyEvent::Press;
    std::int32_t value;
};
