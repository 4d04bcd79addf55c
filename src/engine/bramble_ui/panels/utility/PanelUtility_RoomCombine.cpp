#include "bramble_ui/panels/utility/PanelUtility_RoomCombine.h"

#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/UiTheme.h"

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
        item->hide();
        item->toGraphicsObject()->deleteLater();  // one of them may be why the matrix comes back
    }
    clearItems();
    setRows(static_cast<int>(rooms.size()) + 1);
    setColumns(static_cast<int>(spaces.size()) + 1);

    addButton()->hide();
    for (int index = 0; const SpaceData& space : spaces) {
        const QString page = space.page < 0 ? "---" : "(" + MemoryApi::memoryPageName(space.page) + ")";
        addHeading(tr("Space"), space.name + "\n" + page, index++, space.isMuted, &PanelUtility_RoomCombine::editSpace,
                   RoomApi::toggleSpaceMute);
    }
    for (int room = 0; room < rooms.size(); ++room) {
        addHeading(tr("Room"), rooms[room], room, RoomApi::roomStationsMuted(room), &PanelUtility_RoomCombine::editRoom,
                   RoomApi::toggleRoomStationsMute);
        for (int space = 0; space < spaces.size(); ++space) {
            GraphicsButton* const cell = addButton();
            cell->setMode(GraphicsButton::Mode::Radio);
            cell->setGroupName(QString::number(room));
            cell->setDown(spaces[space].holds(room), true);
            connect(cell, &GraphicsButton::buttonDown, this, [=] { RoomApi::moveRoomToSpace(room, space); });
        }
    }
    relayout();
}

bool PanelUtility_RoomCombine::isDense() const {
    constexpr int mostRoomyCells = 5;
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
        isEditMode_ && !consoleDisplay->shiftState() ? emit(this->*edit)(index) : showMute(toggleMute(index));
    });
}
