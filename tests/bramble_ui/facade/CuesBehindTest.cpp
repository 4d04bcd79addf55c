/*
 * Plays shows through the facade calls, edits one playlist by every entry of a table of edits, and
 * compares what the stage shows afterwards, cue by cue, with what it showed before. A seed drives
 * the first test: it builds the show, picks the cue and fills the hand, so a failing seed and edit
 * can be repeated. The later tests build small shows by hand, each for one case with known levels.
 * Facade calls count lights from 0 while Value counts them from 1, so Light(0, 50) is read back as
 * Value(1) == 50000.
 */
#include <map>
#include <random>
#include <set>

#include "bramble_ui/facade/EffectApi.h"
#include "bramble_ui/facade/RunningFacade.h"
#include "effects/EffectsClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/undo/Undo.h"
#include "programming/SessionClass.h"
#include "values/ColorMixing.h"

// Somebody edits a cue while another playlist and a memory light the stage. Whatever road he takes, the cues behind it
// do there what they did before.

namespace {
constexpr int lightCount = 6;
constexpr int moverCount = 3;  ///< the first ones
constexpr int cueCount = 4;
constexpr int others = 0;  ///< the playlist that lights the stage
constexpr int edited = 1;

/// The levels in percent, then colours and positions of the moving lights that are lit.
using Sight = std::vector<int>;
/// By the names of the cues.
using Evening = std::map<std::string, Sight>;

struct CuesBehind : RunningFacade {
    // Gives 0 to count - 1, so count must be above zero. Each call moves the shared generator on,
    // and an added or dropped call changes what every later draw of the same seed gives.
    int Any(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }

    // Puts up to count lights into the hand at 10 to 100 percent. The same light may be drawn
    // twice, so fewer can end up lit. About half of the draws that hit a moving light also give it
    // a colour and a pan of 0, 30, 60 or 90.
    void SetLights(int count) {
        for (; count > 0; --count) {
            const int light = Any(lightCount);
            Light(light, 10 * (1 + Any(10)));
            if (light >= moverCount || Any(2) == 0) continue;
            SelectionApi::setFixtureSelected(light, true);
            ProgrammerApi::setSelectedColor(QColor::fromHsv(Any(6) * 60, 255, 255));
            ProgrammerApi::setSelectedPosition(Any(4) * 30, 0);
            SelectionApi::setFixtureSelected(light, false);
        }
    }
    void ReleaseAll() {
        ProgrammerApi::panicRelease();
        Pass(0ms);
    }
    // Records cues A to D into the edited playlist, E into the other one, and three lights into a
    // memory. The labels have to differ, because an Evening is keyed by them.
    void MakeShow(unsigned seed) {
        random_.seed(seed);
        NewShow();
        EngineInterface::followEngine();
        PatchMovers();
        // Fades of 200 ms are over within the 300 ms that the tests wait before they read levels.
        showSettings->defaultItemTimeMs = 200;
        for (int cue = 0; cue <= cueCount; ++cue) {
            SetLights(2);
            CueApi::addCueToPlaylist(cue == cueCount ? others : edited, -1, false, {}, QChar('A' + cue));
            ReleaseAll();
        }
        SetLights(3);
        MemoryApi::recordMemoryLook(0, 0, false);
        ReleaseAll();
    }

    // Lets fades finish, then reads the stage. A dark moving light adds its level only, since it
    // may travel unseen to its next position. The length of a Sight therefore depends on which
    // moving lights are lit.
    Sight Now() {
        Pass(300ms);
        Sight sight;
        for (std::uint32_t light = 1; light <= lightCount; ++light) {
            sight.push_back(Value(light) / 1000);
            if (light > moverCount || Value(light) == 0) continue;
            for (const std::uint32_t id : {panId, firstColorId, firstColorId + 1, lastColorId}) {
                sight.push_back((id == panId ? Value(light, id) : WithoutColorModel(Value(light, id))) / 1000);
            }
        }
        return sight;
    }
    void LightTheStage() {
        ReleaseAll();
        PlaylistApi::playlistGo(others);
        MemoryApi::setMemoryLevel(0, 0, fullLevel / 2, 0);
        Pass(300ms);
    }
    /// Plays the playlist on, over what others light.
    Evening PlayOn() {
        Evening evening;
        const CueListClass& list = *cueListPool->GetListByIndex(edited);
        while (list.run.isCueGone || list.GetCurrentIndex() + 1 < list.GetItemCount()) {
            PlaylistApi::playlistGo(edited);
            evening[list.GetCurrentItem()->label.toStdString()] = Now();
        }
        return evening;
    }
    // The first cue is reached by a jump and the others by Go. Its sight is taken before PlayOn,
    // which would otherwise have moved the stage on.
    Evening PlayAll() {
        LightTheStage();
        PlaylistApi::playlistGotoEntry(edited, 0, true);
        const std::string first = CueApi::playlistEntryNames(edited).front().toStdString();
        const Sight sight = Now();
        Evening evening = PlayOn();
        evening[first] = sight;
        return evening;
    }

    // Defined below the table of roads, which it reads.
    void Check(unsigned seed, std::size_t road);

    std::mt19937 random_;
};

// One way to edit. The second argument of edit is a random number from 0 to 5 that a road uses as
// a light, as a distance, or not at all. With changesTheCue the edited cue itself is left out of
// the comparison; kind names the undo step that takes the edit back.
struct Road {
    const char* name;
    std::function<void(int cue, int other)> edit;
    bool changesTheCue = false;
    LastEdit kind = LastEdit::Recording;
};

// Entries count from 0 and typed cues from 1, so entry 1 becomes {cue}2, or {cue}2.5 for a cue
// between. The session must work with the edited playlist first, as the typed line names no
// playlist.
void Type(const char* line, int cue) {
    ConsoleSession()->WorkWith(*cueListPool->GetListByIndex(edited));
    luaSession->Run(QString("KX.UIMacro('%1')").arg(QString(line).arg(cue + 1)).toStdString());
}

// Roads without changesTheCue leave every old cue that remains as it was, the edited one too. New
// cues are labelled "New" or get a label that the evening before does not know, and are skipped. A
// move never ends where it began: for cue 1 and way 5 the target is (1 + 1 + 5 % 3) % 4 = 0.
const Road roads[] = {
    {"insert", [](int cue, int) { CueApi::insertCueAfter(edited, cue, {}, "New"); }},
    {"replace", [](int cue, int) { CueApi::addCueToPlaylist(edited, cue, true, {}, {}); }, true},
    {"update", [](int cue, int) { CueApi::updateCue(edited, cue); }, true},
    {"update what is on stage", [](int, int) { PaletteApi::applyUpdate({PaletteApi::updateSources(edited).front()}); },
     true},
    {"update in Blind",
     [](int cue, int light) {
         ProgrammerApi::editCueInBlind(edited, cue);
         // Two neighbouring lights, with 5 followed by 0. SetLights draws only multiples of ten,
         // so 35 always differs from what it recorded.
         for (const int each : {light, (light + 1) % lightCount}) ProgrammerApi::setFixtureIntensity(each, 35);
         ProgrammerApi::blindModeUpdateItem();
     },
     true},
    {"type", [](int cue, int) { Type("{record}{cue}%1{deletecueonly}{enter}{enter}", cue); }, true},
    {"type between", [](int cue, int) { Type("{record}{cue}%1.5{deletecueonly}{enter}{enter}", cue); }},
    {"type an update", [](int cue, int) { Type("{update}{cue}%1{deletecueonly}{enter}{enter}", cue); }, true},
    {"copy a cue",
     [](int cue, int) {
         CueApi::insertCueAfter(edited, cue, {RecordSource::cue, others, 0}, "New");
     }},
    {"copy a memory",
     [](int cue, int) {
         CueApi::insertCueAfter(edited, cue, {RecordSource::memory, 0, 0}, "New");
     }},
    {"move",
     [](int cue, int way) { CueApi::movePlaylistEntry(edited, cue, (cue + 1 + way % (cueCount - 1)) % cueCount); }},
    {"delete", [](int cue, int) { CueApi::removePlaylistEntry(edited, cue); }, false, LastEdit::Deletion},
};

void CuesBehind::Check(unsigned seed, std::size_t road) {
    const auto& [name, edit, changesTheCue, kind] = roads[road];
    MakeShow(seed);
    const Evening before = PlayAll();
    // The last cue is never picked, so at least one cue stands behind the edited one.
    const int cue = Any(cueCount - 1);
    // Read before the edit, which may shift the entries.
    const std::string changed = changesTheCue ? CueApi::playlistEntryNames(edited)[cue].toStdString() : "";
    SCOPED_TRACE(testing::Message() << "seed " << seed << ", " << name << " at " << cue);
    // Compares by label, so cues may change places. A cue that is missing afterwards goes
    // unnoticed here.
    const auto expectTheSame = [&](const Evening& after, const char* when) {
        for (const auto& [played, sight] : after) {
            const auto known = before.find(played);
            if (known != before.end() && played != changed) EXPECT_EQ(sight, known->second) << played << ", " << when;
        }
    };

    // The edit happens with the cue on stage under the other playlist and the memory, and with two
    // lights in the hand for the roads that record it.
    LightTheStage();
    PlaylistApi::playlistGotoEntry(edited, cue, true);
    Pass(300ms);
    SetLights(2);
    edit(cue, Any(lightCount));
    for (int press = 0; press < 4; ++press) ProgrammerApi::release();
    Pass(300ms);
    // Has to come before PlayAll, which jumps to the first entry and would lose the position that
    // the edit left.
    expectTheSame(PlayOn(), "with the next Gos");
    expectTheSame(PlayAll(), "on the next evening");
    // Even seeds save and reopen the show, odd ones undo the edit. With at least four seeds each
    // road meets both twice.
    if (seed % 2 == 0) {
        const QString path = QDir::home().filePath("Behind.tsy");
        ASSERT_EQ(SaveShow(path), "");
        ASSERT_EQ(OpenShow(path), "");
        EngineInterface::followEngine();
        expectTheSame(PlayAll(), "in the opened show");
    } else {
        EXPECT_EQ(TakeBack(ConsoleSession()->state, kind), UndoResult::Done);
        // Stricter than expectTheSame: the edited cue must be back too, and no new one may remain.
        EXPECT_EQ(PlayAll(), before) << "taken back";
    }
}
}  // namespace

TEST_F(CuesBehind, DoWhatTheyDidBefore) {
    // An unset or unreadable variable gives 0, so four is the least.
    const int seeds = std::max(qEnvironmentVariableIntValue("TESSARY_SEEDS"), 4);
    for (std::size_t road = 0; road < std::size(roads); ++road) {
        // The failure check also ends the seeds of all later roads, so the first failing pair
        // stands alone in the output.
        for (int seed = 1; seed <= seeds && !HasFailure(); ++seed) Check(static_cast<unsigned>(seed), road);
    }
}

TEST_F(CuesBehind, ABlockCueDoesNotTakeBackWhatTheCueBeforeItLeaves) {
    NewShow();
    EngineInterface::followEngine();
    showSettings->defaultItemTimeMs = 200;
    for (const int light : {0, 1, 2, 3}) {
        Light(light, 100);
        CueApi::addCueToPlaylist(light == 3 ? others : edited, -1, false, {}, {});
        ReleaseAll();
    }
    CueListClass& list = *cueListPool->GetListByIndex(edited);
    // Entry 2 becomes entry 3 once the new cue is inserted behind entry 0.
    list.MakeBlockCues(list.GetItemHandle(2), {}, false);
    PlaylistApi::playlistGo(others);
    PlaylistApi::playlistGotoEntry(edited, 0, true);
    Light(3, 50);
    CueApi::insertCueAfter(edited, 0, {}, {});
    ClearProgrammer();

    // The inserted cue holds light 3 at half. The cue behind it must hand the light back to the
    // other playlist, and the block cue must leave it there, whether reached by Go or by a jump.
    for (const bool jumps : {false, true}) {
        PlaylistApi::playlistGotoEntry(edited, 1, true);
        Pass(300ms);
        EXPECT_EQ(Value(4), 50000);
        for (const int cue : {2, 3}) {
            jumps ? PlaylistApi::playlistGotoEntry(edited, cue, true) : PlaylistApi::playlistGo(edited);
            Pass(300ms);
            EXPECT_EQ(Value(4), fullLevel) << cue;
        }
    }
}

/// The new cue takes a light from the other playlist, and moves it. Its way back there is no standstill.
TEST_F(CuesBehind, AnEffectGoesOnWhileItsLightReturnsToOthers) {
    NewShow();
    EngineInterface::followEngine();
    showSettings->defaultItemTimeMs = 200;
    Light(0, 100);
    CueApi::addCueToPlaylist(others, -1, false, {}, {});
    for (const int light : {0, 1, 2}) {
        ReleaseAll();
        Light(light, 50);
        CueApi::addCueToPlaylist(edited, -1, false, {}, {});
    }
    ReleaseAll();
    PlaylistApi::playlistGotoEntry(edited, 1, true);
    PlaylistApi::playlistGo(others);
    Select({0});
    EffectApi::startEffect(Family::intensity, EffectTool::wave);
    const std::vector<EffectSetting> quick{{Fx::Cycle, Fx::Time}, {Fx::Time, 400}};
    FindRunningEffect(ConsoleSession()->state.effects.back())->SetParameters(quick);
    CueApi::insertCueAfter(edited, 1, {}, {});
    ReleaseAll();
    CueListClass& list = *cueListPool->GetListByIndex(edited);
    // A return of 3000 leaves time to watch the effect during the fade.
    for (TimingGroup& group : list.GetItem(3)->parts.front().groups) group.time = 3000;

    // The other playlist starts after the jump, so that it holds light 0 when the new cue takes
    // it.
    PlaylistApi::playlistGotoEntry(edited, 1, true);
    PlaylistApi::playlistGo(others);
    PlaylistApi::playlistGo(edited);
    Pass(500ms);
    PlaylistApi::playlistGo(edited);
    int way = 0;
    for (int tick = 0; tick < 120; ++tick) {
        const int before = Value(1);
        Tick();
        way += std::abs(Value(1) - before);
    }
    // A plain fade to full covers at most one fullLevel in all. More than three need the wave to
    // swing on during the return.
    EXPECT_GT(way, 3 * fullLevel);
    Pass(500ms);
    EXPECT_EQ(Value(1), fullLevel);
}

TEST_F(CuesBehind, AWaveGoesOnBehindACueThatWasInserted) {
    NewShow();
    EngineInterface::followEngine();
    Light(0, 50);
    Select({0});
    EffectApi::startEffect(Family::intensity, EffectTool::wave);
    CueApi::addCueToPlaylist(edited, -1, false, {}, {});
    ReleaseAll();
    Light(1, 100);
    Run("KX.RecordCue('" + cueListPool->GetListByIndex(edited)->name.toStdString() + "', 2, 0)");  // the wave goes on
    ReleaseAll();
    PlaylistApi::playlistGotoEntry(edited, 0, true);
    Light(2, 100);
    CueApi::insertCueAfter(edited, 0, {}, {});
    ReleaseAll();
    PlaylistApi::playlistGotoEntry(edited, 2, true);
    // This test keeps the default time of the new show, so it waits longer. A fade still under way
    // would count as changing levels below.
    Pass(5s);
    std::set<int> levels;
    // The comma runs the tick first and then reads the level. A light that stands still would
    // leave a single entry in the set.
    for (int tick = 0; tick < 100; ++tick) levels.insert((Tick(), Value(1)));
    EXPECT_GT(levels.size(), 20);
}

namespace {
// Starts each test with an empty show; a test that needs several calls BeginShow again.
struct EditedCues : CuesBehind {
    EditedCues() { BeginShow(); }
    void BeginShow() {
        NewShow();
        EngineInterface::followEngine();
        showSettings->defaultItemTimeMs = 200;
    }
    /// Cues that build on each other, from one light and its level in percent for each.
    void Record(int playlist, std::initializer_list<std::pair<int, int>> changes) {
        // The hand is released only after the last cue, so earlier lights are still held at each
        // recording.
        for (const auto& [light, percent] : changes) {
            Light(light, percent);
            CueApi::addCueToPlaylist(playlist, -1, false, {}, {});
        }
        ReleaseAll();
    }
    // Records what the hand holds unless a source is given, then empties the hand for the next
    // step.
    void Insert(int behind, const RecordSource& source = {}) {
        CueApi::insertCueAfter(edited, behind, source, {});
        ReleaseAll();
    }
    void GoTo(int cue) {
        PlaylistApi::playlistGotoEntry(edited, cue, true);
        Pass(300ms);
    }
    void Go(int list = edited) {
        PlaylistApi::playlistGo(list);
        Pass(300ms);
    }
};
}  // namespace

/// One of the new cues has the deleted one's light at half.
TEST_F(EditedCues, KeepTheirLightWhenADeletedOneReturnsAmongNewOnes) {
    Record(edited, {{0, 100}, {1, 100}, {2, 100}, {3, 100}});
    CueApi::removePlaylistEntry(edited, 1);
    GoTo(0);
    Light(1, 50);
    Insert(0);
    GoTo(2);
    Light(4, 100);
    Insert(2);
    EXPECT_EQ(TakeBack(ConsoleSession()->state, LastEdit::Deletion), UndoResult::Done);
    // After the undo the new cues are entries 2 and 4. Entry 2 is the one with light 1 at half,
    // and the old cue behind it must bring the light back to full.
    for (const int old : {1, 3, 5}) {
        GoTo(old);
        EXPECT_EQ(Value(2), fullLevel) << old;
    }
}

TEST_F(EditedCues, ReturnTogetherWithoutTheLightsOfTheNext) {
    Record(edited, {{0, 100}, {1, 100}, {2, 100}, {3, 100}, {4, 100}});
    CueListClass& list = *cueListPool->GetListByIndex(edited);
    {
        const SessionState& session = ConsoleSession()->state;
        const UndoStep step(&session, LastEdit::Deletion);
        // The higher index goes first, as deleting entry 1 would move entry 3. Both deletions
        // share one step, so a single undo returns them.
        for (const int cue : {3, 1}) list.DeleteCue(&session, cue, true);
    }
    Light(5, 100);
    Insert(1);
    list.Renumber(2, 2, 3500, 0);
    EXPECT_EQ(TakeBack(ConsoleSession()->state, LastEdit::Deletion), UndoResult::Done);
    GoTo(4);
    EXPECT_EQ(Value(4), fullLevel);
    // Only the last of the old cues lights this one, and it is still to come at entry 4.
    EXPECT_EQ(Value(5), 0);
}

/// One of them has a light back from it behind an inserted cue.
TEST_F(EditedCues, HaveTheLightsOfADeletedOneAgainWhenItReturns) {
    for (const auto& lights : std::vector<std::vector<int>>{{0}, {1, 2}, {3}, {4}}) {
        for (const int light : lights) Light(light, 100);
        CueApi::addCueToPlaylist(edited, -1, false, {}, {});
    }
    ReleaseAll();
    GoTo(1);
    Light(1, 50);
    Insert(1);
    cueListPool->GetListByIndex(edited)->DeleteCue(&ConsoleSession()->state, 1, false);
    Light(5, 100);
    Insert(2);
    EXPECT_EQ(TakeBack(ConsoleSession()->state, LastEdit::Deletion), UndoResult::Done);
    // Entry 5 is the old last cue. Light 2 was first lit by the deleted cue, so it must shine
    // again here.
    GoTo(5);
    EXPECT_EQ(Value(3), fullLevel);
}

/// Also where its values came from the cue before the original, or came back there behind an inserted one.
TEST_F(EditedCues, ACopiedOrMovedCueTakesItsLightsFromOthers) {
    for (const bool isBehindInserted : {false, true}) {
        for (const bool moves : {false, true}) {
            BeginShow();
            Record(edited, {{0, 100}, {1, 50}, {0, 20}});
            Record(others, {{0, 40}});
            if (isBehindInserted) {
                GoTo(0);
                Light(0, 10);
                Insert(0);
            }
            // The original only sets light 1 itself; its light 0 at full comes from the first cue.
            // Behind a cue with 20 and the other playlist's 40, the copied or moved cue must still
            // show full.
            const int original = isBehindInserted ? 2 : 1;
            moves ? CueApi::movePlaylistEntry(edited, original, original + 1)
                  : Insert(original + 1, {RecordSource::cue, edited, original});
            GoTo(moves ? original : original + 1);
            Go(others);
            Go();
            EXPECT_EQ(Value(1), fullLevel) << "moves " << moves << ", behind an inserted one " << isBehindInserted;
        }
    }
}

TEST_F(EditedCues, AnInsertedCueFollowsTheEarlierOnesWhereTheHandWentBackToThem) {
    Record(edited, {{0, 30}, {1, 100}});
    GoTo(1);
    Light(0, 80);
    CueApi::addCueToPlaylist(edited, -1, false, {}, {});
    // The hand returns to the 30 of the first cue. The inserted cue must then follow that cue to
    // 60 when it is updated, not keep 30.
    Light(0, 30);
    Insert(1);
    GoTo(0);
    Light(0, 60);
    Type("{update}{cue}%1{enter}", 0);
    ReleaseAll();
    GoTo(2);
    EXPECT_EQ(Value(1), 60000);
}

TEST_F(EditedCues, AnInsertedCueHasTheLightOfTheHandOverWhatItsPlaylistHid) {
    Record(edited, {{0, 30}, {1, 50}, {0, 80}});
    Record(others, {{0, 60}});
    GoTo(1);
    Go(others);
    Go();
    // The playlist's own value at entry 1 is 30 as well, but the other playlist covers it with 60.
    // If the new cue left 30 out as unchanged, the light would stay at 60.
    Light(0, 30);
    Insert(1);
    GoTo(1);
    Go(others);
    ASSERT_EQ(Value(1), 60000);
    Go();
    EXPECT_EQ(Value(1), 30000);
}

/// Also behind a cue that has only given the lamp its old place back.
TEST_F(EditedCues, ADarkLampGetsReadyForTheNextCue) {
    PatchMovers();
    const auto record = [this](int level, int pan) {
        Light(0, level);
        Select({0});
        if (level > 0) ProgrammerApi::setSelectedPosition(pan, 0);
        SelectionApi::setFixtureSelected(0, false);
        CueApi::addCueToPlaylist(edited, -1, false, {}, {});
    };
    for (const auto& [level, pan] : {std::pair(80, 30), {0, 0}, {70, 30}, {0, 0}, {60, 90}}) record(level, pan);
    ReleaseAll();
    // The first round inserts a lit cue at pan -60 behind entry 1, the second a dark one behind
    // that. The recorded cues at 70, 0 and 60 percent become entries 4, 5 and 6.
    for (const int level : {50, 0}) {
        const int cue = level > 0 ? 1 : 2;
        GoTo(cue);
        Light(0, level);
        Select({0});
        if (level > 0) ProgrammerApi::setSelectedPosition(-60, 0);
        Insert(cue);
    }
    GoTo(0);
    for (int cue = 1; cue <= 5; ++cue) {
        Go();
        Pass(6s);
    }
    EXPECT_EQ(Value(1), 0);
    // Entry 5 is dark, and the lamp already stands at the 90 of entry 6.
    EXPECT_EQ(Value(1, panId), 90000);
}

/// What the next cue only gives back arrives in the time that it had.
TEST_F(EditedCues, ALongFadeKeepsItsTimeBehindACorrectedCue) {
    Record(edited, {{0, 90}, {1, 90}, {2, 90}, {3, 90}});
    // Entry 1 will give light 0 back after the correction of entry 0, and that return has to take
    // these 12 seconds.
    for (TimingGroup& group : cueListPool->GetListByIndex(edited)->GetItem(1)->parts.front().groups) group.time = 12000;
    GoTo(0);
    Light(0, 20);
    CueApi::updateCue(edited, 0);
    ReleaseAll();
    GoTo(1);
    Light(4, 70);
    CueApi::addCueToPlaylist(edited, 1, true, {}, {});
    ReleaseAll();
    GoTo(0);
    for (int cue = 1; cue <= 2; ++cue) {
        Go();
        Pass(1700ms);
    }
    // Go waits 300 ms itself, so 4 of the 12 seconds have passed: at an even pace 20 + 70 * 4 /
    // 12, about 43 percent. Had the second Go taken the fade over in its 200 ms, the light would
    // be at 90 by now.
    EXPECT_LT(Value(1), 50000);
    Pass(8s);
    EXPECT_EQ(Value(1), 90000);
}
