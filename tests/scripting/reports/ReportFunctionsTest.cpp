/*
 * Prints reports from a Lua table of callbacks and examines the PDFs with Poppler's programs,
 * which must be installed. Further tests slow the callbacks down with C functions registered as
 * the Lua table Test. These move the show's clock or send network requests in the middle of a
 * report, to see that fades and state requests go on while ordinary command lines wait.
 */
#include <gmock/gmock.h>

#include <QProcess>
#include <QTcpSocket>
#include <thread>

#include "RunningConsole.h"
#include "WaitFor.h"
#include "lua/RegisteredReports.h"
#include "lua/TelnetServerClass.h"
#include "scripting/properties/AnswerLimit.h"

using testing::ContainsRegex;
using testing::HasSubstr;

namespace {
/// A sheet of so many numbered lines, with a header and a footer.
constexpr char sheet[] = R"(
    Sheet = {lines = 100}
    function Sheet:StartReport() self.line = 0 end
    function Sheet:MorePrintItems() return self.line < self.lines end
    Sheet.MorePrintItemsThisPage = Sheet.MorePrintItems
    function Sheet:GetHeaderSize() return 0.5 end
    function Sheet:GetFooterSize() return 0.3 end
    function Sheet:StartPage() end
    function Sheet:NextItemFitsOnThisPage(lines) return lines >= 2 end
    function Sheet:PrintNextItem()
        self.line = self.line + 1
        KXReport.PrintLine({'Cue ' .. self.line, 7, 'a\\\\b \\TIslanted\\TN', ('long'):rep(200), 'end\\FH'},
                           {'L10%Bb1', 'C20%', 'L50%', 'R20%CFFEECC'})
    end
    function Sheet:PrintHeader() KXReport.PrintLine('\\FT18\\TBCue sheet\\FH08\\TN', 'L100%', 0) end
    function Sheet:PrintFooter(page) KXReport.PrintLine('', 'L100%-1', 0) KXReport.PrintLine('Page ' .. page, 0.05) end
    function Sheet:EndPage() end
    function Sheet:EndReport() ended = true end)";

struct Reports : RunningConsole {
    using RunningConsole::clock;
    // The show is saved first, because reports are written beside its file, where Read looks for
    // them.
    Reports() {
        EXPECT_EQ(SaveShow(folder.path("Gala.tsy")), "");
        EXPECT_EQ(Run(sheet), "");
    }
    /// What one of Poppler's programs says of a file beside the show.
    std::string Read(const QString& program, const QString& file, const QStringList& after = {}) const {
        QProcess reader;
        reader.start(program, QStringList{folder.path(file)} + after);
        EXPECT_TRUE(reader.waitForFinished() && reader.exitCode() == 0) << reader.readAllStandardError().toStdString();
        return reader.readAllStandardOutput().toStdString();
    }
    TestFolder folder;
};

TEST_F(Reports, PrintEveryItemOnceOnPagesThatBeginAtTheirTop) {
    EXPECT_EQ(Run("KXReport.RunReport('Sheet', 'cues.pdf', {PAPER = 'A4', units = 'cm', top_margin = {}})"), "");
    const std::string about = Read("pdfinfo", "cues.pdf");
    EXPECT_THAT(about, ContainsRegex("Title: +Gala.tsy"));
    EXPECT_THAT(about, ContainsRegex("Pages: +2\n"));
    EXPECT_THAT(about, HasSubstr("(A4)"));
    const std::string text = Read("pdftotext", "cues.pdf", {"-layout", "-"});
    // The doubled backslash prints as one, and the codes \TI and \TN leave no text. The column is
    // too narrow for 200 times "long", so the pattern allows 10 to 30 whole words and a cut one
    // before "end".
    for (int line = 1; line <= 100; ++line) {
        EXPECT_THAT(text,
                    ContainsRegex("Cue " + std::to_string(line) + " +a\\\\b slanted +(long){10,30}[lon]* +end\n"));
    }
    // The form feed marks a new page: the second one begins with its header, and a cue follows
    // with no empty line between.
    EXPECT_THAT(text, ContainsRegex("Page 1\n\fCue sheet\n+Cue [0-9]+ "));
    if (const QString shots = qEnvironmentVariable("TESSARY_SCREENSHOTS"); !shots.isEmpty()) {
        Read("pdftoppm", "cues.pdf", {"-png", "-r", "70", shots + "/report"});
    }
}

TEST_F(Reports, AreOfferedOnTheSoftKeysUntilTheShowCloses) {
    EXPECT_EQ(Run("print(KXReport.RegisterReport('Sheet'), KXReport.RegisterReport('Sheet', \"Bob's cues\"))"),
              "Not enough argumentsRegistered.");
    const std::string shift = "KX.ProcessKey(0, 0x1412001B, ";
    Run(shift + "true, 0, 0) KX.SoftkeyPress('S', 2) " + shift + "false, 0, 0)");
    EXPECT_THAT(Call("GetSoftkeyText('M')"), HasSubstr("Bob's cues"));
    Call("SoftkeyPress('M', 0)");
    // The default page is Letter on its side: 11 by 8.5 inches at 72 points each make 792 x 612.
    EXPECT_THAT(Read("pdfinfo", "Bob's cues.pdf"), HasSubstr("792 x 612"));
    NewShow();
    EXPECT_TRUE(registeredReports.empty());
}

TEST_F(Reports, EndThoughAnItemFitsOnNoPage) {
    // No item ever fits, so the report would turn pages for ever; it is ended after 100 and still
    // calls EndReport. A report started from within a report is refused and leaves no file.
    Run("function Sheet:NextItemFitsOnThisPage() KXReport.RunReport('Sheet', 'inner.pdf') return false end");
    EXPECT_EQ(Run("KXReport.RunReport('Sheet', 'blank.pdf') KXReport.PrintLine('late') print(ended)"), "true");
    EXPECT_THAT(Read("pdfinfo", "blank.pdf"), ContainsRegex("Pages: +100\n"));
    EXPECT_FALSE(QFile::exists(folder.path("inner.pdf")));
}

TEST_F(Reports, LeaveAFadeMovingAndTheirScriptItsTime) {
    // A lua_CFunction is a plain function pointer, so its lambda can't capture; what it needs is
    // passed in statics that are set before each use.
    static Reports* test;
    static std::vector<int> levels;
    test = this;
    const luaL_Reg slowly[] = {{"Wait", [](lua_State*) {
                                    // 100 items of 30 ms make 3 s, less than the fade's 5 s, so
                                    // the level must still be rising at the last item.
                                    test->clock().Advance(30ms);
                                    levels.push_back(Value(1));
                                    return 0;
                                }}};
    luaSession->RegisterTable("Test", slowly);
    Run("KX.AttributeFade(1, 100, 5) local item = Sheet.PrintNextItem function Sheet:PrintNextItem() Test.Wait() "
        "item(self) end");
    Pass(0ms);
    // The loop behind the report shows that the script wasn't charged for the 3 s of printing.
    EXPECT_EQ(Run("KXReport.RunReport('Sheet', 'slow.pdf') for i = 1, 1e4 do end print('done')"), "done");
    ASSERT_EQ(levels.size(), 100U);
    // Finds the first pair that doesn't rise; end() means that each level is higher than the one
    // before.
    EXPECT_EQ(std::ranges::adjacent_find(levels, std::greater_equal()), levels.end());
}

TEST_F(Reports, MayAskForLongWhileAFadeMoves) {
    static Reports* test;
    test = this;
    const luaL_Reg slowly[] = {{"Ask", [](lua_State* state) {
                                    // The limit starts before the wait, and both real time and the
                                    // show's clock move on by 250 ms. Check must then let the fade
                                    // move on and return without ending the script, or hasMoved
                                    // wouldn't become true.
                                    const AnswerLimit limit;
                                    const int level = Value(1);
                                    std::this_thread::sleep_for(250ms);  // as for all values of a big show
                                    test->clock().Advance(250ms);
                                    limit.Check(state, {});
                                    lua_pushboolean(state, Value(1) > level);
                                    return 1;
                                }}};
    luaSession->RegisterTable("Test", slowly);
    Run("KX.AttributeFade(1, 100, 5) function Sheet:StartReport() hasMoved = Test.Ask() end");
    Pass(0ms);
    EXPECT_EQ(Run("KXReport.RunReport('Sheet', 'slow.pdf') print(hasMoved)"), "true");
}

TEST_F(Reports, AnswerAStandByWhileOtherLinesWait) {
    constexpr int port = 21124;
    static Reports* test;
    static QTcpSocket* asking;
    static QByteArray heard;
    test = this;
    apiServer = std::make_unique<TelnetServerClass>();
    ASSERT_TRUE(apiServer->Listen(port));
    QTcpSocket printer, standBy;
    for (QTcpSocket* const client : {&printer, &standBy}) {
        client->connectToHost("127.0.0.1", port);
        ASSERT_TRUE(client->waitForConnected());
    }
    Tick();
    asking = &standBy;
    heard.clear();
    const luaL_Reg slowly[] = {{"Ask",
                                [](lua_State*) {
                                    // Sent by the other client while the report runs. The two
                                    // state requests, one ended by \r\n and one by \r, must be
                                    // answered at once; x = 1 has to wait for the printing line to
                                    // finish.
                                    asking->write("xfer state:tracking\r\nxfer state:tracking\rx = 1\r");
                                    asking->flush();
                                    return 0;
                                }},
                               {"Wait", [](lua_State*) {
                                    test->clock().Advance(30ms);
                                    // Gives the answers up to 20 ms of real time per item, and no
                                    // longer waits once all three prompts are in.
                                    if (heard.count("API>") < 3) asking->waitForReadyRead(20);
                                    heard += asking->readAll();
                                    return 0;
                                }}};
    luaSession->RegisterTable("Test", slowly);
    Run("local item = Sheet.PrintNextItem function Sheet:PrintNextItem() Test.Wait() item(self) end");
    // The line that prints stands behind a request of its own client, which must not be taken a second time.
    printer.write("xfer none\rTest.Ask() KXReport.RunReport('Sheet', 'slow.pdf') early = x\r");
    printer.flush();
    EXPECT_TRUE(WaitFor([&] {
        Tick();
        return Run("print(x)") == "1";
    }));
    EXPECT_EQ(heard.count("API>"), 3);  // the greeting's, and one behind each state
    EXPECT_EQ(Run("print(early)"), "nil");
    // One prompt each for the greeting, the request and the printing line. A fourth would mean
    // that the request was taken twice.
    QByteArray replies;
    WaitFor([&] { return (replies += printer.readAll()).count("API>") >= 3; });
    EXPECT_EQ(replies.count("API>"), 3);
    apiServer.reset();
}
}  // namespace
