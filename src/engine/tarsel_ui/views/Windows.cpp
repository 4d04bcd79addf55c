/*
 * Puts the top-level windows together around a shared session. Each window holds a share of it,
 * and a console window receives that of the window which opens it. Tiles are added to a splitter
 * in the middle and point into the session, so they must be gone before the window gives up its
 * share. The main window adds menu, toolbar and status bar, then fills in their texts and opens a
 * first console window.
 */
#include "tarsel_ui/views/Windows.h"

#include <QLineEdit>
#include <QMenuBar>
#include <QPushButton>
#include <QStatusBar>
#include <QToolBar>

#include "tarsel_ui/views/GridViews.h"
#include "tarsel_ui/views/Tiles.h"

namespace {
constexpr QSize windowSize(800, 600);

// actions_ has the same order and is indexed along with this table: the first is full screen, and
// the last gets the info icon. The texts are only marked here and are translated in retranslate().
constexpr struct {
    const char *text, *toolTip, *shortcut;
} mainActions[] = {
    {QT_TRANSLATE_NOOP("MainWindow", "Full Screen"), QT_TRANSLATE_NOOP("MainWindow", "Full Screen"), "Ctrl+F"},
    {QT_TRANSLATE_NOOP("MainWindow", "Live"), QT_TRANSLATE_NOOP("MainWindow", "Display Live"), "Ctrl+L"},
    {QT_TRANSLATE_NOOP("MainWindow", "Blind"), QT_TRANSLATE_NOOP("MainWindow", "Display Blind"), "Ctrl+B"},
    {QT_TRANSLATE_NOOP("MainWindow", "Patch"), QT_TRANSLATE_NOOP("MainWindow", "Display Patch"), "Ctrl+P"},
    {QT_TRANSLATE_NOOP("MainWindow", "Info"), QT_TRANSLATE_NOOP("MainWindow", "Show item information"), "Ctrl+I"},
};

QPalette darkPalette() {
    const struct {
        QPalette::ColorRole role;
        QColor enabled, disabled;
    } roles[] = {
        {QPalette::WindowText, grey(153), grey(51)},
        {QPalette::Button, {93, 91, 88}, {93, 91, 88}},
        {QPalette::Light, grey(144), grey(144)},
        {QPalette::Midlight, grey(102), grey(102)},
        {QPalette::Dark, grey(51), grey(51)},
        {QPalette::Text, grey(204), grey(51)},
        {QPalette::BrightText, Qt::white, Qt::white},
        {QPalette::ButtonText, grey(153), grey(51)},
        {QPalette::Base, grey(20), Qt::black},
        {QPalette::Window, Qt::black, Qt::black},
        {QPalette::Highlight, {181, 116, 0}, grey(208)},
        {QPalette::HighlightedText, Qt::yellow, Qt::yellow},
        {QPalette::AlternateBase, grey(51), grey(51)},
    };
    QPalette palette;
    for (const auto& [role, enabled, disabled] : roles) {
        // Sets the colour for all groups, so the disabled one has to come after it or would be
        // overwritten.
        palette.setColor(role, enabled);
        palette.setColor(QPalette::Disabled, role, disabled);
    }
    return palette;
}
}  // namespace

SessionWindow::SessionWindow(std::shared_ptr<UISession> session) : session_(std::move(session)), tiles_(new QSplitter) {
    setStyleSheet("*{color: gray; background-color: black }");
    setPalette(darkPalette());
    setWindowIcon(QIcon(":/icons/images/tarsel64x64.png"));
    setCentralWidget(tiles_);
    resize(windowSize);
}

// Members are destroyed before a QObject's children. Left to that order, the tiles could outlive
// the session whose models they use, so they are deleted first.
SessionWindow::~SessionWindow() { delete takeCentralWidget(); }

void SessionWindow::openConsoleWindow() {
    // The window gets no parent that would delete it. Closing it does so, and quitting takes those
    // still open, so that each gives back its share of the session.
    auto* const window = new ConsoleWindow(session_);
    window->setAttribute(Qt::WA_DeleteOnClose);
    connect(qApp, &QCoreApplication::aboutToQuit, window, &QObject::deleteLater);
    window->show();
}

QAction* SessionWindow::makeFullScreenAction() {
    // Uses MainWindow's context in console windows too, as mainActions is marked for that one.
    auto* const action = new QAction(QIcon(":/icons/images/fullscreen64x64.png"), MainWindow::tr("Full Screen"), this);
    action->setCheckable(true);
    // Leaving full screen maximizes the window and does not bring back its earlier size.
    connect(action, &QAction::triggered, this, [this](bool isFull) { isFull ? showFullScreen() : showMaximized(); });
    return action;
}

ConsoleWindow::ConsoleWindow(std::shared_ptr<UISession> session)
    : SessionWindow(std::move(session)), toolBar_(addToolBar(tr("Main"))) {
    constexpr int sliderCount = 12;
    // The splitter takes ownership of each tile and places it after the others; the same tile can
    // be added repeatedly, all on one session.
    toolBar_->addAction(tr("Add Cue List"), this, [this] { tiles_->addWidget(new PlaybackWidget(*session_)); });
    toolBar_->addAction(tr("Add Grid"), this, [this] { tiles_->addWidget(new FixtureGridView(&session_->fixtures)); });
    toolBar_->addAction(tr("Add Output Grid"), this, &ConsoleWindow::addOutputGrid);
    toolBar_->addAction(tr("Add Command Tile"), this, [this] { tiles_->addWidget(new CommandTile(*session_)); });
    toolBar_->addAction(tr("Add Slider Tile"), this, [this] { tiles_->addWidget(new SliderTile(sliderCount)); });
    toolBar_->addAction(tr("New Window"), this, [this] { openConsoleWindow(); });
    toolBar_->addAction(makeFullScreenAction());
}

void ConsoleWindow::addOutputGrid() { tiles_->addWidget(new OutputGridView(&session_->outputs)); }

void ConsoleWindow::hideToolBar() { toolBar_->hide(); }

MainWindow::MainWindow() : SessionWindow(std::make_shared<UISession>(UISession::Refresh::Full)) {
    tiles_->setContentsMargins(11, 11, 11, 11);
    tiles_->addWidget(new PlaybackWidget(*session_));
    tiles_->addWidget(new FixtureGridView(&session_->fixtures));
    buildMenus();
    buildStatusBar();
    // Needs the menu and the actions from buildMenus(), which have no texts until now.
    retranslate();
    openConsoleWindow();
}

void MainWindow::buildMenus() {
    // Starts with the full screen action and is then filled up with blank ones to the five entries
    // of mainActions.
    actions_ = {makeFullScreenAction()};
    while (actions_.size() < std::ssize(mainActions)) actions_ += new QAction(this);
    actions_.back()->setIcon(QIcon(":/icons/images/info64x64.png"));
    viewMenu_ = menuBar()->addMenu(QString());
    viewMenu_->addActions(actions_);
    // A separator goes in front of the action given: one after full screen, and in the menu
    // another before the last entry.
    viewMenu_->insertSeparator(actions_[1]);
    viewMenu_->insertSeparator(actions_.back());
    auto* const toolBar = new QToolBar;
    toolBar->setIconSize({24, 24});
    toolBar->setToolButtonStyle(Qt::ToolButtonTextUnderIcon);
    toolBar->addActions(actions_);
    toolBar->insertSeparator(actions_[1]);
    addToolBar(Qt::LeftToolBarArea, toolBar);
}

void MainWindow::buildStatusBar() {
    auto* const address = new QLineEdit("127.0.0.1");
    auto* const button = new QPushButton(tr("Connect"));
    for (QWidget* widget : std::initializer_list<QWidget*>{new CommandLineWidget(*session_), address, button}) {
        // Permanent widgets stay visible while showMessage() displays the address beside them.
        statusBar()->addPermanentWidget(widget);
    }
    const auto connectToEngine = [this, address] {
        session_->connectTo(address->text());
        statusBar()->showMessage(address->text());
    };
    connect(button, &QPushButton::clicked, this, connectToEngine);
    connect(address, &QLineEdit::returnPressed, this, connectToEngine);
}

void MainWindow::retranslate() {
    setWindowTitle(tr("KXI Tarsel"));
    viewMenu_->setTitle(tr("View"));
    // Runs at the start and after each change of language, always from the marked source texts, so
    // repeating it does no harm.
    for (qsizetype i = 0; const auto& [text, toolTip, shortcut] : mainActions) {
        actions_[i]->setText(tr(text));
        actions_[i]->setToolTip(tr(toolTip));
        // The index moves on here, in the last of its three uses.
        actions_[i++]->setShortcut(QKeySequence(shortcut));
    }
}

void MainWindow::changeEvent(QEvent* event) {
    QMainWindow::changeEvent(event);
    // Qt sends this event when a translator is installed or removed; texts set through tr() do not
    // change by themselves.
    if (event->type() == QEvent::LanguageChange) retranslate();
}
