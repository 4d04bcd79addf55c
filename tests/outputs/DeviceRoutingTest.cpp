/*
 * Checks how routes carry output levels into the universes of a device and which universes are
 * sent. Sent hands the levels and the changed blocks to the routing, takes the frame out of the
 * exchange as a sender would and turns the universes marked in it into text. An empty list
 * therefore means that nothing is sent, while "0:" is a universe that is sent dark. Routes, levels
 * and earlier frames persist between calls within a test, so the order of the calls matters.
 */
#include <gmock/gmock.h>

#include "outputs/DeviceRouting.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {
/// A device of four universes. There are two universes of outputs, one at 1 and one at 2.
struct DeviceRoutingTest : testing::Test {
    // Outputs 1 to 512 are at 1 and 513 to 1024 at 2, so a value in a result tells where it came
    // from.
    explicit DeviceRoutingTest(ProtocolType type = ProtocolType::ShowNet) : routing(type, routeIds) {
        std::fill(levels.begin() + universeSize, levels.end(), std::uint8_t{2});
    }

    /// The universes that a hand-over sends, each with its lit channels: "0: 1-512=1".
    std::vector<std::string> Sent(std::initializer_list<std::size_t> changedBlocks = {}) {
        OutputBytes outputs{.levels = levels};
        // Blocks count from zero: block 1 stands for outputs 513 to 1024.
        for (const std::size_t block : changedBlocks) outputs.isChanged.set(block);
        routing.HandOver(outputs, frames);
        std::vector<std::string> sent;
        UniverseFrame* const frame = frames.Take();
        for (std::size_t i = 0; frame != nullptr && i < frame->levels.bytes.size(); ++i) {
            if (frame->levels.isChanged[i])
                sent.push_back(std::to_string(frame->NumberAt(i)) + ":" + Runs(frame->levels.bytes[i]));
        }
        // The taker clears the marks once it has read them, so that they aren't reported again if
        // the frame comes back.
        if (frame != nullptr) frame->levels.isChanged.reset();
        return sent;
    }
    static std::string Runs(const std::array<std::uint8_t, universeSize>& bytes) {
        std::string text;
        // Each round covers one stretch of equal bytes, and dark stretches are skipped. Ten bytes
        // of 1 followed by zeros give " 1-10=1", with positions counted from one.
        for (auto run = bytes.begin(), end = run; run != bytes.end(); run = end) {
            end = std::find_if(run, bytes.end(), [&](std::uint8_t byte) { return byte != *run; });
            if (*run == 0) continue;
            text += " " + std::to_string(run - bytes.begin() + 1) + "-" + std::to_string(end - bytes.begin()) + "=" +
                    std::to_string(*run);
        }
        return text;
    }

    std::vector<std::uint8_t> levels = std::vector<std::uint8_t>(2 * universeSize, 1);
    // Stands before routing, which is constructed with it.
    int routeIds = 0;
    DeviceRouting routing;
    FrameExchange frames{{.numbers = {}, .levels = {.bytes = decltype(UniverseSet::bytes)(4)}, .priorities = {}}};
};

struct SacnRoutingTest : DeviceRoutingTest {
    SacnRoutingTest() : DeviceRoutingTest(ProtocolType::Sacn) {}
};
}  // namespace

TEST_F(DeviceRoutingTest, SendsTheUniversesThatChanged) {
    EXPECT_THAT(Sent(), IsEmpty());
    routing.AddRoute({1, 1024, 1});
    EXPECT_THAT(Sent(), ElementsAre("0: 1-512=1", "1: 1-512=2"));
    EXPECT_THAT(Sent(), IsEmpty());
    EXPECT_THAT(Sent({1}), ElementsAre("1: 1-512=2"));
    // Half of the outputs vanish. The universe that still has some is sent again although no block
    // is marked as changed.
    levels.resize(universeSize);
    EXPECT_THAT(Sent(), ElementsAre("0: 1-512=1"));
}

TEST_F(DeviceRoutingTest, CarriesAnyRunAnywhere) {
    struct Case {
        const char* name;
        std::vector<RouteEntry> routes;
        std::vector<std::string> sent;
        std::vector<std::string> sentForSecondBlock;
    };
    // A route names its first and last output and the first channel on the device. With {510, 514,
    // 1030}, 1030 is 2 * 512 + 6, so outputs 510 to 512 land on channels 6 to 8 of universe 2, and
    // 513 and 514 on 9 and 10. Where routes overlap, the later one wins.
    for (const Case& c : std::initializer_list<Case>{
             {"across universes", {{1, 512, 2}}, {"0: 2-512=1", "1: 1-1=1"}, {}},
             {"across blocks", {{257, 768, 1}}, {"0: 1-256=1 257-512=2"}, {"0: 1-256=1 257-512=2"}},
             {"part of a universe", {{510, 514, 1030}}, {"2: 6-8=1 9-10=2"}, {"2: 6-8=1 9-10=2"}},
             {"beyond the outputs", {{1020, 2048, 1}}, {"0: 1-5=2"}, {"0: 1-5=2"}},
             {"only beyond the outputs", {{1025, 2048, 513}}, {"1:"}, {}},
             {"beyond the device", {{1, 1024, 1537}, {1, 512, 2049}}, {"3: 1-512=1"}, {}},
             {"one over another",
              {{1, 512, 1}, {513, 522, 11}},
              {"0: 1-10=1 11-20=2 21-512=1"},
              {"0: 1-10=1 11-20=2 21-512=1"}},
             {"disabled", {{1, 512, 1, RouteSource::Disabled}}, {}, {}},
             {"blind", {{1, 1024, 1, RouteSource::Blind}}, {"0:", "1:"}, {}},
             {"live and blind", {{513, 1024, 1, RouteSource::LiveAndBlind}}, {"0: 1-512=2"}, {"0: 1-512=2"}},
         }) {
        routing.ClearRoutes();
        for (const RouteEntry& route : c.routes) routing.AddRoute(route);
        // The first call shows what new routes send by themselves. The second marks block 1 alone,
        // so a route without outputs above 512 sends nothing.
        EXPECT_EQ(Sent(), c.sent) << c.name;
        EXPECT_EQ(Sent({1}), c.sentForSecondBlock) << c.name;
    }
}

TEST_F(DeviceRoutingTest, AChangedRouteLeavesNothingBehind) {
    routing.AddRoute({1, 512, 1, RouteSource::Live, "", 7});
    routing.AddRoute({513, 1024, 101, RouteSource::Live, "", 8});
    EXPECT_THAT(Sent(), ElementsAre("0: 1-100=1 101-512=2", "1: 1-100=2"));
    // Route 8 covered channels 101 to 512 of the first universe; once it is disabled, the levels
    // of route 7 show there again.
    routing.SetRouteSource(8, RouteSource::Disabled);
    EXPECT_THAT(Sent(), ElementsAre("0: 1-512=1"));
    routing.SetRouteSource(8, RouteSource::Live);
    // Channels 1 to 100 go dark instead of keeping the last level of the removed route.
    routing.RemoveRoute(7);
    EXPECT_THAT(Sent(), ElementsAre("0: 101-512=2", "1: 1-100=2"));
}

TEST_F(DeviceRoutingTest, FramesThatNobodyTookKeepTheirChanges) {
    routing.AddRoute({1, 1024, 1});
    Sent();
    OutputBytes outputs{.levels = levels};
    outputs.isChanged.set(0);
    // Nobody takes this frame. The next hand-over marks only block 1, yet both universes arrive,
    // so marks add up until a frame is taken.
    routing.HandOver(outputs, frames);
    EXPECT_THAT(Sent({1}), ElementsAre("0: 1-512=1", "1: 1-512=2"));
}

TEST_F(SacnRoutingTest, UniversesHaveAnyNumberOfTheirProtocol) {
    // The run starts in the middle of universe 63997, which takes 256 outputs; 63998 takes the
    // next 512, and the last 256 are dropped.
    routing.AddRoute({1, 1024, 63997 * universeSize + 257});
    EXPECT_THAT(Sent(), ElementsAre("63997: 257-512=1", "63998: 1-256=1 257-512=2")) << "there is no other behind it";
    EXPECT_THAT(Sent({1}), ElementsAre("63998: 1-256=1 257-512=2"));
    // The new universe at the front has the two others sent again as well, although their levels
    // are the same.
    routing.AddRoute({1024, 1024, 1});
    EXPECT_THAT(Sent(), ElementsAre("0: 1-1=2", "63997: 257-512=1", "63998: 1-256=1 257-512=2"));
    routing.ClearRoutes();
    routing.AddRoute({1, 512, 513});
    EXPECT_THAT(Sent(), ElementsAre("1: 1-512=1"));
}
