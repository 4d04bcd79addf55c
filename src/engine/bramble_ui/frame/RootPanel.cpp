/*
 * Keeps the hint pictures in step with the controls on screen. Each change of the controls
 * restarts a timer; when it runs out, the hints that apply are picked anew from the loaded table,
 * and a hint on show is replaced at once. showNextHint walks through the last list built, so until
 * then it can still offer hints of controls that have gone.
 */
#include "bramble_ui/frame/RootPanel.h"

#include "bramble_ui/frame/BasePanel.h"

RootPanel::RootPanel() {
    rebuildTimer_.setSingleShot(true);
    rebuildTimer_.setInterval(100);
    rebuildTimer_.callOnTimeout([this] { rebuildHintList(); });
}

void RootPanel::registerControl(int controlId, int controlMode) {
    lastControl_ = {controlId, controlMode};
    const auto found = std::ranges::find(controls_, controlId, &Control::id);
    if (found == controls_.end()) {
        controls_.push_back(lastControl_);
    } else {
        found->mode = controlMode;
    }
    rebuildTimer_.start();
}

void RootPanel::unregisterControl(int controlId) {
    if (std::erase_if(controls_, [&](const Control& control) { return control.id == controlId; }) > 0) {
        rebuildTimer_.start();
    }
}

// The control counts as the last one even when it is unknown or its mode stays the same. No
// rebuild is started then, so this takes effect with the next one.
void RootPanel::setControlMode(int controlId, int controlMode) {
    lastControl_ = {controlId, controlMode};
    const auto found = std::ranges::find(controls_, controlId, &Control::id);
    if (found == controls_.end() || found->mode == controlMode) return;
    found->mode = controlMode;
    rebuildTimer_.start();
}

void RootPanel::showNextHint() {
    if (hints_.empty()) return hideHints();
    if (isShowing_ || hintIndex_ < 0) hintIndex_ = std::max(hintIndex_ + 1, 0);
    // The list may have shrunk since the last call: index 5 in a list of 3 becomes 2.
    hintIndex_ %= static_cast<int>(hints_.size());
    showHintOverlay(hints_[hintIndex_].imagePath);
    isShowing_ = true;
}

void RootPanel::hideHints() {
    hideHintOverlay();
    isShowing_ = false;
}

void RootPanel::setHintRootId(int rootId) {
    if (auto hints = readHintsFile(rootId)) table_ = std::move(*hints);
    rebuildTimer_.start();
}

void RootPanel::rebuildHintList() {
    hints_.clear();
    for (const Control& control : controls_) {
        std::ranges::copy_if(table_, std::back_inserter(hints_), [&](const Hint& hint) {
            return hint.controlId == control.id &&
                   (hint.controlMode == BasePanel::anyHintMode || hint.controlMode == control.mode);
        });
    }
    // Among hints of one order, the later one comes first.
    std::ranges::reverse(hints_);
    std::ranges::stable_sort(hints_, {}, &Hint::order);
    if (!isShowing_) return;

    for (int index = 0; const Hint& hint : hints_) {
        if (Control{hint.controlId, hint.controlMode} == lastControl_) hintIndex_ = index;
        ++index;
    }
    // Makes up for the step that showNextHint takes while a hint shows: 2 goes to 1 here and back
    // to 2 there.
    --hintIndex_;
    showNextHint();
}
