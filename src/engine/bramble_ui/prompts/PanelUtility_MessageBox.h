#pragma once

#include "bramble_ui/frame/BasePanel.h"

class GraphicsButton;

enum class MessageBoxMode { YesNo, YesNoCancel, Ok, Wait, Progress, ProgressCancel, AcceptCancel };

/// The one message box: a question, a result, or the progress of something slow. It shows, waits and signals; whoever
/// showed it hides it.
class PanelUtility_MessageBox : public BasePanel {
    Q_OBJECT

  public:
    PanelUtility_MessageBox(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void buttonDown(QVariant value) override;

    MessageBoxMode mode() const { return mode_; }
    /// The progress begins at 0.
    void setMode(MessageBoxMode mode);
    QString text() const;
    void setText(const QString& text);
    /// From 0 to 1.
    void setProgress(double fraction);

  signals:
    void okPressed();
    /// Also for Accept.
    void yesPressed();
    void noPressed();
    void cancelPressed();

  private:
    MessageBoxMode mode_ = MessageBoxMode::Ok;
    GraphicsButton* text_ = nullptr;
    std::vector<GraphicsButton*> buttons_;
    GraphicsItemRoundedRect *progressFrame_ = nullptr, *progressBar_ = nullptr;
};
