#pragma once

#include "bramble_ui/prompts/EntryPanel.h"
#include "core/EngineClock.h"

/// The on-screen keyboard: names, passwords and MIDI bytes, as the field's format says. It begins each word with a
/// capital by itself. Of a hidden text, neither the keys nor the text reach the log, nor does the entry keep it.
class PanelUtility_QWERTY : public EntryPanel {
    Q_OBJECT

  public:
    PanelUtility_QWERTY(const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    /// Prepares one edit.
    void display(const QString& caption, const QString& initialValue, PanelFieldDataFormat format);
    /// The console's Shift keys are the keyboard's too.
    void buttonDown(QVariant key) override;

  signals:
    void editingComplete(QString text);

  private:
    enum class Layout { OneCapital, Small, Symbols, Capitals };

    void typeKey(const QString& id) override;
    bool repeats(const QString& id) const override { return id != "SHIFT"; }
    QValidator::State judge(QString& text) const override;
    void accept() override;
    QString kind() const override { return "Keyboard"; }
    void cursorPositionChanged();
    void setLayout(Layout layout);
    QString forLog(const QString& text) const { return format().has(FieldFormat::Hidden) ? QString() : text; }

    Layout layout_ = Layout::OneCapital;
    std::optional<EngineTime> shiftPressed_;  ///< when the last key was Shift
    std::vector<GraphicsButton*> letterKeys_;
    GraphicsButton *spaceKey_ = nullptr, *shiftKey_ = nullptr, *numbersKey_ = nullptr;
};
