#pragma once

#include <QMainWindow>
#include <QSplitter>

#include "tarsel_ui/session/UISession.h"

/// A dark desktop window on a session, which it keeps alive until its own views are gone.
class SessionWindow : public QMainWindow {
  public:
    ~SessionWindow() override;

  protected:
    explicit SessionWindow(std::shared_ptr<UISession> session);
    /// An empty one on the same session. It deletes itself when it is closed, or when the program ends.
    void openConsoleWindow();
    QAction* makeFullScreenAction();

    const std::shared_ptr<UISession> session_;
    QSplitter* const tiles_;
};

/// A window into which the operator puts tiles side by side.
class ConsoleWindow : public SessionWindow {
    Q_OBJECT

  public:
    explicit ConsoleWindow(std::shared_ptr<UISession> session);
    void addOutputGrid();
    void hideToolBar();

  private:
    QToolBar* const toolBar_;
};

/// The window of "--full": the cue lists beside the fixtures, the command line below. It opens a console window too.
class MainWindow : public SessionWindow {
    Q_OBJECT

  public:
    MainWindow();

  protected:
    void changeEvent(QEvent* event) override;

  private:
    void buildMenus();
    void buildStatusBar();
    void retranslate();

    QMenu* viewMenu_ = nullptr;
    QList<QAction*> actions_;
};
