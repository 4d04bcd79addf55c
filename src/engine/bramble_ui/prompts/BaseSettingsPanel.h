#pragma once

#include "bramble_ui/frame/BasePanel.h"
#include "bramble_ui/prompts/FieldEditor.h"

class GraphicsItemIconButton;

/// The base of the panels that edit settings: a form over the main region, Apply and Cancel in the right column. The
/// encoders step the form's rows and their rings show which do. It registers no hint control.
class BaseSettingsPanel : public BasePanel {
    Q_OBJECT

  public:
    BaseSettingsPanel(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant) override {}
    /// Who leaves it gives up what he has edited.
    void deactivate() override;
    void encoderTick(QVariant encoder, int ticks) override { fields_->encoderTick(encoder, ticks); }
    void timerInterrupt() override { fields_->lightEncoders(); }
    /// Presses Apply and Cancel.
    void buttonDown(QVariant value) override;

    GraphicsItemEditForm* form() const { return form_; }

  protected:
    /// By default both only clear the marks of what was edited.
    virtual void applyButton() { form_->clearEditedFlags(); }
    virtual void cancelButton() { form_->clearEditedFlags(); }
    /// After a step or a typed value.
    virtual void editFormPropertyEdited(const QVariant& /*id*/, const QVariant& /*value*/) {}

    FieldEditor* fields() const { return fields_; }
    /// Then it is activated because a pop-up above it has closed, and keeps its values.
    bool isBeingEdited() const { return fields_->isOpen() || form_->hasEdits(); }
    GraphicsItemIconButton* applyKey() const { return apply_; }
    GraphicsItemIconButton* cancelKey() const { return cancel_; }

  private:
    GraphicsItemEditForm* form_ = nullptr;
    FieldEditor* fields_ = nullptr;
    GraphicsItemIconButton *apply_ = nullptr, *cancel_ = nullptr;
};
