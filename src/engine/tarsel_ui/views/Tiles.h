#pragma once

#include <QLabel>
#include <QListView>

#include "tarsel_ui/session/UISession.h"

// What the widget windows are put together from. The session outlives each.

/// The show's cue lists above the cues of the chosen one, with the keys that play it.
class PlaybackWidget : public QWidget {
    Q_OBJECT

  public:
    explicit PlaybackWidget(UISession& session);

  private:
    void changeCurrentCueList(const QModelIndex& current);

    UISession& session_;
    Handle cueList_;
    std::shared_ptr<CueListProxy> cues_;
    QListView* const cueView_;
};

/// The console's command line, as it reads there. Where it is too long one sees its end, where the operator types; it
/// never makes its surroundings wider.
class CommandLineWidget : public QLabel {
    Q_OBJECT

  public:
    explicit CommandLineWidget(const UISession& session);
    QSize minimumSizeHint() const override { return {0, QLabel::minimumSizeHint().height()}; }

  protected:
    void paintEvent(QPaintEvent*) override;
};

/// The command line above a block of the console's keys; each press and each release goes to the console's session.
class CommandTile : public QWidget {
  public:
    explicit CommandTile(const UISession& session);
};

/// A row of sliders that control nothing.
class SliderTile : public QWidget {
  public:
    explicit SliderTile(int count);
};
