/*
 * Polls the engine into list models on a timer: a refresh copies the outputs, in full mode also
 * the fixtures, cue lists, cues and command line, and then restarts the interval. Connecting only
 * forgets the patch stamp and refreshes.
 */
#include "tarsel_ui/session/UISession.h"

#include "tarsel_ui/session/EngineConnection.h"

UISession::UISession(Refresh refresh) : refresh_(refresh) {
    timer_.setInterval(80);
    connect(&timer_, &QTimer::timeout, this, &UISession::refreshData);
    refreshData();
}

void UISession::connectTo(const QString&) {
    patchStamp_.reset();
    refreshData();
}

void UISession::refreshData() {
    // Starts from the present records, because an unchanged patch stamp leaves their patch part as
    // it was handed in.
    std::vector<OutputChannelProxy> channels = outputs.records();
    EngineConnection::readOutputChannels(channels, patchStamp_);
    outputs.setRecords(std::move(channels));
    if (refresh_ == Refresh::Full) {
        fixtures.setRecords(EngineConnection::readFixtureGrid());
        cueLists.setRecords(EngineConnection::readCueLists());
        // Entries whose model nobody holds go first, so lock() on the next line finds a model for
        // each one left.
        std::erase_if(cues_, [](const auto& entry) { return entry.second.expired(); });
        for (const auto& [list, model] : cues_) model.lock()->setRecords(EngineConnection::readCues(list));
        const QString text = EngineConnection::readCommandLine();
        if (std::exchange(commandLine_, text) != text) emit commandLineChanged(text);
    }
    timer_.start();
}

std::shared_ptr<CueListProxy> UISession::cuesOf(Handle cueList) {
    std::shared_ptr<CueListProxy> model = cues_[cueList].lock();
    if (model == nullptr) cues_[cueList] = model = std::make_shared<CueListProxy>();
    model->setRecords(EngineConnection::readCues(cueList));
    return model;
}
