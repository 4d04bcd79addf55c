#include "bramble_ui/facade/OutputApi.h"
#include "bramble_ui/facade/ShowApi.h"
#include "bramble_ui/panels/VenueScreen.h"
#include "core/EngineState.h"
#include "core/ShowModified.h"

namespace {
class PowerPopup : public VenueScreen {
  protected:
    static bool Offers(const char* value) {
        return std::ranges::any_of(Items<GraphicsButton>(), [=](const GraphicsButton* button) {
            return button->buttonValue() == value || button->name() == value;
        });
    }
};

TEST_F(PowerPopup, SavesTheShowSwitchesTheOutputsAndLeadsToSetupAndTheLock) {
    SetShowModified(true);
    Press(ConsoleKey::power);
    EXPECT_TRUE(QTest::qWaitFor([] { return !ShowApi::showDirty(); }));
    Screenshot("power");
    Touch("outputs");
    EXPECT_FALSE(OutputApi::outputsEnabled());
    Touch("SETUP");
    EXPECT_TRUE(IsOnTop(PanelId::Setup));
    Touch("EXIT");
    EXPECT_EQ(Screen().topPopup(), nullptr);
    Press(ConsoleKey::power);
    Touch("Power Lock");
    ASSERT_TRUE(IsOnTop(PanelId::Lock));

    consoleDisplay->displayPowerPanel();
    for (const char* const value : {"SETUP", "outputs", "Power Help"}) EXPECT_FALSE(Offers(value)) << value;
    Touch("Power Cancel");
    EXPECT_TRUE(IsOnTop(PanelId::Lock));
}

TEST_F(PowerPopup, TheCountdownCanBeStoppedOrCutShort) {
    Press(ConsoleKey::power);
    Press(ConsoleKey::power);
    EXPECT_FALSE(Offers("SETUP"));
    Screenshot("power countdown");
    Press(ConsoleKey::release);
    EXPECT_TRUE(Offers("SETUP"));
    Touch("OFF");
    EXPECT_FALSE(exitRequested);
    Touch("OFF");
    EXPECT_TRUE(WaitFor([] {
        QCoreApplication::processEvents();
        return bool(exitRequested);
    }));
}
}  // namespace
