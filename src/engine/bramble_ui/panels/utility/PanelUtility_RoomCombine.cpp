/*
 * Builds a matrix of buttons from the rooms and spaces of the show and writes each press straight
 * back through RoomApi. activate() is the only place that fills it: it discards the old buttons,
 * chooses the part in sight and appends new ones row by row, which is the order the grid relies
 * on. Arrows, and moves in a matrix with spaces out of sight, call activate() again, while a mute
 * only changes its own heading. rooms_ and spaces_ keep the part in sight between these calls.
 */
#include "bramble_ui/panels/utility/PanelUtility_RoomCombine.h"

#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/Resources.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
/// Rooms, and spaces: so a finger hits the cells, and the names can be read.
constexpr int mostInSight = 7;
}  // namespace

PanelUtility_RoomCombine::PanelUtility_RoomCombine(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BaseGridPanel(rootPanel, rect, parentItem, 1, 1) {}

void PanelUtility_RoomCombine::build() {
    if (isEditMode_) return;
    setRightWidth(iconButtonSize);
    addIconButton(this, rightRegion(), QPointF(0, mainHeight() - iconButtonSize),
                  {":/images/icons/cancel.png", tr("Done"), "Done", "Room Combine Done"});
}

void PanelUtility_RoomCombine::buttonDown(QVariant value) {
    if (value == "Done") emit dismiss("Cancel");
}

void PanelUtility_RoomCombine::activate(QVariant) {
    const QStringList rooms = RoomApi::roomNames();
    const QList<SpaceData> spaces = RoomApi::spaces();
    for (QGraphicsItem* const item : items()) {
        // Deletion waits for the event loop, so the old buttons are hidden at once or they would
        // remain under the new ones until then.
        item->hide();
        item->toGraphicsObject()->deleteLater();  // one of them may be why the matrix comes back
    }
    clearItems();
    // Starts from the previous position, which show() pulls back if the show now has fewer rooms
    // or spaces.
    rooms_.show(rooms_.first, rooms.size());
    spaces_.show(spaces_.first, spaces.size());
    // One more row and column for the headings. Both are set before the first addButton(), because
    // isDense() chooses the font from them.
    setRows(rooms_.size() + 1);
    setColumns(spaces_.size() + 1);

    // A hidden button takes the empty corner cell, so that the first space heading falls into the
    // second column.
    addButton()->hide();
    for (int index = spaces_.first; index < spaces_.end; ++index) {
        const SpaceData& space = spaces[index];
        const QString page = space.page < 0 ? "---" : "(" + MemoryApi::memoryPageName(space.page) + ")";
        addHeading(tr("Space"), space.name + "\n" + page, index, space.isMuted, &PanelUtility_RoomCombine::editSpace,
                   RoomApi::toggleSpaceMute);
    }
    const bool isCut = spaces_.size() < spaces_.all;
    for (int room = rooms_.first; room < rooms_.end; ++room) {
        // The room's space may be out of sight.
        const auto own = std::ranges::find_if(spaces, [=](const SpaceData& space) { return space.holds(room); });
        const QString place = isCut && own != spaces.end() ? "\n(" + own->name + ")" : QString();
        addHeading(tr("Room"), rooms[room] + place, room, RoomApi::roomStationsMuted(room),
                   &PanelUtility_RoomCombine::editRoom, RoomApi::toggleRoomStationsMute);
        for (int space = spaces_.first; space < spaces_.end; ++space) {
            GraphicsButton* const cell = addButton();
            cell->setMode(GraphicsButton::Mode::Radio);
            // One radio group for each row, so a room is shown in one space at most.
            cell->setGroupName(QString::number(room));
            cell->setDown(spaces[space].holds(room), true);
            connect(cell, &GraphicsButton::buttonDown, this, [=, this] {
                RoomApi::moveRoomToSpace(room, space);
                // With all spaces in sight the radio group already shows the move. Otherwise the
                // heading names the room's space and has to be built anew.
                if (isCut) activate({});
            });
        }
    }
    relayout();
    // Added after relayout(), as the arrows set their own rectangles inside the corner. They are
    // still in the item list, so the next activation removes them.
    addArrow(rooms_, "Next Rooms", ":/images/icons/arrow_down.png", 0);
    addArrow(spaces_, "Next Spaces", ":/images/icons/pageup_active.png", 0.5);
}

void PanelUtility_RoomCombine::Section::show(int from, qsizetype of) {
    all = static_cast<int>(of);
    // The last part is kept full and may overlap the one before. With 10 rooms the first part is 0
    // to 6; turning asks for 7, which is clamped to 3 and shows 3 to 9.
    first = std::clamp(from, 0, std::max(all - mostInSight, 0));
    end = std::min(first + mostInSight, all);
}

/// In its half of the empty corner, while there is more to see.
void PanelUtility_RoomCombine::addArrow(Section& section, const QString& name, const QString& icon, qreal left) {
    if (section.size() == section.all) return;
    const QSizeF corner(mainWidth() / qreal(columns()), mainHeight() / qreal(rows()));
    GraphicsButton* const arrow = addButton();
    arrow->setRect(ui::inset({left * corner.width(), 0, corner.width() / 2, corner.height()}, theme().gap));
    arrow->setPixmap(ui::icon(icon));
    arrow->setName(name);
    // The section is captured by reference, so it must be a member that outlives the button, not a
    // local variable.
    connect(arrow, &GraphicsButton::buttonDown, this, [this, &section] {
        section.turn();
        activate({});
    });
}

bool PanelUtility_RoomCombine::isDense() const {
    constexpr int mostRoomyCells = 5;
    // The headings count too: 4 rooms and 4 spaces make 5 by 5 and stay roomy, while a fifth room
    // makes 6 rows and the matrix dense.
    return std::max(rows(), columns()) > mostRoomyCells;
}

GraphicsButton* PanelUtility_RoomCombine::addButton(const QString& text) {
    auto* const button = new GraphicsButton({}, mainRegion(), text, {}, "ROOM COMBINE");
    button->setTextFont(isDense() ? theme().font10px : theme().font14px);
    appendItem(button);
    return button;
}

void PanelUtility_RoomCombine::addHeading(const QString& kind, const QString& text, int index, bool isMuted,
                                          void (PanelUtility_RoomCombine::*edit)(int), bool (*toggleMute)(int)) {
    GraphicsButton* const heading = addButton(text);
    // In a dense matrix the name needs all the room.
    const auto showMute = [this, heading](bool isOn) {
        heading->setBottomCenterText(isDense() ? (isOn ? tr("MUTED") : QString())
                                               : (isOn ? tr("--STATIONS MUTED--") : tr("Stations Normal")));
    };
    if (!isDense()) heading->setTopLeftText(kind);
    showMute(isMuted);
    connect(heading, &GraphicsButton::buttonDown, this, [=, this] {
        // toggleMute returns the new state, which goes directly into the heading without reading
        // the show again. In edit mode a plain press emits the edit signal instead.
        isEditMode_ && !consoleDisplay->shiftState() ? emit(this->*edit)(index) : showMute(toggleMute(index));
    });
}
