#pragma once

#include <QLabel>
#include <QTimer>
#include <QWidget>

/// A live read-out of how well the engine keeps its beat, and how many fades it holds. It costs nothing while it isn't
/// seen.
class StatusDialog : public QWidget {
    Q_OBJECT

  public:
    explicit StatusDialog(QWidget* parent);

    /// What the read-out says now.
    QString StatusText();

  private:
    void OnTimer();

    QLabel* const text_;
    QTimer timer_;
    int mostFades_ = 0;
    int mostActive_ = 0;
};
