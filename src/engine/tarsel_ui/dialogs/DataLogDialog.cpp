/*
 * Collects a trigger and a range of channels and hands them to the engine's data log. The
 * constructor puts labels in row 0 of a grid, their fields in row 1 and the buttons in row 2. Ok
 * arms the log and reveals Stop; Stop ends the log and hides its own button. Both leave the dialog
 * open, while Cancel hides it without touching the log.
 */
#include "tarsel_ui/dialogs/DataLogDialog.h"

#include <QComboBox>
#include <QGridLayout>
#include <QIntValidator>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include "core/Dmx.h"
#include "outputs/DataLog.h"
#include "tarsel_ui/session/EngineConnection.h"

DataLogDialog::DataLogDialog() : comparison_(new QComboBox), stop_(new QPushButton(tr("Stop"))) {
    resize(600, 200);
    auto* const grid = new QGridLayout(this);
    triggerChannel_ = addField(tr("Trigger Chan"), 0, "1", universeSize);
    grid->addWidget(new QLabel(tr("Comparison")), 0, 1);
    grid->addWidget(comparison_, 1, 1);
    // In the order of DataLogSettings::Condition.
    comparison_->addItems({"==", "!=", ">", ">=", "<", "<="});
    // These get the indexes 6, 7 and 8, behind the six comparisons at 0 to 5. onOk casts the index
    // straight to a Condition, so an item put in between would shift the meaning of those after
    // it.
    for (int finder = 1; finder <= 3; ++finder) comparison_->addItem(tr("Flicker Finder %1").arg(finder));
    triggerValue_ = addField(tr("Trigger Value"), 2, "0", 255);
    firstChannel_ = addField(tr("Start Chan"), 3, "1", universeSize);
    channelCount_ = addField(tr("Num Channels"), 4, "1", universeSize);

    auto* const ok = new QPushButton(tr("Ok"));
    auto* const cancel = new QPushButton(tr("Cancel"));
    for (int column = 1; QPushButton * button : {stop_, ok, cancel}) grid->addWidget(button, 2, column++);
    grid->setRowStretch(3, 1);
    stop_->hide();
    connect(stop_, &QPushButton::pressed, this, &DataLogDialog::onStop);
    connect(ok, &QPushButton::pressed, this, &DataLogDialog::onOk);
    connect(cancel, &QPushButton::pressed, this, &QWidget::hide);
}

QLineEdit* DataLogDialog::addField(const QString& label, int column, const QString& text, int highest) {
    // The cast relies on the constructor having installed the grid before its first call to this
    // method.
    auto* const grid = static_cast<QGridLayout*>(layout());
    auto* const field = new QLineEdit(text);
    field->setValidator(new QIntValidator(0, highest, this));
    field->setAccessibleName(label);
    grid->addWidget(new QLabel(label), 0, column);
    grid->addWidget(field, 1, column);
    return field;
}

void DataLogDialog::onOk() {
    // An emptied field arrives as 0, because toInt yields 0 for text that is no number.
    EngineConnection::armDataLog({.triggerChannel = triggerChannel_->text().toInt(),
                                  .condition = DataLogSettings::Condition(comparison_->currentIndex()),
                                  .triggerValue = triggerValue_->text().toInt(),
                                  .firstChannel = firstChannel_->text().toInt(),
                                  .channelCount = channelCount_->text().toInt()});
    stop_->show();
}

void DataLogDialog::onStop() {
    EngineConnection::stopDataLog();
    stop_->hide();
}
