/*
 * Shows local help pages in a text browser that is embedded in the graphics scene. The buttons
 * exist from build on, but the browser is made at the first activate, so the buttons and the
 * encoder need that call before them. Each activate goes back to the start page, while the buttons
 * move through the browser's own history.
 */
#include "bramble_ui/panels/setup/PanelHelp.h"

#include <QCoreApplication>
#include <QDir>
#include <QGraphicsProxyWidget>
#include <QScrollBar>
#include <QTextBrowser>

#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/widgets/GraphicsButton.h"
#include "bramble_ui/widgets/Resources.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/EngineState.h"

namespace {
constexpr int buttonSize = 40;
}

QUrl PanelHelp::startPage() {
    // Two flags select one of four folders: vastroEdition picks the pair and editionFlag the
    // member of it.
    const QString folder = vastroEdition ? (editionFlag ? "vastro_wm" : "vastro_dt")
                           : editionFlag ? "dervan"
                                         : "tessary";
    const QString page = "/Help/" + folder + "/index.htm";
    const QString own = QDir::homePath() + "/Tessary" + page;
    // The choice rests on the index page alone. A folder in the home directory without index.htm
    // is passed over, whatever else it holds.
    return QUrl::fromLocalFile(QFile::exists(own) ? own : QCoreApplication::applicationDirPath() + page);
}

void PanelHelp::build() {
    mainRegion()->setBrush(theme().backgroundColor);
    constexpr std::pair<const char*, const char*> buttons[] = {{"close", ":/images/icons/cancel.png"},
                                                               {"back", ":/images/htmlhelp/prev_001.png"},
                                                               {"home", ":/images/htmlhelp/home-01.png"},
                                                               {"forward", ":/images/htmlhelp/next_001.png"}};
    // Places the row against the right edge: four buttons of 40 with a gap of 1 take 164, so the
    // first starts at mainWidth() - 164.
    qreal x = mainWidth() - std::ssize(buttons) * (buttonSize + 1);
    for (const auto& [value, icon] : buttons) {
        auto* const button = new GraphicsButton({x, 1, buttonSize, buttonSize}, mainRegion(), {}, value);
        button->setPixmap(ui::icon(icon));
        connect(button, &GraphicsButton::buttonDown, this, &BasePanel::buttonDown);
        x += buttonSize + 1;
    }
}

void PanelHelp::makeBrowser() {
    browser_ = new QTextBrowser;
    browser_->setFont(theme().font14px);
    browser_->setStyleSheet("QTextBrowser { background: white; color: black } QScrollBar:vertical { width: 30px }");
    // Keeps the keyboard focus where it was when the page is touched.
    browser_->setFocusPolicy(Qt::NoFocus);
    auto* const proxy = new QGraphicsProxyWidget(mainRegion());
    // The proxy takes ownership of the browser, so the browser goes when the scene item does.
    proxy->setWidget(browser_);
    // Below the buttons, which would hide the scroll bar's upper end.
    proxy->setGeometry(QRectF(0, 0, mainWidth(), mainHeight()).adjusted(0, buttonSize + 2, 0, 0));
}

void PanelHelp::activate(QVariant) {
    // Later showings reuse the same browser.
    if (browser_ == nullptr) makeBrowser();
    consoleDisplay->setKeyBlink(ConsoleKey::help, 0xAAAAAAAA);
    browser_->setSource(startPage());
}

void PanelHelp::buttonDown(QVariant value) {
    if (value == "close") {
        // activate set the help key blinking, so closing has to put its colour back before the
        // panel is dismissed.
        consoleDisplay->resetHelpKeyColor();
        emit dismissButtonPressed();
    } else if (value == "back") {
        browser_->backward();
    } else if (value == "forward") {
        browser_->forward();
    } else if (value == "home") {
        browser_->setSource(startPage());
    }
}

void PanelHelp::encoderTick(QVariant, int ticks) {
    QScrollBar* const bar = browser_->verticalScrollBar();
    // One tick scrolls by one line step, and the scroll bar itself limits the value to its range.
    bar->setValue(bar->value() + ticks * bar->singleStep());
}
