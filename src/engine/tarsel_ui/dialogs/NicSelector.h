#pragma once

#include <QComboBox>
#include <QWidget>

/// Lets the operator choose the network that the engine speaks on. The choice counts from the next start.
class NicSelector : public QWidget {
    Q_OBJECT

  public:
    NicSelector();

    void ok();

  protected:
    /// Lists the networks anew, so that a cable plugged in meanwhile counts.
    void showEvent(QShowEvent* event) override;

  private:
    QComboBox* const networks_;
};
