/*
 * Shows a stretch of the DMX outputs as a grid and patches the selected lights from the output
 * that is pressed. outputPressed() goes straight to patchSelection(), or, if a light has several
 * parts, opens the part chooser and leaves the output in chosenOutput_ for it. scrollBy() moves
 * firstOutput_, which counts from 0, whereas the output handed to patching counts from 1. Apply
 * and Cancel reach PatchApi through buttonDown(), and deactivate() cancels as well.
 */
#include "bramble_ui/panels/manual/PanelManual_PatchTool.h"

#include "bramble_ui/facade/PatchApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/panels/manual/ToolKeys.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/Anchored.h"
#include "bramble_ui/widgets/GraphicsItemOutput.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
constexpr int partCount = 4;
constexpr int pageEncoder = 1;
constexpr int rowEncoder = 2;

// Counts the names that are not empty, as a null string equals an empty one: "Head", "", "Lamp",
// "" gives 2.
qsizetype partsIn(const QStringList& names) { return names.size() - names.count(QString()); }
}  // namespace

PanelManual_PatchTool::PanelManual_PatchTool(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BaseGridPanel(rootPanel, rect, parentItem, 4, 8) {
    setHintControlId(3);
    setRightWidth(iconButtonSize);
    mainRegion()->setBrush(theme().groupDark);
}

void PanelManual_PatchTool::build() {
    setColumnSpacing(0);
    setRowSpacing(0);
    for (int cell = 0; cell < rows() * columns(); ++cell) {
        outputs_ += new GraphicsItemOutput({}, mainRegion(), cell);
        // The connection carries the place in the grid, not an output number, and so stays right
        // when the grid is scrolled.
        connect(outputs_.last(), &GraphicsItemOutput::buttonPress, this, [this, cell] { outputPressed(cell); });
        appendItem(outputs_.last());
    }
    BaseGridPanel::build();
    const qreal bottom = rightRegion()->height() - iconButtonSize;
    addIconButton(this, rightRegion(), {0, 0},
                  {":/images/icons/do_not_enter.png", tr("Unpatch"), "unpatch", "Tool Unpatch"});
    addIconButton(this, rightRegion(), {0, bottom - iconButtonSize},
                  {":/images/icons/cancel.png", tr("Cancel"), "cancel", "Tool Cancel"});
    addIconButton(this, rightRegion(), {0, bottom}, {":/images/icons/ok.png", tr("Apply"), "done", "Tool Apply"});
    buildPartChooser();
}

void PanelManual_PatchTool::buildPartChooser() {
    partChooser_ = new GraphicsItemRoundedRect(mainRegion()->rect(), mainRegion());
    partChooser_->setBrush(theme().backgroundColor);
    partChooser_->setGlossVisible(false);
    (new GraphicsItemText(partChooser_, theme().font18px, tr("Which part?")))->setPos(theme().padding, theme().padding);
    // Runs once more than there are parts: the last button is Cancel, with the value -1. The
    // others have their text replaced before the chooser is shown.
    for (int place = 0; place <= partCount; ++place) {
        const QRectF area((mainWidth() - iconButtonSize) / 2.0, place * (iconButtonSize + 1), iconButtonSize,
                          iconButtonSize);
        auto* const button = new GraphicsButton(area, partChooser_, tr("Cancel"), place < partCount ? place : -1);
        if (place < partCount) partButtons_ += button;
        connect(button, &GraphicsButton::buttonDown, this, [this](const QVariant& part) {
            partChooser_->hide();
            if (part.toInt() >= 0) patchSelection(chosenOutput_, part.toInt());
        });
    }
    partChooser_->hide();
}

void PanelManual_PatchTool::activate(QVariant context) {
    BasePanel::activate(context);
    lightToolEncoders(true);
    // A scroll by nothing still clamps firstOutput_, in case the number of outputs has shrunk, and
    // fills the cells.
    scrollBy(0);
}

void PanelManual_PatchTool::deactivate() {
    BasePanel::deactivate();
    // The chooser is null until build() has run.
    if (partChooser_ != nullptr) partChooser_->hide();
    PatchApi::cancelPatch();
}

void PanelManual_PatchTool::refreshOutputs() {
    // Relies on getting no more entries than there are cells. If fewer come, the remaining cells
    // keep what they showed.
    for (int index = 0; const OutputCellData& data : PatchApi::outputs(firstOutput_, cellCount())) {
        GraphicsItemOutput& cell = *outputs_[index];
        cell.setOutputNumber(firstOutput_ + index++);
        cell.setFixture(data.fixture);
        cell.setAttributeName(data.attribute);
        cell.setLevel(data.level);
        cell.setSelected(data.isSelected);
        cell.setModified(data.isModified);
        cell.setFlagged(data.isParked);
    }
}

// The start that puts the last output in the last cell: 512 outputs on 32 cells give 480. With
// fewer outputs than cells it is 0.
int PanelManual_PatchTool::lastFirstOutput() const { return std::max(PatchApi::outputChannelCount() - cellCount(), 0); }

void PanelManual_PatchTool::scrollBy(int outputs) {
    firstOutput_ = std::clamp(firstOutput_ + outputs, 0, lastFirstOutput());
    refreshOutputs();
}

void PanelManual_PatchTool::encoderTick(QVariant encoder, int ticks) {
    if (encoder.toInt() == pageEncoder) scrollBy(ticks * cellCount());
    if (encoder.toInt() == rowEncoder) scrollBy(ticks * columns());
}

void PanelManual_PatchTool::outputPressed(int cell) {
    // From 1: with firstOutput_ at 32, cell 3 stands for output 36.
    chosenOutput_ = firstOutput_ + cell + 1;
    QStringList most;
    for (const int fixture : SelectionApi::selectedFixturesInOrder()) {
        const QStringList names = PatchApi::fixturePartNames(fixture);
        // The light with the most parts names the buttons; on a tie the earlier one in the
        // selection wins.
        if (partsIn(names) > partsIn(most)) most = names;
    }
    // Also the way out for an empty selection, where most has no entries to index.
    if (partsIn(most) <= 1) return patchSelection(chosenOutput_);
    // most is indexed unchecked, so a light with several parts must list partCount names, with
    // empty ones for parts it lacks.
    for (int part = 0; part < partCount; ++part) {
        partButtons_[part]->setText(most[part]);
        partButtons_[part]->setVisible(!most[part].isEmpty());
    }
    partChooser_->show();
}

void PanelManual_PatchTool::patchSelection(int output, std::optional<int> part) {
    for (const int fixture : SelectionApi::selectedFixturesInOrder()) {
        // The return value moves the output on for the next light: starting at 1, a return of 20
        // puts the second light at 21.
        output += part ? PatchApi::patchFixturePart(fixture, output, *part) : PatchApi::patchFixture(fixture, output);
    }
    refreshOutputs();
}

void PanelManual_PatchTool::buttonDown(QVariant value) {
    if (sameId(value, "unpatch")) {
        // Unpatching takes whole lights, so an open question about a part is dropped.
        partChooser_->hide();
        patchSelection(PatchApi::unpatched);
    } else if (sameId(value, "done")) {
        PatchApi::applyPatch();
        emit patchApplied();
    } else if (sameId(value, "cancel")) {
        PatchApi::cancelPatch();
        emit patchCancelled();
    }
}
