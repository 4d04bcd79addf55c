#pragma once

#include "bramble_ui/panels/utility/PanelUtility_LocationChooser.h"

class PanelUtility_FileChooser;
class PanelUtility_ShowImportSelectItems;

/// Makes, opens, imports, copies and deletes shows, each in a short dialogue with the operator.
class PanelSetup_ShowFile : public BasePanel {
    Q_OBJECT

  public:
    using BasePanel::BasePanel;

    void build() override;
    void activate(QVariant context) override;
    void encoderTick(QVariant encoder, int ticks) override;

  signals:
    /// The show has been saved under a new name.
    void exitSetup();

  private:
    void addOperation(const QString& value, const QString& caption,
                      std::vector<PanelUtility_LocationChooser::Choice> choices);
    /// An empty name ends the dialogue.
    void askName(const QString& caption, const QString& initial, std::function<void(const QString&)> named);
    /// For work that holds the screen up: it begins once the box is painted.
    void workBehind(const QString& waitText, std::function<void()> work);
    void saveBehind(std::function<void()> save);
    void showName();

    void createShow(const QString& templatePath);
    void openShow();
    void importFromShow();
    void saveUnderNewName();
    void createArchiveCopy();
    void chooseShowToDelete();
    void deleteShow(const QString& path);
    void deleteEverything();

    QGraphicsSimpleTextItem* currentShowLabel_ = nullptr;
    PanelUtility_FileChooser* fileChooser_ = nullptr;
    PanelUtility_ShowImportSelectItems* importItems_ = nullptr;
    int operationCount_ = 0;
};
