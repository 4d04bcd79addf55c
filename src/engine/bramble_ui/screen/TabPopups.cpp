// The tab panel's pop-ups.

#include <QDeadlineTimer>
#include <QDesktopServices>
#include <QFile>
#include <QProcess>
#include <QStandardPaths>
#include <QUrl>

#include "bramble_ui/facade/EngineInterface.h"
#include "bramble_ui/frame/KeyLights.h"
#include "bramble_ui/frame/PanelInterfaces.h"
#include "bramble_ui/screen/SideButtons.h"
#include "bramble_ui/screen/TabPanel.h"
#include "core/LogFileClass.h"

// A null pop-up, which panel() gives for one that was not made, is ignored, and so is the one
// already on top. One that lies deeper is raised.
void TabPanel::showPopup(BasePanel* popup) {
    if (popup == nullptr || popup == popups_.top()) return;
    deactivate();
    // On the stack first: its activation may open a message above it, or close it again.
    popups_.raise(popup);
    popup->activate({});
    // Asked again, because a pop-up that closed itself during activation must not become visible.
    if (isPopupOpen(popup)) popup->setPanelVisible(true);
}

// Closing a covered pop-up changes nothing else. With Setup below Help, closing Help only
// activates Setup; closing Setup then runs the rest, which gives the faders, lamps and shown panel
// their normal work back.
void TabPanel::closePopup(BasePanel* popup) {
    if (!isPopupOpen(popup)) return;
    const bool wasTop = popup == popups_.top();
    popups_.remove(popup);
    popup->setPanelVisible(false);
    if (!wasTop) return;
    if (BasePanel* const uncovered = popups_.top()) return uncovered->activate({});
    followWaitingFaders();
    // The lock screen and others have lit them for themselves. The shown panel has the last word.
    lightRestingKeys();
    lightFamilyKeys();
    shownPanel()->setPanelVisible(true);
    shownPanel()->activate({});
    activate({});
}

// Works from the top down until the given one is closed too. Each pop-up uncovered on the way is
// activated for a moment before its own turn. If the given one is not open, nothing closes.
void TabPanel::closePopupAndAbove(BasePanel* popup) {
    while (isPopupOpen(popup)) closeTopPopup();
}

// Only the topmost pop-up makes way for the lock. Those below it stay open and come back when the
// lock closes.
void TabPanel::displayLockPanel() {
    BasePanel* const lock = panel(PanelId::Lock);
    if (popups_.top() != lock) closeTopPopup();
    showPopup(lock);
    if (footerButtons_) footerButtons_->releaseShift();
}

// A value with any text in it leaves the lock screen up.
void TabPanel::dismissLockPanel(const QVariant& value) {
    if (value.toString().isEmpty()) closePopup(panel(PanelId::Lock));
}

namespace {
/// Opens a file with the desktop's viewer, or does the other thing when there is none.
void openInViewer(const QString& path, QObject* asker, const std::function<void()>& otherwise) {
    const QString opener = QStandardPaths::findExecutable("xdg-open");
    if (!QFile::exists(path)) return otherwise();
    if (opener.isEmpty()) return QDesktopServices::openUrl(QUrl::fromLocalFile(path)) ? void() : otherwise();

    // Whether the opener found a viewer shows only as it ends. One that runs for longer did: it waits for the viewer.
    constexpr std::chrono::seconds longestSearch{5};
    auto* const viewing = new QProcess(asker);
    // Listens to the state and not to QProcess::finished, which does not come when the start
    // fails. An exit code of 3 after one second calls otherwise(); the same code after a minute
    // does not, since a viewer was open by then.
    QObject::connect(viewing, &QProcess::stateChanged, asker,
                     [=, searching = QDeadlineTimer(longestSearch)](QProcess::ProcessState state) {
                         if (state != QProcess::NotRunning) return;
                         const bool hasFailed = viewing->error() == QProcess::FailedToStart || viewing->exitCode() != 0;
                         if (hasFailed && !searching.hasExpired()) otherwise();
                         viewing->deleteLater();
                     });
    viewing->start(opener, {path});
}
}  // namespace

void TabPanel::displayHelp() {
    hideHints();
    const QString guide = QCoreApplication::applicationDirPath() + "/Tessary2-User-Guide.pdf";
    openInViewer(guide, this, [=, this] {
        engineLog.Write("No viewer could open " + guide, LogCode::Software);
        showPopup(panel(PanelId::Help));
    });
}

// The pop-up closes first, so what lay below it is active again when the release begins.
void TabPanel::releaseConfirmed() {
    closePopup(panel(PanelId::ConfirmRelease));
    ProgrammerApi::fullReleaseAllItems();
}

void TabPanel::displayGroupSelector(int groupType) {
    // The type is set before the pop-up opens, so its activation already finds the right groups to
    // show.
    if (auto* const selector = panelAs<GroupSelectorPanel>(PanelId::GroupSelector)) selector->setGroupType(groupType);
    showPopup(panel(PanelId::GroupSelector));
}

void TabPanel::displayFilterSelector() {
    const auto* const filtered = shownAs<FilterablePanel>();
    // A shown panel that cannot be filtered opens no selector.
    if (filtered == nullptr) return;
    if (auto* const selector = panelAs<FilterSelectorPanel>(PanelId::FilterSelector)) {
        // The names go in before the selection, whose index counts within them.
        selector->setFilterNames(filtered->filterNames());
        selector->setSelection(filtered->currentFenceRoom(), filtered->currentFilterIndex());
    }
    showPopup(panel(PanelId::FilterSelector));
    sideButtons_->raiseFilterButton();
}

void TabPanel::fenceAndFilterSelected(qint32 fenceRoomHandle, int filterIndex, bool filterFenced) {
    // Closing comes first, because it activates the shown panel again when no other pop-up is
    // open. The filter is then set on a panel that is already running.
    closePopup(panel(PanelId::FilterSelector));
    auto* const filtered = shownAs<FilterablePanel>();
    if (filtered == nullptr) return;
    filtered->setFilter(fenceRoomHandle, filterIndex, filterFenced);
}
