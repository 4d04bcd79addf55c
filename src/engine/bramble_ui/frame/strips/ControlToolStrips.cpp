/*
 * Fills two tool strips, one with the encoder banks of the current family and one with its running
 * effects. For the banks, refresh rebuilds the tools and restores the bank last chosen for that
 * family, while bankReported records each choice that the strip announces. The console's family
 * keys step through the banks by way of buttonDown.
 */
#include "bramble_ui/frame/strips/ControlToolStrips.h"

#include "bramble_ui/facade/EffectApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"

namespace {
constexpr const char* compactBankIcons[] = {
    ":/images/icons/dervan_control_int.png",
    ":/images/icons/dervan_control_col.png",
    ":/images/icons/dervan_control_pos.png",
    ":/images/icons/dervan_control_shape.png",
};

// Breaks at the first blank only; a name without one, or with one at the very start, stays as it
// is.
QString inTwoLines(QString name) {
    if (const qsizetype blank = name.indexOf(' '); blank > 0) name[blank] = '\n';
    return name;
}
}  // namespace

EncoderPageSelectToolStrip::EncoderPageSelectToolStrip(const QRectF& rect, QGraphicsItem* parent, const QVariant& id)
    : ToolStrip(rect, parent, id) {
    setTitle(editionFlag ? tr("Attribute Bank") : tr("Wheel Bank"));
    connect(this, &ToolStrip::toolActivated, this, &EncoderPageSelectToolStrip::bankReported);
    // Zero stands for no bank reported, so the next refresh selects the bank again even if it is
    // the same.
    connect(facadeCore, &FacadeCore::activeAttributesChanged, this, [this] { reportedBank_ = 0; });
}

void EncoderPageSelectToolStrip::bankReported(const QVariant&, const QVariant& bank) {
    reportedBank_ = selectedBanks_.at(consoleDisplay->encoderFamily) = bank.toInt();
    const ToolStripTool* const tool = findTool(bank);
    // The exchange stores the new bank while comparing the old one, so a bank reported twice in a
    // row is logged once.
    if (tool == nullptr || std::exchange(loggedBank_, reportedBank_) == reportedBank_) return;
    engineLog.Write(tr("Encoder Bank") + ' ' + tool->label, LogCode::Control);
}

void EncoderPageSelectToolStrip::refresh() {
    const int family = consoleDisplay->encoderFamily;
    Tools tools;
    for (const EncoderBank& bank : SelectionApi::encoderBanks(family)) {
        tools.push_back(
            ToolStripTool::sending(bank.id, inTwoLines(bank.name),
                                   editionFlag ? compactBankIcons[family] : ":/images/icons/four_encoders.png"));
    }
    setMainTools(std::move(tools));
    setColorScheme(family);
    if (mainTools().empty()) {
        reportedBank_ = 0;
        return;
    }
    auto bank = std::ranges::find(mainTools(), selectedBanks_.at(family), &ToolStripTool::id);
    // The remembered bank may not exist among the present ones; the first then takes its place.
    if (bank == mainTools().end()) bank = mainTools().begin();
    markTool(static_cast<int>(bank - mainTools().begin()));
    // Skipped when the bank is already reported, so that repeated refreshes do not send it again.
    if (bank->id != reportedBank_) selectTool(bank->id);
}

void EncoderPageSelectToolStrip::buttonDown(QVariant key) {
    // Family keys must have consecutive codes in the order of the families, starting at intensity.
    if (key.toInt() != ConsoleKey::intensity + consoleDisplay->encoderFamily || mainTools().empty()) return;
    const auto count = std::ssize(mainTools());
    const auto current = activeTool() != nullptr ? activeTool() - mainTools().data() : 0;
    // Adding count - 1 steps back without going negative: with four banks, Shift at the first
    // gives (0 + 3) % 4 = 3, the last.
    selectTool(mainTools()[(current + (consoleDisplay->shiftState() ? count - 1 : 1)) % count].id);
}

RunningEffectsToolStrip::RunningEffectsToolStrip(const QRectF& rect, QGraphicsItem* parent, const QVariant& id)
    : ToolStrip(rect, parent, id) {
    setSelectionMode(SelectionMode::ReleasableRadio);
    setTitle(tr("Running Effects"));
    addTool(ToolStripTool::sending(newEffect, tr("New Effect"), ":/images/icons/effects_add.png"), true);
}

void RunningEffectsToolStrip::setFamily(int family) {
    family_ = family;
    setColorScheme(family);
    refresh();
}

void RunningEffectsToolStrip::refresh() {
    QStringList descriptions;
    QList<int> effects;
    EffectApi::runningEffects(family_, descriptions, effects);
    Tools tools;
    for (qsizetype index = 0; index < effects.size(); ++index) {
        tools.push_back(ToolStripTool::sending(effects[index], descriptions[index], ":/images/icons/effects.png"));
        tools.back().isLabelFirst = true;  // they all have the same icon
    }
    // The one that the encoders shape.
    const auto chosen = std::ranges::find(tools, EffectApi::runningEffectHandle(family_), &ToolStripTool::id);
    // Worked out before the tools are moved away on the next line.
    const auto place = static_cast<int>(chosen - tools.begin());
    setMainTools(std::move(tools));
    markTool(place);
}
