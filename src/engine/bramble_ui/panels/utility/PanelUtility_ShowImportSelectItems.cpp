/*
 * Lists the entries of a show file as an indented tree, lets the operator mark them and imports
 * the marked handles. The tree is a flat vector in file order: an item's level gives its depth,
 * and the items that follow one level deeper are its children. loadItems() fills it once for each
 * source file; after that the buttons change only flags and current_, and updateListText() redraws
 * text and buttons from them. current_ indexes the whole vector, not the visible rows, so moving
 * and drawing first translate it through visibleRows().
 */
#include "bramble_ui/panels/utility/PanelUtility_ShowImportSelectItems.h"

#include "bramble_ui/panels/setup/PanelSetup.h"
#include "bramble_ui/panels/utility/ListParts.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/prompts/Prompt.h"
#include "bramble_ui/widgets/Resources.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
constexpr int shownRows = 23;

QString iconPath(const char* name) { return QString(":/images/icons/%1.png").arg(name); }

void setFace(GraphicsButton* button, const QString& text, const char* icon) {
    button->setText(text);
    button->setPixmap(ui::icon(iconPath(icon)));
}
}  // namespace

void PanelUtility_ShowImportSelectItems::build() {
    mainRegion()->setBrush(theme().backgroundColor);
    text_ = addListText(this);
    const auto addButton = [this](int place, const char* icon, const QString& text, const char* value) {
        // The left edge is the main region's full width, so the buttons stand beside the region,
        // in the column borrowed from the set-up screen.
        return addIconButton(this, mainRegion(), QPointF(mainWidth(), place * iconButtonSize),
                             {iconPath(icon), text, value});
    };
    addButton(0, "arrow_up", tr("Up"), "up");
    addButton(1, "arrow_down", tr("Down"), "down");
    expand_ = addButton(3, "chase_forward", tr("Expand"), "expand-collapse");
    all_ = addButton(4, "check_all", tr("All"), "all-none");
    select_ = addButton(5, "check_include", tr("Select"), "select-deselect");
    addButton(6, "ok", tr("Import"), "IMPORT");
    addButton(7, "cancel", tr("Cancel"), "CANCEL");
}

// Whoever hides it, be it with the whole page, Exit and Lock come back.
QVariant PanelUtility_ShowImportSelectItems::itemChange(GraphicsItemChange change, const QVariant& value) {
    if (change == ItemVisibleHasChanged) {
        if (auto* const setup = qobject_cast<PanelSetup*>(rootPanel())) setup->showOwnButtons(!value.toBool());
    }
    return BasePanel::itemChange(change, value);
}

void PanelUtility_ShowImportSelectItems::setSourceFile(const QString& path) {
    sourceFile_ = path;
    isLoaded_ = false;
}

void PanelUtility_ShowImportSelectItems::activate(QVariant) {
    // The flag is raised as it is read, so another activation leaves items_ alone until
    // setSourceFile() lowers it.
    if (!std::exchange(isLoaded_, true)) loadItems();
}

void PanelUtility_ShowImportSelectItems::loadItems() {
    const ImportApi::Contents contents = ImportApi::contentsOf(sourceFile_);
    items_.clear();
    current_ = 0;
    for (const ImportApi::Entry& entry : contents.entries) {
        // Whether an item has children is known only when its successor arrives. Levels 1, 2, 2, 1
        // give children to the first alone; the last item keeps false.
        if (!items_.empty()) items_.back().hasChildren = entry.level > items_.back().level;
        items_.push_back({entry});
        // Levels 0 and 1 are in sight from the start, deeper ones only once their parent is
        // expanded.
        items_.back().visible = entry.level < 2;
    }
    updateListText();
    // Comes after updateListText(), which would overwrite the message but is still needed to set
    // the buttons.
    if (!contents.error.isEmpty()) text_->setPlainText(contents.error);
}

std::vector<int> PanelUtility_ShowImportSelectItems::visibleRows() const {
    std::vector<int> rows;
    for (int row = 0; row < std::ssize(items_); ++row) {
        if (items_[row].visible) rows.push_back(row);
    }
    return rows;
}

void PanelUtility_ShowImportSelectItems::moveCurrent(int steps) {
    const std::vector<int> rows = visibleRows();
    if (rows.empty()) return;
    // With visible rows 0, 1 and 4 and current_ at 1, the place is 1; one step down gives row 4,
    // and larger steps stop there as well.
    const auto place = std::ranges::lower_bound(rows, current_) - rows.begin();
    current_ = rows[std::clamp<std::ptrdiff_t>(place + steps, 0, std::ssize(rows) - 1)];
    updateListText();
}

void PanelUtility_ShowImportSelectItems::markChildren(bool ImportListItem::*flag, bool value) {
    // The run ends at the first item that isn't exactly one level deeper. From a level 1 item
    // followed by levels 2, 2, 1, two items are changed.
    for (int row = current_ + 1; row < std::ssize(items_) && items_[row].level == items_[current_].level + 1; ++row) {
        items_[row].*flag = value;
    }
}

void PanelUtility_ShowImportSelectItems::buttonDown(QVariant value) {
    // Hidden before the import, so a question or error message appears when the panel has already
    // gone. Cancel leaves the marks as they are.
    if (value == "IMPORT" || value == "CANCEL") setPanelVisible(false);
    if (value == "IMPORT") return importSelected();
    if (value == "up" || value == "down") return moveCurrent(value == "up" ? -1 : 1);
    // Needed before items_[current_] is touched, because current_ is 0 even in an empty list.
    if (items_.empty()) return;
    ImportListItem& item = items_[current_];
    if (value == "select-deselect") {
        item.selected = !item.selected;
        markChildren(&ImportListItem::selected, item.selected);
    } else if (value == "expand-collapse") {
        item.expanded = !item.expanded;
        markChildren(&ImportListItem::visible, item.expanded);
    } else if (value == "all-none") {
        // One unmarked item is enough to mark all, including those out of sight; only a fully
        // marked list is cleared.
        const bool selected = !isAllSelected();
        for (ImportListItem& each : items_) each.selected = selected;
    }
    updateListText();
}

void PanelUtility_ShowImportSelectItems::importSelected() {
    std::vector<quint32> handles;
    for (const ImportListItem& item : items_) {
        if (item.selected) handles.push_back(item.handle);
    }
    // Holds copies of the path and the handles and no pointer to the panel, since it may run
    // later, when the question is answered.
    const auto take = [path = sourceFile_, handles] {
        const QString error = ImportApi::importShowItems(path, handles);
        if (!error.isEmpty()) prompt().showMessage(error);
    };
    int memories = 0;
    QStringList questions;
    for (const ImportListItem& item : items_) {
        if (!item.selected || !item.replaces) continue;
        // Replaced items of level 2 are only counted and share one question; others are asked
        // about by name. Three memories and one named item give two lines, but a single answer
        // covers them.
        if (item.level == 2) {
            ++memories;
        } else {
            questions += tr("This replaces \"%1\" of the open show. Import it?").arg(item.text);
        }
    }
    if (memories == 1) questions += tr("This replaces a memory of the open show. Import it?");
    if (memories > 1) questions += tr("This replaces %1 memories of the open show. Import them?").arg(memories);
    questions.isEmpty() ? take() : prompt().askYesNo(this, questions.join('\n'), take);
}

void PanelUtility_ShowImportSelectItems::updateListText() {
    const std::vector<int> rows = visibleRows();
    const auto place = std::ranges::lower_bound(rows, current_) - rows.begin();
    // The list scrolls only when the current row would fall below the last line: place 22 still
    // starts at 0, place 30 starts at 8 and is drawn last.
    const auto first = std::max<std::ptrdiff_t>(place - (shownRows - 1), 0);
    QString html = "<html>";
    for (auto line = first; line < first + shownRows; ++line) {
        // Missing rows still get their line break, which keeps the count below at the same height.
        if (line < std::ssize(rows)) {
            const ImportListItem& item = items_[rows[line]];
            html += QString("<font color=\"%1\">")
                        .arg(line == place   ? "red"
                             : item.selected ? "yellow"
                                             : "white") +
                    (item.selected ? "&gt;" : "") + QString("&nbsp;").repeated(8 * item.level) +
                    (item.hasChildren && !item.expanded ? "+ " : "") +
                    elidedForList(text_, item.text, QString(8 * item.level, ' ') + ">+ ").toHtmlEscaped() + "</font>";
        }
        html += "<br>";
    }
    const auto count = std::ranges::count_if(items_, &ImportListItem::selected);
    text_->setHtml(html + "<br>" + QString::number(count) + " " +
                   (count == 1 ? tr("item selected") : tr("items selected")) + "</html>");
    updateButtons();
}

void PanelUtility_ShowImportSelectItems::updateButtons() {
    const bool isAll = isAllSelected();
    setFace(all_, isAll ? tr("None") : tr("All"), isAll ? "check_none" : "check_all");
    // An empty list is treated as one default item, which gives Select and Expand and hides the
    // Expand button.
    const ImportListItem item = items_.empty() ? ImportListItem() : items_[current_];
    setFace(select_, item.selected ? tr("Deselect") : tr("Select"), item.selected ? "check_exclude" : "check_include");
    setFace(expand_, item.expanded ? tr("Collapse") : tr("Expand"),
            item.expanded ? "chase_backwards" : "chase_forward");
    expand_->setVisible(item.hasChildren);
}
