/*
 * Creates the widgets of the surface model, registers them in controls_ by key, encoder and fader
 * index, and arranges them round the touch screen. The constructor makes the groups first and then
 * searches the finished widget tree, so lookups through controls_ work only after that search.
 * Layout is worked out afresh from the window and display sizes at each call and moves whole
 * groups, never single keys. The widgets belong to their Qt parent; the pointers kept here own
 * nothing.
 */
#include "bramble_ui/screen/SimulatedSurface.h"

#include "bramble_ui/frame/surface/SimulationEncoder.h"
#include "bramble_ui/frame/surface/SimulationSlider.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/Level.h"

namespace {
constexpr int placesInKeyColumn = 8;
/// The window's width holds the twenty faders and, between the tenth and the eleventh, two places for the centre keys.
constexpr int placesInFaderRow = 22;
// The height is also the upper bound in fitInto(), with leastHeight as the lower one.
constexpr QSize usualMinimum(1170, 800);
constexpr int leastHeight = 680;

struct MasterRow {
    ConsoleFaderId fader;
    ConsoleKeyCode topKey, bottomKey;
};
constexpr MasterRow masters[] = {
    {ConsoleFader::grandMaster, ConsoleKey::dbo, ConsoleKey::leftShift},
    {ConsoleFader::leftPlayback, ConsoleKey::leftBack, ConsoleKey::leftGo},
    {ConsoleFader::rightPlayback, ConsoleKey::rightBack, ConsoleKey::rightGo},
    {ConsoleFader::memoryMaster, ConsoleKey::blackout, ConsoleKey::rightShift},
};

constexpr std::pair<ConsoleKeyCode, const char*> legends[] = {
    {ConsoleKey::power, "power"},         {ConsoleKey::hold, "hold"},
    {ConsoleKey::dbo, "bo_variant_a"},    {ConsoleKey::blackout, "bo_variant_d"},
    {ConsoleKey::leftShift, "shift"},     {ConsoleKey::rightShift, "shift"},
    {ConsoleKey::leftBack, "pause"},      {ConsoleKey::rightBack, "pause"},
    {ConsoleKey::leftGo, "play"},         {ConsoleKey::rightGo, "play"},
    {ConsoleKey::intensity, "intensity"}, {ConsoleKey::color, "color"},
    {ConsoleKey::position, "position"},   {ConsoleKey::shape, "shape"},
    {ConsoleKey::release, "release"},     {ConsoleKey::help, "help"},
    {ConsoleKey::edit, "edit"},           {ConsoleKey::record, "record"},
};

// Bump and encoder keys get a text by their distance from the first code: bump1 + 4 reads 5,
// encoderA + 2 reads C. The picture's name comes from the table or, failing that, from the text,
// so that bump key has the picture 5.png. A key with neither gets no picture.
void giveLegend(SimulationButton& key) {
    const ConsoleKeyCode code = key.code();
    if (ConsoleKey::IsBump(code)) key.setText(QString::number(code - ConsoleKey::bump1 + 1));
    if (ConsoleKey::IsEncoder(code)) key.setText(QChar('A' + code - ConsoleKey::encoderA));
    const auto legend = std::ranges::find(legends, code, &std::pair<ConsoleKeyCode, const char*>::first);
    const QString name = legend != std::end(legends) ? legend->second : key.text();
    if (!name.isEmpty()) key.setLegendIcon(QString(":/images/controlsurface/icons/%1.png").arg(name));
}
}  // namespace

SimulatedSurface::SimulatedSurface(QWidget* parent)
    : sim_base_widget(parent),
      centreKeys_(
          new SimulationButtonGroup(this, 2, {{ConsoleKey::power}, {ConsoleKey::hold, SimulationButton::Cap::Smile}})),
      leftKeys_(new SimulationButtonGroup(
          this, placesInKeyColumn,
          {{ConsoleKey::intensity}, {ConsoleKey::color}, {ConsoleKey::position}, {ConsoleKey::shape}})),
      rightKeys_(new SimulationButtonGroup(
          this, placesInKeyColumn,
          {{ConsoleKey::release}, {ConsoleKey::help}, {ConsoleKey::edit}, {ConsoleKey::record}})) {
    setMinimumSize(usualMinimum);
    for (int index = 0; index < ConsoleFader::memoryCount; ++index) {
        faderGroups_[index] =
            new SimulationSliderButtonGroup(this, ConsoleFader::memory1 + index, 0, ConsoleKey::bump1 + index);
    }
    for (const auto& [fader, topKey, bottomKey] : masters) {
        faderGroups_[ConsoleFader::Index(fader)] = new SimulationSliderButtonGroup(this, fader, topKey, bottomKey);
    }
    for (int index = 0; index < consoleEncoderCount; ++index) {
        encoderGroups_[index] = new SimulationEncoderButtonGroup(this, index < consoleEncoderCount / 2, index);
        // Only the hardware can press a skirt.
        (new SimulationButton(this, ConsoleKey::skirtA + index))->hide();
    }
    // Has to follow the last new widget and precede the lookups below: findChildren sees only what
    // exists by now. It does find the hidden skirts.
    collectControls();

    for (SimulationButton* key : controls_.keys) giveLegend(*key);
    // Nothing is connected to the sliders yet, so this start value is reported to nobody.
    for (const MasterRow& master : masters) controls_.faderSlider(master.fader)->setValue(fullLevel);
    for (int index = 0; index < consoleEncoderCount; ++index) {
        controls_.encoderWidget(index)->setColor(theme().encoderColors[index]);
        controls_.keyButton(ConsoleKey::skirtA + index)->setLedColor(theme().encoderColors[index]);
    }
}

// The search goes down through the groups to the controls inside them. Each index holds one
// widget; a second with the same code would take the place of the first.
void SimulatedSurface::collectControls() {
    for (auto* key : findChildren<SimulationButton*>()) controls_.keys[ConsoleKey::Index(key->code())] = key;
    for (auto* knob : findChildren<SimulationEncoder*>()) controls_.encoders[knob->index()] = knob;
    for (auto* fader : findChildren<SimulationSlider*>()) {
        controls_.faders[ConsoleFader::Index(fader->sliderId())] = fader;
    }
}

// Room for 740 gives 740, 1040 gives 800 and 600 gives 680, which is then higher than the room
// itself.
void SimulatedSurface::fitInto(int height) { setMinimumHeight(std::clamp(height, leastHeight, usualMinimum.height())); }

// The window must be wider than the display, as the sizes of columns and knobs come from the
// difference.
void SimulatedSurface::layoutSurface(QSize window, QWidget& display) {
    const int width = window.width();
    const int height = window.height();
    const int beside = width - display.width();
    const int pitch = width / placesInFaderRow;
    // Each side of the display is at least five columns wide. A knob takes up to three, and the
    // two staggered knobs together one and a half knobs, that is four and a half columns. Window
    // 1440 and display 1000 leave 440: column 44, knob up to 132.
    const int column = std::min(beside / 10, pitch);
    const int knob = std::min(display.height() / 3, 3 * column);
    // The smaller of half the window and the room above the display. Beyond half, the faders
    // hanging from the top would run into the masters standing at the bottom.
    int travel = height / 2 < display.height() ? height - display.height() : height / 2;
    // The masters duck beneath the upper knobs where there is no room beside them.
    if (beside / 2 - 2 * column < 3 * knob / 2) travel = std::min(travel, display.height() - knob);

    // Works inwards from both edges in pairs, so that both halves mirror each other. At width 1440
    // the pitch is 65: the first pair stands at 0 and 1395, the tenth at 585 and 810, with the
    // centre keys between.
    for (int index = 0; index < ConsoleFader::memoryCount / 2; ++index) {
        faderGroups_[index]->setGeometry(index * pitch, 0, column, travel);
        faderGroups_[ConsoleFader::memoryCount - 1 - index]->setGeometry(width - 1 - column - index * pitch, 0, column,
                                                                         travel);
    }
    centreKeys_->setGeometry(width / 2 - column / 2, 0, column, travel);
    // Goes by fader index, not by the order of the masters table: the four masters must have the
    // indices right after the memory faders.
    for (int index = ConsoleFader::memoryCount; const int x : {0, column, width - 2 * column, width - column}) {
        faderGroups_[index++]->setGeometry(x, height - travel, column, travel);
    }

    // Comes before the lines below, which read the display's new position.
    display.move(width / 2 - display.width() / 2, height - display.height());
    const int left = display.x();
    const int right = left + display.width();
    const int top = display.y();
    leftKeys_->setGeometry(left - column, top, column, knob);
    rightKeys_->setGeometry(right, top, column, knob);
    const int outer = static_cast<int>(left - 1.5 * knob);
    // One key's height below the upper knobs and the key columns, so that the lower knobs, shifted
    // by half a knob towards the display, overlap neither.
    const int lower = top + controls_.keyButton(ConsoleKey::bump1)->sizeHint().height() + knob;
    encoderGroups_[0]->setGeometry(outer, top, knob, knob);
    encoderGroups_[1]->setGeometry(outer + knob / 2, lower, knob, knob);
    encoderGroups_[2]->setGeometry(right, lower, knob, knob);
    encoderGroups_[3]->setGeometry(right + knob / 2, top, knob, knob);
}
