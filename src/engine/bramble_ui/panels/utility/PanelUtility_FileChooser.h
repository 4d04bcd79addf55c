#pragma once

#include <QDir>

#include "bramble_ui/frame/BasePanel.h"

/// Lets the operator pick one file of a folder, the newest first. It reads the folder when it is activated; its owner
/// shows and hides it and hands it the encoders.
class PanelUtility_FileChooser : public BasePanel {
    Q_OBJECT

  public:
    /// In place of a folder: the USB stick that is plugged in then.
    static constexpr char usbStick[] = "$USB";

    using BasePanel::BasePanel;

    void build() override;
    /// An empty path is no folder at all.
    void setDirectory(const QString& path);
    void setNameFilters(const QStringList& patterns);
    void setSkippedFile(const QString& path) { skippedFile_ = path; }
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;

  signals:
    void fileChosen(QString path);
    /// Also for OK without any file.
    void operationCancelled();

  private:
    void rebuildList();
    void select(int index);

    QString directory_;
    QStringList nameFilters_;
    QString skippedFile_;
    QFileInfoList entries_;
    QStringList rowTexts_;
    int selectedIndex_ = 0;
    QGraphicsTextItem* text_ = nullptr;
};
