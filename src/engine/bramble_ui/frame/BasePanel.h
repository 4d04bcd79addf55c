#pragma once

#include "bramble_ui/frame/GraphicsPanel.h"

class RootPanel;

/// Every panel and pop-up of the touch screen. Its owner makes it, builds it once, and from then on only shows and
/// hides it and hands it the keys, encoders, faders and the tick of 100 ms; what a panel does not override, it ignores.
/// A panel that has a root is activated when it comes on screen and deactivated when it goes, and meanwhile stands
/// with its hint control in the root's registry.
class BasePanel : public GraphicsPanel {
    Q_OBJECT

  public:
    static constexpr int noHintControl = -2;
    /// The hint control of a panel that showing and hiding do not activate.
    static constexpr int passiveHintControl = -1;
    static constexpr int anyHintMode = -1;

    BasePanel(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void activate(QVariant context) override;
    void deactivate() override;
    virtual void setPanelVisible(bool visible);

    BasePanel* rootPanel() const { return rootPanel_; }
    /// The root panel as the keeper of hints; null where it is none.
    RootPanel* hintRoot() const;

    /// That panel lies over this one whenever it is visible, as a page selector does. Meanwhile it gets the tick, the
    /// encoders with their keys, the Edit key and the paging, and this one only `timerWhileCovered`.
    void setCover(BasePanel* cover) { cover_ = cover; }
    /// Who gets them now: the cover or this panel.
    BasePanel* onTop() { return cover_ != nullptr && cover_->isVisibleTo(this) ? cover_ : this; }

    /// That item asks something over this panel whenever it is visible. Meanwhile no key records.
    void setQuestion(const QGraphicsItem* question) { question_ = question; }
    bool isAsking() const { return question_ != nullptr && question_->isVisibleTo(this); }

    void setHintControlId(int id) { hintControlId_ = id; }
    int hintControlMode() const { return hintControlMode_; }
    /// The mode for the next activation.
    void setHintControlMode(int mode) { hintControlMode_ = mode; }
    /// Changes the mode of a panel that may be on screen: the hints follow.
    void changeHintControlMode(int mode);

  public slots:
    /// A key of the console, the code of a tool, or the value of one of the panel's own buttons.
    virtual void buttonDown(QVariant /*value*/) {}
    virtual void buttonUp(QVariant /*value*/) {}
    virtual void encoderTick(QVariant /*encoder*/, int /*ticks*/) {}
    virtual void sliderValue(QVariant /*fader*/, int /*value*/) {}
    virtual void timerInterrupt() {}
    /// For the lamps of keys and faders that go on working under a cover.
    virtual void timerWhileCovered() {}

  protected:
    /// For a panel that is its own root.
    void setRootPanel(BasePanel* root) { rootPanel_ = root; }

  private:
    BasePanel* rootPanel_;
    BasePanel* cover_ = nullptr;
    const QGraphicsItem* question_ = nullptr;
    int hintControlId_ = noHintControl;
    int hintControlMode_ = anyHintMode;
};
