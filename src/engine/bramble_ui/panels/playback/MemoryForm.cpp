/*
 * Edits a memory in a form whose first column holds the base properties and whose further columns
 * hold one action each. Every action has a block of row ids of the same size, so an id can be
 * turned into its action and back. Showing removes the old action rows and builds new ones to
 * match the memory, then fills the base properties; applying writes the rows back. Adding or
 * deleting an action changes the stored memory at once, and the unsaved rows of the other actions
 * are carried over to the rebuilt form.
 */
#include "bramble_ui/panels/playback/MemoryForm.h"

#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/panels/common/ActionRows.h"
#include "bramble_ui/prompts/FieldEditor.h"

namespace {
// Shown at first, and taken again when a negative priority is typed.
constexpr int defaultPriority = 7;
/// The triggers up to this one are the bump's; the others need a level.
constexpr int bumpOnTrigger = 1;
/// Rows on these step only by touch, for the console has four encoders.
constexpr int fifthEncoder = 4;
constexpr int sixthEncoder = 5;
}  // namespace

MemoryForm::MemoryForm(GraphicsItemEditForm& form, FieldEditor& editor) : QObject(&form), form_(form) {
    MemoryRows::add(form, MemoryRows::Times::belowBumpMode);
    form.addProperty({.id = priority,
                      .label = tr("Priority"),
                      .value = defaultPriority,
                      .format = PanelFieldDataFormat::OptionalOneTo10,
                      .minimum = 1,
                      .maximum = 10,
                      .encoder = fifthEncoder,
                      .entryButton = true});
    // A copy of the row for bump off, which MemoryRows::add() must have made already; only what
    // differs is replaced.
    EditableProperty delay = *form.findProperty(MemoryRows::bumpOff);
    delay.id = bumpOffDelay;
    delay.label = tr("Bump Off Delay");
    delay.encoder = 2;
    form.addProperty(delay);
    form.setColumnTitle(0, tr("Base Properties"));
    // Called by hand so that the rows that depend on the bump mode start out enabled or disabled
    // to match.
    propertyEdited(MemoryRows::bumpMode);

    editor.convert = [](const QVariant& id, const QVariant& typed) -> QVariant {
        // A priority of -1 becomes 7; other input, a priority of 3 included, goes through
        // MemoryRows::converted().
        return id == priority && typed.toInt() < 0 ? defaultPriority : MemoryRows::converted(id, typed);
    };
    connect(&editor, &FieldEditor::edited, this, &MemoryForm::propertyEdited);
}

ActionRows MemoryForm::actionRows(int action) const { return {form_, firstRowOf(action), ActionRows::Owner::memory}; }

// Keeps dependent rows in step with the row that was edited. It is also called after the form is
// filled by code, as the enabling depends on the values then shown.
void MemoryForm::propertyEdited(const QVariant& id) {
    if (id == MemoryRows::bumpMode) {
        const int mode = form_.propertyValue(MemoryRows::bumpMode).toInt();
        form_.setPropertyEnabled(MemoryRows::radioGroup, mode == MemoryBump::radio);
        form_.setPropertyEnabled(bumpOffDelay, mode == MemoryBump::timed);
    } else if (id.toInt() >= firstRowOf(0)) {
        // Whole division finds the action: with ids counted from firstRowOf(0), those below
        // rowsPerAction give 0 and the next block gives 1.
        const int action = (id.toInt() - firstRowOf(0)) / rowsPerAction;
        const int first = firstRowOf(action);
        // "Bump Off" (0) and "Bump On" (1) need no level; from "On Value" (2) on, the row can be
        // edited.
        form_.setPropertyEnabled(first + triggerValue, form_.propertyValue(first + trigger).toInt() > bumpOnTrigger);
        actionRows(action).propertyEdited(id);
    }
}

bool MemoryForm::show(int page, int memory) {
    // First, because adding a row sets the title.
    showActions(page, memory, MemoryApi::memoryData(page, memory).actionCount);
    return showProperties(page, memory);
}

bool MemoryForm::showProperties(int page, int memory) {
    MemoryData data = MemoryApi::memoryData(page, memory);
    const bool isRecorded = data.isRecorded;
    if (!isRecorded) {
        data = {.name = "--" + tr("No Memory Selected") + "--",
                .bumpMode = MemoryBump::momentary,
                .priority = form_.propertyValue(priority).toInt()};
    }
    MemoryRows::show(form_, data);
    form_.setPropertyValue(priority, data.priority);
    form_.setPropertyValue(bumpOffDelay, data.bumpOffDelay);
    propertyEdited(MemoryRows::bumpMode);
    MemoryRows::showTitle(form_, page, memory);
    return isRecorded;
}

void MemoryForm::addAction(int page, int memory) {
    MemoryApi::addMemoryAction(page, memory);
    // No action has the index actionCount_, so nothing is dropped and all shown rows are kept.
    showKeepingActions(page, memory, actionCount_);
    // By now the count includes the new action. Action n stands in column n + 1, so the count is
    // the column of the last one.
    form_.selectColumn(actionCount_);
}

void MemoryForm::deleteShownAction(int page, int memory) {
    const int action = form_.currentColumn() - 1;
    // Column 0 holds the base properties and gives -1, so there is nothing to delete.
    if (action < 0) return;
    MemoryApi::removeMemoryAction(page, memory, action);
    showKeepingActions(page, memory, action);
}

/// The rows of all actions but one stay as they are; those behind it move up.
void MemoryForm::showKeepingActions(int page, int memory, int gone) {
    // Holds copies, since show() removes the rows themselves.
    QMap<int, EditableProperty> kept;
    for (int action = 0; action < actionCount_; ++action) {
        if (action == gone) continue;
        for (int row = 0; row <= trigger; ++row)
            kept[firstRowOf(action - (action > gone)) + row] = *form_.findProperty(firstRowOf(action) + row);
    }
    show(page, memory);
    // Puts the operator's values back over the stored ones, with their edit marks, so that unsaved
    // changes are still known as such.
    for (const auto& [id, row] : kept.asKeyValueRange()) form_.setPropertyValue(id, row.value, row.edited);
    // One id from each block is enough to set its trigger value's state again, now that the values
    // are back.
    for (int action = 0; action < actionCount_; ++action) propertyEdited(firstRowOf(action) + ActionRows::rowCount - 1);
}

void MemoryForm::showActions(int page, int memory, int count) {
    const int column = form_.currentColumn();
    // Uses the old count, so it must run before actionCount_ changes.
    for (int row = firstRowOf(actionCount_) - 1; row >= firstRowOf(0); --row) form_.removeProperty(row);
    actionCount_ = count;
    for (int action = 0; action < count; ++action) {
        addActionColumn(action);
        const std::optional<MacroEntryClass> entry = MemoryApi::memoryAction(page, memory, action);
        // An action that can't be read keeps its column with the default values.
        if (!entry) continue;
        form_.setPropertyValue(firstRowOf(action) + trigger, entry->condition);
        form_.setPropertyValue(firstRowOf(action) + triggerValue, entry->level);
        propertyEdited(firstRowOf(action) + trigger);
        actionRows(action).show(entry->macro);
    }
    // The column chosen before the rebuild is selected again, or the last one if there are fewer
    // now: column 3 becomes 2 when two actions are left.
    form_.selectColumn(std::min(column, count));
}

void MemoryForm::addActionColumn(int action) {
    const int column = action + 1;
    const int first = firstRowOf(action);
    // The position in this list is the stored condition, and bumpOnTrigger counts on the first
    // two, so the order must stay.
    const QStringList triggers{tr("Bump Off"),   tr("Bump On"),      tr("On Value"),     tr("Off Value"),
                               tr("Up Through"), tr("Down Through"), tr("Pass Through"), tr("Value Change")};
    form_.addProperty({.id = first + trigger,
                       .section = tr("Trigger"),
                       .sectionOrder = 1,
                       .label = tr("Trigger"),
                       .value = bumpOnTrigger,
                       .minimum = 0,
                       .maximum = static_cast<int>(triggers.size()) - 1,
                       .encoder = fifthEncoder,
                       .options = triggers},
                      column);
    form_.addProperty({.id = first + triggerValue,
                       .section = tr("Trigger"),
                       .sectionOrder = 2,
                       .label = tr("Value"),
                       .value = 0,
                       .format = PanelFieldDataFormat::ZeroTo100,
                       .minimum = 0,
                       .maximum = 100,
                       .encoder = sixthEncoder,
                       .entryButton = true},
                      column);
    actionRows(action).add(column, 3);
    form_.setColumnTitle(column, tr("Action %1").arg(column));
}

void MemoryForm::apply(int page, int memory) const {
    const auto value = [this](int row) { return form_.propertyValue(row); };
    MemoryRows::store(form_, page, memory);
    MemoryApi::setMemoryPriority(page, memory, value(priority).toInt());
    MemoryApi::setMemoryBumpOffDelay(page, memory, value(bumpOffDelay).toDouble());

    for (int action = 0; action < actionCount_; ++action) {
        // Starts from the stored entry, so parts of it that have no row survive. The rows must
        // have been filled from this same memory, since actionCount_ is that of the last one
        // shown.
        std::optional<MacroEntryClass> entry = MemoryApi::memoryAction(page, memory, action);
        if (!entry) continue;
        entry->condition = value(firstRowOf(action) + trigger).toInt();
        entry->level = value(firstRowOf(action) + triggerValue).toInt();
        // The rows can't show every macro, so one that they didn't change stays whole.
        if (const ActionRows rows = actionRows(action); rows.isEdited()) entry->macro = rows.appliedTo(entry->macro);
        MemoryApi::setMemoryAction(page, memory, action, *entry);
    }
}
