/*
 * Lets the encoders edit the delay and fade times of the selected lights on a local copy: one
 * optional set with a first and a last pair. Loading takes the programmer's times of the first and
 * the last selected light, a turn changes one number in the copy, and applying hands the copy to
 * the whole selection and redraws it. Whether the first pair stands apart is read from the fan
 * button itself. The copy belongs to the family it was loaded for, so ticks and timer calls
 * compare that with the encoders' family first.
 */
#include "bramble_ui/panels/manual/PanelManual_SplitEncoderFamilyTime.h"

#include "bramble_ui/facade/FacadeCore.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/frame/BaseEncoderPanel.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/GraphicsItemIconButton.h"
#include "core/TimeText.h"

namespace {
enum Button { useCueTime = 1, fanTime };
// In the order of the encoders, because showTimes() uses these values as indexes into its labels.
enum Encoder { firstDelay, lastDelay, lastFade, firstFade };

constexpr qreal buttonWidth = 58;
// One day: 24 * 3600 * 1000 ms. It fits in an int, so encoderTick() can narrow the clamped sum.
constexpr qint64 longestMs = 86'400'000;
constexpr qint64 stepMs = 1000, fineStepMs = 100;

// Returns a reference into the given times, through which encoderTick() writes: encoder 2 is
// lastFade and leads to times.last.fadeMs.
int& timeOn(FamilyTimeFan& times, int encoder) {
    FamilyTimes& pair = encoder == firstDelay || encoder == firstFade ? times.first : times.last;
    return encoder == firstDelay || encoder == lastDelay ? pair.delayMs : pair.fadeMs;
}
}  // namespace

PanelManual_SplitEncoderFamilyTime::PanelManual_SplitEncoderFamilyTime(BasePanel* rootPanel, const QRectF& rect,
                                                                       QGraphicsItem* parentItem)
    : EncoderSplitPanel(rootPanel, rect, parentItem) {
    setHintControlId(1010);
}

void PanelManual_SplitEncoderFamilyTime::build() {
    EncoderSplitPanel::build();
    addButton(0, 0, buttonWidth, {":/images/icons/release.png", tr("Cue Time"), useCueTime, "Use Cue Time"}, false);
    fanTimeButton_ =
        addButton(0, 3, buttonWidth, {":/images/icons/fan_right.png", tr("Fan Time"), fanTime, "Fan Time"}, true);
    connect(facadeCore, &FacadeCore::fixtureSelectionChanged, this,
            &PanelManual_SplitEncoderFamilyTime::fixtureSelectionChanged);
}

void PanelManual_SplitEncoderFamilyTime::activate(QVariant context) {
    BasePanel::activate(context);
    loadTimes();
    timerInterrupt();
}

bool PanelManual_SplitEncoderFamilyTime::isSplit() const { return fanTimeButton_->isDown(); }

bool PanelManual_SplitEncoderFamilyTime::isInUse(int encoder) const {
    return encoder == lastDelay || encoder == lastFade ||
           (isSplit() && (encoder == firstDelay || encoder == firstFade));
}

void PanelManual_SplitEncoderFamilyTime::loadTimes() {
    family_ = consoleDisplay->encoderFamily;
    // Only the two ends of the selection are looked at. With nothing selected, both lookups fall
    // back to fixture -1.
    const QList<int> fixtures = SelectionApi::selectedFixturesInOrder();
    const auto first = FamilyTimeApi::programmerTimes(fixtures.value(0, -1), family_);
    const auto last = FamilyTimeApi::programmerTimes(fixtures.value(fixtures.size() - 1, -1), family_);
    times_.reset();
    // An end without times borrows those of the other, so the two are equal and the fan button
    // comes up.
    if (first || last) times_ = {first ? *first : *last, last ? *last : *first};
    // Must come before showTimes(), which picks its labels by the state of this button.
    fanTimeButton_->setDown(times_ && times_->first != times_->last, true);
    fanTimeButton_->setVisible(fixtures.size() > 1);
    showTimes();
}

/// Lights that join a selection leave the times that the operator has set as they are.
void PanelManual_SplitEncoderFamilyTime::fixtureSelectionChanged() {
    // While hidden, the panel just forgets its family; the next tick or timer call then finds a
    // mismatch and loads anew.
    if (!isVisible()) {
        family_ = -1;
    } else if (SelectionApi::selectedFixtureCount() <= 1) {
        loadTimes();
    } else {
        fanTimeButton_->show();
    }
}

void PanelManual_SplitEncoderFamilyTime::applyTimes() {
    // Empty times are handed on as well, which is how buttonDown() clears them.
    FamilyTimeApi::setSelectedTimes(consoleDisplay->encoderFamily, times_);
    showTimes();
}

void PanelManual_SplitEncoderFamilyTime::showTimes() {
    if (!isVisible()) return;
    const QStringList labels = isSplit()
                                   ? QStringList{tr("First Delay"), tr("Last Delay"), tr("Last Fade"), tr("First Fade")}
                                   : QStringList{{}, tr("Delay"), tr("Fade"), {}};
    for (int encoder = 0; encoder < consoleEncoderCount; ++encoder) {
        columnOf(encoder).setEncoderLabel(encoder, labels[encoder]);
        columnOf(encoder).setEncoderValueText(encoder,
                                              times_ ? FormatSecondsAsTime(timeOn(*times_, encoder) / 1000.0) : "---");
    }
}

void PanelManual_SplitEncoderFamilyTime::encoderTick(QVariant encoder, int ticks) {
    // The encoders also come here from the fixture grid, where the selection changes unseen.
    if (family_ != consoleDisplay->encoderFamily) loadTimes();
    // The first turn only fetches the cue's times of the first light as a starting point. Nothing
    // is written before the next turn.
    if (!times_) {
        const int fixture = SelectionApi::selectedFixtureIndexInOrder(0);
        if (fixture < 0) return;
        const FamilyTimes ofCue = FamilyTimeApi::cueTimes(fixture, family_);
        times_ = {ofCue, ofCue};
        return showTimes();
    }
    if (!isInUse(encoder.toInt())) return;
    int& time = timeOn(*times_, encoder.toInt());
    // From 2000 ms, three ticks lead to 5000, or to 2300 with shift; five ticks back stop at 0.
    const qint64 step = consoleDisplay->shiftState() ? fineStepMs : stepMs;
    time = static_cast<int>(std::clamp<qint64>(time + ticks * step, 0, longestMs));
    // Without the fan only the last pair is turned, so the first must follow it, or the lights
    // would get a spread.
    if (!isSplit()) times_->first = times_->last;
    applyTimes();
}

void PanelManual_SplitEncoderFamilyTime::buttonDown(QVariant value) {
    const int id = value.toInt();
    if (id == fanTime) showTimes();
    // The key of an encoder in use acts like "Cue Time": it drops both delay and fade, not just
    // the time on that encoder.
    if (id != useCueTime && !isInUse(id - ConsoleKey::encoderA)) return;
    times_.reset();
    applyTimes();
}

void PanelManual_SplitEncoderFamilyTime::buttonUp(QVariant value) {
    if (value == fanTime) showTimes();
}

void PanelManual_SplitEncoderFamilyTime::encoderBubbleHome(int) { buttonDown(useCueTime); }

void PanelManual_SplitEncoderFamilyTime::timerInterrupt() {
    if (family_ != consoleDisplay->encoderFamily) loadTimes();
    EncoderSplitPanel::timerInterrupt();
}
