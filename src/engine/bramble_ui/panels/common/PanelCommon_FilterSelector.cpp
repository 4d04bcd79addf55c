/*
 * Keeps a pending pair, the room's handle and the filter's index, which the form row and the radio
 * buttons change and Ok sends out in a signal. The owner gives the names first, since that
 * rebuilds the buttons, then the selection, which marks one of them, then activates the panel,
 * which fills the room row from the handle. Cancel reports without values and leaves the pair as
 * it stands until the next selection overwrites it.
 */
#include "bramble_ui/panels/common/PanelCommon_FilterSelector.h"

#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/prompts/FieldEditor.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/GraphicsButton.h"
#include "bramble_ui/widgets/GraphicsItemEditForm.h"

namespace {
constexpr int formHeight = 120;
constexpr int roomRow = 1;
constexpr int firstRoomHandle = 0x1009000;
}  // namespace

PanelCommon_FilterSelector::PanelCommon_FilterSelector(BasePanel* rootPanel, const QRectF& rect,
                                                       QGraphicsItem* parentItem)
    : BaseGridPanel(rootPanel, rect, parentItem, 6, 2) {
    setHeaderHeight(formHeight);
    setFooterHeight(iconButtonSize);
}

void PanelCommon_FilterSelector::build() {
    form_ = new GraphicsItemEditForm(headerRegion()->rect(), headerRegion());
    form_->setSectionHeadersVisible(false);
    addRows(form_, {{.id = roomRow, .section = "fence_room", .label = tr("Room"), .value = 0, .encoder = 0}});
    form_->setTitle(tr("Work Space"));
    editor_ = new FieldEditor(form_, this);
    connect(editor_, &FieldEditor::edited, this, [this](const QVariant&, const QVariant& choice) {
        // Choice 0 is Global and is kept as handle 0; choice 3 is the third room, 0x1009000 + 3 -
        // 1 = 0x1009002.
        fenceRoom_ = choice.toInt() == 0 ? 0 : firstRoomHandle + choice.toInt() - 1;
    });

    const qreal right = footerRegion()->width() - iconButtonSize;
    addIconButton(this, footerRegion(), {right - iconButtonSize, 0},
                  {":/images/icons/ok.png", tr("Ok"), "ok", "Filter Ok"});
    addIconButton(this, footerRegion(), {right, 0},
                  {":/images/icons/cancel.png", tr("Cancel"), "cancel", "Filter Cancel"});
}

void PanelCommon_FilterSelector::setFilterNames(const QStringList& names) {
    // Six rows by two columns hold 12 names; a thirteenth brings a third column, which stays for
    // later, shorter lists.
    if (rows() * columns() < names.size()) setColumns(columns() + 1);
    clearItems();
    // The member is emptied before the buttons are destroyed, so it never holds a dead pointer.
    qDeleteAll(std::exchange(filterButtons_, {}));
    for (int index = 0; index < names.size(); ++index) {
        auto* const button = new GraphicsButton({}, mainRegion(), names[index], index);
        button->setMode(GraphicsButton::Mode::Radio);
        connect(button, &GraphicsButton::buttonDown, this, &BasePanel::buttonDown);
        filterButtons_.append(button);
        appendItem(button);
    }
    relayout();
}

void PanelCommon_FilterSelector::setSelection(int fenceRoom, int filterIndex) {
    fenceRoom_ = fenceRoom;
    filterIndex_ = filterIndex;
    for (GraphicsButton* button : std::as_const(filterButtons_)) {
        button->setDown(button->buttonValue() == filterIndex, true);
    }
}

void PanelCommon_FilterSelector::activate(QVariant context) {
    BasePanel::activate(context);
    editor_->lightEncoders();
    if (isVisible()) return;  // a message above it has closed: what was chosen stays
    const QStringList rooms = RoomApi::roomNames();
    // Handle 0x1009002 gives room 2 and so row value 3. Handle 0 gives a negative number, and a
    // room beyond the present list fails the upper test; both end as Global.
    const int room = fenceRoom_ - firstRoomHandle;
    if (room < 0 || room >= rooms.size()) fenceRoom_ = 0;
    form_->clearEditedFlags();  // what was cancelled is forgotten, and what was confirmed is in force
    form_->setPropertyOptions(roomRow, QStringList(tr("Global")) + rooms);
    form_->setPropertyRange(roomRow, 0, static_cast<int>(rooms.size()));
    form_->setPropertyValue(roomRow, fenceRoom_ == 0 ? 0 : room + 1);
}

void PanelCommon_FilterSelector::encoderTick(QVariant encoder, int ticks) { editor_->encoderTick(encoder, ticks); }

void PanelCommon_FilterSelector::buttonDown(QVariant value) {
    // The words are tested before the number, because a word read by toInt gives 0, which is the
    // first filter.
    if (sameId(value, "cancel")) {
        emit fenceAndFilterSelectionCancelled();
    } else if (sameId(value, "ok")) {
        emit fenceAndFilterSelected(fenceRoom_, filterIndex_, fenceRoom_ != 0);
    } else if (value.toInt() >= 0 && value.toInt() < filterButtons_.size()) {
        filterIndex_ = value.toInt();
    }
}
