/*
 * Switches one panel between two views: the matrix of rooms with its Delete and Add buttons, and a
 * form for one room or one space. The matrix signals which heading was touched, editRoom() or
 * editSpace() fills the form from RoomApi, and Apply writes the values back. edited_ and
 * isSpaceEdited_ carry the target from the opening of the form to Apply. Every change of view goes
 * through setEditing(), which also reloads the matrix on the way back.
 */
#include "bramble_ui/panels/setup/PanelSetup_Rooms.h"

#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/panels/utility/PanelUtility_RoomCombine.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/prompts/Prompt.h"

namespace {
constexpr int nameRow = 0, pageRow = 1, buttonOffsetRow = 2, sliderOffsetRow = 3, masterRow = 4, sensorRow = 5,
              photocellRow = 6;

/// The numbers of a space, and how much more their rows show.
struct SpaceField {
    int row;
    int SpaceData::*field;
    // Added when a value is shown and taken off when it is stored: a stored button offset of 0
    // shows as 1, and a shown 1 goes back as 0.
    int shift = 0;
};
// Loading, storing and enabling all run over this table, so a row listed here takes part in all
// three. The name is left out because it is text and rooms have one too.
constexpr SpaceField spaceFields[] = {
    {pageRow, &SpaceData::page, 1},
    {buttonOffsetRow, &SpaceData::buttonOffset, 1},
    {sliderOffsetRow, &SpaceData::sliderOffset, 1},
    {masterRow, &SpaceData::masterSlider},
    {sensorRow, &SpaceData::sensorMode},
    {photocellRow, &SpaceData::photocellMode},
};
}  // namespace

void PanelSetup_Rooms::build() {
    using enum PanelFieldDataFormat;
    setFooterHeight(iconButtonSize);
    SetupFormPage::build();
    delete_ = addFooterButton(0, {":/images/icons/do_not_enter.png", tr("Delete Room"), "DELETE", "room_delete"});
    add_ = addFooterButton(1, {":/images/icons/plus_green.png", tr("Add Room"), "ADD", "room_add"});

    const QString space = tr("Space Setup"), sensors = tr("Sensors");
    // clang-format off
    // Id, section and its order, label, value, format, range, encoder, entry button.
    addRows(form(), {
        {nameRow, tr("Station"), 0, tr("Name"), QString(), Text, {}, {}, -1, true},
        {pageRow, space, 1, tr("Memory Page"), 0, DateTime, 0, 0, 0, false},
        {buttonOffsetRow, space, 1, tr("Button Offset"), 1, OneTo1000, 1, 395, 1, true},
        {sliderOffsetRow, space, 1, tr("Slider Offset"), 1, OneTo1000, 1, 395, 2, true},
        {masterRow, space, 1, tr("Master Slider"), 0, ZeroTo100, 0, 16, 3, true},
    });
    addRows(form(), {
        {sensorRow, sensors, 0, tr("Sensor Mode"), 0, DateTime, 0, 2, 4, false, {tr("Off"), tr("Occupancy"), tr("Vacancy")}},
        {photocellRow, sensors, 0, tr("Photocell Mode"), 0, DateTime, 0, 1, 5, false, {tr("Off"), tr("On")}},
    }, 1);
    // clang-format on
    form()->addPropertyChoice(masterRow, 0, tr("No Master"));
    form()->setColumnTitle(0, tr("Configuration"));
    form()->setColumnTitle(1, sensors);
    // The matrix takes up the same region, so the form stays hidden until a heading is touched.
    setFormVisible(false);

    matrix_ = new PanelUtility_RoomCombine(nullptr, mainRegion()->rect(), mainRegion());
    matrix_->setEditMode(true);
    matrix_->build();
    connect(matrix_, &PanelUtility_RoomCombine::editRoom, this, &PanelSetup_Rooms::editRoom);
    connect(matrix_, &PanelUtility_RoomCombine::editSpace, this, &PanelSetup_Rooms::editSpace);
}

void PanelSetup_Rooms::activate(QVariant context) {
    // The entry put before the page names is what the shift of 1 on this row counts on: a stored
    // page of -1 selects choice 0, unassigned, and page 0 selects choice 1.
    setOptions(pageRow, QStringList(tr("-- Unassigned --")) + memoryPageNames());
    matrix_->activate(context);
}

void PanelSetup_Rooms::deactivate() {
    SetupFormPage::deactivate();
    // Leaving the panel drops an open edit without storing it, and the next visit starts at the
    // matrix.
    setEditing(false);
}

void PanelSetup_Rooms::buttonDown(QVariant value) {
    SetupFormPage::buttonDown(value);
    if (value == "ADD") addRoom();
    if (value == "DELETE") {
        const QStringList rooms = RoomApi::roomNames();
        // Rooms are taken from the end of the list, whatever the matrix shows. With no rooms left,
        // max() keeps the length at 0, as first() must not be given -1.
        RoomApi::setRoomNames(rooms.first(std::max<qsizetype>(rooms.size() - 1, 0)));
        activate({});
    }
}

void PanelSetup_Rooms::encoderTick(QVariant encoder, int ticks) {
    // While the matrix is up, ticks must not reach the hidden form and turn its values.
    if (form()->isVisible()) SetupFormPage::encoderTick(encoder, ticks);
}

void PanelSetup_Rooms::addRoom() {
    const QStringList rooms = RoomApi::roomNames();
    if (rooms.size() >= RoomApi::roomLimit) {
        return prompt().showMessage(tr("A show can have no more than %1 rooms.").arg(RoomApi::roomLimit));
    }
    // The number is the new count of rooms: with three rooms the fourth is named "New Room 4".
    RoomApi::setRoomNames(rooms + QStringList(tr("New Room") + " " + QString::number(rooms.size() + 1)));
    activate({});
}

void PanelSetup_Rooms::editRoom(int room) {
    openEditor(room, false);
    form()->setPropertyValue(nameRow, RoomApi::roomNames().value(room));
}

void PanelSetup_Rooms::editSpace(int index) {
    openEditor(index, true);
    const SpaceData space = RoomApi::spaces().value(index);
    form()->setPropertyValue(nameRow, space.name);
    for (const auto& [row, field, shift] : spaceFields) form()->setPropertyValue(row, space.*field + shift);
}

// Notes the target before the form appears, since applyButton() has nothing else to tell it what
// to write. For a room the rows of the space are disabled, which leaves the name to edit.
void PanelSetup_Rooms::openEditor(int index, bool isSpace) {
    edited_ = index;
    isSpaceEdited_ = isSpace;
    for (const SpaceField& field : spaceFields) form()->setPropertyEnabled(field.row, isSpace);
    form()->selectColumn(0);
    setEditing(true);
}

void PanelSetup_Rooms::setEditing(bool isEditing) {
    form()->clearEditedFlags();
    setFormVisible(isEditing);
    matrix_->setPanelVisible(!isEditing);
    delete_->setVisible(!isEditing);
    add_->setVisible(!isEditing);
    // Read again, so that the matrix shows what Apply has just written.
    if (!isEditing) matrix_->activate({});
}

void PanelSetup_Rooms::applyButton() {
    const QString name = form()->propertyValue(nameRow).toString();
    if (isSpaceEdited_) {
        // The space is built anew, not read back first: a member of SpaceData that has no entry in
        // spaceFields reaches setSpace() with its default value.
        SpaceData space{.name = name};
        for (const auto& [row, field, shift] : spaceFields) space.*field = number(row) - shift;
        RoomApi::setSpace(edited_, space);
    } else {
        RoomApi::renameRoom(edited_, name);
    }
    // Comes after the write, because this call reloads the matrix.
    setEditing(false);
}
