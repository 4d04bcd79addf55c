#pragma once

#include <gmock/gmock.h>

#include <map>
#include <sstream>

#include "RunningConsole.h"
#include "core/NumberText.h"
#include "playback/CueListClass.h"
#include "playback/LookPageClass.h"
#include "values/Programmer.h"

/// Somebody who builds and runs a show by keys alone.
class TypingOperator : public RunningConsole {
  protected:
    static SessionClass& session() { return *ConsoleSession(); }
    static CmdLineClass& line() { return session().GetProgrammer().commandLine; }
    static std::string text() { return line().GetText().toStdString(); }
    static std::string lastMessage() { return session().messageLog.entries().back().text.toStdString(); }
    static CueListClass& list() { return *session().GetCueList(); }
    static CueClass& cue(double number) { return *list().FindItemByNumber(static_cast<int>(number * 1000)); }
    static LookPageClass& page(const QString& name = "Sub Page 1") { return *lookPagePool->FindListByName(name); }

    static void Press(Key key, std::int32_t value = 0) {
        line().ProcessKey({key, value});
        line().ProcessKey({key, KeyEvent::Release});
    }
    static void Press(Key key, Handle value) { Press(key, static_cast<std::int32_t>(value.value())); }

    /// Numbers and the names of keys, a blank between them; a word behind a quote is typed on the keyboard. Then a
    /// moment passes.
    void Type(const std::string& words) {
        std::istringstream stream(words);
        for (std::string word; stream >> word;) TypeWord(word);
        Pass(0ms);
    }
    /// Empties the programmer, and waits until its values have gone.
    void LetGo() {
        Type("Undo Undo Undo Undo Undo");
        Pass(1s);
    }

    /// What an item records for the light of each fixture, in percent: "1=50 2=100".
    static std::string Levels(const RunItemWithAttributesClass& item) {
        QStringList levels;
        item.values.ForEachValue([&](RowTableClass::Cell cell, RowTableClass::Row value) {
            const Handle attribute(cell);
            if (attribute.attributeId() != intensityId || value[0] == 0) return;
            levels += QString("%1=%2").arg(attribute.fixtureNumber()).arg(value[0] / 1000);
        });
        return levels.join(' ').toStdString();
    }
    /// "1 2.5 4"
    static std::string Numbers(const RunItemListClass& items) {
        QStringList numbers;
        for (int i = 0; i < items.GetItemCount(); ++i) numbers += FormatThousandths(items.GetItem(i)->number);
        return numbers.join(' ').toStdString();
    }
    /// The first fixtures on stage, in percent.
    static std::vector<int> Stage(std::uint32_t count = 3) {
        std::vector<int> levels;
        for (std::uint32_t fixture = 1; fixture <= count; ++fixture) levels.push_back((Value(fixture) + 500) / 1000);
        return levels;
    }

  private:
    static void TypeWord(const std::string& word) {
        // clang-format off
        static const std::map<std::string, Key> keys = {
            {"+", Key::Plus}, {"Thru", Key::Thru}, {"At", Key::At}, {"Full", Key::AtFull}, {"Enter", Key::Enter},
            {"Clear", Key::Clear}, {"Cue", Key::Cue}, {"Look", Key::Look}, {"Group", Key::Group}, {"Color", Key::Color},
            {"Record", Key::Record}, {"Update", Key::Update}, {"Delete", Key::Delete}, {"Load", Key::Load},
            {"Goto", Key::Goto}, {"View", Key::View}, {"Undo", Key::Undo}, {"Redo", Key::Redo}, {"Mark", Key::Mark},
            {"Time", Key::Time}, {"Delay", Key::Delay}, {"Follow", Key::Follow}, {"Label", Key::Label},
            {"Block", Key::Block}, {"Unblock", Key::Unblock}, {"Preview", Key::Preview}, {"RunNext", Key::RunNext},
            {"Go", Key::GoA}, {"Snapshot", Key::Snapshot}, {"ColorTime", Key::PositionTime + 1},
            {"Merge", Key::AnswerMerge}, {"Replace", Key::AnswerReplace}, {"Link", Key{0x1430002C}},
            {"Loop", Key{0x1430002D}}, {"MIB", Key{0x1430002E}}, {"CueOnly", Key{0x1430002F}},
            {"Down", Key{0x1431001A}}, {"Delta", Key{0x14310023}}, {"State", Key{0x1431002D}},
            {"Trackback", Key{0x1431004E}}, {"Palettes", Key{0x14310051}}, {"+Col", Key{0x14310013}},
            {"AndFollow", Key{0x14310006}}, {"Inhibitive", Key{0x14310028}}, {"Exit", Key{0x143000DA}},
            {"PowerOff", Key{0x143000D9}}, {"RemDim", Key::RemDim}, {"Up", Key::Up}, {"Select", Key::Select},
            {".", Key::Point},
        };
        // clang-format on
        if (word[0] == '\'') {
            for (const char letter : word.substr(1)) Press(Key::FirstCharacter + (letter - ' '));
        } else if (std::isdigit(word[0]) != 0) {
            for (const char digit : word) Press(digit == '.' ? Key::Point : Key::Digit0 + (digit - '0'));
        } else {
            Press(keys.at(word));
        }
    }
};
