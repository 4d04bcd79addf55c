/*
 * Checks the engine's window with its menu, the status text and the choice of a network interface.
 * Each test drives a widget directly and reads back what it shows, signals or stores.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QMenuBar>
#include <QNetworkInterface>
#include <QTest>

#include "Support.h"
#include "core/LoopStatistics.h"
#include "core/SettingsStore.h"
#include "tarsel_ui/EngineWindow.h"
#include "tarsel_ui/dialogs/StatusDialog.h"

TEST(EngineWindow, StaysWithinReachWhereThereIsNoTray) {
    EngineWindow window;
    EXPECT_TRUE(window.isVisible());
    int closes = 0;
    QObject::connect(&window, &EngineWindow::CloseChosen, [&] { ++closes; });
    QStringList texts;
    for (QAction* action : window.menu().actions()) texts += action->text();
    // The indexes below count in this order: 2 is Hide, 1 is Details and 4 is Close. Without a
    // tray, Hide may only minimize, or nothing would be left to bring the window back.
    EXPECT_EQ(texts.join("|"), "Select Network Interface|Details|Hide|Log DMX...|Close");
    EXPECT_EQ(window.findChild<QMenuBar*>()->actions().at(0), window.menu().menuAction());
    window.menu().actions()[2]->trigger();
    EXPECT_TRUE(window.isMinimized());
    window.menu().actions()[1]->trigger();
    EXPECT_FALSE(window.isMinimized());
    window.menu().actions()[4]->trigger();
    EXPECT_EQ(closes, 1);
}

TEST(StatusDialog, TellsTheBeat) {
    StatusDialog dialog(nullptr);
    EXPECT_EQ(dialog.StatusText(), "Engine not running");
    HeldClock clock;
    loopStatistics.AddTick(GetEngineTimeMs());
    // A single tick has no gap before it, so the shortest and longest still hold their starting
    // values.
    EXPECT_EQ(dialog.StatusText(), "1 target MS= 22 real MS= 00.00 (99999:0)\n0 fades (max 0), 0 active (max 0)");
    for (const int gap : {21, 24, 22}) {
        clock.Advance(std::chrono::milliseconds(gap));
        loopStatistics.AddTick(GetEngineTimeMs());
    }
    // The gaps add up to 67, which is divided by the 4 ticks and not by the 3 gaps: 16.75.
    EXPECT_EQ(dialog.StatusText(), "4 target MS= 22 real MS= 16.75 (21:24)\n0 fades (max 0), 0 active (max 0)");
}

TEST(NicSelector, StoresNothingWithoutAChoice) {
    NicSelector selector;
    selector.show();
    // A test has no network but the computer's own, which is none to choose.
    EXPECT_EQ(selector.findChild<QComboBox*>()->count(), 0);
    selector.ok();
    EXPECT_FALSE(selector.isVisible());
    EXPECT_FALSE(GetMachineSetting("BindNicName").isValid());
}
