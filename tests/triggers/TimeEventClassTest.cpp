/*
 * Checks when a timed event comes due and how events, pages and the schedule hang together.
 * ComputeNextOccurrence answers for a given moment with a state and a time in seconds from that
 * day's midnight. It goes by the event's own fields, by what fired last and, for the sun, by the
 * place in the show settings. The pools and the settings pointer are globals, which the fixture
 * sets up for each test and clears again.
 */
#include <gmock/gmock.h>

#include "RecordSupport.h"
#include "core/EngineClock.h"
#include "records/ShowSettings.h"
#include "triggers/TimeEventClass.h"

namespace {
using testing::ElementsAre;
using Kind = TimeEventClass::Kind;
using State = TimeEventClass::State;
using Occurrence = TimeEventClass::Occurrence;

constexpr int hour = 3600;

/// A Monday, unless told otherwise.
QDateTime At(int hours, int minutes = 0, const QDate& date = QDate(2026, 6, 1)) {
    return QDateTime(date, QTime(hours, minutes), Qt::UTC);
}

class TimeEventTest : public testing::Test {
  protected:
    TimeEventTest() {
        timeEventPagePool = std::make_unique<MapTimeEventPageClass>(10, Handle(0x06000001));
        timeEventPool = std::make_unique<MapTimeEventsClass>(100, Handle(0x05000001));
        showSettings = &settings;
        page = timeEventPagePool->CreatePage("Time Events");
    }
    ~TimeEventTest() override {
        // The global points at a member of this fixture and must not outlive it.
        showSettings = nullptr;
        timeEventPagePool.reset();
        timeEventPool.reset();
    }

    ShowSettings settings;
    TimeEventPageClass* page;
};
}  // namespace

// GoogleTest finds this by argument-dependent lookup in the namespace of TimeEventClass, so it has
// to stand outside the unnamed one. Otherwise a failure would print the raw bytes of an
// occurrence.
void PrintTo(const Occurrence& occurrence, std::ostream* out) {
    *out << occurrence.time << " s, state " << static_cast<int>(occurrence.state);
}

TEST_F(TimeEventTest, IsStoredAsFilesHaveIt) {
    TimeEventClass event;
    event.page = page->handle;
    event.dates = {PackDate(QDate(2026, 12, 25))};
    event.action.message = "Doors";
    // Numbers are little-endian: first the page's handle 0x06000001, then the length 14 and the
    // name. Further on, 0x7080 is 8:00 in seconds, 0x7f is all seven days and 0xe10 an hour
    // between repeats. The date is packed as 0x07ea0c19, which is 2026, 12 and 25.
    const QByteArray body = QByteArray::fromHex("01000006 0e00") + "New Time Event" +
                            QByteArray::fromHex(
                                "01000000 01000000 80700000 7f000000 00000000 100e0000 00000000 01000000 00000000"
                                "01000000 190cea07 00000000 01000000 0500") +
                            "Doors" + QByteArray(2 + 62 + 4 + 64, '\0');
    EXPECT_EQ(WriteBody(event), body);
    ExpectRoundTrip<TimeEventClass>(body);

    page->CreateEvent();
    const QByteArray pageBody = QByteArray::fromHex("0b00") + "Time Events" +
                                QByteArray::fromHex("01000000 01000005 00000000") + QByteArray(100, '\0');
    EXPECT_EQ(WriteBody(*page), pageBody);
    ExpectRoundTrip<TimeEventPageClass>(pageBody);
}

TEST_F(TimeEventTest, ComesDueOnItsDaysAndAtItsTimes) {
    // The year is left at 0, which matches every year.
    const int anyChristmas = 12 << 8 | 25;
    const QDate christmas(2030, 12, 25);
    const QDate saturday(2026, 6, 6);
    using Event = TimeEventClass;
    // Monday is bit 0 of the day mask, so 32 is Saturday and 31 is Monday to Friday. A repeat
    // count of 2 adds two occurrences to the first: 8, 9 and 10 o'clock. At 8:00 sharp the one at
    // 8:00 is no longer pending.
    const struct {
        const char* what;
        std::function<void(Event&)> change;
        QDateTime now;
        Occurrence expected;
    } cases[] = {
        {"daily", [](Event&) {}, At(7), {8 * hour, State::Pending}},
        {"missed", [](Event&) {}, At(8), {8 * hour, State::Passed}},
        {"disabled", [](Event& event) { event.disabled = 9; }, At(7), {8 * hour, State::PendingDisabled}},
        {"never", [](Event& event) { event.kind = Kind::Never; }, At(7), {}},
        {"unknown kind", [](Event& event) { event.kind = Kind(6); }, At(7), {}},
        {"Saturdays", [](Event& event) { event.dayMask = 32; }, At(7, 0, saturday), {8 * hour, State::Pending}},
        {"work days", [](Event& event) { event.dayMask = 31; }, At(7, 0, saturday), {}},
        {"but Christmas", [=](Event& event) { event.excludedDates = {anyChristmas}; }, At(7, 0, christmas), {}},
        {"Christmas", [=](Event& event) { event.dates = {anyChristmas}; }, At(7), {}},
        {"repeated", [](Event& event) { event.repeatCount = 2; }, At(8), {9 * hour, State::Pending}},
        {"last one", [](Event& event) { event.repeatCount = 2; }, At(9, 59), {10 * hour, State::Pending}},
        {"all over", [](Event& event) { event.repeatCount = 2; }, At(12), {10 * hour, State::Passed}},
    };
    for (const auto& [what, change, now, expected] : cases) {
        TimeEventClass event;
        change(event);
        EXPECT_EQ(event.ComputeNextOccurrence(now), expected) << what;
    }
}

TEST_F(TimeEventTest, BearsNumbersBeyondAllMeasure) {
    TimeEventClass event;
    event.seconds = std::numeric_limits<std::int32_t>::min();
    event.repeatInterval = 1;
    event.repeatCount = std::numeric_limits<std::int32_t>::max();
    // The last repeat falls at -2147483648 + 2147483647 = -1, just before the day begins. With so
    // many repeats the answer has to be calculated, not found step by step.
    EXPECT_EQ(event.ComputeNextOccurrence(At(8)), (Occurrence{-1, State::Passed}));
    // Interval times count now needs more than 32 bits. The second repeat falls at 2147483646,
    // long after 8:00.
    event.repeatInterval = event.repeatCount;
    EXPECT_EQ(event.ComputeNextOccurrence(At(8)).state, State::Pending);
}

TEST_F(TimeEventTest, RepeatsADateWithinItsMonth) {
    TimeEventClass event;
    event.dates = {1};  // the first day of every month
    event.dateStep = 7;
    // The repeats come on top of the first day, so the last is 1 + 3 * 7 = 22 and the 29th is left
    // out.
    event.dateRepeatCount = 3;
    std::vector<int> days;
    for (int day = 1; day <= 31; ++day) {
        const Occurrence next = event.ComputeNextOccurrence(At(7, 0, QDate(2026, 7, day)));
        if (next.state == State::Pending) days.push_back(day);
    }
    EXPECT_THAT(days, ElementsAre(1, 8, 15, 22));
}

TEST_F(TimeEventTest, ComesDueAtMidnightOnce) {
    TimeEventClass event;
    event.seconds = 0;
    for (const int repeats : {0, 1}) {
        event.repeatCount = repeats;
        // Second 0 is an exception: it is still pending at 0:00 itself, since no earlier moment of
        // the day could announce it. Having fired yesterday does not count against it, but having
        // fired today does.
        event.fired = At(0, 0, QDate(2026, 5, 31));
        event.firedTime = 0;
        event.hasRun = true;
        EXPECT_EQ(event.ComputeNextOccurrence(At(0)), (Occurrence{0, State::Pending}));
        event.fired = At(0);
        EXPECT_EQ(event.ComputeNextOccurrence(At(0)),
                  (repeats == 0 ? Occurrence{0, State::Ran} : Occurrence{hour, State::Pending}));
    }
    // With the same firing noted, hasRun alone decides between Ran and Skipped.
    event.hasRun = false;
    event.repeatCount = 0;
    EXPECT_EQ(event.ComputeNextOccurrence(At(5)), (Occurrence{0, State::Skipped}));
}

TEST_F(TimeEventTest, FollowsTheSunOfTheShowsPlace) {
    settings.longitude = 0;
    // In ten-thousandths of a degree, so 51.5 degrees north.
    settings.latitude = 515000;
    TimeEventClass event;
    event.seconds = 1800;
    // This stands before the using enum below, after which At means the relation and hides the
    // function, to be reached as ::At.
    const auto timeOf = [&](Kind kind, TimeEventClass::Relation relation) {
        event.kind = kind;
        event.relation = relation;
        return static_cast<int>(event.ComputeNextOccurrence(At(0)).time);
    };
    using enum TimeEventClass::Relation;
    const int sunset = timeOf(Kind::Sunset, At);
    EXPECT_NEAR(sunset, 20.1 * hour, 180);
    EXPECT_EQ(timeOf(Kind::Sunset, After), sunset + 1800);
    EXPECT_EQ(timeOf(Kind::Sunset, Before), sunset - 1800);
    EXPECT_NEAR(timeOf(Kind::Sunrise, At), 3.8 * hour, 180);
    EXPECT_GT(timeOf(Kind::Dusk, At), sunset);
    // At the equator the sun sets at about 18:00, some two hours sooner. Sun times kept from the
    // former place would fail here.
    settings.latitude = 0;
    EXPECT_LT(timeOf(Kind::Sunset, At), sunset - hour) << "the show moved";
    event.seconds = 10 * hour;
    // Ten hours before a sunrise at about 6:00 lies on the day before, so the time is negative and
    // has passed even at midnight.
    EXPECT_LT(timeOf(Kind::Sunrise, Before), 0);
    EXPECT_EQ(event.ComputeNextOccurrence(::At(0)).state, State::Passed);
}

TEST_F(TimeEventTest, BelongsToItsDayAlsoAfterMidnight) {
    TimeEventClass event;
    event.seconds = 22 * hour;
    event.repeatInterval = 2 * hour;
    event.repeatCount = 2;
    event.dayMask = 1;  // Mondays
    const QDate tuesday(2026, 6, 2);
    // Monday's occurrences fall at 22, 24 and 26 hours. Seen from Tuesday the last two count from
    // its own midnight, as 0 and 2 hours, and stay valid although the mask has no Tuesday.
    EXPECT_EQ(event.ComputeNextOccurrence(At(22)), (Occurrence{24 * hour, State::Pending}));
    EXPECT_EQ(event.ComputeNextOccurrence(At(0, 0, tuesday)), (Occurrence{0, State::Pending}));
    event.fired = At(0, 0, tuesday);
    event.firedTime = 0;
    EXPECT_EQ(event.ComputeNextOccurrence(At(0, 0, tuesday)), (Occurrence{2 * hour, State::Pending}));
    EXPECT_EQ(event.ComputeNextOccurrence(At(2, 0, tuesday)), Occurrence());
}

TEST_F(TimeEventTest, StandsInTheScheduleWhilePending) {
    HeldClock clock(At(8, 30));
    TimeEventClass* const late = page->CreateEvent();
    late->seconds = 20 * hour;
    TimeEventClass* const early = page->CreateEvent();
    early->seconds = 9 * hour;
    page->CreateEvent();  // at 8:00
    const auto Scheduled = [] {
        timeEventPagePool->RebuildSchedule();
        std::vector<Handle> events;
        for (const auto& due : timeEventPagePool->schedule) events.push_back(due.event);
        return events;
    };
    // The order follows the time and not the creation, and the event of 8:00 is missing because
    // the clock stands at 8:30.
    EXPECT_THAT(Scheduled(), ElementsAre(early->handle, late->handle));
    const int stamp = page->changeStamp;
    EXPECT_THAT(Scheduled(), ElementsAre(early->handle, late->handle));
    EXPECT_EQ(page->changeStamp, stamp) << "nothing looks different";
    clock.SetLocalTime(At(9));
    EXPECT_THAT(Scheduled(), ElementsAre(late->handle));
    EXPECT_NE(page->changeStamp, stamp);
    EXPECT_TRUE(timeEventPool->DeleteEvent(late->handle));
    EXPECT_THAT(Scheduled(), ElementsAre());
}

TEST_F(TimeEventTest, BelongsToItsPage) {
    const Handle first = page->CreateEvent()->handle;
    const Handle second = page->CreateEvent(Handle(0x05000010))->handle;
    EXPECT_EQ(second, Handle(0x05000010));
    EXPECT_THAT(page->items, ElementsAre(first, second));
    EXPECT_EQ(timeEventPool->Find(first)->page, page->handle);
    EXPECT_TRUE(timeEventPool->DeleteEvent(first));
    EXPECT_FALSE(timeEventPool->DeleteEvent(Handle(0x05000099)));
    EXPECT_THAT(page->items, ElementsAre(second));

    TimeEventPageClass* const other = timeEventPagePool->CreatePage("More", Handle(0x06000005));
    EXPECT_THAT(timeEventPagePool->orderedPages, ElementsAre(page->handle, other->handle));
    // The event still on this page is not deleted by itself, so it has to go along with the page.
    // The count is checked after both pools have been purged.
    timeEventPagePool->Remove(page->handle);
    timeEventPagePool->PurgeDeleted();
    timeEventPool->PurgeDeleted();
    EXPECT_EQ(timeEventPool->size(), 0);
}
