/*
 * Sends one slide command with four network interfaces plugged in and checks which of them carry
 * it.
 */
#include <gtest/gtest.h>

#include "PluggedNetwork.h"
#include "triggers/PowerPoint.h"

TEST(PowerPoint, HearsACommandOnceOnEachNetwork) {
    const PluggedNetwork first("stage0", "10.0.0.1");
    const PluggedNetwork second("stage1", "10.0.0.150");
    const PluggedNetwork office("office0", "192.168.1.5");
    const PluggedNetwork foyer("foyer0", "10.5.0.1");
    // Makes 10.5.0.x a network of its own, although its addresses also fall into the wider range
    // of the first interface.
    foyer.SetNetmask("255.255.255.0");
    if (!office.IsPlugged()) GTEST_SKIP() << "no right to plug a network in";
    SendPowerPointCommand(1, SlideCommand::Next);
    constexpr std::uint16_t slidePort = 13578;
    EXPECT_EQ(first.Carries(slidePort, 200) + second.Carries(slidePort, 200), 1) << "else it goes on by two slides";
    EXPECT_TRUE(office.Carries(slidePort, 200));
    EXPECT_TRUE(foyer.Carries(slidePort, 200)) << "its range lies inside that of the first";
}
