/*
 * Taps, drags, drops and scrolls on lists and playlists with a row every 50 units, and checks both
 * the signals and the scroll offset. A list reports a move by row numbers and puts the row back in
 * its place; the new state comes in through setItemCount() or showPlaylist(). A new state can also
 * end what the old one began, such as marks, a selection or a move under way.
 */
#include "TouchedScene.h"
#include "bramble_ui/widgets/GraphicsItemList.h"
#include "bramble_ui/widgets/GraphicsItemPlaylist.h"

namespace {
/// Lists are 402 x 300 here: rows 340 wide, the buttons from x 342.
class ScrollRowsTest : public TouchedScene {
  protected:
    static constexpr QRectF place{0, 0, 402, 300};
    static QPointF row(int index, qreal x = 150) { return {x, 50.0 * index + 24}; }

    void listenTo(ScrollRows* rows) {
        note(rows, &ScrollRows::itemSelected, "selected");
        note(rows, &ScrollRows::itemDoubleClicked, "double");
        note(rows, &ScrollRows::itemTripleClicked, "triple");
        note(rows, &ScrollRows::itemsDeleted, "deleted");
        note(rows, &ScrollRows::itemMoved, "moved");
        note(rows, &ScrollRows::itemDropReceived, "drop on");
        note(rows, &ScrollRows::dropReceived, "drop");
        note(rows, &ScrollRows::playlistClicked, "empty");
    }
    GraphicsItemList* addList(int count) {
        auto* list = new GraphicsItemList(place, screen);
        list->setItemCount(count);
        listenTo(list);
        return list;
    }
    GraphicsItemPlaylist* addPlaylist(int count) {
        auto* playlist = new GraphicsItemPlaylist(place, screen, true);
        playlist->showPlaylist(3, cues(count));
        listenTo(playlist);
        return playlist;
    }
    static std::vector<PlaylistRowData> cues(int count, int current = -1) {
        std::vector<PlaylistRowData> entries;
        for (int cue = 0; cue < count; ++cue)
            entries.push_back({.name = QString("Q%1").arg(cue), .isCurrent = cue == current});
        return entries;
    }
    // Scrolling is animated, so this waits; it is true as soon as the offset is reached.
    static bool comesToRest(const ScrollRows* rows, qreal offset) {
        return QTest::qWaitFor([&] { return rows->scrollOffset() == offset; });
    }
};

TEST_F(ScrollRowsTest, TouchesAndDropsReportRowsOrTheSpaceBelowThem) {
    auto* list = addList(5);
    // Two rows go, so row(3) and row(4) are empty space from here on.
    list->setItemCount(3);
    tap(row(1));
    quickTap();
    tap(row(1));
    tap(row(3));
    drag(row(4), row(3));
    drop(row(2), "a");
    drop(row(4), "b");
    EXPECT_EQ(heard(), "selected 1, double 1, triple 1, empty, drop on 2 a, drop b");
    EXPECT_TRUE(list->itemAt(1)->isCurrent());
    EXPECT_EQ(list->itemAt(3), nullptr);
}

TEST_F(ScrollRowsTest, SwipeWheelAndButtonsScrollWithinTheEnds) {
    auto* list = addList(20);
    drag(row(2), row(2) - QPointF(0, 15));
    drag(row(2), row(2) - QPointF(0, 15));
    EXPECT_EQ(list->scrollOffset(), 30);
    EXPECT_EQ(heard(), "") << "a swipe selects nothing";
    turnWheel(row(1), -120);
    EXPECT_EQ(list->scrollOffset(), 150);
    tap({370, 290});
    EXPECT_TRUE(comesToRest(list, 210));
    list->scrollBy(5000);
    // 20 rows are 1000 high, and their end may come up to the middle of the 300: 1000 - 150 = 850.
    // With 8 rows the last has its centre at 375, which is in the middle at 375 - 150 = 225.
    EXPECT_EQ(list->scrollOffset(), 850);
    list->setItemCount(8);
    EXPECT_TRUE(comesToRest(list, 225)) << "the new last row is in the middle";
    press({370, 10});
    EXPECT_TRUE(comesToRest(list, 0)) << "a held button repeats";
    release();
    list->setItemCount(5);
    list->scrollBy(100);
    EXPECT_EQ(list->scrollOffset(), 0) << "all rows fit";
}

TEST_F(ScrollRowsTest, EditModeDeletesEveryMarkedRowAndForgetsMarksThatWouldHitOthers) {
    auto* list = addList(5);
    list->setEditMode(true);
    // The left end of a row marks it; at 270 a marked row has its Delete, and one tap there covers
    // both marks.
    for (const QPointF touch : {row(0, 20), row(3, 20), row(3, 270)}) tap(touch);
    EXPECT_EQ(heard(), "deleted 0+3");

    tap(row(2, 20));
    // After a change of count a mark might stand on another row, so marks are dropped, and the tap
    // at 270 merely selects.
    list->setItemCount(6);
    tap(row(2, 270));
    tap(row(5, 20));
    list->setEditMode(false);
    tap(row(5, 270));
    EXPECT_EQ(heard(), "selected 2, selected 5");
}

TEST_F(ScrollRowsTest, ARowMovesByItsGripAndNeverOffTheList) {
    auto* list = addList(4);
    list->setEditMode(true);
    // 99 is just short of two rows and moves by one. Drags beyond the ends go to the first or last
    // place.
    drag(row(1, 320), row(1, 320) + QPointF(0, 99));
    EXPECT_TRUE(list->itemAt(2)->isCurrent());
    EXPECT_EQ(list->itemAt(1)->y(), 50);
    drag(row(1, 320), {320, -200});
    drag(row(1, 320), {320, 470});
    EXPECT_EQ(heard(), "moved 1 2, moved 1 0, moved 1 3");
    drag(row(2, 320), row(2, 320) - QPointF(0, 2));
    EXPECT_EQ(heard(), "moved 2 2") << "a trembling finger leaves the order alone";

    list->setItemCount(30);
    press(row(1, 320));
    moveTo({320, 295});
    EXPECT_TRUE(QTest::qWaitFor([&] { return list->scrollOffset() > 40; })) << "held at the edge, the list scrolls";
    list->hide();
    EXPECT_EQ(heard(), "") << "a move that is cut short moves nothing";
    EXPECT_EQ(list->itemAt(1)->y(), 50);

    list->show();
    list->scrollToTop();
    press(row(1, 320));
    moveTo(row(2, 320));
    list->setItemCount(31);
    moveTo(row(3, 320));
    release();
    EXPECT_EQ(heard(), "") << "another row has come under the finger";
}

TEST_F(ScrollRowsTest, APlaylistFollowsItsCurrentCueOnlyWhenThatChanges) {
    auto* playlist = addPlaylist(40);
    // The current cue changes from none to 10, whose centre at 525 goes to the middle: 525 - 150 =
    // 375. Showing the same cue again leaves the list at the top.
    playlist->showPlaylist(3, cues(40, 10));
    EXPECT_TRUE(comesToRest(playlist, 375));
    playlist->scrollToTop();
    playlist->showPlaylist(3, cues(40, 10));
    // The middle button turns following off, so cue 20 does not scroll the list; the second tap
    // turns it on again and catches up at once.
    tap({370, 150});
    playlist->showPlaylist(3, cues(40, 20));
    QTest::qWait(50);
    EXPECT_EQ(playlist->scrollOffset(), 0);
    tap({370, 150});
    EXPECT_TRUE(comesToRest(playlist, 875));
    auto released = cues(40, 20);
    playlist->showPlaylist(3, released);
    playlist->scrollToTop();
    released[20].runState = 2;
    playlist->showPlaylist(3, released);
    EXPECT_TRUE(comesToRest(playlist, 875)) << "it is on its way up again";
    for (const int runState : {3, 2}) {
        playlist->scrollToTop();
        // From 2 to 3 the list stays at the top; from 3 back to 2 it goes to the cue again, though
        // the current cue is the same.
        released[20].runState = runState;
        playlist->showPlaylist(3, released);
        EXPECT_TRUE(comesToRest(playlist, runState == 3 ? 0 : 875)) << "only Shift and Go starts it anew";
    }
    playlist->showPlaylist(4, cues(30));
    EXPECT_EQ(playlist->scrollOffset(), 0);
    EXPECT_EQ(playlist->itemAt(7)->dragText(), "PlaylistItem:Q7:4:7");
}

TEST_F(ScrollRowsTest, ACueLeavesItsListSidewaysAndNotByAHastySwipe) {
    auto* playlist = addPlaylist(40);
    playlist->setRowDragEnabled(true);
    press(row(2));
    moveTo(row(2) + QPointF(12, -6));
    // The way sideways is still short, so the upward move becomes a scroll by all 80 since the
    // press.
    moveTo(row(2) + QPointF(14, -80));
    release();
    EXPECT_EQ(playlist->scrollOffset(), 80);
    press(row(2));
    moveTo(row(2) + QPointF(60, 10));
    EXPECT_EQ(scene.mouseGrabberItem(), nullptr) << "it is carried away";
    EXPECT_EQ(heard(), "");
}

TEST_F(ScrollRowsTest, ShiftSelectsARangeThenSingleRowsAndJumpsToTheEnds) {
    auto* playlist = addPlaylist(20);
    tap(row(4));
    // The call is static and so holds Shift for no playlist in particular; it has to be let go
    // again before the plain tap below.
    GraphicsItemPlaylist::setShiftHeld(true);
    tap(row(1));
    EXPECT_EQ(playlist->selectedRows(), QList<int>({1, 2, 3, 4}));
    tap(row(2));
    EXPECT_EQ(playlist->selectedRows(), QList<int>({1, 3, 4}));
    tap({370, 290});
    // With Shift the button jumps without an animation, to where the last rows fill the list: 1000
    // - 300 = 700.
    EXPECT_EQ(playlist->scrollOffset(), 700);
    tap({370, 10});
    GraphicsItemPlaylist::setShiftHeld(false);
    tap(row(5));
    EXPECT_EQ(playlist->selectedRows(), QList<int>({5}));

    playlist->showPlaylist(3, cues(2));
    // The first call removed row 5, and this one must not bring its selection back.
    playlist->showPlaylist(3, cues(20));
    EXPECT_EQ(playlist->selectedCount(), 0) << "the selected cue was deleted";
}

TEST_F(ScrollRowsTest, ARefreshThatChangesNothingPaintsNothing) {
    auto* playlist = addPlaylist(40);
    playlist->setAddCueArrowsVisible(true);
    int changes = 0;
    QObject::connect(&scene, &QGraphicsScene::changed, playlist,
                     [&](const QList<QRectF>& areas) { changes += int(areas.size()); });
    const auto refresh = [&](int current) {
        // The scene reports changes from the event loop, so this wait lets earlier ones arrive
        // before the count starts at 0.
        QTest::qWait(20);
        changes = 0;
        playlist->setAddCueArrowsVisible(true);
        playlist->showPlaylist(3, cues(40, current));
        QTest::qWait(20);
        return changes;
    };
    EXPECT_GT(refresh(1), 0);
    EXPECT_EQ(refresh(1), 0);
}

TEST_F(ScrollRowsTest, TheSelectedCueAsksForANewOneBeforeOrAfterIt) {
    auto* playlist = addPlaylist(4);
    playlist->setAddCueArrowsVisible(true);
    note(playlist, &GraphicsItemPlaylist::itemAddBefore, "before");
    note(playlist, &GraphicsItemPlaylist::itemAddAfter, "after");
    note(playlist, &GraphicsItemPlaylist::itemAddNone, "none");
    // The first tap just selects. Then 320 asks for a cue after the row and 275 for one before it;
    // the same place again takes the request back, as does selecting another row.
    for (const QPointF touch : {row(1, 320), row(1, 320), row(1, 275), row(1, 275), row(1, 320), row(2)}) tap(touch);
    EXPECT_EQ(heard(), "selected 1, after 1, before 1, none, after 1, none, selected 2");
    EXPECT_TRUE(logText().contains("Q2 selected"));
}
}  // namespace
