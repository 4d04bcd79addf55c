/*
 * Checks the schedule panel with a clock set shortly before eight in the evening, so that an event
 * due at 20:00 runs within a short wait. Events are made by touch or through TimeEventApi, edited
 * in the form, and checked by their list rows, their stored macro or the lights and mutes they
 * cause. After a change through the facade the tests call Refresh() before they look at the panel.
 * List gestures such as moving and deleting are played by emitting the signals of the list
 * directly.
 */
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/facade/TimeEventApi.h"
#include "bramble_ui/panels/playback/EditedShow.h"
#include "bramble_ui/panels/playback/PanelPlayback_TimeEvents.h"
#include "bramble_ui/widgets/GraphicsItemList.h"
#include "surfaces/stations/SystemNetworkSlidersButtonsClass.h"
#include "triggers/TimeEventClass.h"

namespace {
using Row = PanelPlayback_TimeEvents::Row;

class Schedule : public EditedShow {
  protected:
    void SetUp() override {
        EditedShow::SetUp();
        // Ten seconds before 20:00, so Wait(15s) carries the clock past an event set for that
        // time. An action has to be stored before those ten seconds are over.
        SetLocalTime(QDateTime(QDate(2024, 1, 1), QTime(19, 59, 50)));  // a Monday
        TouchSubItem("Schedule");
    }
    static GraphicsItemList& Events() { return *Items<GraphicsItemList>().at(0); }
    // Returns a reference into the row, so it is meant to be read at once and not kept across a
    // Refresh().
    static const GraphicsItemListItem::Contents& Event(int row) { return Events().itemAt(row)->contents(); }
};

TEST_F(Schedule, AnEventMadeByTouchRunsItsActionOnTime) {
    Press(ConsoleKey::edit);
    // There is no event yet, so the form has nothing to edit and must be locked.
    EXPECT_TRUE(Form().isLocked());
    TouchTool("Add Event");
    EXPECT_EQ(Event(0).description, "At Time 12:00:00 am (SMTWTFS)");
    Press(ConsoleKey::edit);
    Form().setPropertyValue(Row::time, QTime(20, 0), true);
    Screenshot("schedule-editing");
    Choose(1, Row::firstAction, "Playlist");
    Choose(1, Row::firstAction + 1, "Go");
    Touch("done");
    EXPECT_EQ(Event(0).status, "Next today at 8:00:00 pm");
    EXPECT_EQ(Lit(), QList<int>());
    Wait(15s);
    // No playlist was chosen in the action, and the Go still has to reach the left one, whose
    // first cue is light 1.
    EXPECT_EQ(Lit(), QList({1}));
    EXPECT_EQ(Event(0).status, "Last today at 8:00:00 pm");
}

TEST_F(Schedule, AnEventMutesTheStationsOfOneRoom) {
    RoomApi::setRoomNames({"Hall", "Foyer", "Bar"});
    // One station in room 1 and one in room 2. The first is there to show that muting Bar, which
    // is room 2, leaves Foyer alone.
    for (const int room : {1, 2}) networkSlidersButtons->items.emplace_back().room = room;
    TimeEventApi::addTimeEvent("Interval", QTime(20, 0), TimeEventType::atTime, 127);
    Refresh();
    Press(ConsoleKey::edit);
    for (int row = Row::firstAction; const char* const text : {"NSB", "Station Mute", "Bar", "Muted"})
        Choose(1, row++, text);
    Touch("done");
    EXPECT_EQ(Steps(*TimeEventApi::timeEventMacro(0)), std::vector({int(MacroKind::StationMute), 2, 1, 2}));
    EXPECT_EQ(Text(Row::firstAction + 2), "Bar");
    Wait(15s);
    EXPECT_FALSE(RoomApi::roomStationsMuted(1));
    EXPECT_TRUE(RoomApi::roomStationsMuted(2));
}

TEST_F(Schedule, TheTimeRowFollowsTheTypeAndCancelChangesNothing) {
    // The last argument is a set of weekdays with Monday as bit 0, while the text begins with
    // Sunday: 1 reads "-M-----", 127 reads "SMTWTFS" and 0 leaves no day at all.
    TimeEventApi::addTimeEvent("Facade on", QTime(0, 30), TimeEventType::afterSunset, 1);
    TimeEventApi::addTimeEvent("Never", QTime(0, 0), TimeEventType::atSunrise, 0);
    Refresh();
    Screenshot("schedule");
    EXPECT_EQ(Event(1).description, "At Sunrise -------");
    EXPECT_EQ(Event(1).status, "No events today");
    // Nine hours after Monday's sunset is already Tuesday. Tuesday is not among the event's days,
    // so "tomorrow" can only come from counting the day on which the sun sets.
    TimeEventApi::setTimeEventTime(0, QTime(9, 0));
    Refresh();
    EXPECT_TRUE(Event(0).status.startsWith("Next tomorrow at ")) << Event(0).status.toStdString();
    TimeEventApi::setTimeEventTime(0, QTime(0, 30));
    Refresh();
    EXPECT_EQ(Form().findProperty(Row::time)->label, "Offset");
    Press(ConsoleKey::edit);
    Choose(0, Row::type, "At Sunset");
    // At Sunset takes no offset, so the time row has to go. Release then brings back the stored
    // type together with its row.
    EXPECT_FALSE(IsOffered(Row::time));
    Press(ConsoleKey::release);
    EXPECT_EQ(Text(Row::type), "After Sunset");
    EXPECT_EQ(Event(0).description, "After Sunset 00:30:00 (-M-----)");

    Press(ConsoleKey::edit);
    Choose(0, Row::type, "Before Sunrise");
    Press(ConsoleKey::edit);
    Restart();
    // Only the type was edited, so the offset of half an hour and the Monday must come through the
    // storing and the restart.
    EXPECT_EQ(TimeEventApi::timeEventText(TimeEventApi::timeEvents().at(0)), "Before Sunrise 00:30:00 (-M-----)");
}

TEST_F(Schedule, RenamingKeepsATimingAndAMacroThatTheFormCannotShow) {
    TimeEventApi::addTimeEvent("", QTime(0, 0), TimeEventType::atTime, 127);
    TimeEventApi::setTimeEventMacro(0, TwoSteps());
    // Reaches the event itself through the first item of the first page, as its kind is set past
    // the facade. The reference is used again after the edit to see what the form wrote.
    TimeEventClass& event = *timeEventPool->Find(timeEventPagePool->Find(timeEventPagePool->orderedPages[0])->items[0]);
    event.kind = TimeEventData::Kind::Dusk;
    Refresh();
    Press(ConsoleKey::edit);
    Enter(0, Row::name, "dusk");
    Press(ConsoleKey::edit);
    EXPECT_EQ(event.name, "dusk");
    EXPECT_EQ(event.kind, TimeEventData::Kind::Dusk);
    EXPECT_EQ(Steps(event.action), Steps(TwoSteps()));
}

TEST_F(Schedule, TheFormKeepsItsEventWhileOthersComeAndGo) {
    for (const char* name : {"A", "B", "C"}) TimeEventApi::addTimeEvent(name, {6, 0}, TimeEventType::atTime, 127);
    Refresh();
    emit Events().itemSelected(1);
    Press(ConsoleKey::edit);
    Enter(0, Row::name, "bar");
    // A goes away while B is being renamed, so B moves up to row 0. The name has to follow B and
    // must not land on C, which now has B's old row.
    TimeEventApi::deleteTimeEvent(0);
    Press(ConsoleKey::edit);
    Refresh();
    EXPECT_EQ(Event(0).title + Event(1).title, "barC");

    Press(ConsoleKey::edit);
    Enter(0, Row::name, "foyer");
    // This time the edited event itself is deleted. Storing must not pass "foyer" on to C, which
    // takes over its row and is then shown in the form.
    TimeEventApi::deleteTimeEvent(0);
    Press(ConsoleKey::edit);
    Refresh();
    EXPECT_EQ(Event(0).title, "C");
    EXPECT_EQ(Text(Row::name), "C");
}

TEST_F(Schedule, RowsAreMovedDeletedAndRunAtOnce) {
    for (const char* name : {"A", "B", "C", "D"}) TimeEventApi::addTimeEvent(name, {6, 0}, TimeEventType::atTime, 127);
    const auto playlist = static_cast<std::int32_t>(PlaylistApi::playlistHandle(1).value());
    TimeEventApi::setTimeEventMacro(0, {{}, {}, {{std::uint32_t(MacroKind::Go), {}, {{playlist, {}}}}}});
    Refresh();
    // The order becomes B, C, A, D and the form stays with A. Deleting rows 1 and 3 then removes C
    // and D and leaves B, A, with the form on the first row.
    emit Events().itemMoved(0, 2);
    EXPECT_EQ(Text(Row::name), "A");
    emit Events().itemsDeleted({1, 3});
    ASSERT_EQ(Events().itemCount(), 2);
    EXPECT_EQ(Event(0).title + Event(1).title, "BA");
    EXPECT_EQ(Text(Row::name), "B");
    // Row 1 is A, which is set for six o'clock but has to run at once. Its Go starts the right
    // playlist, whose first cue is light 11.
    emit Events().itemTripleClicked(1);
    Wait(4s);
    EXPECT_EQ(Lit(), QList({11}));
}
}  // namespace
