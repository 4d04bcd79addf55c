#pragma once

#include <QTimer>
#include <map>
#include <memory>

#include "tarsel_ui/models/ListModels.h"

/// What a family of widget windows shows of the engine: it copies it into its models 80 ms after the last time, and
/// tells the views only after the engine lock is given back. The windows share it, and the last one takes it along.
/// GUI thread only.
class UISession : public QObject {
    Q_OBJECT

  public:
    enum class Refresh { OutputsOnly, Full };
    explicit UISession(Refresh refresh);

    /// Every address leads to the engine in this program; the refresh begins anew.
    void connectTo(const QString& target);
    void refreshData();

    /// The cues of a list are read only while somebody keeps their model.
    std::shared_ptr<CueListProxy> cuesOf(Handle cueList);
    QString commandLine() const { return commandLine_; }

    CueListMapProxy cueLists;
    KX_UintFixtureMap fixtures;
    KX_OutputChannelMap outputs;

  signals:
    void commandLineChanged(const QString& text);

  private:
    const Refresh refresh_;
    std::map<Handle, std::weak_ptr<CueListProxy>> cues_;
    std::optional<int> patchStamp_;
    QString commandLine_;
    QTimer timer_;
};
