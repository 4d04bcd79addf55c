/*
 * Gives tests keys to type and a stage to look at, on top of a running console. Typed words become
 * presses and releases on the session's command line, after which a moment passes so that the show
 * can react; Levels(), Numbers() and Stage() then turn items and output into short texts or
 * numbers to compare.
 */
#pragma once

#include <gmock/gmock.h>

#include "RunningConsole.h"
#include "core/NumberText.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "programming/SessionClass.h"
#include "programming/TypedWords.h"
#include "values/Programmer.h"

/// Somebody who builds and runs a show by keys alone.
class TypingOperator : public RunningConsole {
  protected:
    static SessionClass& session() { return *ConsoleSession(); }
    static CmdLineClass& line() { return session().GetProgrammer().commandLine; }
    static std::string text() { return line().GetText().toStdString(); }
    // At least one message must have been logged before.
    static std::string lastMessage() { return session().messageLog.entries().back().text.toStdString(); }
    static CueListClass& list() { return *session().GetCueList(); }
    // Numbers are kept in thousandths, so cue 2.5 is looked up as 2500; the cue has to exist, as
    // the result is dereferenced.
    static CueClass& cue(double number) { return *list().FindItemByNumber(static_cast<int>(number * 1000)); }
    static LookPageClass& page(const QString& name = "Sub Page 1") { return *lookPagePool->FindListByName(name); }

    static void Press(Key key, std::int32_t value = 0) {
        line().ProcessKey({key, value});
        // The release follows at once, so no key stays held between two presses.
        line().ProcessKey({key, KeyEvent::Release});
    }
    static void Press(Key key, Handle value) { Press(key, static_cast<std::int32_t>(value.value())); }

    /// Then a moment passes.
    void Type(const std::string& words) {
        TypeWords(words, [](Key key) { Press(key); });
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
            // Attributes other than intensity are left out, and so are lights recorded at 0.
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
        // Rounds to the nearest percent: 49600 gives 50, where a plain division would give 49.
        std::vector<int> levels;
        for (std::uint32_t fixture = 1; fixture <= count; ++fixture) levels.push_back((Value(fixture) + 500) / 1000);
        return levels;
    }
};
