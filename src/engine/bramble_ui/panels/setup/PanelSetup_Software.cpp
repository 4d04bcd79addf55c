/*
 * Shows a block of version text and offers two actions below it, installing a fixture library and
 * saving the logs. The text is put together afresh by showVersions() on each activation and after
 * a library has been chosen. Shift, read at that moment, adds the full version and the hardware
 * lines. Both actions first ask for a path and go on in a callback.
 */
#include "bramble_ui/panels/setup/PanelSetup_Software.h"

#include <QDir>

#include "bramble_ui/facade/SystemApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/panels/common/FileDialogs.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/prompts/Prompt.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/Edition.h"
#include "core/EngineClock.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "surfaces/hardware/HardwareInterface.h"

void PanelSetup_Software::build() {
    setHeaderHeight(60);
    setFooterHeight(60);
    auto* const title = new QGraphicsSimpleTextItem(tr("Software Versions"), headerRegion());
    title->setBrush(theme().valueColor);
    title->setFont(theme().font18px);
    // Centred across the header, with its lower edge on the middle line, so the title sits in the
    // upper half.
    title->setPos(headerRegion()->rect().center() -
                  QPointF(title->boundingRect().width() / 2, title->boundingRect().height()));
    versionText_ = new QGraphicsTextItem(mainRegion());
    versionText_->setTextWidth(mainWidth());
    versionText_->setDefaultTextColor(theme().valueColor);

    // Each button is a quarter of the width; the second begins at the half.
    const QRectF place(0, 0, mainWidth() / 4, 60);
    connect(new GraphicsButton(place, footerRegion(), tr("Update Fixtures")), &GraphicsButton::buttonUp, this,
            &PanelSetup_Software::updateFixtures);
    connect(new GraphicsButton(place.translated(mainWidth() / 2, 0), footerRegion(), tr("Save Logs")),
            &GraphicsButton::buttonUp, this, &PanelSetup_Software::saveLogs);
}

void PanelSetup_Software::activate(QVariant) {
    showVersions();
    lightEncoders(0);
    engineLog.Write("Enter PanelSetup_Software ", LogCode::Setup);
}

void PanelSetup_Software::showVersions() {
    // Read once, so that the lines and the font agree. Pressing or letting go of Shift later
    // changes nothing until the text is built again.
    const bool showsAll = consoleDisplay->shiftState();
    // section() drops what follows the last colon: a build text that ends in 10:20:30 is shown
    // ending in 10:20.
    QStringList lines{ProductDisplayName(),
                      tr("Version") + ": " + VersionText() + " " + BuildDateText().section(':', 0, -2),
                      vastroEdition ? tr("Made for Vastro by Meridax") : tr("Made by Meridax")};
    if (showsAll) lines += FullVersionText();
    lines += tr("Fixture Definition") + ": " + SystemApi::fixtureLibraryDate();
    lines += tr("Using Qt %1 by The Qt Company, under the GNU Lesser General Public License v.3").arg(qVersion());
    if (showsAll) lines += hardwareLines();
    // The longer list gets the smaller font.
    versionText_->setFont(showsAll ? theme().font14px : theme().font18px);
    versionText_->setPlainText(lines.join('\n'));
}

QStringList PanelSetup_Software::hardwareLines() {
    QStringList lines;
    // Without a hardware interface these lines are left out and the list holds the start time
    // alone.
    if (const HardwareInterface* const hardware = hardwareInterface.get()) {
        lines = {"Consoled: " + hardware->consoleRevision(),
                 editionFlag ? "Satellite: " + hardware->satellite0Revision()
                             : "Satellites: " + hardware->satellite0Revision() + "  " + hardware->satellite1Revision(),
                 tr("Hardware Version") + QString(": %1").arg(hardware->boardRevision()),
                 QString("Jumpers: %1").arg(hardware->jumpers())};
    }
    constexpr qint64 msOfDay = 86'400'000;
    // The engine's clock is taken as the time since the start, so the start is now less this
    // value. QTime holds a single day, hence the split: 90,061,250 ms is 1 day and a rest of
    // 3,661,250 ms, shown as "1d 1:01:01.250". The rest is always below 86,400,000 and so fits an
    // int.
    const qint64 running = GetEngineTimeMs().time_since_epoch().count();
    const QTime clock = QTime::fromMSecsSinceStartOfDay(static_cast<int>(running % msOfDay));
    return lines << QString("Started: %1 (Uptime %2d %3.%4)")
                        .arg(QDateTime::currentDateTime().addMSecs(-running).toString())
                        .arg(running / msOfDay)
                        .arg(clock.toString("h:mm:ss"))
                        .arg(clock.msec());
}

void PanelSetup_Software::updateFixtures() {
    askForFile(this, tr("Open a Fixture Library"), QDir::homePath(), tr("Fixture Libraries (*.tfl)"),
               [this](const QString& path) {
                   SystemApi::backupFixtureLibrary(path);
                   // The date of the fixture library is one of the lines, so the text has to be
                   // built again.
                   showVersions();
               });
}

/// The dialog and then the box keep a second press away.
void PanelSetup_Software::saveLogs() {
    askForFolder(this, tr("Choose a location"), QDir::homePath(), [this](const QString& folder) {
        const auto notice = prompt().showWait(tr("Copying Logs. Please wait.\nThis may take some time."));
        // The box stays up until the export calls back. It is closed before an error is shown, and
        // with an empty error it simply goes away.
        SystemApi::exportLogs(folder, this, [notice](const QString&, const QString& error) {
            prompt().close(notice);
            if (!error.isEmpty()) prompt().showMessage(error);
        });
    });
}
