/*
 * Floods the API server from four threads at once while the main thread keeps replacing the show,
 * and checks that no reply is lost, mixed up or out of order.
 */
#include <gtest/gtest.h>

#include <QCoreApplication>
#include <atomic>
#include <thread>

#include "ApiClient.h"
#include "core/EngineState.h"
#include "core/LoopStatistics.h"
#include "qvengine_qt.h"
#include "show/ShowFiles.h"

// Run with the thread sanitiser as well, which sees every unguarded access that this provokes.
TEST(ApiFlood, IsAnsweredWhileShowsOpenAndClose) {
    constexpr int clients = 4;
    QByteArray questions, answers;
    // For 7 the client sends a status call and a print, and the reply must be exactly "7", a line
    // end and the next prompt.
    for (int i = 0; i < 3000; ++i) {
        const QByteArray number = QByteArray::number(i);
        questions += "KX.Status('" + number + "') print(" + number + ")\n";
        answers += number + "\r\nAPI>";
    }
    qvengine_qt engine({"engine"});
    ASSERT_EQ(engine.StartEngine(), "");

    std::atomic<int> busy = clients;
    std::atomic<int> answered = 0;
    std::vector<std::thread> flood;
    for (int i = 0; i < clients; ++i) {
        flood.emplace_back([&] {
            ApiClient client(11123);
            client.Type(questions);
            // Only the last reply ends in this text, so reading stops there, or when the client's
            // patience runs out.
            if (client.ReadTo("2999\r\nAPI>") == answers) ++answered;
            --busy;
        });
    }
    const int ticksBefore = loopStatistics.ticks();
    int shows = 0;
    for (; busy > 0; ++shows) {
        NewShow();
        QCoreApplication::processEvents();
    }
    for (std::thread& client : flood) client.join();
    EXPECT_EQ(answered, clients);
    EXPECT_GT(shows, 10);
    EXPECT_GT(loopStatistics.ticks(), ticksBefore + 10);
    engine.CloseEngine();
    shuttingDown = false;  // for the tests that follow in this process
}
