/*
 * Puts cue records together by hand, reads them into cues and checks what comes out: the present
 * layout in both directions, four older ones, and cut or damaged ones. The other tests build cues
 * directly and check the total time, the timing of single attributes, and the links to fixtures
 * and looks. A record is read strictly in order, so a field added or moved in FullCue shifts what
 * follows it. Cues, looks and effects live in shared pools, where handles have to find them.
 */
#include "effects/EffectsClass.h"
#include "playback/PlaybackSupport.h"
#include "records/ShowFileStream.h"

namespace {
using testing::ElementsAre;

// Written for a group that has no time of its own. It is unsigned so that it can stand in one list
// with the handles.
constexpr std::uint32_t notSet = static_cast<std::uint32_t>(-1000);

/// The fields that every version of an item begins with.
Body ItemStart() { return Body().Ints({0x08000101, 3, 12005}).Text("Dawn").Text("slow").Ints({7000, 100000}); }

/// A cue with something in every field.
Body FullCue() {
    Body body = ItemStart();
    body.Ints({2500, 0x7F000001, 4});  // follow, loop
    body.Ints({2});                    // parts
    // The part's id, then a delay and a time for each of the seven groups: up has 100 and 3000,
    // down 200 and 4000, and the third no time.
    body.Ints({0, 100, 3000, 200, 4000, 0, notSet, 1, 2, 3, 4, 5, 6, 7, 8});
    // The first seven bytes are the profiles, in the order of the groups. 0x05 reads back as
    // 0x0D000005 and 0x85 as 0x0D001005.
    body.Bytes({1, 0x05, 0x85, 1, 1, 1, 0xFF}).Text("").Zeros(7);
    body.Ints({26, 0, 1000, 0, notSet, 0, notSet, 0, notSet, 0, notSet, 0, notSet, 0, notSet});
    body.Bytes({1, 1, 1, 1, 1, 1, 1}).Text("Mark").Zeros(7);
    body.Ints({1, 0x04000001});                    // effects
    body.Ints({4, 2, 0x81C00001, 2, 500, 1500});   // timing
    body.Ints({3, 1, 0x80100001, 1, 0x01005002});  // marks
    body.Zeros(88);
    // The leading number counts the cells of the ranges. Here it is 6, for two ranges of a first
    // attribute, a length and one value.
    body.Ints({6, 1, 0x80100001, 1, 50000, 0x81C00001, 2, 0x7E000001});  // values
    body.Ints({2, 0x80000002, 0x80000001});                              // order of intensities
    body.Ints({8, 9}).Zeros(20);
    body.Ints({77, 2, 5, 6}).Zeros(12);
    body.Ints({3, 1, 0x80000001, 1, 26}).Short(0xFFFE);  // parts of fixtures
    body.Ints({1, 90000});                               // timecode
    body.Bytes({1}).Ints({800, 900});                    // move in black
    body.Ints({1}).Text("Up").Text("").Zeros(62).Ints({0});
    return body.Bytes({0, 1}).Zeros(58);
}

struct CueTest : PlaybackTest {
    // FullCue names the effect 0x04000001. It has to exist, since writing a cue drops effects that
    // are gone and the bytes would no longer match.
    CueTest() { effectPool->Allocate(); }
    CueClass& NewCue() { return *cuePool->Allocate(); }
};
}  // namespace

TEST_F(CueTest, IsStoredFieldByField) {
    CueClass& cue = NewCue();
    EXPECT_EQ(ReadBody(cue, FullCue(), 4), "");
    EXPECT_EQ(cue.number, 12005);
    EXPECT_EQ(cue.parts[0].groups[RunItemPartClass::Down].profile, Handle(0x0D000005));
    EXPECT_EQ(cue.parts[0].groups[RunItemPartClass::Position].profile, Handle(0x0D001005));
    EXPECT_EQ(cue.FindPart(26)->label, "Mark");
    // Part 1 is another way to ask for the first part, whose stored id is 0. For other ids that
    // the cue does not have, the answer is null.
    EXPECT_EQ(cue.FindPart(1), &cue.parts[0]);
    EXPECT_EQ(cue.FindPart(3), nullptr);
    EXPECT_THAT(cue.intensityOrder, ElementsAre(Handle::Fixture(2), Handle::Fixture(1)));
    EXPECT_TRUE(cue.mibSuppress && cue.mibForceOn);
    EXPECT_EQ(cue.cueMacro.message, "Up");
    // Comparing the written bytes also covers the fields that have no check of their own above.
    EXPECT_EQ(WriteBody(cue).toHex(), FullCue().bytes().toHex());

    cue.OnAllocate();
    CueClass fresh;
    EXPECT_EQ(WriteBody(cue), WriteBody(fresh)) << "a cue that is used again keeps nothing";
}

TEST_F(CueTest, ReadsOlderVersions) {
    const Body noRecording = Body().Ints({0, 0, 0, 0}).Zeros(20);
    const Body rest = Body().Ints({0, 0}).Zeros(12).Ints({0}).Short(0).Ints({0}).Zeros(9).Ints({0}).Zeros(60);

    // At first a cue had one time up and one down, later one for each group but the last, which came behind.
    CueClass& first = NewCue();
    // Version 0: delay and time up are 1 and 2, those down 3 and 4, the follow time is 5 and the
    // loop count 7.
    const Body upAndDown = ItemStart().Ints({1, 2, 3, 4, 5, 6, 7}).Zeros(16);
    EXPECT_EQ(ReadBody(first, Body().Add(upAndDown).Add(noRecording).Add(rest), 0), "");
    CueClass& second = NewCue();
    // Version 1: six pairs from 1 to 12, then the same 5, 6, 7 as before, and the seventh pair 13
    // and 14 behind them. The shared numbers let one loop check both cues.
    const Body eachGroup = ItemStart().Ints({1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 5, 6, 7, 13, 14}).Zeros(56);
    EXPECT_EQ(ReadBody(second, Body().Add(eachGroup).Add(noRecording).Add(rest), 1), "");
    for (const CueClass* cue : {&first, &second}) {
        ASSERT_EQ(cue->parts.size(), 1U);
        EXPECT_EQ(cue->parts[0].groups[RunItemPartClass::Down].time, 4);
        EXPECT_EQ(cue->followTime, 5);
        EXPECT_EQ(cue->loopCount, 7);
    }
    EXPECT_FALSE(first.parts[0].groups[RunItemPartClass::Lens].IsSet());
    EXPECT_EQ(second.parts[0].groups[RunItemPartClass::Lens].time, 12);
    EXPECT_EQ(second.parts[0].groups[RunItemPartClass::Special].time, 14);

    // Levels of fixtures stood in the upper half of a value, beside things that are gone.
    CueClass& third = NewCue();
    Body values = ItemStart().Ints({0, 0, 0, 0, 0, 0, 0}).Zeros(88);
    // The upper half counts out of 0xFFFF: 0x7FFF becomes 49999, and a 1 becomes 1, as fractions
    // are cut off. 0xFF00 already counts as full. The entries at 0x80100001 and 0x90000006 are
    // dropped.
    values.Ints({15, 1, 0x80100001, 1, 0, 0x90000003, 1, 0x7FFF0000, 0x90000004, 2, 0xFF000000});
    values.Ints({0x90000006, 1, 0x7E000001, 0x90000007, 1, 0x00010000}).Ints({0, 0, 0}).Zeros(20);
    EXPECT_EQ(ReadBody(third, values.Add(rest), 2), "");
    EXPECT_THAT(third.values.cells(), ElementsAre(0x81C00003, 1, 49999, 0x81C00004, 2, 100000, 0x81C00007, 1, 1));
    EXPECT_EQ(third.parts.size(), 1U) << "a cue always has a part";

    // Parts were given to attributes; the first one counts for the whole fixture.
    CueClass& fourth = NewCue();
    Body parts = ItemStart().Ints({0, 0, 0, 0, 0, 0, 0}).Zeros(88).Ints({0, 0, 0, 0}).Zeros(20);
    // Fixture 1 has part 3 on one attribute and part 4 on a later one, and the 3 wins. Part 0 of
    // fixture 2 is the ordinary case and leaves no entry.
    parts.Ints({0, 0}).Zeros(12).Ints({9, 1, 0x80100001, 1, 3, 0x80100002, 1, 0, 0x80200001, 1, 4});
    EXPECT_EQ(ReadBody(fourth, parts.Short(0).Ints({0}).Zeros(9).Ints({0}).Bytes({1, 0}).Zeros(58), 3), "");
    EXPECT_THAT(fourth.partTable.cells(), ElementsAre(0x80000001, 1, 3));
    EXPECT_EQ(fourth.recordMode, RecordMode::BlockList);
}

TEST_F(CueTest, SaysWhatIsWrongWithARecord) {
    CueClass& cue = NewCue();
    // One above the newest version and one below the oldest: both are refused with a message.
    for (const int version : {5, -1})
        EXPECT_EQ(ReadBody(cue, FullCue(), version), "Old file information found for cue");
    const QByteArray whole = FullCue().bytes();
    // The number is the third word of the record, so from 12 bytes on the message can name the
    // cue. Each cut must be reported and still leave the cue with a part.
    for (qsizetype size = 12; size < whole.size(); ++size) {
        ShowFileStream stream(whole.left(size));
        EXPECT_EQ(cue.Read(stream, 4, nullptr), "Error reading cue 12.05") << "cut at " << size;
        EXPECT_FALSE(cue.parts.empty());
    }
    // Puts 0x7F in place of one byte after another, going through versions 0 to 4 in turn. The
    // outcome of a read is left open; reading and working out the total time just have to come to
    // an end.
    for (qsizetype at = 0; at < whole.size(); ++at) {
        QByteArray damaged = whole;
        damaged[at] = '\x7F';
        ShowFileStream stream(damaged);
        cue.Read(stream, at % 5, nullptr);
        cue.UpdateTotalTime();
    }
}

TEST_F(CueTest, ForgetsEffectsThatAreGone) {
    CueClass& cue = NewCue();
    ASSERT_EQ(ReadBody(cue, FullCue(), 4), "");
    effectPool->Remove(Handle(0x04000001));
    effectPool->PurgeDeleted();
    // Writing tidies the cue itself as well: the handle whose effect was purged is gone from its
    // list afterwards.
    WriteBody(cue);
    EXPECT_TRUE(cue.effects.IsEmpty());
}

TEST_F(CueTest, EntersItselfInAnImportList) {
    ShowObjectList list;
    CueClass& cue = NewCue();
    // With a list given, reading also enters the cue there: the parent comes from the first word
    // of the record, and the cue's number gives the order.
    ReadBody(cue, FullCue(), 4, &list);
    ASSERT_EQ(list.size(), 1U);
    EXPECT_EQ(list[0].handle, cue.handle);
    EXPECT_EQ(list[0].parent, Handle(0x08000101));
    EXPECT_EQ(list[0].order, 12005);
    EXPECT_EQ(list[0].kind, ShowObjectInfoClass::Kind::Item);
    EXPECT_EQ(list[0].description, "Dawn");
    EXPECT_EQ(list[0].name, "Dawn");
}

TEST_F(CueTest, RunsUntilItsLastFadeEnds) {
    CueClass& cue = NewCue();
    EXPECT_EQ(cue.UpdateTotalTime(), 3000) << "a new cue takes the show's time";
    auto& groups = cue.parts[0].groups;
    // 500 + 2000 = 2500 is less than the 3000 up, so the total does not change.
    groups[RunItemPartClass::Down] = {500, 2000};
    EXPECT_EQ(cue.UpdateTotalTime(), 3000);
    groups[RunItemPartClass::Position] = {1000, 4000};
    // A group that runs as up adds nothing here, not even its delay of 9000: the total is the 1000
    // + 4000 of the position group.
    groups[RunItemPartClass::Gobo] = {9000, TimingGroup::asUp};
    EXPECT_EQ(cue.UpdateTotalTime(), 5000);
    // An attribute's own timing counts like a group: 100 + 6000 = 6100.
    cue.timingTable.AddToRanges(0x81C00001, std::array<std::uint32_t, 2>{100, 6000});
    EXPECT_EQ(cue.UpdateTotalTime(), 6100);

    // In a chase the beat rules: 120 steps a minute, half of each fading.
    CueListClass* const list = cueListPool->CreateList("Chase");
    // The cue finds its list through this handle; without it the chase settings could not reach
    // it.
    cue.parentHandle = list->handle;
    list->chaseFlags |= CueListClass::Chase;
    list->rate = 120000;
    list->crossfade = 50000;
    // 120 steps a minute are 500 ms a step, and half of that is 250. The 6100 from before no
    // longer matters.
    EXPECT_EQ(cue.UpdateTotalTime(), 250);
    // A rate of zero gives no length of step to work with, but the total must still come out above
    // zero.
    list->rate = list->rateFactor = 0;
    EXPECT_GT(cue.UpdateTotalTime(), 0);
}

TEST_F(CueTest, MovesAttributesByTheirGroup) {
    CueClass& cue = NewCue();
    auto& groups = cue.parts[0].groups;
    constexpr Handle sine(0x0D000002);
    groups[RunItemPartClass::Up] = {1, 10, sine};
    groups[RunItemPartClass::Down] = {2, 20};
    groups[RunItemPartClass::Colour].profile = Handle(0x0D000003);
    cue.parts.emplace_back().partId = 5;
    cue.parts[1].groups[RunItemPartClass::Position] = {3, 30};
    cue.timingTable.AddToRanges(Handle::Attribute(9, 1).value(), std::array<std::uint32_t, 2>{4, 40});
    // An attribute's own entry goes before its part, and a part goes before up and down. Part 6
    // does not exist, so the first part serves; its position group is not set, so up applies even
    // to a falling value. Attribute 11 takes its times from up but keeps its own profile.
    const struct {
        std::uint32_t id;
        int part;
        bool isFalling;
        int delay, time;
        Handle profile;
    } cases[] = {
        {28, 0, false, 1, 10, sine}, {28, 1, true, 2, 20, linearProfile},       {1, 5, true, 3, 30, linearProfile},
        {1, 6, true, 1, 10, sine},   {11, 0, false, 1, 10, Handle(0x0D000003)}, {9, 5, false, 4, 40, linearProfile},
    };
    for (const auto& [id, part, isFalling, delay, time, profile] : cases) {
        AttributeClass attribute;
        attribute.handle = Handle::Attribute(id, 1);
        // The group is chosen by family, so an attribute made by hand needs it filled in.
        attribute.family = AttributeFamilyOfId(id);
        const AttributeTiming timing = cue.GetAttributeTiming(attribute, part, isFalling);
        EXPECT_EQ(timing.delay, delay) << id;
        EXPECT_EQ(timing.time, time) << id;
        EXPECT_EQ(timing.profile, profile) << id;
        EXPECT_EQ(timing.isOwn, id == 9);
    }
}

TEST_F(CueTest, KnowsWhatItsValuesTouch) {
    LookClass* const palette = lookPool->Allocate();
    CueClass& cue = NewCue();
    EXPECT_FALSE(cue.HasFixture(Handle::Fixture(1)) || cue.HasIntensityValues() || cue.HasNonIntensityValues());
    for (const std::uint32_t fixture : {1, 2, 5}) cue.values.AddToRanges(Handle::Attribute(1, fixture).value(), 100);
    EXPECT_FALSE(cue.HasIntensityValues());
    cue.values.AddToRanges(Handle::Attribute(28, 7).value(), palette->handle.value());
    EXPECT_TRUE(cue.HasIntensityValues() && cue.HasNonIntensityValues());
    // Goes through the gaps between the touched fixtures and one past the last, where a search in
    // ranges could go wrong.
    for (std::uint32_t fixture = 1; fixture <= 8; ++fixture) {
        const bool isTouched = fixture == 1 || fixture == 2 || fixture == 5 || fixture == 7;
        EXPECT_EQ(cue.HasFixture(Handle::Fixture(fixture)), isTouched) << fixture;
    }
    EXPECT_EQ(cuePool->CountItemsWithValue(Handle::Attribute(1, 2)), 1);
    // The exact attribute counts: the cue has fixture 2, but not its attribute 2.
    EXPECT_EQ(cuePool->CountItemsWithValue(Handle::Attribute(2, 2)), 0);

    // The links are built from the values on request and run both ways: the cue lists the palette,
    // and the palette lists the cue.
    cue.RebuildFixtureLinks();
    EXPECT_THAT(cue.fixtures.cells(), ElementsAre(1, 2, 5, 7));
    EXPECT_THAT(cue.referencedItems.cells(), ElementsAre(palette->handle.value()));
    EXPECT_THAT(palette->referencingItems.cells(), ElementsAre(cue.handle.value()));
    cue.values.Clear();
    // Clearing the values alone leaves the palette's list as it was; rebuilding takes the cue out
    // of it.
    cue.RebuildFixtureLinks();
    EXPECT_TRUE(palette->referencingItems.IsEmpty());
}
