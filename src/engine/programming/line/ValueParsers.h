#pragma once

#include <variant>

#include "programming/keys/KeyCode.h"
#include "programming/line/TokenId.h"

class TokenLineClass;

// What takes the keys that are typed behind a keyword. Each of these has its options and two operations:
//   Type takes one key, and answers whether it meant anything there.
//   Complete makes what was typed last a whole value; the line gets Enter or another keyword next.

/// The words that may stand between the numbers of a list.
struct ListWords {
    bool thru = false;
    bool plus = false;
    bool minus = false;
};

/// A list of fixtures, or one number: "1 thru 5 + 8 - 3 + Group 2".
struct PV_FixtureClass {
    ListWords words;
    bool takesLooks = false;  ///< looks and groups stand for their fixtures
    bool selects = false;     ///< the fixtures are selected while the list is being typed

    bool Type(TokenLineClass& line, const KeyStroke& stroke) const;
    void Complete(TokenLineClass& line) const;
    /// Joins the ranges and selects what the list says so far.
    void Evaluate(TokenLineClass& line) const;

  private:
    bool TypeWord(TokenLineClass& line, TokenId word, const char* text) const;
    void TypeLooks(TokenLineClass& line, TokenId keyword, const char* text) const;
};

/// Outputs, by universe and slot or by their number among all.
struct PV_OutputClass {
    ListWords words;
    bool takesUniverses = false;  ///< a whole number is a universe, and means its first channel

    bool Type(TokenLineClass& line, const KeyStroke& stroke) const;
    void Complete(TokenLineClass& line) const;
};

/// Items by their number.
struct PV_ItemSelectionClass {
    ListWords words;
    bool isPattern = false;  ///< "2 every 3" in place of "2 thru 3"

    bool Type(TokenLineClass& line, const KeyStroke& stroke) const;
    void Complete(TokenLineClass& line) const;
};

/// Looks, groups or palettes by their number.
struct PV_LookClass {
    bool Type(TokenLineClass& line, const KeyStroke& stroke) const;
    void Complete(TokenLineClass& line) const;
};

/// Cues; their numbers have up to three places.
struct PV_CueClass {
    ListWords words;

    bool Type(TokenLineClass& line, const KeyStroke& stroke) const;
    void Complete(TokenLineClass& line) const;
};

/// A number, a range, or a time in two halves: "2.5 / 1:30".
struct PV_ValueOrTimeRangeClass {
    bool takesThru = false;
    bool isTime = false;

    bool Type(TokenLineClass& line, const KeyStroke& stroke) const;
    void Complete(TokenLineClass& line) const;
};

/// A level or a range of levels, with the time that it takes, or a time itself; or what else can be done to values:
/// "50", "0 to 100 In Time 3 / 1", "Home".
struct PV_ValueTimeRangeClass {
    bool takesTime = false;  ///< else the value is a time already, or needs none

    /// "Position Home": the key, a keyword by itself, is here for the family or attribute that the line names.
    bool IsForNamedValues(const TokenLineClass& line, Key key) const;
    bool Type(TokenLineClass& line, const KeyStroke& stroke) const;
    void Complete(TokenLineClass& line) const;
};

/// The number of an attribute.
struct PV_DottedAttributeClass {
    bool Type(TokenLineClass& line, const KeyStroke& stroke) const;
    void Complete(TokenLineClass& line) const;
};

/// A text from the keyboard.
struct PV_StringValueClass {
    bool Type(TokenLineClass& line, const KeyStroke& stroke) const;
    void Complete(TokenLineClass& line) const;
};

/// For keywords that take no value.
struct NoValue {
    bool Type(TokenLineClass&, const KeyStroke&) const { return false; }
    void Complete(TokenLineClass&) const {}
};

using ValueParser =
    std::variant<NoValue, PV_FixtureClass, PV_OutputClass, PV_ItemSelectionClass, PV_LookClass, PV_CueClass,
                 PV_ValueOrTimeRangeClass, PV_ValueTimeRangeClass, PV_DottedAttributeClass, PV_StringValueClass>;
