#pragma once

#include <QWidget>

class QComboBox;
class QLineEdit;
class QPushButton;

/// Arms and stops the log of output levels. Hiding it leaves the log running.
class DataLogDialog : public QWidget {
    Q_OBJECT

  public:
    DataLogDialog();

  private:
    QLineEdit* addField(const QString& label, int column, const QString& text, int highest);
    void onOk();
    void onStop();

    QLineEdit *triggerChannel_, *triggerValue_, *firstChannel_, *channelCount_;
    QComboBox* comparison_;
    QPushButton* stop_;
};
