/*
 * Translates a line of words into single key presses, handed one by one to the caller's function
 * in the order they are written. A word is told apart by its first character: a quote, a digit or
 * point, or else a name looked up in the table.
 */
#pragma once

#include <map>
#include <sstream>
#include <string>

#include "programming/keys/KeyCode.h"

/// Presses what the words say: numbers and the names of keys, a blank between them; a word behind a quote is typed on
/// the keyboard.
template <class Press>
void TypeWords(const std::string& words, const Press& press) {
    // clang-format off
    static const std::map<std::string, Key> keys = {
        {"+", Key::Plus}, {"-", Key::Minus}, {"Thru", Key::Thru}, {"At", Key::At}, {"Full", Key::AtFull},
        {"Enter", Key::Enter}, {"Clear", Key::Clear}, {"Cue", Key::Cue}, {"Look", Key::Look}, {"Group", Key::Group},
        {"Color", Key::Color}, {"LookPage", Key::LookPage}, {"Record", Key::Record}, {"Update", Key::Update},
        {"Delete", Key::Delete}, {"Load", Key::Load}, {"Goto", Key::Goto}, {"View", Key::View}, {"Undo", Key::Undo},
        {"Redo", Key::Redo}, {"Mark", Key::Mark}, {"Time", Key::Time}, {"Delay", Key::Delay}, {"Follow", Key::Follow},
        {"Label", Key::Label}, {"Block", Key::Block}, {"Unblock", Key::Unblock}, {"Preview", Key::Preview},
        {"RunNext", Key::RunNext}, {"Go", Key::GoA}, {"Snapshot", Key::Snapshot}, {"ColorTime", Key::PositionTime + 1},
        {"Merge", Key::AnswerMerge}, {"Replace", Key::AnswerReplace}, {"Link", Key{0x1430002C}},
        {"Loop", Key{0x1430002D}}, {"MIB", Key{0x1430002E}}, {"CueOnly", Key{0x1430002F}}, {"Down", Key{0x1431001A}},
        {"Delta", Key{0x14310023}}, {"State", Key{0x1431002D}}, {"Trackback", Key{0x1431004E}},
        {"Palettes", Key{0x14310051}}, {"+Int", Key{0x14310010}}, {"+Col", Key{0x14310013}},
        {"AndFollow", Key{0x14310006}},
        {"Inhibitive", Key{0x14310028}}, {"Exit", Key{0x143000DA}}, {"PowerOff", Key{0x143000D9}},
        {"RemDim", Key::RemDim}, {"Up", Key::Up}, {"Select", Key::Select}, {"ClearLine", Key::ClearLine},
        {"Next", Key::Next}, {"ChooseTool", Key::ChooseTool},
    };
    // clang-format on
    std::istringstream stream(words);
    // Words are split at blanks, so "+Int" is one key while "+ 5" is two, and an empty text
    // presses nothing.
    for (std::string word; stream >> word;) {
        if (word[0] == '\'') {
            // The key is the letter's distance from the blank: 'A' is 65 - 32 = 33 keys after the
            // first.
            for (const char letter : word.substr(1)) press(Key::FirstCharacter + (letter - ' '));
        } else if (word[0] == '.' || std::isdigit(word[0]) != 0) {
            // "2.5" becomes three keys: 2, the point and 5.
            for (const char digit : word) press(digit == '.' ? Key::Point : Key::Digit0 + (digit - '0'));
        } else {
            // A name that is not in the table makes at() throw, so a misspelt word ends the test
            // instead of being skipped.
            press(keys.at(word));
        }
    }
}
