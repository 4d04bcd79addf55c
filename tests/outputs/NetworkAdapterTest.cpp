/*
 * Plugs networks into the system, takes addresses and cables away from them, and checks which
 * adapter is chosen. Where the process may not plug networks in, the tests are skipped.
 */
#include <gtest/gtest.h>

#include "PluggedNetwork.h"
#include "WaitFor.h"
#include "outputs/protocols/NetworkAdapter.h"

TEST(NetworkAdapterTest, LightLeavesByTheFirstInTheOrder) {
    const PluggedNetwork stage("stage0", "10.0.0.1");
    if (!stage.IsPlugged()) GTEST_SKIP() << "no right to plug a network in";
    const PluggedNetwork office("office0", "192.168.1.5", true);
    const PluggedNetwork tunnel("tunnel0", "172.16.0.1", true, PluggedNetwork::Tunnel);
    const auto choose = [](const QStringList& used) { return GetMulticastAdapter(used).name(); };
    EXPECT_EQ(choose({"gone0", "stage0", "office0"}), "stage0") << "used before";
    EXPECT_EQ(choose({"tunnel0", "office0", "stage0"}), "office0") << "a cable";
    // From here the best adapter loses what made it best, step by step: stage0 its address,
    // office0 its cable, tunnel0 its cable. A cable without an address is the last resort.
    stage.SetAddress("0.0.0.0", false);
    EXPECT_EQ(choose({"stage0"}), "office0") << "it has an address";
    office.PullCable();
    EXPECT_TRUE(WaitFor([&] { return choose({"stage0", "office0"}) == "tunnel0"; })) << "its cable is in, too";
    tunnel.PullCable();
    EXPECT_TRUE(WaitFor([&] { return choose({"tunnel0"}) == "stage0"; })) << "at least its cable is in";
}

TEST(NetworkAdapterTest, IsAnotherOneWhileItsCableIsOut) {
    const PluggedNetwork stage("stage0", "10.0.0.1", true);
    if (!stage.IsPlugged()) GTEST_SKIP() << "no right to plug a network in";
    // Asks the system anew on each call, so that the pulled cable can show in the comparison.
    const auto adapter = [] { return NetworkAdapter(QNetworkInterface::interfaceFromName("stage0")); };
    const NetworkAdapter before = adapter();
    stage.PullCable();
    EXPECT_TRUE(WaitFor([&] { return adapter() != before; })) << "or no socket joins its groups again";
}
