/*
 * Shows the properties of the first selected light in a form and writes edited rows back to the
 * whole selection. Edits wait in the form, marked by its edited flags, until Apply sends them or
 * Cancel drops them; both end by clearing the flags and reading the selection again. The maker row
 * holds an index into gelLibraries_, and the colour row an index into that library, so each change
 * of maker has to refit the colour row. Opening a show file builds the rows anew.
 */
#include "bramble_ui/panels/manual/PanelManual_GlobalsTool.h"

#include "bramble_ui/facade/PatchApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/panels/manual/ToolKeys.h"

namespace {
// These values are the ids by which the form's rows are addressed.
enum Row { lightName, gelMaker, gelColor, room };
// Lies one below the first valid index. It stands for no gel maker, for the global room and, in
// showSelection(), for the missing first light.
constexpr int none = -1;
}  // namespace

PanelManual_GlobalsTool::PanelManual_GlobalsTool(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BaseSettingsPanel(rootPanel, rect, parentItem) {
    setHintControlId(5);
}

void PanelManual_GlobalsTool::build() {
    BaseSettingsPanel::build();
    addProperties();
    connect(facadeCore, &FacadeCore::showFileOpened, this, &PanelManual_GlobalsTool::addProperties);
    connect(facadeCore, &FacadeCore::activeAttributesChanged, this, [this] {
        // A hidden panel skips the work; activate() catches up.
        if (isVisible()) showSelection();
    });
}

void PanelManual_GlobalsTool::addProperties() {
    QStringList makers;
    gelLibraries_.clear();
    for (const PalettePage& library : PaletteApi::paletteLibraries(Family::color)) {
        // Skipped for names and entries alike, which keeps both lists in step. With the libraries
        // A, the user's own and B, B gets index 1 in makers and in gelLibraries_.
        if (library.isUsers) continue;
        makers += library.name;
        gelLibraries_.append(library.entries);
    }
    form()->clearProperties();
    form()->addProperty(
        {.id = lightName, .section = tr("Label"), .label = tr("Light Name"), .value = QString(), .entryButton = true});
    // Two makers give the range -1 to 1, where -1 is the extra choice None.
    form()->addProperty({.id = gelMaker,
                         .section = tr("Color"),
                         .sectionOrder = 1,
                         .label = tr("Gel Manufacturer"),
                         .value = none,
                         .minimum = none,
                         .maximum = static_cast<int>(makers.size()) - 1,
                         .encoder = 0,
                         .options = makers});
    form()->addPropertyChoice(gelMaker, none, tr("None"));
    // The range of 0 to 0 is a placeholder. refreshGelRow() sets the real one once a maker is
    // known.
    form()->addProperty({.id = gelColor,
                         .section = tr("Color"),
                         .sectionOrder = 2,
                         .label = tr("Gel Color"),
                         .value = 0,
                         .minimum = 0,
                         .maximum = 0,
                         .encoder = 1,
                         .colorShown = true});
    // Only Global can be chosen until showSelection() brings in the rooms.
    form()->addProperty({.id = room,
                         .section = tr("Room"),
                         .sectionOrder = 3,
                         .label = tr("Room"),
                         .value = none,
                         .minimum = none,
                         .maximum = none,
                         .encoder = 2});
    form()->addPropertyChoice(room, none, tr("Global"));
    showSelection();
}

void PanelManual_GlobalsTool::activate(QVariant context) {
    BasePanel::activate(context);
    lightToolEncoders(false);
    // Reading the selection again here could disturb changes that still wait for Apply.
    if (!isBeingEdited()) showSelection();
}

void PanelManual_GlobalsTool::showSelection() {
    const QList<int> selected = SelectionApi::selectedFixtures();
    const LightProperties light = PatchApi::lightProperties(selected.value(0, none));
    // Light 12 alone gives "Edit Properties Light 12", and three lights give "Edit Properties for
    // 3 Different Lights".
    const QString which = selected.size() == 1
                              ? tr("Light") + QString(" %1").arg(light.number)
                              : tr("for") + QString(" %1 ").arg(selected.size()) + tr("Different Lights");
    form()->setTitle(selected.isEmpty() ? tr("No Fixtures Selected") : tr("Edit Properties") + ' ' + which);
    form()->setPropertyValue(lightName, light.name);
    form()->setPropertyOptions(room, light.rooms);
    // Three rooms give the range -1 to 2, with -1 for Global.
    form()->setPropertyRange(room, none, static_cast<int>(light.rooms.size()) - 1);
    form()->setPropertyValue(room, light.room);
    // Maker and colour only make sense together, so a waiting edit of either one keeps both from
    // being overwritten.
    if (!isGelEdited()) showGel(light.gel);
}

// A light stores only the look of its gel, so maker and colour are found by searching the
// libraries for it. If several hold the same look, the last of them is shown.
void PanelManual_GlobalsTool::showGel(Handle gel) {
    if (!gel) form()->setPropertyValue(gelMaker, none);
    for (int maker = 0; gel && maker < gelLibraries_.size(); ++maker) {
        const QList<PaletteEntry>& entries = gelLibraries_[maker];
        const auto found = std::ranges::find(entries, gel, &PaletteEntry::look);
        if (found == entries.end()) continue;
        form()->setPropertyValue(gelMaker, maker);
        form()->setPropertyValue(gelColor, static_cast<int>(found - entries.begin()));
    }
    refreshGelRow();
}

// None is -1, which lies outside the list, so value() returns an empty list. Callers rely on that
// to recognise that there are no colours to offer.
QList<PaletteEntry> PanelManual_GlobalsTool::gels() const {
    return gelLibraries_.value(form()->propertyValue(gelMaker).toInt());
}

bool PanelManual_GlobalsTool::isGelEdited() const {
    return form()->isPropertyEdited(gelMaker) || form()->isPropertyEdited(gelColor);
}

// Runs after every edit in the form as well as after showGel(), so it must cope with any maker,
// including None, for which the row is just disabled.
void PanelManual_GlobalsTool::refreshGelRow() {
    const QList<PaletteEntry> entries = gels();
    form()->setPropertyEnabled(gelColor, !entries.isEmpty());
    if (entries.isEmpty()) return;
    QStringList names;
    for (const PaletteEntry& entry : entries) names += entry.name;
    // The new maker may have fewer colours: index 40 in a library of 30 falls back to 0. This
    // comes before the colour is looked up below, which reads the index again.
    if (form()->propertyValue(gelColor).toInt() >= entries.size()) form()->setPropertyValue(gelColor, 0, isGelEdited());
    form()->setPropertyOptions(gelColor, names);
    form()->setPropertyRange(gelColor, 0, static_cast<int>(entries.size()) - 1);
    form()->setPropertyColor(gelColor, entries.value(form()->propertyValue(gelColor).toInt()).color);
}

void PanelManual_GlobalsTool::applyButton() {
    if (form()->isPropertyEdited(lightName)) {
        PatchApi::setSelectedFixturesName(form()->propertyValue(lightName).toString());
    }
    // With None chosen, gels() is empty and the look of a default PaletteEntry is sent.
    if (isGelEdited()) PatchApi::setSelectedFixturesGel(gels().value(form()->propertyValue(gelColor).toInt()).look);
    if (form()->isPropertyEdited(room)) PatchApi::setSelectedFixturesRoom(form()->propertyValue(room).toInt());
    cancelButton();
}

void PanelManual_GlobalsTool::cancelButton() {
    // The flags go first, because showSelection() leaves the gel rows alone while they are marked
    // as edited.
    form()->clearEditedFlags();
    showSelection();
}
