#pragma once

#include <cstdint>

// The numbers by which show files know effect types, their parameters and the options of those.

enum class EffectType : std::uint32_t {
    None = 0,
    Position = 0x03000101,
    WaveFunction = 0x03000102,
    Chase = 0x03000103,
    ColorEffects = 0x03000104,
    Bling = 0x03000105,
    LinearFunction = 0x03000106,
    BumpChase = 0x03000108,

    // The ready-made ones
    Wave = 0x03000201,
    Twinkle = 0x03000202,
    Strobe = 0x03000203,
    Marquee = 0x03000204,
    FlashOn = 0x03000205,
    FlashOff = 0x03000206,
    Rainbow = 0x03000211,
    ColorStep = 0x03000212,
    Ballyhoo = 0x03000221,
    CanCan = 0x03000222,
    Circle = 0x03000223,
    PanCan = 0x03000224,
    Iris = 0x03000231,
    Zoom = 0x03000232,
    Edge = 0x03000233,
};

/// Parameters and options share one set of numbers: an option often has that of the parameter which it brings into
/// play. Numeric values are thousandths of their unit.
namespace Fx {
enum Id : std::int32_t {
    None = 0x0A000000,

    Cycle = 0x0A000101,
    Rate = 0x0A000102,  ///< also an option
    RateMin = 0x0A000103,
    RateMax = 0x0A000104,
    RandomRate = 0x0A000105,
    Time = 0x0A000106,  ///< also an option
    TimeMin = 0x0A000107,
    TimeMax = 0x0A000108,
    RandomTime = 0x0A000109,

    Size = 0x0A000201,
    Low = 0x0A000202,
    High = 0x0A000203,
    Scale = 0x0A000204,  ///< also an option
    SizeIncrease = 0x0A000205,
    SizeDecrease = 0x0A000206,
    SizeHill = 0x0A000207,
    SizeValley = 0x0A000208,
    SizeRandomAtStart = 0x0A000209,
    SizeRandomEachCycle = 0x0A00020A,
    Apply = 0x0A00020B,
    AddValue = 0x0A00020C,
    HardValue = 0x0A00020D,
    HiLo = 0x0A00020E,

    Offset = 0x0A000301,
    OffsetMin = 0x0A000302,
    OffsetMax = 0x0A000303,
    OffsetStart = 0x0A000304,
    Span = 0x0A000305,  ///< also an option
    Fan = 0x0A000306,   ///< also an option
    OffsetRandomAtStart = 0x0A000307,
    OffsetRandomEachCycle = 0x0A000308,

    Duration = 0x0A000401,
    Continuous = 0x0A000402,
    Count = 0x0A000403,         ///< also an option
    DurationTime = 0x0A000404,  ///< also an option
    CueTime = 0x0A000405,
    ActiveCue = 0x0A000406,
    DurationIncrease = 0x0A000407,
    DurationDecrease = 0x0A000408,
    DurationHill = 0x0A000409,
    DurationValley = 0x0A00040A,
    DurationMin = 0x0A00040B,
    DurationMax = 0x0A00040C,
    DurationRandom = 0x0A00040D,

    Pattern = 0x0A000501,
    RepeatTimes = 0x0A000502,
    Repeat = 0x0A000503,
    Blocks = 0x0A000504,
    MirrorBlocks = 0x0A000505,
    BlockSize = 0x0A000506,
    MirrorTimes = 0x0A000507,

    Release = 0x0A000601,
    ReleaseTime = 0x0A000602,  ///< also an option
    ReleaseRandom = 0x0A000603,
    ReleaseMin = 0x0A000604,
    ReleaseMax = 0x0A000605,

    Idle = 0x0A000701,
    IdleNone = 0x0A000702,
    IdleValue = 0x0A000703,
    IdleFan = 0x0A000704,
    IdleIncrease = 0x0A000705,
    IdleDecrease = 0x0A000706,
    IdleHill = 0x0A000707,
    IdleValley = 0x0A000708,
    IdleBounce = 0x0A000709,
    IdleTimeMin = 0x0A00070A,
    IdleTimeMax = 0x0A00070B,
    IdleRandom = 0x0A00070C,
    IdleRateMin = 0x0A00070D,
    IdleRateMax = 0x0A00070E,
    IdleTime = 0x0A00070F,
    IdleRate = 0x0A000710,

    UpFade = 0x0A000805,
    DownFade = 0x0A000806,

    // Position
    Shape = 0x0A010101,
    Circle = 0x0A010102,
    Ellipse = 0x0A010103,
    Ballyhoo = 0x0A010104,
    CanCan = 0x0A010105,
    EllipsePan = 0x0A010106,
    EllipseTilt = 0x0A010107,
    PanCan = 0x0A010108,
    HorizontalEight = 0x0A050106,
    VerticalEight = 0x0A050107,

    // Wave
    WaveFunction = 0x0A020101,
    Sine = 0x0A020201,
    Sawtooth = 0x0A020202,
    Square = 0x0A020203,
    DutyCycle = 0x0A020204,
    RampUp = 0x0A020205,
    RampDown = 0x0A020206,
    VariableSlope = 0x0A020207,
    SlopeMin = 0x0A020208,
    SlopeMax = 0x0A020209,
    Steady = 0x0A02020A,  ///< no option offers it
    FrequencyMin = 0x0A02020B,
    FrequencyMax = 0x0A02020C,
    RandomLevel = 0x0A02020D,
    RandomLevelMin = 0x0A02020E,
    RandomLevelMax = 0x0A02020F,

    // Chases
    Source = 0x0A030101,
    FromCueList = 0x0A030102,
    FromLookPage = 0x0A030103,
    CueList = 0x0A030104,
    LookPage = 0x0A030105,
    Order = 0x0A030201,
    Forward = 0x0A030202,
    Backward = 0x0A030203,
    Bounce = 0x0A030204,
    RandomOrder = 0x0A030205,
    XfadeStyle = 0x0A030206,
    RecordedTime = 0x0A030207,
    SnapInZero = 0x0A030208,
    XfadeScale = 0x0A030209,  ///< also an option
    Items = 0x0A030301,
    AllItems = 0x0A030302,
    ItemRange = 0x0A030303,
    FirstItem = 0x0A030304,
    LastItem = 0x0A030305,
    BumpLevel = 0x0A030401,
    Positive = 0x0A030402,
    Negative = 0x0A030403,
    NegPos = 0x0A030404,
    PosNeg = 0x0A030405,
    BumpType = 0x0A030501,
    BumpChase = 0x0A030502,
    BumpBuild = 0x0A030503,

    // Colour
    ColorFunction = 0x0A040101,
    Rainbow = 0x0A040102,
    ColorStep = 0x0A040103,  ///< only the ready-made effect has it
    Saturation = 0x0A040201,
    Luminance = 0x0A040301,

    // Bling
    BlingFunction = 0x0A050101,
    Flyout = 0x0A050102,

    // Linear
    LinearFunction = 0x0A060101,
    BlockMove = 0x0A060201,
    BlockWrap = 0x0A060202,
    BlockBounce = 0x0A060203,
    VenetianBlind = 0x0A060204,
    LinearBlockSize = 0x0A060301,
};
}  // namespace Fx

/// A parameter with a value.
struct EffectSetting {
    Fx::Id id;
    std::int32_t value;
};
