#pragma once

#include <QLabel>
#include <QTimer>
#include <QWidget>

/// A live read-out of how well the engine keeps its beat. It costs nothing while it isn't seen.
class StatusDialog : public QWidget {
    Q_OBJECT

  public:
    explicit StatusDialog(QWidget* parent);

    /// What the read-out says now.
    static QString StatusText();

  private:
    void OnTimer();

    QLabel* const text_;
    QTimer timer_;
};
