#pragma once

#include <QUrl>

#include "bramble_ui/frame/BasePanel.h"

class QTextBrowser;

/// Shows the help pages of this edition on the touch screen, where no viewer opens the user guide.
class PanelHelp : public BasePanel {
    Q_OBJECT

  public:
    PanelHelp(const QRectF& rect, QGraphicsItem* parentItem) : BasePanel(nullptr, rect, parentItem) {}

    /// The user's own pages come before those beside the program.
    static QUrl startPage();

    void build() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;

  signals:
    void dismissButtonPressed();

  private:
    void makeBrowser();

    QTextBrowser* browser_ = nullptr;  ///< made at the first showing
};
