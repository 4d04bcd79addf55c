/*
 * Eases a value between 0 and 1 with a Qt animation made on demand, and asks the item for a
 * repaint whenever the value changes.
 */
#include "bramble_ui/widgets/Transition.h"

#include <QGraphicsItem>

Transition::Transition(QGraphicsItem* item) : item_(item) {}

void Transition::glideTo(bool on, int milliseconds) {
    on_ = on;
    if (animation_) animation_->stop();
    const qreal from = value_;
    const qreal to = on ? 1 : 0;
    if (milliseconds <= 0 || from == to) return setValue(to);

    if (!animation_) {
        animation_ = std::make_unique<QVariantAnimation>();
        QObject::connect(animation_.get(), &QVariantAnimation::valueChanged, [this](const QVariant& value) {
            // Values reported while the animation is not running, as can happen when its keys are
            // replaced, must not move value_.
            if (animation_->state() == QAbstractAnimation::Running) setValue(value.toReal());
        });
    }
    animation_->setDuration(milliseconds);
    animation_->setKeyValues({{0, from}, {1, to}});
    animation_->start();
}

void Transition::setValue(qreal value) {
    if (std::exchange(value_, value) != value) item_->update();
}
