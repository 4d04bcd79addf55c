#pragma once

#include <QMetaType>
#include <algorithm>
#include <array>

/// What an editable field holds. It travels with the request for a pop-up, and chooses the pop-up, its keys, its
/// range and its typing rule.
enum class PanelFieldDataFormat : int {
    DateTime = 0,
    Text = 1,
    HiddenText = 2,
    RequiredName = 3,  ///< small letters and digits, at least one
    Name = 4,          ///< small letters and digits
    Password = 5,      ///< up to 32 small letters and digits, hidden
    ShowName = 6,
    Seconds = 'e',
    OneTo1000 = 'f',
    OptionalOneTo10 = 'g',  ///< -1 when left empty
    ZeroTo65535 = 'h',
    IpAddress = 'i',
    OneTo2500 = 'j',
    OneTo100 = 'k',
    OptionalSeconds = 'l',  ///< -1 when left empty
    Longitude = 'm',
    Latitude = 'n',
    MidiBytes = 'o',
    ZeroTo100 = 'p',
    OneTo200 = 'q',
};
Q_DECLARE_METATYPE(PanelFieldDataFormat)

/// One row of the table of formats.
struct FieldFormat {
    enum class Editor { DateTime, Keyboard, Keypad };
    /// What may be typed, and so what type of value comes back.
    enum class Rule {
        Nothing,
        AnyText,
        SmallLettersAndDigits,
        ShowName,
        HexBytes,
        Time,
        Integer,
        Decimal,
        IpAddress,
    };
    enum Flag {
        Hidden = 1,    ///< neither shown nor logged
        Required = 2,  ///< OK does nothing while the entry is empty
        Optional = 4,  ///< an empty entry gives -1, not the minimum
    };

    PanelFieldDataFormat code;
    Editor editor = Editor::Keypad;
    Rule rule = Rule::Nothing;
    double minimum = 0, maximum = 0;
    int flags = 0;
    int longestText = 0;  ///< 0: any length

    constexpr bool has(Flag flag) const { return flags & flag; }
    constexpr bool allowsCapitals() const { return rule != Rule::SmallLettersAndDigits; }
    constexpr bool hasSignKey() const { return rule == Rule::Time || rule == Rule::Decimal; }
    constexpr bool hasPointKey() const { return hasSignKey() || rule == Rule::IpAddress; }
    constexpr bool hasColonKey() const { return rule == Rule::Time; }
};

inline constexpr auto fieldFormats = [] {
    using Code = PanelFieldDataFormat;
    using Rule = FieldFormat::Rule;
    constexpr auto keyboard = FieldFormat::Editor::Keyboard;
    constexpr auto keypad = FieldFormat::Editor::Keypad;
    return std::to_array<FieldFormat>({
        {Code::DateTime, FieldFormat::Editor::DateTime},
        {Code::Text, keyboard, Rule::AnyText},
        {Code::HiddenText, keyboard, Rule::AnyText, 0, 0, FieldFormat::Hidden},
        {Code::RequiredName, keyboard, Rule::SmallLettersAndDigits, 0, 0, FieldFormat::Required},
        {Code::Name, keyboard, Rule::SmallLettersAndDigits},
        {Code::Password, keyboard, Rule::SmallLettersAndDigits, 0, 0, FieldFormat::Hidden, 32},
        {Code::ShowName, keyboard, Rule::ShowName},
        {Code::MidiBytes, keyboard, Rule::HexBytes},
        {Code::Seconds, keypad, Rule::Time, 0, 86400},
        {Code::OptionalSeconds, keypad, Rule::Time, 0, 86400, FieldFormat::Optional},
        {Code::OneTo1000, keypad, Rule::Integer, 1, 1000},
        {Code::OptionalOneTo10, keypad, Rule::Integer, 1, 10, FieldFormat::Optional},
        {Code::ZeroTo65535, keypad, Rule::Integer, 0, 65535},
        {Code::OneTo2500, keypad, Rule::Integer, 1, 2500},
        {Code::OneTo100, keypad, Rule::Integer, 1, 100},
        {Code::ZeroTo100, keypad, Rule::Integer, 0, 100},
        {Code::OneTo200, keypad, Rule::Integer, 1, 200},
        {Code::Longitude, keypad, Rule::Decimal, -180, 180},
        {Code::Latitude, keypad, Rule::Decimal, -90, 90},
        {Code::IpAddress, keypad, Rule::IpAddress, 0, 0, FieldFormat::Required},
    });
}();

/// A code that the table lacks goes to the keypad, which lets nothing be typed.
constexpr FieldFormat fieldFormat(PanelFieldDataFormat code) {
    const auto row = std::ranges::find(fieldFormats, code, &FieldFormat::code);
    return row != fieldFormats.end() ? *row : FieldFormat{code};
}
constexpr double PanelFieldDataFormatMinimum(PanelFieldDataFormat code) { return fieldFormat(code).minimum; }
constexpr double PanelFieldDataFormatMaximum(PanelFieldDataFormat code) { return fieldFormat(code).maximum; }
/// The formats that the keypad has a rule for.
constexpr bool isRangedFieldFormat(PanelFieldDataFormat code) {
    const FieldFormat format = fieldFormat(code);
    return format.editor == FieldFormat::Editor::Keypad && format.rule != FieldFormat::Rule::Nothing;
}
