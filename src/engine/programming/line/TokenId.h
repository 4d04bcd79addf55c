#pragma once

#include <cstdint>

/// What a piece of the command line means. The ids of all keywords stand with their texts in KeywordTables.cpp; here
/// are those that the code knows by name.
enum class TokenId : std::uint32_t {
    None = 0x1500FFFF,

    // --- Being typed ---
    Character = 0x1500FFF9,  ///< value 0: its code
    Digit = 0x1500FFFD,      ///< value 0: the digit
    Point = 0x1500FFFB,
    Minutes = 0x1500013D,  ///< ":"

    // --- Numbers; values 0 and 1 are the first and the last ---
    Number = 0x1500000A,  ///< of fixtures or outputs; value 2 is 1 where only those count that give light
    GroupNumber = 0x1500001C,
    Look = 0x15000016,  ///< a look's number, and the keyword for looks
    Item = 0x1500021E,
    AttributeNumber = 0x150001DD,
    Value = 0x1500FFFA,  ///< a level, time or cue number, in thousandths
    Text = 0x15000177,
    PaletteMatch = 0x15000178,
    PalettePage = 0x15000175,  ///< value 0: the page of looks from which one is sought by a text

    // --- Words between numbers ---
    Minus = 0x1500000B,
    Thru = 0x1500000C,
    Plus = 0x1500000D,
    ThruOn = 0x15000146,
    To = 0x15000117,
    Split = 0x1500013B,  ///< " / ", between the halves of a time
    InTime = 0x15000141,
    CopyFrom = 0x15000215,

    // --- Keywords that begin commands ---
    Selection = 0x150001AD,  ///< stands before a list of fixtures and shows it as a whole: "<1/5>"
    Fixture = 0x1500001D,
    Group = 0x1500001B,
    RecallLook = 0x15000077,
    SelectedLook = 0x15000089,
    SelectedGroup = 0x1500008A,
    SelectionAt = 0x1500011A,
    SelectionValue = 0x1500011D,
    Cue = 0x15000020,
    SelectedCue = 0x15000088,
    Select = 0x15000021,
    Goto = 0x1500009F,
    SelectedGoto = 0x15000085,
    Record = 0x1500009C,
    SelectiveRecord = 0x15000082,
    Update = 0x1500009B,
    SelectiveUpdate = 0x15000081,
    Undo = 0x1500009A,
    Undone = 0x1500015C,
    Exit = 0x1500023C,
    PowerOff = 0x1500023D,
    View = 0x15000100,
    Output = 0x15000102,
    PatchOutput = 0x15000018,
    AddRoute = 0x15000200,
    GenericText = 0x1500017E,

    // --- Other keywords ---
    At = 0x1500000F,
    AttributeValue = 0x15000115,
    Position = 0x15000152,
    Color = 0x15000153,
    Gobo = 0x15000154,
    Lens = 0x15000155,
    AtLevel = 0x15000074,
    CueList = 0x15000075,
    LookPage = 0x15000076,
    CaptureAt = 0x150001B6,
    FixtureChannel = 0x150001B7,  ///< that an output is patched to, alone; value 0: its part << 16 | its place there
    Park = 0x15000160,            ///< also a group of outputs
    Question = 0x150001E0,        ///< whether the operator is sure
    ItemExists = 0x150001E1,
    AnswerMerge = 0x150001E2,
    AnswerReplace = 0x150001E3,
};
