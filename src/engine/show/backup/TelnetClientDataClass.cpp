#include "show/backup/TelnetClientDataClass.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QFile>
#include <QHostAddress>
#include <QNetworkInterface>
#include <array>

#include "core/EngineLock.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "core/MessageLogClass.h"
#include "core/SettingKeys.h"
#include "lua/LuaSessionClass.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookClass.h"
#include "records/ShowSettings.h"
#include "show/ShowChange.h"
#include "show/ShowFileClass.h"
#include "show/ShowFileNames.h"
#include "show/ShowFiles.h"
#include "show/backup/XferRequests.h"
#include "values/AttributeClass.h"
#include "values/SessionState.h"

using namespace std::chrono_literals;

namespace {
constexpr auto requestInterval = 1000ms;
constexpr auto connectInterval = 200ms;  ///< short, for until then two consoles may send light
constexpr auto longestSilence = 8s;
constexpr auto timeToWalkOver = 60s;  ///< until somebody may play at the main console that has the stage meanwhile
constexpr auto timeToFindMain = 3s;   ///< once this console's own cable is in again

/// Prints an address of the interpreter's own, which is another one in each run of the program.
constexpr std::string_view whichRun = "print(KX)";

bool ReachesStage() { return networkThread == nullptr || networkThread->reachesStage; }

bool MovesByItself(const CueListClass& list) { return list.IsChase() || list.run.followTimer; }

void Alert(const QString& text) {
    engineLog.Write(text, LogCode::CriticalBackup);
    PostToConsole(text, MessageColour::Red);
}

void TellOfOtherVersion() {
    PostToConsole("Tracking Backup disabled, Software versions do not match", MessageColour::Red);
    if (consoleMessageLog == nullptr) return;
    consoleMessageLog->OpenBox(
        "Tracking Backup Disabled",
        "Tracking backup has been disabled. The software version for the tracking console must match the software "
        "version for the main console.");
}
}  // namespace

TelnetClientDataClass::TelnetClientDataClass(std::uint32_t address, int port)
    : address_(address), port_(port), timeToFind_(longestSilence) {
    backupFollowerFlag = true;
}

TelnetClientDataClass::~TelnetClientDataClass() { backupFollowerFlag = outranksMainConsole = false; }

std::unique_ptr<TelnetClientDataClass> TelnetClientDataClass::FromSettings() {
    const QString host = ReadSetting(SettingKeys::mainConsole);
    if (host.isEmpty()) return nullptr;
    const int port = ReadSetting(SettingKeys::mainConsolePort);
    const std::uint32_t address = QHostAddress(host).toIPv4Address();
    if (address != 0) return std::make_unique<TelnetClientDataClass>(address, port);
    Alert("Tracking Backup not connected, " + host + " is no IPv4 address");
    return nullptr;
}

void TelnetClientDataClass::Poll() {
    const EngineTime now = GetEngineTimeMs();
    // All the time with the cable in counts together, or a plug that keeps losing touch would keep the stage dark.
    const auto passed = now - std::exchange(lastPoll_, now);
    // One that has met no main console does its work without a cable, too: somebody prepares a show far from the stage.
    const bool isAtWork = ReachesStage() || !hasFollowed_;
    const bool wasCutOffForLong = cutOffFor_ > (outranksMainConsole ? timeToWalkOver : longestSilence);
    cutOffFor_ = ReachesStage() ? 0ms : cutOffFor_ + passed;
    if (!backupFollowerFlag && wasCutOffForLong && (hasFollowed_ || ReachesStage())) LoseStage();
    if (timeToFind_ && isAtWork && (*timeToFind_ -= passed) <= 0ms) TakeOver();
    if (step_ == Step::Connection) Connect();
    if (step_ == Step::Connection || step_ == Step::Nothing) return;
    if (!Receive()) return LoseConnection("TCP Receive Error: connection closed");
    if (step_ == Step::NextRequest) {
        if (now >= nextTry_) Request("xfer state:tracking\r", Step::State);
    } else if (now - lastHeard_ > longestSilence) {
        LoseConnection("Tracking Backup Timed Out");
    } else {
        TakeAnswer();
    }
}

void TelnetClientDataClass::Connect() {
    const EngineTime now = GetEngineTimeMs();
    if (socket_.IsConnected()) {
        step_ = Step::Greeting;
        lastHeard_ = now;
    } else if (now >= nextTry_) {
        socket_ = TcpSocketClass::Connect(address_, port_);
        nextTry_ = now + connectInterval;
    }
}

void TelnetClientDataClass::Request(std::string_view line, Step answer) {
    received_.clear();
    step_ = answer;
    lastHeard_ = GetEngineTimeMs();
    nextTry_ = lastHeard_ + requestInterval;
    if (socket_.Write(line) != std::ssize(line)) LoseConnection("TCP transmit Error: connection closed");
}

bool TelnetClientDataClass::Receive() {
    constexpr qsizetype beyondAnyShow = 1 << 30;
    constexpr int readsInOneTick = 64;
    std::array<char, 1 << 16> buffer;
    for (int read = 0; read < readsInOneTick; ++read) {
        const long count = socket_.Read(buffer);
        if (count <= 0) return count == 0;
        received_.append(buffer.data(), count);
        lastHeard_ = GetEngineTimeMs();
    }
    return received_.size() < beyondAnyShow;
}

void TelnetClientDataClass::TakeAnswer() {
    if (step_ == Step::Show) return TakeShow();
    const std::optional<QByteArray> answer = TakeUpToPrompt();
    if (!answer) return;
    const Step asked = std::exchange(step_, Step::NextRequest);
    if (asked == Step::Greeting) Request(std::string(whichRun) + "\r", Step::Run);
    if (asked == Step::Run) Meet(*answer);
    if (asked == Step::State) FollowState(*answer);
}

void TelnetClientDataClass::Meet(const QByteArray& run) {
    const std::string own = luaSession == nullptr ? "" : luaSession->Run(std::string(whichRun));
    if (!own.empty() && run.contains(QByteArrayView(own).trimmed())) {
        return DoWithoutMain("Tracking Backup not connected, this console is set to follow itself");
    }
    const bool hasRunOn = std::exchange(mainRun_, run) == run;
    nextTry_ = EngineTime::min();
    if (charge_ && !backupFollowerFlag && !hasRunOn) KeepStage();
}

bool TelnetClientDataClass::SettleWhoLeads(const QByteArray& mainState) {
    const std::uint32_t followed = TrackingStateClass::FindMainConsoleOf(mainState);
    if (followed == 0 || !QNetworkInterface::allAddresses().contains(QHostAddress(followed))) return false;
    if (!backupFollowerFlag || followed < address_) {
        DoWithoutMain("The other console is set to follow this one too, so this one leads");
    }
    return true;
}

void TelnetClientDataClass::DoWithoutMain(const QString& reason) {
    Alert(reason);
    timeToFind_.reset();
    backupFollowerFlag = false;
    End();
}

void TelnetClientDataClass::KeepStage() {
    outranksMainConsole = true;
    if (networkThread != nullptr) networkThread->RepeatAll();  // before much of the main console's light is seen
    Alert("The main console is back, this one keeps the stage until it is started again itself");
    End();
}

TelnetClientDataClass::Charge::Charge() : setByHand(SetByHand()) {
    cueListPool->ForEach([&](const CueListClass& list) {
        if (!MovesByItself(list)) played.push_back(list.handle);
    });
    lookPool->ForEach([&](const LookClass& look) {
        const auto isMoving = [](const OwnFade& fade) { return fade && !fade->IsComplete(); };
        if (!isMoving(look.run.levelFade) && !isMoving(look.run.bumpFade)) played.push_back(look.handle);
    });
    state = TrackingStateClass::BuildSavedState(played);
}

std::vector<std::pair<Handle, std::int32_t>> TelnetClientDataClass::Charge::SetByHand() {
    std::vector<std::pair<Handle, std::int32_t>> values;
    attributePool->ForEach([&](const AttributeClass& attribute) {
        const FadeClass* const manual = attribute.FindFade(liveBuffer, manualSource);
        const bool isHeld = manual != nullptr && !manual->isReleasing && (manual->state & ValueFlag::Held) != 0;
        if (isHeld) values.emplace_back(attribute.handle, manual->GetEndValue());
    });
    for (const Handle effect : consoleSessionState->effects) values.emplace_back(effect, 0);
    return values;
}

bool TelnetClientDataClass::Charge::HasLightOfItsOwn(const QByteArray& mainState) const {
    if (!engineReady || SetByHand() != setByHand) return true;
    return TrackingStateClass::BuildSavedState(played) != state && !TrackingStateClass::IsPlayedAlike(mainState);
}

bool TelnetClientDataClass::HasLightOfItsOwn(const QByteArray& mainState) const {
    if (charge_) return charge_->HasLightOfItsOwn(mainState);
    if (!engineReady) return false;
    if (!Charge::SetByHand().empty()) return true;
    // What runs by itself when a show opens doesn't count, nor what this console came back to after a power cut: that
    // may be of another evening.
    bool isPlaying = false;
    cueListPool->ForEach([&](const CueListClass& list) {
        const bool runsOn = std::ranges::count(runningBefore_, list.handle) > 0 && MovesByItself(list);
        isPlaying |= !list.run.isReleased && !list.autoRun && list.run.positionTime > aloneSince_ && !runsOn;
    });
    lookPool->ForEach([&](const LookClass& look) {
        isPlaying |=
            look.run.level > 0 && look.run.upSince > aloneSince_ && !look.IsInhibitive() && !look.IsGoingDown();
    });
    return isPlaying && !TrackingStateClass::IsPlayedAlike(mainState);
}

std::optional<QByteArray> TelnetClientDataClass::TakeUpToPrompt(qsizetype from) {
    const qsizetype end = received_.indexOf("API>", from);
    return end < 0 ? std::nullopt : std::optional(std::exchange(received_, {}).first(end));
}

void TelnetClientDataClass::FollowState(const QByteArray& text) {
    const EngineGuard guard;
    if (shuttingDown) return;
    // Two consoles that start together may save different shows in the same second, so the first stamp proves nothing.
    const bool isFirst = timeToFind_ || !backupFollowerFlag;
    if (isFirst && !TrackingStateClass::IsWhole(text)) return;  // no show is open there at the moment
    if (SettleWhoLeads(text)) return;
    if (!backupFollowerFlag && HasLightOfItsOwn(text)) return KeepStage();
    if (charge_) Alert("The main console has run on, this one follows it again");
    timeToFind_.reset();
    charge_.reset();
    hasFollowed_ = backupFollowerFlag = true;
    if (!engineReady) NewShow();  // which stands in until the main console's has come
    const TrackingStateClass::Result result = state_.Apply(text);
    if (result == TrackingStateClass::Result::Rejected) {
        engineLog.Write("Tracking backup Receive Error", LogCode::CriticalBackup);
        return;
    }
    if (result == TrackingStateClass::Result::OtherVersion) {
        if (!std::exchange(hasToldOfVersion_, true)) TellOfOtherVersion();
        return;  // the main console still runs, so this one stays dark, but sends what it has when that one is gone
    }
    stateText_ = text;
    if (!engineReady || !state_.showStamp) return;
    const ShowFileThere file = FileThere();
    if (file != refused_ &&
        (isFirst || file != fetched_ || (file.stamp != 0 && file.stamp != showSettings->lastSaveTime))) {
        engineLog.Write("Tracking Backup reloading show", LogCode::Backup);
        Request("xfer show:current\r", Step::Show);
    }
}

void TelnetClientDataClass::TakeShow() {
    const QByteArray answer = received_;
    const ReceivedFile file(answer);
    if (file.state == ReceivedFile::State::Incomplete || !TakeUpToPrompt(file.frameSize)) return;
    step_ = Step::NextRequest;
    if (file.state == ReceivedFile::State::Whole) {
        OpenReceivedShow(file);
        nextTry_ = EngineTime::min();
    } else if (file.frameSize > 0) {
        engineLog.Write("Tracking backup Receive Error", LogCode::CriticalBackup);
    } else {
        fetched_ = FileThere();  // a show that was never saved has no file to send
    }
}

void TelnetClientDataClass::OpenReceivedShow(const ReceivedFile& file) {
    if (shuttingDown) return;
    // Whatever name was sent, this is a backup file in the shows folder.
    const QString name = QString(file.name).replace('\\', '/').section('/', -1);
    const QString path = ShowsFolder() + "/" + ReplaceShowFileExtension(name, BackupFileExtension());
    const ShowOutcome outcome = ChangeShow({.path = path, .contents = file.contents.toByteArray(), .isChosen = false});
    if (!outcome.problem.isEmpty()) {
        refused_ = FileThere();
        return Alert(outcome.problem);
    }
    // The state file will bear the main console's stamp, and after a crash must be found to belong to this copy.
    if (QFile copy(path); copy.open(QIODevice::Append)) {
        copy.setFileTime(QDateTime::fromSecsSinceEpoch(*state_.showStamp), QFile::FileModificationTime);
    }
    fetched_ = FileThere();
    const EngineGuard guard;
    if (!engineReady) return;
    showSettings->lastSaveTime = *state_.showStamp;  // and not the time of the copy
    // Nobody sees this light yet, and it must stand should the main console fail now.
    TrackingStateClass().Apply(stateText_, {}, 0);
    if (outcome.notes.isEmpty() || consoleMessageLog == nullptr) return;
    // Somebody has worked in the copy before.
    const QString reason =
        QCoreApplication::translate("FacadeCore", "The main console has sent its show, which replaces the one here.");
    consoleMessageLog->OpenBox("Tracking Backup", reason + "\n" + outcome.notes.join("\n"));
}

void TelnetClientDataClass::TakeOver() {
    timeToFind_.reset();
    Alert(hasFollowed_ ? "The main console is gone, this one has taken over" : "Tracking Backup not connected");
    QString path;
    {
        const EngineGuard guard;
        backupFollowerFlag = false;
        if (!hasFollowed_) return BeginAlone();
        if (!engineReady) return;
        charge_.emplace();
        // The copy becomes a show of this console's own, which the next start opens and no other copy replaces.
        if (!std::exchange(openShow->isCopyOfMain, false)) return;
        path = ReplaceShowFileExtension(currentShowPath, ShowFileExtension());
    }
    StartSave(false, path);
}

void TelnetClientDataClass::BeginAlone() {
    if (aloneSince_ != StartTime::max()) return;  // its own cable was out for a while
    aloneSince_ = TakeStartTime();
    if (!engineReady) return;
    cueListPool->ForEach([&](const CueListClass& list) {
        if (!list.run.isReleased) runningBefore_.push_back(list.handle);
    });
}

void TelnetClientDataClass::LoseStage() {
    End();
    step_ = Step::Connection;
    outranksMainConsole = false;
    backupFollowerFlag = true;
    timeToFind_ = timeToFindMain;
}

void TelnetClientDataClass::LoseConnection(const QString& reason) {
    End();
    step_ = Step::Connection;
    if (!backupFollowerFlag) return;
    if (timeToFind_) return engineLog.Write(reason, LogCode::CriticalBackup);
    Alert(reason);
    timeToFind_ = ReachesStage() ? 0ms : timeToFindMain;
}

void TelnetClientDataClass::End() {
    socket_.Close();
    received_.clear();
    step_ = Step::Nothing;
}
