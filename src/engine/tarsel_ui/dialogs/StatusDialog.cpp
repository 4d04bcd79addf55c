/*
 * Refreshes a text twenty times a second with the engine's tick count, the average and extreme
 * gaps between ticks, and the number of fades. The highest fade counts are kept in the dialog, so
 * they cover only the moments at which StatusText was called.
 */
#include "tarsel_ui/dialogs/StatusDialog.h"

#include <QFormLayout>

#include "core/LoopStatistics.h"
#include "tarsel_ui/session/EngineConnection.h"

StatusDialog::StatusDialog(QWidget* parent) : QWidget(parent), text_(new QLabel(this)) {
    auto* const layout = new QFormLayout(this);
    layout->addRow(tr("Performance"), text_);
    connect(&timer_, &QTimer::timeout, this, &StatusDialog::OnTimer);
    timer_.start(50);
}

void StatusDialog::OnTimer() {
    if (isVisible()) text_->setText(StatusText());
}

QString StatusDialog::StatusText() {
    const int ticks = loopStatistics.ticks();
    // This also keeps the division below from dividing by zero.
    if (ticks == 0) return "Engine not running";
    // The time since the statistics began, shared among the ticks: 10000 ms over 400 ticks reads
    // "25.00".
    const double average = static_cast<double>((GetEngineTimeMs() - loopStatistics.since()).count()) / ticks;
    const auto [smallest, largest] = loopStatistics.GapExtremes();
    const auto [fades, active] = EngineConnection::readFadeCounts();
    mostFades_ = std::max(mostFades_, fades);
    mostActive_ = std::max(mostActive_, active);
    return QString("%1 target MS= %2 real MS= %3 (%4:%5)")
               .arg(ticks)
               .arg(loopPeriodMs)
               .arg(average, 5, 'f', 2, QChar('0'))
               .arg(smallest)
               .arg(largest) +
           QString("\n%1 fades (max %2), %3 active (max %4)").arg(fades).arg(mostFades_).arg(active).arg(mostActive_);
}
