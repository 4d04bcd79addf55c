/*
 * Draws the status line from a snapshot. refresh gathers the playbacks, masters and states into a
 * new Contents, and the paint methods take their texts and flags from that alone. The timer moves
 * second_ on before it refreshes; the facade's signals refresh without moving it, so a timed
 * warning keeps its place in the cycle. The centre is measured first, because its width decides
 * how much room the sides have.
 */
#include "bramble_ui/frame/StatusBar.h"

#include "bramble_ui/facade/OutputApi.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/facade/ShowApi.h"
#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/EngineState.h"

namespace {
/// Disabled outputs are told in the last second of so many, and a show that can't be saved in the middle.
constexpr int warningPeriod = 6;
constexpr int longestCueName = 12;

// A released playlist, or one whose entry has no name, shows "---". A cue name of 12 characters
// stays whole; one of 13 becomes its first 12 and three dots. A chase is not marked as following
// timecode, even when it has a source.
StatusBar::Side playbackSide(bool isRight) {
    const PlaylistStatus playlist = PlaylistApi::playlistStatus(playbackState().playlistIndex(isRight));
    const bool isOnCue = !playlist.currentEntryName.isEmpty() && playlist.runState != RunState::released;
    QString cue = isOnCue ? playlist.currentEntryName : "---";
    if (cue.size() > longestCueName) cue = cue.left(longestCueName) + "...";
    return {{},
            playlist.name,
            " (" + cue + ')',
            playlist.timecodeSource != TimecodeSource::none && (playlist.chaseFlags & ChaseFlag::chase) == 0,
            playlist.locked};
}

// A level of 0.5 puts 50 into the pattern and counts as a warning; at 1 the text is plain unless
// the master is dark.
StatusBar::Text masterText(const QString& pattern, double level, bool isDark, const QString& darkText) {
    return {isDark ? darkText : pattern.arg(level * 100), isDark || level < 1};
}

/// Red can be read neither on the blue of Blind nor on the green of copying.
void drawWarningPlate(QPainter* painter, const QRectF& place) {
    ui::drawFace(painter, place, theme().backgroundColor, Qt::NoPen, theme().cornerRadius);
}
}  // namespace

StatusBar::StatusBar(const QRectF& rect, QGraphicsItem* parent) : GraphicsItemRoundedRect(rect, parent) {
    for (const auto change : {&FacadeCore::grandMasterChanged, &FacadeCore::faderMasterChanged,
                              &FacadeCore::blindModeEntered, &FacadeCore::blindModeExited}) {
        connect(facadeCore, change, this, &StatusBar::refresh);
    }
    startTimer(1000);
    refresh();
}

void StatusBar::nextSecond() {
    second_ = (second_ + 1) % warningPeriod;
    refresh();
}

void StatusBar::refresh() {
    Contents now{theme().backgroundColor, centreText(), {playbackSide(false), {}}};
    if (SelectionApi::isCopyAttributesActive()) now.background = theme().statusGreen;
    // Comes after copying, so that the colour of Blind wins when both are on.
    if (ProgrammerApi::isBlindMode()) now.background = theme().groupDark;
    // With editionFlag set, the right side stays empty and neither side shows a master.
    if (!editionFlag) {
        now.sides[1] = playbackSide(true);
        now.sides[0].master =
            masterText("[GM: %1%] ", OutputApi::grandMasterLevel(), OutputApi::isGrandMasterBlackout(), "[ DBO ]");
        now.sides[1].master =
            masterText(" [MM: %1%]", OutputApi::faderMasterLevel(), OutputApi::isFaderMasterBlackout(), "[ BO ]");
    }
    change(contents_, now);
}

// The first state that applies wins, and the clock is left for when none does. second_ runs from 0
// to 5: disabled outputs have second 5 and a failing save second 3, so the states further down
// still show in the other four.
StatusBar::Text StatusBar::centreText() const {
    if (second_ == warningPeriod - 1 && !OutputApi::isSending()) return {tr("OUTPUTS DISABLED"), true};
    if (second_ == warningPeriod / 2 && ShowApi::isSaveFailing()) return {tr("SHOW NOT SAVED"), true};
    if (const QString copying = SelectionApi::copyAttributesPrompt(); !copying.isEmpty()) return {copying, true};
    if (bool isHigh = false; ProgrammerApi::highlightState(&isHigh)) {
        return {isHigh ? tr("HIGHLIGHT ACTIVE") : tr("LOWLIGHT ACTIVE"), true};
    }
    if (const BlindCaption blind = ProgrammerApi::blindCaption(); !blind.mode.isEmpty())
        return {blind.mode, true, blind.list, blind.item};
    QStringList pins;
    if (ProgrammerApi::isPinned()) pins += tr("PINNED");
    if (playbackState().memoryPin()) pins += tr("MEMORY PIN");
    if (!pins.isEmpty()) return {pins.join(", "), true};
    return {QLocale().toString(QDateTime::currentDateTime(), tr("ddd MMM d h:mm:ss a"))};
}

QColor StatusBar::colorOf(const Text& text) const {
    return text.isWarning ? theme().highlightColor : ui::textColorOn(contents_.background);
}

void StatusBar::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    painter->fillRect(rect(), contents_.background);
    const QFont& font = theme().font14px;
    const auto& [text, isWarning, list, item] = contents_.centre;
    const qreal room = width() / 2;
    const QFontMetricsF metrics(font);
    // The item is first cut to a quarter of the bar, so that a long one can't use up the room of
    // the text before it. The cut in the middle then holds the whole to half the bar.
    const QString shortItem = metrics.elidedText(item, Qt::ElideRight, room / 2);
    const QString whole = text + ui::nameAnd(list, shortItem, font, room - ui::textWidth(text, font));
    const QString centre = metrics.elidedText(whole, Qt::ElideMiddle, room);
    const qreal centreWidth = ui::textWidth(centre, font);
    if (isWarning) {
        // On a bar of 800 with a centre of 200 and a padding of 4, this is 296, and the plate runs
        // from 296 to 504.
        const qreal beside = (width() - centreWidth) / 2 - theme().padding;
        drawWarningPlate(painter, rect().adjusted(beside, 0, -beside, 0));
    }
    ui::drawLine(painter, rect(), centre, font, colorOf(contents_.centre));
    for (const bool isRight : {false, true}) paintSide(painter, isRight, centreWidth + theme().padding);
}

void StatusBar::paintSide(QPainter* painter, bool isRight, qreal centreWidth) const {
    const Side& side = contents_.sides[isRight];
    // Between two distances from this side's end of the bar.
    const auto between = [&](qreal from, qreal to) {
        // On a bar of 800, from 0 to 100 means x 0 to 100 on the left and 700 to 800 on the right.
        return QRectF(isRight ? width() - to : from, 0, to - from, height());
    };
    const Qt::Alignment alignment = Qt::AlignVCenter | (isRight ? Qt::AlignRight : Qt::AlignLeft);
    const qreal column = width() / 8;
    const qreal icon = height() - 2;
    if (side.followsTimecode) ui::drawIcon(painter, between(column - icon, column), ":/images/icons/smpte_run.png");
    if (side.isLocked) ui::drawIcon(painter, between(column - 2 * icon, column - icon), ":/images/icons/lock.png");
    // The lock keeps the second place even when the first is empty, so a locked side gives up two.
    // A column of 100 with icons of 20 then leaves the master 60.
    const int icons = side.isLocked ? 2 : side.followsTimecode ? 1 : 0;
    const QRectF master = between(0, column - icons * icon);
    if (side.master.isWarning) drawWarningPlate(painter, master);
    ui::drawNumber(painter, master, side.master.text, theme().font14px, colorOf(side.master), alignment);
    // The caller has already added one padding to centreWidth. With the 800, 200 and 4 from above,
    // 204 comes in and the left place runs from 101 to 294, just short of the plate at 296.
    const QRectF place = between(column + 1, (width() - centreWidth) / 2 - theme().padding);
    const QFont& font = theme().font14px;
    ui::drawLine(painter, place, ui::nameAnd(side.playlist, side.cue, font, place.width()), font,
                 ui::textColorOn(contents_.background), alignment);
}
