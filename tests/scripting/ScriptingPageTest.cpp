/*
 * Compares the scripting page with the program in both directions, so that a name added or dropped
 * on one side fails. Functions come from the live Lua tables, while properties and macro keys are
 * cut out of the source text with Between and FindAll. The tests therefore depend on the layout of
 * those sources and on the headings of the page: renaming a table or a heading means changing the
 * text searched for here.
 */
#include <gtest/gtest.h>

#include <QRegularExpression>
#include <QSet>

#include "Support.h"
#include "scripting/functions/ScriptTables.h"

// docs/scripting.md names everything that scripts can call, read, set and type, and nothing else.

namespace {
using Names = QSet<QString>;

QString Page() { return ReadWholeFile("docs/scripting.md"); }
QString Source(const QString& file) { return ReadWholeFile("src/engine/scripting/" + file); }

/// What stands between a text and the next end of its kind.
QString Between(const QString& text, const QString& begin, const QString& end) {
    // The first occurrence counts. A missing start fails the test and gives an empty text; a
    // missing end gives the rest of the text.
    const qsizetype at = text.indexOf(begin);
    EXPECT_GE(at, 0) << begin.toStdString();
    return at < 0 ? QString() : text.sliced(at + begin.size()).section(end, 0, 0);
}

Names FindAll(const QString& text, const char* pattern) {
    Names names;
    const QRegularExpression expression(pattern, QRegularExpression::MultilineOption);
    for (const auto& found : expression.globalMatch(text)) {
        // One match may hold several names divided by spaces, and the set drops duplicates.
        for (const QString& name : found.captured(1).split(' ', Qt::SkipEmptyParts)) names += name;
    }
    return names;
}

/// The names in the first column of a text's tables.
Names FirstColumn(const QString& text) {
    Names names;
    // A cell may list several names, each in backticks. The match runs to the backtick before the
    // closing bar, FindAll splits it at spaces, and the backticks go last.
    for (const QString& cell : FindAll(text, R"(^\| (`.*?`) \|)")) names += QString(cell).remove('`');
    return names;
}

void ExpectSame(const Names& onPage, const Names& inProgram, const QString& what) {
    // Two empty sets would be equal, so a pattern that no longer finds anything in the program has
    // to fail here.
    EXPECT_FALSE(inProgram.isEmpty()) << what.toStdString();
    const auto list = [](const Names& names) { return QStringList(names.values()).join(' ').toStdString(); };
    EXPECT_EQ(list(inProgram - onPage), "") << "missing on the page: " << what.toStdString();
    EXPECT_EQ(list(onPage - inProgram), "") << "not in the program: " << what.toStdString();
}
}  // namespace

TEST(ScriptingPage, NamesEveryFunction) {
    const auto session = registerLuaTables();
    // print writes its arguments without anything between them, so the last argument, a space, is
    // what divides one name from the next.
    const std::string names = session->Run(
        "for _, t in ipairs{'API', 'KX', 'bit', 'KXReport'} do for name in pairs(_G[t]) do print(t, '.', name, ' ') "
        "end end");
    const QString page = Between(Page(), "\n## Functions of `API`", "\n## Properties");
    ExpectSame(FindAll(page, R"(`((?:API|KX|bit|KXReport)\.\w+)`)"), FindAll(QString::fromStdString(names), R"((\S+))"),
               "functions");
}

TEST(ScriptingPage, NamesEveryProperty) {
    struct Kind {
        const char* name;
        const char* file;
        std::vector<const char*> places;  ///< tables and functions that hold its names
    };
    const Kind kinds[] = {
        {"cue", "Cue", {" cueProperties[]", " cueTimes[]", "void SetCueProperty("}},
        {"cuelist", "Cue", {" cueListProperties[]", "void SetCueListProperty("}},
        {"look", "Look", {" lookProperties[]", " numbers[]", "void SetLookProperty("}},
        {"lookpage", "Look", {" lookPageProperties[]"}},
        {"fixture", "Fixture", {" fixtureProperties[]"}},
        {"output", "Output", {" outputProperties[]"}},
        {"variable", "Variable", {" variableProperties[]"}},
        {"variablepage", "Variable", {" pageProperties[]"}},
        {"routing", "Console", {" routeProperties[]"}},
        {"system", "Console", {" systemProperties[]"}},
        {"show", "Console", {" showProperties[]"}},
        {"setup", "Console", {" setupProperties[]"}},
    };
    const QString page = Between(Page(), "\n## Properties", "\n## ");
    for (const Kind& kind : kinds) {
        const QString source = Source(QString("properties/%1Properties.cpp").arg(kind.file));
        Names names;
        for (const char* place : kind.places) {
            // Reads up to the first closing brace at the start of a line. Names are strings that
            // open a table row or are compared with name, which covers properties handled in code
            // rather than in a table.
            names += FindAll(Between(source, place, "\n}"), R"re((?:\{|name [!=]= )"([a-z0-9]+)")re");
        }
        ExpectSame(FirstColumn(Between(page, QString("\n### `%1`\n").arg(kind.name), "\n### ")), names, kind.name);
    }
}

TEST(ScriptingPage, NamesEveryKeyOfMacros) {
    const QString keys = Between(Source("functions/KeyFunctions.cpp"), "} keyNames[] = {", "\n};");
    Names names;
    // A row of keyNames begins with its synonyms in one string, divided by bars; each of them must
    // be on the page.
    for (const QString& synonyms : FindAll(keys, R"re(\{"([^"]+)")re")) {
        for (const QString& name : synonyms.split('|')) names += name;
    }
    ExpectSame(FirstColumn(Between(Page(), "\n## Keys of `UIMacro`", "\n## ")), names, "keys");
}
