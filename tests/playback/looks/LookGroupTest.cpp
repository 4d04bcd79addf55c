/*
 * Plays random shows on a group of looks and checks that no output leaps between two ticks.
 * PlayedGroup builds cue lists, the group, two further looks and a steady light from one seed; the
 * test then alternates PlaySomething() with FindGreatestStepIn() and finally lets everything but
 * the group go out, so that Look() has to equal LookOfGroup(). All choices come from one random
 * generator, so the order in which it is asked is part of a show. A second test plays a fixed
 * sequence of faders and buttons for both assertive and additive looks.
 */
#include <random>

#include "playback/RunningCues.h"
#include "playback/looks/LookPageClass.h"
#include "values/FixtureClass.h"

namespace {
/// Somebody presses the buttons of a group of looks at random moments, while cues, other looks and masters move. The
/// same seed makes the same show and plays the same.
struct PlayedGroup : RunningCuesTest {
    static constexpr int shortestMs = 2000;
    static constexpr std::uint32_t movingLamp = 4;  ///< which a cue of its own keeps lit

    explicit PlayedGroup(int seed) : random(static_cast<unsigned>(seed)) {
        // No default time is below two seconds, so that a fade over the whole range takes steps of
        // about 1 % a tick.
        settings.defaultItemTimeMs = settings.defaultReleaseTimeMs = settings.defaultBackTimeMs = shortestMs;
        lists = {&list, cueListPool->CreateList("Second")};
        for (CueListClass* const each : lists) {
            for (int number = 1; number <= 3; ++number) AddCue(*each, number * 1000, PickValues());
        }
        const LookType type = Pick(2) == 0 ? LookType::Assertive : LookType::Additive;
        for (int number = 1; number <= 4; ++number) {
            LookClass& look = AddLook(group, number, type, sharesAll);
            look.bumpMode = BumpMode::BumpRadio;
            look.bumpOnTime = PickTime();
            // Where all looks hold the same lamps, the one that goes may go at once, since the new
            // one leads on from its light. Otherwise a lamp that the new look doesn't hold would
            // leap to dark, so it gets a time.
            look.bumpOffTime = sharesAll ? 0 : PickTime();
            look.bumpOnDelay = Pick(4) == 0 ? 700 : 0;
        }
        // Each of these looks has a page of its own, so the master of the group's page doesn't
        // move them.
        for (const LookType type : {LookType::Additive, LookType::Assertive}) {
            others.push_back(&AddLook(*lookPagePool->CreateList("Others"), 1, type));
        }
        // Pan and tilt are watched on lamp 4. This list keeps it lit all the time and isn't among
        // the lists that get played or released.
        CueListClass& steady = *cueListPool->CreateList("Steady");
        AddCue(steady, 1000, {{Intensity(movingLamp), full}});
        steady.GetItem(0)->Goto(0, 0);
        Tick(3);
    }
    // Test::TestBody() is pure virtual, and the test creates this struct itself as a local
    // variable, so it needs a body although nothing calls it.
    void TestBody() override {}

    // Gives 0 to count - 1, and count must not be 0. Each call uses up one random number, so a
    // call that is added, dropped or moved changes everything that follows in a seed's show.
    int Pick(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }
    int PickTime() { return shortestMs + 500 * Pick(3); }
    // Each lamp gets a level in two cases out of three, in steps of 10 %. Pan and tilt come
    // together or not at all. With picksAll nothing is left out, though the numbers are still
    // drawn.
    Values PickValues(bool picksAll = false) {
        Values values;
        for (std::uint32_t lamp = 1; lamp < movingLamp; ++lamp) {
            if (Pick(3) > 0 || picksAll) values[Intensity(lamp)] = 10000 * Pick(11);
        }
        if (Pick(3) > 0 || picksAll) {
            values[pan.handle] = 10000 * Pick(11);
            values[tilt.handle] = 10000 * Pick(8);
        }
        return values;
    }
    LookClass& AddLook(LookPageClass& page, int number, LookType type, bool holdsAll = false) {
        LookClass& look = *page.FindOrCreateItem(number * 1000);
        look.SetType(type);
        RowTableClass values = RowTableClass::RangeList(1);
        for (const auto& [attribute, value] : PickValues(holdsAll)) {
            values.AddToRanges(attribute.value(), static_cast<std::uint32_t>(value));
        }
        look.SetValues(values);
        return look;
    }

    // Half of the actions press a button of the group, the others move something around it. The
    // text returned is collected to tell how a failed show came about.
    std::string PlaySomething() {
        if (Pick(2) == 0) {
            pressed = group.GetItem(Pick(group.GetItemCount()));
            // With Shift a look may go out without another one taking over. Where the looks go out
            // in no time that would be a true leap, so Shift is left out there.
            session.isShiftHeld = Pick(4) == 0 && !sharesAll;  // with Shift, a button that is on goes off
            pressed->HandleBumpButton(true);
            pressed->HandleBumpButton(false);
            return (session.isShiftHeld ? "Shift + Button " : "Button ") + std::to_string(pressed->number / 1000);
        }
        CueListClass& played = *lists[static_cast<std::size_t>(Pick(2))];
        // Time and level are drawn before the choice of the action, also for Go, which uses
        // neither.
        const int time = PickTime();
        const int level = 10000 * Pick(11);
        switch (Pick(5)) {
            case 0:
                played.Go(nullptr);
                return "Go " + played.name.toStdString();
            case 1:
                played.Release(time);
                return "Release " + played.name.toStdString();
            case 2:
                // Masters stay at 30 % or more: a level of 0, 10 or 20 % is raised to 30.
                played.FadeMaster(Handle(), std::max(level, 30000), time);
                return "Playlist at " + std::to_string(level);
            case 3:
                group.FadeMaster(std::max(level, 30000), time);
                return "Page at " + std::to_string(level);
            default: {
                LookClass& other = *others[static_cast<std::size_t>(Pick(2))];
                other.FadeLevel(level, time);
                return (other.type == LookType::Assertive ? "Crossing memory at " : "Adding memory at ") +
                       std::to_string(level);
            }
        }
    }
    /// What the outputs get, in percent, and in degrees.
    std::vector<int> Look() const {
        // LookOfGroup() lists the same five values in the same order, as the two get compared.
        return {Level(1), Level(2), Level(3), pan.sentValue / 1000, tilt.sentValue / 1000};
    }
    int FindGreatestStepIn(int ticks) {
        int greatest = 0;
        // With 0 ticks nothing is played and the result is 0, so the next action falls into the
        // same tick as the one before.
        for (std::vector<int> before = Look(); ticks > 0; --ticks) {
            Tick();
            const std::vector<int> now = Look();
            for (std::size_t i = 0; i < now.size(); ++i) greatest = std::max(greatest, std::abs(now[i] - before[i]));
            before = now;
        }
        return greatest;
    }

    // What is left is the group at full master and the steady light, which is in neither of the
    // two lists here.
    void ReleaseAllButTheGroup() {
        for (CueListClass* const each : lists) each->Release(shortestMs);
        for (LookClass* const other : others) other->FadeLevel(0, shortestMs);
        group.FadeMaster(full, shortestMs);
    }
    /// What the lamps show when only the look whose button is on lights them.
    std::vector<int> LookOfGroup() const {
        std::vector<int> look;
        for (const Handle attribute : {Intensity(1), Intensity(2), Intensity(3), pan.handle, tilt.handle}) {
            int value = 0;
            for (int i = 0; i < group.GetItemCount(); ++i) {
                const LookClass& each = *group.GetItem(i);
                // A look whose button is off counts like one that doesn't hold the attribute.
                // Where no look gives a value, 0 is expected.
                const int row = each.IsBumpOn() ? each.values.FindInRanges(attribute.value()) : -1;
                if (row >= 0) value = static_cast<int>(each.values.GetPayload(row)[0]) / 1000;
            }
            look.push_back(value);
        }
        return look;
    }

    // Has to stand before sharesAll: members are initialised in the order of their declaration,
    // and sharesAll already draws from it.
    std::mt19937 random;
    const bool sharesAll = Pick(2) == 0;  ///< all looks of the group hold all lamps, and go out at once
    const AttributeClass& pan = Attribute(panId, movingLamp);
    const AttributeClass& tilt = Attribute(tiltId, movingLamp);
    std::vector<CueListClass*> lists;
    LookPageClass& group = *lookPagePool->CreateList("Group");
    std::vector<LookClass*> others;
    LookClass* pressed = nullptr;
};
}  // namespace

/// Open: where a playlist ends its release under a memory that adds light and is on its way, one show in 60 has a step
/// of up to 18 %.
TEST(LookGroupTest, NoSharedLightLeapsAndTheButtonThatWasPressedLastHasIt) {
    constexpr int greatestStep = 5;  // several fades may move a lamp at once, each by 1 % a tick
    // An unset variable reads as 0, so 20 shows are the least; a larger number plays more seeds.
    const int shows = std::max(qEnvironmentVariableIntValue("TESSARY_OPERATOR_SEEDS"), 20);
    for (int seed = 1; seed <= shows; ++seed) {
        PlayedGroup show(seed);
        std::string played;
        for (int action = 1; action <= 40; ++action) {
            // In one case out of three the next action follows without a tick between.
            const int ticks = show.Pick(3) == 0 ? 0 : show.Pick(150);
            played += show.PlaySomething() + ", " + std::to_string(ticks) + "; ";
            // Ends the test at the first leap, with the seed and all actions up to there, which is
            // enough to play it again.
            ASSERT_LE(show.FindGreatestStepIn(ticks), greatestStep) << "seed " << seed << ": " << played;
        }
        show.ReleaseAllButTheGroup();
        // 300 ticks leave time for the longest fade, 700 ms of delay and 3000 ms of movement, to
        // finish before the comparison below.
        ASSERT_LE(show.FindGreatestStepIn(300), greatestStep) << "seed " << seed << ", at the end: " << played;
        ASSERT_EQ(show.Look(), show.LookOfGroup()) << "seed " << seed << ": " << played;
    }
}

/// Faders and buttons of one group: pressing a button changes nothing at once, and nothing leaps when the others have
/// gone out.
TEST_F(RunningCuesTest, ButtonsLeadOnFromTheLightOfTheFaders) {
    LookPageClass& page = *lookPagePool->CreateList("Group");
    const AttributeClass& pan = Attribute(panId, 1);
    // In the second round this finds the looks of the first again and gives them the other type
    // and their values anew.
    const auto add = [&](int number, LookType type, const Values& values) -> LookClass& {
        LookClass& look = *page.FindOrCreateItem(number * 1000);
        look.SetType(type);
        RowTableClass table = RowTableClass::RangeList(1);
        for (const auto& [attribute, value] : values) table.AddToRanges(attribute.value(), std::uint32_t(value));
        look.SetValues(table);
        look.bumpMode = BumpMode::BumpRadio;
        look.bumpOnTime = look.bumpOffTime = 2000;
        return look;
    };
    for (const LookType type : {LookType::Assertive, LookType::Additive}) {
        SCOPED_TRACE(int(type));
        LookClass& aimed = add(1, type, {{Intensity(1), full}, {pan.handle, 90000}});
        LookClass& other = add(2, type, {{Intensity(1), 20000}});
        aimed.FadeLevel(60000, 0);
        Pass(1s);
        ASSERT_EQ(Level(1), 60);
        aimed.HandleBumpButton(true);
        // These are the ticks of the button's 2000 ms. The light rises from 60 % to full
        // meanwhile, but pan already stands at the look's value and mustn't move in between.
        for (int i = 0; i < 100; ++i) {
            Tick();
            ASSERT_EQ(pan.sentValue, 90000) << "tick " << i;
        }
        EXPECT_EQ(Level(1), full / 1000);
        other.HandleBumpButton(true);
        EXPECT_LE(FindGreatestStep(1s), 3);
        aimed.FadeLevel(40000, 3000);  // while its button goes off
        EXPECT_LE(FindGreatestStep(5s), 3);
        // Additive looks show the higher of the fader's 40 % and the other's 20 %. Among assertive
        // ones the look whose button was pressed last has the lamp.
        EXPECT_EQ(Level(1), type == LookType::Additive ? 40 : 20);
        // Puts both looks out, and waits longer than the 2000 ms of the button, so that the next
        // type starts in the dark.
        other.Bump(false);
        aimed.FadeLevel(0, 0);
        Pass(3s);
    }
}
