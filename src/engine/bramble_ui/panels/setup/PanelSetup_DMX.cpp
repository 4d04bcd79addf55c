/*
 * Edits the universe offsets of the network protocols and the settings for incoming DMX. A table
 * joins most rows to a getter and a setter: activate copies the settings into the form and
 * applyButton copies them back, with the shift between stored and shown numbers undone. The
 * password and the priority are handled separately. Typed universes pass through isInReach before
 * the form gets them.
 */
#include "bramble_ui/panels/setup/PanelSetup_DMX.h"

#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/PatchApi.h"
#include "bramble_ui/facade/SettingsApi.h"
#include "bramble_ui/prompts/Prompt.h"
#include "core/Dmx.h"
#include "core/LogFileClass.h"

namespace {
// Row ids, which tie the form, the settings table and the handlers together. They have to stay
// distinct across both columns.
constexpr int quillnetRow = 4, artnetRow = 5, sacnRow = 6, priorityRow = 8, protocolRow = 9, universeRow = 10,
              pageRow = 11, memoryRow = 12, modeRow = 13, securedRow = 21, keyRow = 22;

// Shown is stored plus shownAbove, and applying subtracts it again. An offset stored as 0 appears
// as 1, and one stored as -1 appears as 0, which the offset rows label "Off".
struct NumberSetting {
    int row;
    int (*get)();
    void (*set)(int);
    int shownAbove = 0;  ///< people count from 1
};
constexpr NumberSetting numberSettings[] = {
    {quillnetRow, SettingsApi::quillnetOffset, SettingsApi::setQuillnetOffset, 1},
    {sacnRow, SettingsApi::e131Offset, SettingsApi::setE131Offset, 1},
    {securedRow, SettingsApi::securesACNOffset, SettingsApi::setSecuresACNOffset, 1},
    {artnetRow, SettingsApi::artnetOffset, SettingsApi::setArtnetOffset, 1},
    {pageRow, SettingsApi::dmxInPage, SettingsApi::setDMXInPage},
    {memoryRow, SettingsApi::dmxInOffset, SettingsApi::setDMXInOffset, 1},
    {protocolRow, SettingsApi::dmxInProtocol, SettingsApi::setDMXInProtocol},
    {universeRow, SettingsApi::dmxInUniverse, SettingsApi::setDMXInUniverse, 1},
    {modeRow, SettingsApi::dmxInMode, SettingsApi::setDMXInMode},
};
}  // namespace

void PanelSetup_DMX::build() {
    SetupFormPage::build();
    offerApplyAlone("Setup DMX Apply");
    // The limits come from the format itself. Rows that need a tighter range get it through
    // setPropertyRange after they are added.
    const auto addNumber = [this](int column, int row, const QString& section, const QString& label, int encoder,
                                  PanelFieldDataFormat format) {
        addRow(column, {.id = row,
                        .section = section,
                        .label = label,
                        .value = 0,
                        .format = format,
                        .minimum = static_cast<int>(PanelFieldDataFormatMinimum(format)),
                        .maximum = static_cast<int>(PanelFieldDataFormatMaximum(format)),
                        .encoder = encoder,
                        .entryButton = true});
    };
    // The format allows up to 65535, so the range is then cut to what the protocol offers. Zero
    // stays in the range because it means "Off".
    const auto addOffset = [&](int row, const QString& section, const QString& label, int encoder, int most) {
        addNumber(0, row, section, label, encoder, PanelFieldDataFormat::ZeroTo65535);
        form()->setPropertyRange(row, 0, most);
        form()->addPropertyChoice(row, 0, tr("Off"));
    };
    addOffset(quillnetRow, tr("Quillnet"), tr("Quillnet Universe Offset"), 0, quillnetUniverses);
    addOffset(artnetRow, tr("Artnet"), tr("Artnet Universe Offset"), 1, artnetUniverses);
    addOffset(sacnRow, tr("E1.31"), tr("E1.31 sACN Universe Offset"), 2, sacnUniverses);
    addOffset(securedRow, tr("ssACN"), tr("Brindle ssACN Universe Offset"), 3, sacnUniverses);
    // Gives back the typed value if it is accepted and an invalid QVariant if it is not.
    fields()->convert = [this](const QVariant& id, const QVariant& typed) {
        return isInReach(id.toInt(), typed.toInt()) ? typed : QVariant();
    };
    addRow(0, {.id = keyRow,
               .section = tr("ssACN Password"),
               .label = tr("Brindle ssACN Password"),
               .value = QString(),
               .format = PanelFieldDataFormat::HiddenText,
               .entryButton = true,
               .displayMode = PropertyDisplayMode::Masked});
    addNumber(0, priorityRow, tr("sACN"), tr("sACN Priority"), 5, PanelFieldDataFormat::OneTo200);

    const QString input = tr("DMX In");
    // The position in this list is the stored protocol number, with no shift. Zero has to remain
    // "Off", because the other input rows are enabled by a value other than 0.
    addChoice(1, protocolRow, input, tr("Input Protocol"), 0,
              {tr("Off"), tr("Quillnet"), tr("Artnet"), tr("E1.31 sACN"), tr("Brindle ssACN")});
    addNumber(1, universeRow, input, tr("Universe"), 1, PanelFieldDataFormat::ZeroTo65535);
    form()->setPropertyRange(universeRow, 0, inputUniverses);
    // The choices are left empty here and filled at each activate with the page names of that
    // moment.
    addChoice(1, pageRow, input, tr("Memory Page"), 2, {});
    addChoice(1, memoryRow, input, tr("Memory"), 3, {});
    form()->setPropertyRange(memoryRow, 1, MemoryApi::memoriesOnPage);
    addChoice(1, modeRow, input, tr("Mode"), 4, {tr("Slider"), tr("Button")});
    form()->setColumnTitle(0, tr("Network DMX"));
    form()->setColumnTitle(1, tr("DMX Input"));
}

/// For a universe that was typed; else the operator learns why not. The lights need those behind an offset too.
bool PanelSetup_DMX::isInReach(int row, int typed) {
    const EditableProperty& property = *form()->findProperty(row);
    // The format serves to pick out the universe rows. Other rows, such as the priority, are
    // accepted here without a check.
    if (property.format != PanelFieldDataFormat::ZeroTo65535) return true;
    const int highest = property.maximum.toInt();
    // An offset moves the whole block of used universes, so the last of them has to fit. With 5
    // typed and 3 universes in use, the last is 5 + 3 - 1 = 7. At least one universe is assumed
    // even if none is used. Zero and the input universe stand for themselves.
    const int last = typed == 0 || row == universeRow ? typed : typed + std::max(PatchApi::usedUniverseCount(), 1) - 1;
    if (last <= highest) return true;
    prompt().showMessage(tr("Universe %1 is out of reach: the highest is %2.").arg(last).arg(highest));
    return false;
}

void PanelSetup_DMX::activate(QVariant) {
    engineLog.Write("Enter PanelSetup_DMX ", LogCode::Setup);
    // Coming back to the page must not overwrite changes that have not been applied yet.
    if (isBeingEdited()) return;
    // The names have to be in place before the page number is shown in the row.
    setOptions(pageRow, memoryPageNames());
    for (const NumberSetting& setting : numberSettings) {
        form()->setPropertyValue(setting.row, setting.get() + setting.shownAbove);
    }
    // Follows the loop, which has already put the bare page number into this row.
    showPlace(pageRow, SettingsApi::dmxInPage());
    form()->setPropertyValue(keyRow, QString::fromUtf8(SettingsApi::securesACNKey()));
    form()->setPropertyValue(priorityRow, int{SettingsApi::sACNPriority()});
    // Called by hand so that the input rows are enabled or disabled to match the protocol just
    // loaded.
    editFormPropertyEdited(protocolRow, number(protocolRow));
}

void PanelSetup_DMX::editFormPropertyEdited(const QVariant& id, const QVariant& value) {
    if (id != protocolRow) return;
    for (const int row : {universeRow, pageRow, memoryRow, modeRow}) form()->setPropertyEnabled(row, value != 0);
}

void PanelSetup_DMX::applyButton() {
    // The key is written only if the operator changed it, so applying other rows leaves the stored
    // one alone.
    if (form()->isPropertyEdited(keyRow)) {
        SettingsApi::setSecuresACNKey(form()->propertyValue(keyRow).toString().toUtf8());
    }
    SettingsApi::setsACNPriority(static_cast<quint8>(number(priorityRow)));
    SettingsApi::changeDMXIn([this] {
        // Writes all rows of the table, including input rows that are disabled while the protocol
        // is "Off". The setters run inside the callback that changeDMXIn receives.
        for (const NumberSetting& setting : numberSettings) setting.set(number(setting.row) - setting.shownAbove);
    });
    // The form now agrees with the settings. While edited flags remained, activate could take the
    // page for one in the middle of an edit.
    form()->clearEditedFlags();
}
