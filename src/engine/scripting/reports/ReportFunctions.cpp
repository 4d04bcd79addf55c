/*
 * Lets a Lua script print a PDF report. RunReport makes a writer, publishes it through
 * currentReport and has ReportRun call the methods of the script's object. Those methods call
 * PrintLine and the measuring functions, which reach the same writer, so control passes from C++
 * to Lua and back for each item. The pointer is set only while a report runs, and it also keeps a
 * second one from starting inside the first. The writer is closed after the last page.
 */
#include "scripting/reports/ReportFunctions.h"

#include <QScopedValueRollback>

#include "core/LogFileClass.h"
#include "core/LongWork.h"
#include "core/MessageLogClass.h"
#include "lua/RegisteredReports.h"
#include "records/ShowSettings.h"
#include "scripting/functions/ScriptArguments.h"
#include "scripting/reports/PdfWriterClass.h"
#include "show/ShowFileNames.h"
#include "show/ShowFiles.h"

using namespace std::chrono_literals;

namespace {
// Points into RunReport's stack frame, so nothing may keep it beyond that call.
PdfWriterClass* currentReport = nullptr;

/// Visits a table's entries; the key is at -2 of the stack, the value at -1.
void ForEachEntry(lua_State* state, int table, const std::function<void()>& visit) {
    // lua_next needs the last key unchanged on top once the value is popped, so a visit must leave
    // the stack as it found it and must not turn a number key into text in place. The table's
    // index has to be positive, because the pushes would shift a negative one.
    for (lua_pushnil(state); lua_next(state, table) != 0; lua_pop(state, 1)) visit();
}

// Starts from the defaults and replaces only what it recognises: an unknown key, word or unit
// leaves the option as it was.
PageOptions ReadPageOptions(lua_State* state, int table) {
    static const QMap<QString, double PageOptions::*> margins = {{"top_margin", &PageOptions::top},
                                                                 {"bottom_margin", &PageOptions::bottom},
                                                                 {"left_margin", &PageOptions::left},
                                                                 {"right_margin", &PageOptions::right}};
    // With "mm" a margin of 10 comes to 10 * 72 / 25.4, about 28.3 points. Margins are stored as
    // given, so it doesn't matter whether the units are visited before or after them.
    constexpr double inch = 72, millimetre = inch / 25.4;
    static const QMap<QString, double> units = {{"pt", 1},
                                                {"pt.", 1},
                                                {"point", 1},
                                                {"points", 1},
                                                {"in", inch},
                                                {"in.", inch},
                                                {"inch", inch},
                                                {"inches", inch},
                                                {"mm", millimetre},
                                                {"mm.", millimetre},
                                                {"millimeter", millimetre},
                                                {"millimeters", millimetre}};
    static const QMap<QString, QPageLayout::Orientation> orientations = {{"portrait", QPageLayout::Portrait},
                                                                         {"landscape", QPageLayout::Landscape}};
    static const QMap<QString, QPageSize::PageSizeId> papers = {
        {"letter", QPageSize::Letter}, {"legal", QPageSize::Legal}, {"a4", QPageSize::A4}};
    PageOptions options;
    if (!lua_istable(state, table)) return options;
    ForEachEntry(state, table, [&] {
        // Passes over number keys before TextArgument can touch them, for the sake of lua_next.
        if (lua_type(state, -2) != LUA_TSTRING) return;
        const QString key = TextArgument(state, -2).toLower();
        const QString text = TextArgument(state, -1).toLower();
        // lua_isnumber also accepts a text that reads as a number, such as "0.5".
        if (margins.contains(key) && lua_isnumber(state, -1)) options.*margins[key] = lua_tonumber(state, -1);
        if (key == "units") options.pointsPerUnit = units.value(text, options.pointsPerUnit);
        if (key == "orientation") options.orientation = orientations.value(text, options.orientation);
        if (key == "paper") options.paper = papers.value(text, options.paper);
    });
    return options;
}

/// A text, or the texts that a table has under numbers.
QStringList TextsArgument(lua_State* state, int index) {
    if (!lua_istable(state, index)) return {TextArgument(state, index)};
    QStringList texts;
    ForEachEntry(state, index, [&] {
        // The exact types count: a number or a nested table among the values is left out, and so
        // is a text under a named key.
        if (lua_type(state, -2) == LUA_TNUMBER && lua_type(state, -1) == LUA_TSTRING) texts += TextArgument(state, -1);
    });
    return texts;
}

/// Asks a report's object what to print, page by page.
class ReportRun {
  public:
    ReportRun(LuaSessionClass& lua, const std::string& object, PdfWriterClass& writer)
        : lua_(lua), object_(object), writer_(writer) {}

    void Print() {
        // Counts blank pages in a row, since one item may be refused on one page and fit on the
        // next. If it is refused on every page, the hundredth blank one ends the report; a page
        // with something on it sets the count back to 0.
        constexpr int mostBlankPages = 100;
        Call("StartReport()");
        int blankPages = 0;
        while (!IsLate() && IsTrue("MorePrintItems()")) {
            blankPages = PrintPage() ? 0 : blankPages + 1;
            if (blankPages < mostBlankPages) continue;
            engineLog.Write("Report ended: an item fits on no page", LogCode::Lua);
            break;
        }
        if (IsLate()) PostToConsole("Report ended: time limit exceeded", MessageColour::Red, true);
        // Called after an early end too, so that the object can finish what StartReport began.
        Call("EndReport()");
    }

  private:
    /// False for a page that stayed blank because its first item did not fit.
    bool PrintPage() {
        // This is Lua code and not a number: each call asks for the page anew, so the two size
        // methods get what the writer held before NewPage.
        const std::string page = "(KXReport.CurrentPageNumber())";
        const double header = Call("GetHeaderSize" + page).toDouble();
        writer_.NewPage(header, Call("GetFooterSize" + page).toDouble());
        Call("StartPage" + page);
        // Starting with true keeps a page that wants no items from counting as blank. If three
        // items are printed and the fourth is refused, fits is false but hasPrinted saves the
        // page.
        bool fits = true, hasPrinted = false;
        while (!IsLate() && IsTrue("MorePrintItemsThisPage" + page)) {
            fits = IsTrue("NextItemFitsOnThisPage(KXReport.NumLinesLeftOnPage())");
            if (!fits) break;
            Call("PrintNextItem()");
            hasPrinted = true;
        }
        // Header and footer go through the same PrintLine as the items, so the position has to be
        // moved before each.
        writer_.ResetPosition();
        Call("PrintHeader" + page);
        writer_.MoveToFooter();
        Call("PrintFooter" + page);
        Call("EndPage" + page);
        return fits || hasPrinted;
    }
    /// The method's answer when it is a truth or a number.
    QVariant Call(const std::string& method) {
        keepLightMoving();
        // The parentheses cut the results to exactly one, nil if there are none, which matches the
        // single pop below. For an object Cues this runs "return(Cues:StartReport())".
        if (lua_.RunChecked("return(" + object_ + ":" + method + ")", 10s, 1)) return {};
        lua_State* const state = lua_.state();
        const QVariant answer = lua_isboolean(state, -1)  ? QVariant(lua_toboolean(state, -1) != 0)
                                : lua_isnumber(state, -1) ? QVariant(lua_tonumber(state, -1))
                                                          : QVariant();
        lua_pop(state, 1);
        return answer;
    }
    // Only a real true counts. A failed call, nil or the number 1 is false, so an error in one of
    // the asking methods ends its loop.
    bool IsTrue(const std::string& method) {
        const QVariant answer = Call(method);
        return answer.typeId() == QMetaType::Bool && answer.toBool();
    }
    /// A report without end would keep every key from the console.
    bool IsLate() const { return GetEngineTimeMs() - start_ > 60s; }

    LuaSessionClass& lua_;
    const std::string object_;
    PdfWriterClass& writer_;
    // The limit is looked at only between calls, so a method that is running when the 60 seconds
    // are over isn't cut short by it.
    const EngineTime start_ = GetEngineTimeMs();
};
}  // namespace

namespace script {
int RegisterReport(lua_State* state) {
    if (lua_gettop(state) < 2) return ReturnText(state, "Not enough arguments");
    // The object isn't looked up here, so it may be defined later; registering it twice adds two
    // entries.
    registeredReports.push_back({TextArgument(state, 1), TextArgument(state, 2)});
    engineLog.Write("Report registered: " + registeredReports.back().title, LogCode::Software);
    return ReturnText(state, "Registered.");
}

int RunReport(lua_State* state) {
    const int count = lua_gettop(state);
    const bool isWellCalled =
        (count == 2 || (count == 3 && lua_istable(state, 3))) && lua_isstring(state, 1) && lua_isstring(state, 2);
    if (!isWellCalled || currentReport != nullptr) return 0;
    QString path = TextArgument(state, 2);
    const QString showFolder = FolderOfPath(currentShowPath);
    // With a show in /shows, "cues.pdf" becomes "/shows/cues.pdf", while "out/cues.pdf" stays. If
    // FolderOfPath gives the show's path back unchanged, there is no folder to put in front.
    if (FileNameOfPath(path) == path && showFolder != currentShowPath) path = showFolder + "/" + path;
    const QString showName = showSettings == nullptr ? QString() : showSettings->showTexts[0];
    const EngineTime start = GetEngineTimeMs();
    LuaSessionClass& lua = LuaSessionClass::Of(state);

    PdfWriterClass writer(path, ReadPageOptions(state, 3),
                          showName.isEmpty() ? FileNameOfPath(currentShowPath) : showName);
    // Declared after the writer, so it is undone first and the pointer never refers to a destroyed
    // writer.
    const QScopedValueRollback running(currentReport, &writer);
    ReportRun(lua, lua_tostring(state, 1), writer).Print();
    // Reached after a time-out as well, so the pages printed until then are still written.
    if (!writer.Close()) PostToConsole("Error writing to file " + path, MessageColour::Red, true);
    // The calling script has waited here all along, so the report's time is added to its limit.
    lua.ExtendLimit(GetEngineTimeMs() - start);
    return 0;
}

int PrintLine(lua_State* state) {
    int count = lua_gettop(state);
    // A number at the end is the space, and count then covers only the texts and columns.
    // PrintLine("a", "L50", 6) leaves 2 and a space of 6; PrintLine("a") keeps -1, one line. A
    // lone number is the text.
    const double space = count > 1 && lua_isnumber(state, count) ? lua_tonumber(state, count--) : -1;
    const bool isTable = lua_istable(state, 1);
    // A table of columns needs a table of texts, but one column may go with either.
    const bool hasColumns = count == 2 && (lua_isstring(state, 2) || (isTable && lua_istable(state, 2)));
    if (currentReport == nullptr || !(isTable || lua_isstring(state, 1)) || (count != 1 && !hasColumns)) return 0;
    currentReport->PrintRow(TextsArgument(state, 1), hasColumns ? TextsArgument(state, 2) : QStringList(), space);
    return 0;
}

int NumLinesLeftOnPage(lua_State* state) {
    // Can be a fraction: room for two and a half lines is 2.5.
    lua_pushnumber(state, currentReport == nullptr ? 0 : currentReport->LinesLeftOnPage());
    return 1;
}

int CurrentPageNumber(lua_State* state) {
    lua_pushinteger(state, currentReport == nullptr ? 0 : currentReport->PageNumber());
    return 1;
}
}  // namespace script
