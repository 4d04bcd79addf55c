/*
 * Starts, selects, adjusts and stops effects of one family, with either the running effects or the
 * new ones on the strip in the footer. Asking for a new effect swaps the strips; a choice there
 * goes to EffectApi, and a short timer swaps them back. family_ decides which effect the encoders
 * and the Stop button act on, and setFamily() keeps it in step with both strips. timerInterrupt()
 * rereads the selected effect for the encoder texts and the Stop button. All of this needs the
 * items made by build().
 */
#include "bramble_ui/panels/manual/PanelManual_RunningEffectsTool.h"

#include "bramble_ui/facade/EffectApi.h"
#include "bramble_ui/frame/BaseEncoderPanel.h"
#include "bramble_ui/frame/strips/ControlToolStrips.h"
#include "bramble_ui/frame/strips/ToolStripStack.h"
#include "bramble_ui/panels/manual/ToolKeys.h"

namespace {
constexpr int newEffectDelayMs = 50;
constexpr auto stopValue = "stop";
constexpr auto cancelIcon = ":/images/icons/cancel.png";
}  // namespace

PanelManual_RunningEffectsTool::PanelManual_RunningEffectsTool(BasePanel* rootPanel, const QRectF& rect,
                                                               QGraphicsItem* parentItem)
    : EncoderSplitPanel(rootPanel, rect, parentItem) {
    setHintControlId(1008);
    // Single shot, so one choice brings one swap. A second choice within the delay restarts the
    // wait.
    newEffectTimer_.setSingleShot(true);
    connect(&newEffectTimer_, &QTimer::timeout, this, [this] {
        showNewEffects(false);
        runningStrip_->refresh();
    });
}

void PanelManual_RunningEffectsTool::build() {
    buildColumns();
    buildStrips();
    // Bottom right of the part: at 400 by 300 with an icon size of 60 this is (340, 240).
    const QPointF corner(part(1)->rect().width() - iconButtonSize, part(1)->rect().height() - iconButtonSize);
    stopButton_ = addIconButton(this, part(1), corner, {cancelIcon, tr("Stop\nEffect"), stopValue, "Stop Effects"});
    // This call and the next reach into the strips and so must follow buildStrips().
    setFamily(Family::intensity);
    showNewEffects(false);
}

void PanelManual_RunningEffectsTool::buildStrips() {
    const QRectF footer = footerRegion()->rect();
    runningStrip_ = new RunningEffectsToolStrip(footer, footerRegion());
    connect(runningStrip_, &ToolStrip::toolActivated, this, [this](const QVariant&, const QVariant& tool) {
        // This tool stands for no running effect, so its value must not get as far as
        // selectRunningEffect().
        if (tool.toInt() == RunningEffectsToolStrip::newEffect) return showNewEffects(true);
        EffectApi::selectRunningEffect(family_, tool.toInt());
    });

    newEffectStrips_ = new ToolStripStack(rootPanel(), footer, footerRegion());
    // The family is the key of the strip in the stack, where setFamily() looks it up, and is also
    // what a press starts the effect with.
    const auto addStrip = [&](int family, const QString& title, const QList<std::pair<int, QString>>& effects) {
        auto* const strip = new ToolStrip(footer, newEffectStrips_, family);
        strip->setSelectionMode(ToolStrip::SelectionMode::Momentary);
        strip->setColorScheme(family);
        strip->setTitle(title);
        for (const auto& [tool, name] : effects) strip->addTool({tool, name, ":/images/icons/effects.png"});
        // Cancel goes through the same handler as the effects: startEffect() receives
        // EffectTool::none, and the timer brings the running strip back.
        strip->addTool({EffectTool::none, tr("Cancel"), cancelIcon}, true);
        newEffectStrips_->addToolStrip(family, strip);
        // family is captured by value because the connection outlives the call of addStrip.
        connect(strip, &ToolStrip::toolActivated, this, [this, family](const QVariant&, const QVariant& tool) {
            EffectApi::startEffect(family, tool.toInt());
            newEffectTimer_.start(newEffectDelayMs);
        });
    };
    using namespace EffectTool;
    addStrip(Family::intensity, tr("Int\nEffects"),
             {{marquee, tr("Marquee")},
              {wave, tr("Wave")},
              {strobe, tr("Strobe")},
              {twinkle, tr("Twinkle")},
              {flashOn, tr("Flash On")},
              {flashOff, tr("Flash Off")}});
    addStrip(Family::color, tr("Color\nEffects"), {{rainbow, tr("Rainbow")}, {step, tr("Step")}});
    addStrip(Family::position, tr("Pos\nEffects"),
             {{ballyhoo, tr("Ballyhoo")}, {canCan, tr("CanCan")}, {panCan, tr("PanCan")}, {circle, tr("Circle")}});
    addStrip(Family::shape, tr("Shape\nEffects"), {{iris, tr("Iris")}, {zoom, tr("Zoom")}, {edge, tr("Edge")}});
}

// Exactly one of the two gets shown, as they occupy the same footer.
void PanelManual_RunningEffectsTool::showNewEffects(bool isShown) {
    runningStrip_->setVisible(!isShown);
    newEffectStrips_->setPanelVisible(isShown);
}

// The encoder texts and the Stop button follow at the next timerInterrupt().
void PanelManual_RunningEffectsTool::setFamily(int family) {
    family_ = family;
    runningStrip_->setFamily(family);
    newEffectStrips_->showToolStrip(family);
}

void PanelManual_RunningEffectsTool::activate(QVariant) {
    timerInterrupt();
    logFamilyTool("Effects");
}

void PanelManual_RunningEffectsTool::buttonDown(QVariant value) {
    if (value != stopValue) return;
    // The handle is fetched before the selection is set to 0, since both the stop and the log
    // entry need it. The log counts from 1: handle 0 is written as effect 1.
    const int effect = EffectApi::runningEffectHandle(family_);
    EffectApi::stopEffect(effect);
    EffectApi::selectRunningEffect(family_, 0);
    stopButton_->setDown(false);
    engineLog.Write(QString("Effect %1 stopped ").arg(effect + 1), LogCode::Control);
}

void PanelManual_RunningEffectsTool::encoderTick(QVariant encoder, int ticks) {
    EffectApi::adjustRunningEffectParameter(family_, encoder.toInt(), ticks);
}

void PanelManual_RunningEffectsTool::timerInterrupt() {
    runningStrip_->refresh();
    const std::optional<EffectEncoders> encoders = EffectApi::runningEffectEncoders(family_);
    stopButton_->setVisible(encoders.has_value());
    // Without a running effect the loop goes over a default EffectEncoders, so the empty optional
    // is not dereferenced. The index picks both the column and the encoder, so the order of the
    // entries is that of the encoders.
    for (int index = 0; const EffectEncoderText& encoder : encoders.value_or(EffectEncoders())) {
        columnOf(index).setEncoderLabel(index, encoder.name);
        columnOf(index).setEncoderValueText(index, encoder.valueText);
        ++index;
    }
}
