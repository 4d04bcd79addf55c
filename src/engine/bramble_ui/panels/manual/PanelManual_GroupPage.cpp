/*
 * Fills a grid of cells with one page of group ids and selects the group that is touched.
 * Everything that changes the view ends in turnPages(), which lists the ids anew, limits the page
 * to what exists and refills the cells. User groups count upwards from 0, while type and recent
 * groups count downwards from their first id. Both a choice and Cancel emit groupSelectComplete.
 */
#include "bramble_ui/panels/manual/PanelManual_GroupPage.h"

#include "bramble_ui/facade/PaletteApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/panels/common/PaletteCell.h"
#include "bramble_ui/panels/manual/ToolKeys.h"

PanelManual_GroupPage::PanelManual_GroupPage(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BaseGridPanel(rootPanel, rect, parentItem, 6, 10) {
    setHintControlId(2);
    setFooterHeight(iconButtonSize);
}

void PanelManual_GroupPage::build() {
    cells_ = addPaletteCells(*this, [this](int group) {
        SelectionApi::selectGroup(group);
        emit groupSelectComplete();
    });
    BaseGridPanel::build();
    // The pop-up covers the side buttons, which turn the pages of other panels.
    backButton_ = addIconButton(this, footerRegion(), {0, 0}, {":/images/icons/arrow_up.png", {}, "-"});
    forwardButton_ =
        addIconButton(this, footerRegion(), {iconButtonSize, 0}, {":/images/icons/arrow_down.png", {}, "+"});
    addIconButton(this, footerRegion(), {footerRegion()->width() - iconButtonSize, 0},
                  {":/images/icons/cancel.png", tr("Cancel"), "cancel", "Group Page Cancel"});
}

void PanelManual_GroupPage::activate(QVariant context) {
    BasePanel::activate(context);
    lightToolEncoders(false);
    // Turning by 0 pages refills the cells and pulls the remembered page back if there are fewer
    // groups now.
    turnPages(0);
}

void PanelManual_GroupPage::buttonDown(QVariant value) {
    if (sameId(value, "cancel")) emit groupSelectComplete();
    if (sameId(value, "+")) pageForward(1);
    if (sameId(value, "-")) pageBack(1);
}

// A step of -1 makes three type groups firstType, firstType - 1 and firstType - 2, placed after
// the four fixed ones.
QList<int> PanelManual_GroupPage::groups() const {
    QList<int> ids;
    const auto append = [&ids](int first, int step, int count) {
        for (int n = 0; n < count; ++n) ids += first + n * step;
    };
    if (groupType_ == userGroups) {
        append(0, 1, usedSlots(PaletteApi::userPalettes(Family::intensity)));
    } else if (groupType_ == typeGroups) {
        ids = {GroupId::all, GroupId::none, GroupId::even, GroupId::odd};
        append(GroupId::firstType, -1, SelectionApi::fixtureTypeGroupCount());
    } else {
        append(GroupId::firstRecent, -1, SelectionApi::previousGroupCount());
    }
    return ids;
}

void PanelManual_GroupPage::turnPages(int pages) {
    const QList<int> ids = groups();
    // With 60 cells, 60 groups give 59 / 60 = 0 and 61 give 60 / 60 = 1. The lower limit keeps an
    // empty list on page 0.
    lastPage_ = static_cast<int>(std::max<qsizetype>(ids.size() - 1, 0) / cells_.size());
    // A reference, so that the new page is remembered for this kind. The arrow keys below depend
    // on it and on lastPage_.
    int& page = pages_[groupType_];
    page = std::clamp(page + pages, 0, lastPage_);
    backButton_->setVisible(canPageBack());
    forwardButton_->setVisible(canPageForward());
    for (qsizetype place = page * cells_.size(); GraphicsButton * cell : std::as_const(cells_)) {
        // The bounds test must come first, as it guards ids[place]. A group that does not exist
        // keeps its place as a hidden cell, so the others do not move up.
        cell->setVisible(place < ids.size() && SelectionApi::groupExists(ids[place]));
        if (place >= ids.size()) continue;
        const int id = ids[place++];
        cell->setButtonValue(id);
        const QString name = SelectionApi::groupName(id);
        showOnCell(*cell, name, theme().groupColor);
        // Has to follow showOnCell() so that the full name is the text that stays.
        if (id < 0) cell->setText(name);
    }
}
