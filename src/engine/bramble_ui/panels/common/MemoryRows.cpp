/*
 * Lays out the rows of a memory form, fills them from a MemoryData and writes them back through
 * MemoryApi. `add` has to run before `show` and `store`, which address its rows by id. Page and
 * memory are indices from 0; the title alone counts from 1.
 */
#include "bramble_ui/panels/common/MemoryRows.h"

#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/widgets/GraphicsItemEditForm.h"

namespace {
constexpr double longestTime = 999;
}

void MemoryRows::add(GraphicsItemEditForm& form, Times place) {
    const auto addTime = [&](Id id, const QString& label, int encoder) {
        // `place` is used as the section's order. The bump section has order 2, so 1 puts the
        // times above it and 4 below.
        form.addProperty({.id = id,
                          .section = tr("Timing"),
                          .sectionOrder = static_cast<int>(place),
                          .label = label,
                          .value = 0.0,
                          .format = PanelFieldDataFormat::Seconds,
                          .minimum = 0.0,
                          .maximum = longestTime,
                          .encoder = encoder,
                          .entryButton = true,
                          .timeFormat = true});
    };
    form.addProperty({.id = name, .label = tr("Name"), .value = tr("Memory"), .entryButton = true});
    // The position of a text is stored as the bump mode, so the order must match the numbers of
    // MemoryBump, with `timed` last as the maximum.
    form.addProperty({.id = bumpMode,
                      .section = tr("Bump"),
                      .sectionOrder = 2,
                      .label = tr("Bump Mode"),
                      .value = 0,
                      .minimum = 0,
                      .maximum = int{MemoryBump::timed},
                      .encoder = 1,
                      .options = {tr("Momentary"), tr("Disabled"), tr("Toggle"), tr("Radio"), tr("Timed")}});
    form.addProperty({.id = radioGroup,
                      .section = tr("Bump"),
                      .sectionOrder = 2,
                      .label = tr("Radio Group"),
                      .value = QString(),
                      .entryButton = true});
    addTime(bumpOn, tr("Bump On"), 0);
    addTime(bumpOff, tr("Bump Off"), 3);
}

// Capitals make "a" and "A" the same radio group. Other rows keep what was typed.
QVariant MemoryRows::converted(const QVariant& id, const QVariant& typed) {
    return id.toInt() == radioGroup ? typed.toString().toUpper() : typed;
}

void MemoryRows::showTitle(GraphicsItemEditForm& form, int page, int memory) {
    // The memory with index 0 is titled 1.
    form.setTitle(tr("Memory") + ' ' + QString::number(memory + 1), MemoryApi::memoryPageName(page));
}

void MemoryRows::show(GraphicsItemEditForm& form, const MemoryData& memory) {
    form.setPropertyValue(name, memory.name);
    form.setPropertyValue(bumpMode, memory.bumpMode);
    form.setPropertyValue(radioGroup, memory.radioGroup);
    form.setPropertyValue(bumpOn, memory.bumpTime);
    form.setPropertyValue(bumpOff, memory.bumpOffTime);
}

// Writes all five rows, edited or not, so the form should have been filled by `show` first, or its
// starting values go to the memory.
void MemoryRows::store(const GraphicsItemEditForm& form, int page, int memory) {
    MemoryApi::setMemoryBumpTime(page, memory, form.propertyValue(bumpOn).toDouble());
    MemoryApi::setMemoryBumpOffTime(page, memory, form.propertyValue(bumpOff).toDouble());
    // The name is passed on by recording, so storing the form also records the memory.
    MemoryApi::recordMemory(page, memory, form.propertyValue(name).toString());
    MemoryApi::setMemoryRadioGroup(page, memory, form.propertyValue(radioGroup).toString());
    MemoryApi::setMemoryBumpMode(page, memory, form.propertyValue(bumpMode).toInt());
}
