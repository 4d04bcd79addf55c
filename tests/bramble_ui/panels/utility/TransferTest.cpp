/*
 * Sends files and shows to a small HTTP server inside the test, imports parts of one show into
 * another, and opens the help, by touching the screen as a user would. The server runs in the
 * test's own event loop, so a test first starts an upload, then calls Serve to collect the request
 * and answer it, and only then looks at the message on screen. Listen comes before that, since it
 * yields the address to send to.
 */
#include <QGraphicsProxyWidget>
#include <QRegularExpression>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTextBrowser>

#include "bramble_ui/facade/ShowApi.h"
#include "bramble_ui/panels/VenueScreen.h"
#include "bramble_ui/panels/setup/PanelSetup.h"
#include "bramble_ui/panels/utility/FileUploader.h"
#include "bramble_ui/panels/utility/PanelUtility_ShowImportSelectItems.h"
#include "bramble_ui/panels/utility/Uploads.h"
#include "core/SettingsStore.h"
#include "core/ShowModified.h"

namespace {
using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

class Transfer : public VenueScreen {
  protected:
    // Turns the event loop before each look at the condition; without that no connection or answer
    // would arrive and the wait would run out.
    static bool Await(const std::function<bool()>& condition) {
        return WaitFor([&] {
            QCoreApplication::processEvents();
            return condition();
        });
    }
    static QString WriteAtHome(const QString& name, const QByteArray& contents) {
        const QString path = QDir::homePath() + "/" + name;
        QDir().mkpath(QFileInfo(path).path());
        QFile file(path);
        EXPECT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(contents);
        return path;
    }

    QString Listen() {
        EXPECT_TRUE(server_.listen(QHostAddress::LocalHost));
        return QString("127.0.0.1:%1").arg(server_.serverPort());
    }
    /// The whole request, which gets that status, or no answer.
    std::string Serve(const QByteArray& status) {
        if (!Await([&] { return server_.hasPendingConnections(); })) return {};
        QTcpSocket* const peer = server_.nextPendingConnection();
        QByteArray request;
        // The request may come in pieces, so each look adds what has arrived since. A form ends
        // with its boundary and two dashes, which tells that it is complete.
        EXPECT_TRUE(Await([&] { return (request += peer->readAll()).endsWith("--\r\n"); }));
        // An empty status leaves the request unanswered and the upload running, so that it can be
        // cancelled.
        if (!status.isEmpty()) {
            peer->write("HTTP/1.1 " + status + "\r\nContent-Length: 0\r\nConnection: close\r\n\r\n");
            EXPECT_TRUE(Await([] { return !Message().contains("Please wait"); }));
        }
        return request.toStdString();
    }

    QTcpServer server_;
};

TEST_F(Transfer, AFileIsPostedAsAForm) {
    const QString url = "http://" + Listen() + "/upload.php";
    FileUploader uploader(nullptr);
    for (const auto& [reason, comments] : {std::pair{"4", "No DMX output"}, {"7", "7"}, {"why", "why"}}) {
        SetSetting("RegisterReason", reason);
        // A quote in the file name would end the quoted filename early, so it has to arrive as
        // %22, while the Cyrillic letters go out as they are.
        uploader.upload(WriteAtHome("a\"Тур.7z", "packed"), url, "application/x-gzip");
        const std::string request = Serve("200 OK");
        EXPECT_THAT(request, StartsWith("POST /upload.php "));
        // The boundary is read out of the header, as the body must repeat it: with two dashes
        // before it between the parts, and two more behind it at the end.
        const std::string boundary =
            QRegularExpression("boundary=(-{27}\\d+)").match(request.c_str()).captured(1).toStdString();
        EXPECT_THAT(request, EndsWith("name=\"comments\"\r\n\r\n" + std::string(comments) + "\r\n\r\n--" + boundary +
                                      "\r\nContent-Disposition: form-data; name=\"file\"; filename=\"a%22Тур.7z\"\r\n"
                                      "Content-Type: application/x-gzip\r\n\r\npacked\r\n--" +
                                      boundary + "--\r\n"));
    }
    EXPECT_EQ(uploader.upload("/no/such.7z", url, {}), nullptr);
}

TEST_F(Transfer, SendingAShowSaysWhyItFailedButNotThatItWasCancelled) {
    const QString row = Listen() + ",Booth";
    SetShowModified(true);
    uploadShowToConsole(row);
    EXPECT_THAT(Serve("500 Broken"), StartsWith("POST /upload.php "));
    // The show no longer counts as modified, although the server answered 500.
    EXPECT_FALSE(ShowApi::showDirty());
    EXPECT_TRUE(Message().startsWith("Upload Error"));
    Touch("OK");

    uploadShowToConsole(row);
    Serve("");
    Touch("Cancel");
    EXPECT_EQ(Screen().topPopup(), nullptr);

    server_.close();
    uploadShowToConsole(row);
    EXPECT_TRUE(Await([] { return Message().startsWith("Connection Refused."); }));
}

TEST_F(Transfer, WithoutAnotherConsoleTheSelectorCanOnlyBeCancelled) {
    sendShowToConsole(&server_);
    Touch("ok");
    EXPECT_TRUE(IsOnTop(PanelId::NetworkDeviceSelector));
    Screenshot("device selector");
    Touch("cancel");
    EXPECT_EQ(Screen().topPopup(), nullptr);
}

TEST_F(Transfer, OnlyTheMarkedItemsOfAnotherShowAreImported) {
    MemoryApi::renameMemoryPage(1, "<b>Foyer");
    // The copy needs the renamed page on disk. Once the page is deleted below, only the other show
    // has it.
    ASSERT_TRUE(ShowApi::saveFile());
    const QString other = QDir::homePath() + "/other.tsy";
    ASSERT_TRUE(QFile::copy(ShowApi::currentShowPath(), other));
    MemoryApi::deleteMemoryPage(1);

    OpenSetup("Rooms");
    BasePanel* const setup = Panel<PanelSetup>(PanelId::Setup);
    auto* const list = new PanelUtility_ShowImportSelectItems(setup, setup->mainRegion()->rect(), setup->mainRegion());
    list->build();
    const auto open = [list](const QString& path) {
        list->setPanelVisible(false);
        list->setSourceFile(path);
        list->setPanelVisible(true);
    };
    const auto text = [list] {
        const auto items = Items<QGraphicsTextItem>();
        return (*std::ranges::find_if(items, [=](auto* item) { return list->isAncestorOf(item); }))->toPlainText();
    };
    Panel<PanelSetup>(PanelId::Setup)->currentPage()->setPanelVisible(false);
    open(other);
    // The line breaks before the name count the rows above it: with five of them, five encoder
    // ticks lead from the first row to the page. The tag must show as plain text for this to
    // match.
    const auto row = text().left(text().indexOf("<b>Foyer")).count('\n');
    list->encoderTick(0, static_cast<int>(row));
    // The first touch marks the page with what it holds; the second, one row further down, takes
    // its first item out again. So memory 2 gets its label and memory 0 doesn't.
    Touch("select-deselect");
    Touch("expand-collapse");
    Touch("down");
    Touch("select-deselect");
    EXPECT_THAT(text().toStdString(), HasSubstr("3 items selected"));
    Screenshot("import");
    Touch("IMPORT");
    ASSERT_EQ(MemoryApi::memoryPageCount(), 2);
    const auto label = [](int memory) {
        return MemoryControl::FindPage(1)->FindOrCreateItem(MemoryControl::LookNumberOf(memory))->label;
    };
    EXPECT_NE(label(0), "House");
    EXPECT_EQ(label(2), "Cleaning");

    open(other);
    Touch("all-none");
    Touch("IMPORT");
    for (const QString whole : {"Light Settings and Patch", "Network Sliders Buttons", "All System Rooms"}) {
        EXPECT_TRUE(Message().contains("replaces \"" + whole)) << whole.toStdString();
    }
    Screenshot("import-question");
    Touch("No");

    open(WriteAtHome("broken.tsy", "no show"));
    Touch("IMPORT");
    EXPECT_NE(Message(), "");
    Touch("OK");
    Touch("EXIT");
    EXPECT_EQ(Screen().topPopup(), nullptr);
}

TEST_F(Transfer, WithoutAViewerTheGuideOpensOnTheTouchScreen) {
    WriteAtHome("Tessary/Help/tessary/index.htm", "<h1>House rules</h1>");
    Press(ConsoleKey::power);
    Touch("Power Help");
    ASSERT_TRUE(IsOnTop(PanelId::Help));
    Touch("close");

    // A desktop whose opener knows no viewer.
    QFile opener(WriteAtHome("bin/xdg-open", "#!/bin/sh\nexit 3\n"));
    opener.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    // With this file beside the program, the guide goes to xdg-open first. The script comes first
    // in PATH and fails with 3, so the help has to open on the touch screen instead.
    QFile guide(QCoreApplication::applicationDirPath() + "/Tessary2-User-Guide.pdf");
    ASSERT_TRUE(guide.open(QIODevice::WriteOnly));
    const QByteArray path = qgetenv("PATH");
    qputenv("PATH", (QDir::homePath() + "/bin:" + path).toUtf8());
    Touch("Power Help");
    EXPECT_TRUE(Await([] { return IsOnTop(PanelId::Help); }));
    qputenv("PATH", path);
    guide.remove();
    EXPECT_EQ(static_cast<QTextBrowser*>(Items<QGraphicsProxyWidget>().front()->widget())->toPlainText(),
              "House rules");
    Screenshot("help");
    Touch("close");
    EXPECT_TRUE(IsOnTop(PanelId::Power));
}
}  // namespace
