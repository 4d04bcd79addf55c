#pragma once

#include "bramble_ui/prompts/EntryPanel.h"

/// The keypad: a number, a time, a coordinate or a network address, as the field's format says. What would break the
/// format's rule cannot be typed; what deleting leaves behind is given as it is, so the asker still limits it.
class PanelUtility_Numpad : public EntryPanel {
    Q_OBJECT

  public:
    PanelUtility_Numpad(const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    /// Prepares one edit.
    void display(const QString& title, const QVariant& value, PanelFieldDataFormat format);

    /// Seconds of a time with an optional offset, "1:30+5"; -1 for none, or one outside a day.
    static double parseTimeEntry(const QString& text);

  signals:
    /// A text for an address, an int for whole numbers and for "not set" (-1), else a double.
    void editingComplete(QVariant value);

  private:
    void typeKey(const QString& id) override;
    QValidator::State judge(QString& text) const override;
    void accept() override;
    QString kind() const override { return "Numpad"; }
    void typeSign();
    /// Invalid when the text is none.
    QVariant valueOf(const QString& text) const;

    GraphicsButton *signKey_ = nullptr, *pointKey_ = nullptr, *colonKey_ = nullptr;
};
