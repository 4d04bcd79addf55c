#include "bramble_ui/panels/playback/MemoryForm.h"

#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/panels/common/ActionRows.h"
#include "bramble_ui/prompts/FieldEditor.h"

namespace {
constexpr int defaultPriority = 7;
constexpr double longestTime = 999;
/// The triggers up to this one are the bump's; the others need a level.
constexpr int bumpOnTrigger = 1;
/// Rows on these step only by touch, for the console has four encoders.
constexpr int fifthEncoder = 4;
constexpr int sixthEncoder = 5;
}  // namespace

MemoryForm::MemoryForm(GraphicsItemEditForm& form, FieldEditor& editor) : QObject(&form), form_(form) {
    using enum PanelFieldDataFormat;
    const auto addTime = [&form](Row row, int order, const QString& label, int encoder) {
        form.addProperty(row, tr("Timing"), order, label, 0.0, Seconds, 0.0, longestTime, encoder, true, {}, 0, true);
    };
    form.addProperty({.id = name, .label = tr("Name"), .value = tr("Memory"), .entryButton = true});
    form.addProperty(priority, {}, 1, tr("Priority"), defaultPriority, OptionalOneTo10, 1, 10, fifthEncoder, true);
    form.addProperty(bumpMode, tr("Bump"), 2, tr("Bump Mode"), 0, {}, 0, int{MemoryBump::timed}, 1, false,
                     {tr("Momentary"), tr("Disabled"), tr("Toggle"), tr("Radio"), tr("Timed")});
    form.addProperty(radioGroup, tr("Bump"), 3, tr("Radio Group"), QString(), Text, {}, {}, -1, true);
    addTime(bumpOn, 4, tr("Bump On"), 0);
    addTime(bumpOff, 5, tr("Bump Off"), 3);
    addTime(bumpOffDelay, 6, tr("Bump Off Delay"), 2);
    form.setColumnTitle(0, tr("Base Properties"));
    propertyEdited(bumpMode);

    editor.convert = [](const QVariant& id, const QVariant& typed) -> QVariant {
        if (id == radioGroup) return typed.toString().toUpper();
        return id == priority && typed.toInt() < 0 ? defaultPriority : typed;
    };
    connect(&editor, &FieldEditor::edited, this, &MemoryForm::propertyEdited);
}

ActionRows MemoryForm::actionRows(int action) const { return {form_, firstRowOf(action), ActionRows::Owner::memory}; }

void MemoryForm::propertyEdited(const QVariant& id) {
    if (id == bumpMode) {
        const int mode = form_.propertyValue(bumpMode).toInt();
        form_.setPropertyEnabled(radioGroup, mode == MemoryBump::radio);
        form_.setPropertyEnabled(bumpOffDelay, mode == MemoryBump::timed);
    } else if (id.toInt() >= firstRowOf(0)) {
        const int action = (id.toInt() - firstRowOf(0)) / rowsPerAction;
        const int first = firstRowOf(action);
        form_.setPropertyEnabled(first + triggerValue, form_.propertyValue(first + trigger).toInt() > bumpOnTrigger);
        actionRows(action).propertyEdited(id);
    }
}

bool MemoryForm::show(int page, int memory) {
    MemoryData data = memory < 0 ? MemoryData() : MemoryApi::memoryData(page, memory);
    if (!data.isRecorded) {
        data = {.name = "--" + tr("No Memory Selected") + "--",
                .bumpMode = MemoryBump::momentary,
                .priority = form_.propertyValue(priority).toInt()};
    }
    form_.setPropertyValue(name, data.name);
    form_.setPropertyValue(priority, data.priority);
    form_.setPropertyValue(bumpMode, data.bumpMode);
    form_.setPropertyValue(radioGroup, data.radioGroup);
    form_.setPropertyValue(bumpOn, data.bumpTime);
    form_.setPropertyValue(bumpOff, data.bumpOffTime);
    form_.setPropertyValue(bumpOffDelay, data.bumpOffDelay);
    propertyEdited(bumpMode);
    showActions(page, memory, data.actionCount);
    // Last, because adding a row sets the title.
    form_.setTitle(MemoryApi::memoryPageName(page) + " " + tr("Memory") + QString(" %1").arg(memory + 1));
    return data.isRecorded;
}

void MemoryForm::addAction(int page, int memory) {
    MemoryApi::addMemoryAction(page, memory);
    showKeepingActions(page, memory, actionCount_);
    form_.selectColumn(actionCount_);
}

void MemoryForm::deleteShownAction(int page, int memory) {
    const int action = form_.currentColumn() - 1;
    if (action < 0) return;
    MemoryApi::removeMemoryAction(page, memory, action);
    showKeepingActions(page, memory, action);
}

/// The rows of all actions but one stay as they are; those behind it move up.
void MemoryForm::showKeepingActions(int page, int memory, int gone) {
    QMap<int, EditableProperty> kept;
    for (int action = 0; action < actionCount_; ++action) {
        if (action == gone) continue;
        for (int row = 0; row <= trigger; ++row)
            kept[firstRowOf(action - (action > gone)) + row] = *form_.findProperty(firstRowOf(action) + row);
    }
    show(page, memory);
    for (const auto& [id, row] : kept.asKeyValueRange()) form_.setPropertyValue(id, row.value, row.edited);
    for (int action = 0; action < actionCount_; ++action) propertyEdited(firstRowOf(action) + ActionRows::rowCount - 1);
}

void MemoryForm::showActions(int page, int memory, int count) {
    const int column = form_.currentColumn();
    for (int row = firstRowOf(actionCount_) - 1; row >= firstRowOf(0); --row) form_.removeProperty(row);
    actionCount_ = count;
    for (int action = 0; action < count; ++action) {
        addActionColumn(action);
        const std::optional<MacroEntryClass> entry = MemoryApi::memoryAction(page, memory, action);
        if (!entry) continue;
        form_.setPropertyValue(firstRowOf(action) + trigger, entry->condition);
        form_.setPropertyValue(firstRowOf(action) + triggerValue, entry->level);
        propertyEdited(firstRowOf(action) + trigger);
        actionRows(action).show(entry->macro);
    }
    form_.selectColumn(std::min(column, count));
}

void MemoryForm::addActionColumn(int action) {
    const int column = action + 1;
    const int first = firstRowOf(action);
    const QStringList triggers{tr("Bump Off"),   tr("Bump On"),      tr("On Value"),     tr("Off Value"),
                               tr("Up Through"), tr("Down Through"), tr("Pass Through"), tr("Value Change")};
    form_.addProperty(first + trigger, tr("Trigger"), 1, tr("Trigger"), bumpOnTrigger, {}, 0,
                      static_cast<int>(triggers.size()) - 1, fifthEncoder, false, triggers, column);
    form_.addProperty(first + triggerValue, tr("Trigger"), 2, tr("Value"), 0, PanelFieldDataFormat::ZeroTo100, 0, 100,
                      sixthEncoder, true, {}, column);
    actionRows(action).add(column, 3);
    form_.setColumnTitle(column, tr("Action %1").arg(column));
}

void MemoryForm::apply(int page, int memory) const {
    const auto value = [this](int row) { return form_.propertyValue(row); };
    MemoryApi::setMemoryBumpTime(page, memory, value(bumpOn).toDouble());
    MemoryApi::setMemoryBumpOffTime(page, memory, value(bumpOff).toDouble());
    MemoryApi::recordMemory(page, memory, value(name).toString());
    MemoryApi::setMemoryRadioGroup(page, memory, value(radioGroup).toString());
    MemoryApi::setMemoryBumpMode(page, memory, value(bumpMode).toInt());
    MemoryApi::setMemoryPriority(page, memory, value(priority).toInt());
    MemoryApi::setMemoryBumpOffDelay(page, memory, value(bumpOffDelay).toDouble());

    for (int action = 0; action < actionCount_; ++action) {
        std::optional<MacroEntryClass> entry = MemoryApi::memoryAction(page, memory, action);
        if (!entry) continue;
        entry->condition = value(firstRowOf(action) + trigger).toInt();
        entry->level = value(firstRowOf(action) + triggerValue).toInt();
        // The rows can't show every macro, so one that they didn't change stays whole.
        if (const ActionRows rows = actionRows(action); rows.isEdited()) entry->macro = rows.appliedTo(entry->macro);
        MemoryApi::setMemoryAction(page, memory, action, *entry);
    }
}
