/*
 * Builds small clusters of controls, each a widget that is the Qt parent of its controls and so
 * deletes them. The columns leave the placing to a layout; an encoder and its key, which overlap,
 * are placed by hand at each resize.
 */
#include "bramble_ui/frame/surface/SimulationGroups.h"

#include <QVBoxLayout>
#include <QWheelEvent>

#include "bramble_ui/frame/surface/SimulationEncoder.h"
#include "bramble_ui/frame/surface/SimulationSlider.h"

using Cap = SimulationButton::Cap;

SimulationSliderButtonGroup::SimulationSliderButtonGroup(QWidget* parent, ConsoleFaderId fader, ConsoleKeyCode topKey,
                                                         ConsoleKeyCode bottomKey)
    : QWidget(parent) {
    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(1, 1, 1, 1);
    column->setSpacing(5);
    if (topKey != 0) column->addWidget(new SimulationButton(this, topKey, Cap::Frown), 0, Qt::AlignHCenter);
    // With the only stretch in the column, the fader takes the spare height.
    column->addWidget(new SimulationSlider(this, fader), 1, Qt::AlignHCenter);
    if (bottomKey != 0) column->addWidget(new SimulationButton(this, bottomKey, Cap::Smile), 0, Qt::AlignHCenter);
}

// The key is made after the encoder, by the order of the members, and so lies on top where the two
// overlap.
SimulationEncoderButtonGroup::SimulationEncoderButtonGroup(QWidget* parent, bool isLeftHanded, int index)
    : QWidget(parent),
      encoder_(new SimulationEncoder(this, index)),
      key_(new SimulationButton(this, ConsoleKey::encoderA + index,
                                isLeftHanded ? Cap::EncoderLeft : Cap::EncoderRight)),
      isLeftHanded_(isLeftHanded) {}

void SimulationEncoderButtonGroup::resizeEvent(QResizeEvent*) {
    // At 80 by 80 a fifth is 16: the encoder gets a square of 64 and the key one of 32.
    const int fifth = std::min(width(), height()) / 5;
    encoder_->setGeometry(isLeftHanded_ ? 0 : fifth, fifth, 4 * fifth, 4 * fifth);
    key_->setGeometry(isLeftHanded_ ? 3 * fifth : 0, 0, 2 * fifth, 2 * fifth);
}

SimulationButtonGroup::SimulationButtonGroup(QWidget* parent, int placeCount, std::initializer_list<Place> keys)
    : QWidget(parent) {
    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins({});
    for (const auto& [code, cap] : keys) column->addWidget(new SimulationButton(this, code, cap));
    // If there are more keys than places, no spacer is added and no key is dropped.
    while (column->count() < placeCount) {
        column->addItem(new QSpacerItem(51, 30, QSizePolicy::Expanding, QSizePolicy::Expanding));
    }
}

void sim_base_widget::wheelEvent(QWheelEvent* event) { event->accept(); }
