#pragma once

#include <QByteArray>
#include <memory>

#include "core/StartTime.h"
#include "lua/TcpSocketClass.h"
#include "show/backup/TrackingStateClass.h"

struct ReceivedFile;

/// The link of a stand-by console to the API port of its main console. Once a second it asks how the show stands there
/// and follows; when that console has saved or opened another show, it fetches the file and opens it.
///
/// A console that follows sends no light. When the main console is gone it does, from where the show stands. A main
/// console that was started again knows nothing of the cues since: this one stays in charge, and sACN receivers are
/// told to prefer it. One that has run all the time, behind a loose cable say, still has the stage: this one follows
/// again, unless somebody has played here meanwhile. So it does with a main console that starts after it.
///
/// With its own cable out a stand-by cannot tell whether the main console is gone. It goes on following until the cable
/// is in again and the main console was looked for. So does one in charge whose cable was out for long. One that has
/// met no main console yet works on without a cable.
///
/// Used by the loop thread alone, without the engine lock. Nothing here waits for the network.
class TelnetClientDataClass {
  public:
    TelnetClientDataClass(std::uint32_t address, int port);
    ~TelnetClientDataClass();
    /// Null unless the settings make this console a stand-by.
    static std::unique_ptr<TelnetClientDataClass> FromSettings();

    /// Called once a tick.
    void Poll();
    /// Its IPv4 address.
    std::uint32_t mainConsole() const { return address_; }

  private:
    /// What is waited for.
    enum class Step { Connection, Greeting, Run, NextRequest, State, Show, Nothing };

    void Connect();
    void Request(std::string_view line, Step answer);
    /// False when the connection is over.
    bool Receive();
    void TakeAnswer();
    /// All before the API's next prompt, when that has come.
    std::optional<QByteArray> TakeUpToPrompt(qsizetype from = 0);
    /// `run` is another one after each start of that console.
    void Meet(const QByteArray& run);
    /// Somebody plays here, and not what the main console shows as well.
    bool HasLightOfItsOwn(const QByteArray& mainState) const;
    /// Each of two consoles is set to follow the other. The one that has the stage keeps it, else the lower address
    /// counts. True when the other one doesn't lead, at least not yet.
    bool SettleWhoLeads(const QByteArray& mainState);
    /// For good: the console is no stand-by.
    void DoWithoutMain(const QString& reason);
    /// For good, over a main console that is back.
    void KeepStage();
    void FollowState(const QByteArray& text);
    void TakeShow();
    void OpenReceivedShow(const ReceivedFile& file);
    void TakeOver();
    /// What is played from now on has the stage also when a main console starts.
    void BeginAlone();
    /// Whoever reaches the stage has it by now.
    void LoseStage();
    void LoseConnection(const QString& reason);
    void End();

    /// How this console stood when it took over, but for what moves on by itself.
    struct Charge {
        std::vector<Handle> played;
        QByteArray state;
        std::vector<std::pair<Handle, std::int32_t>> setByHand;

        Charge();
        static std::vector<std::pair<Handle, std::int32_t>> SetByHand();
        /// Somebody has played here since, and not what the main console shows as well, as after a time event.
        bool HasLightOfItsOwn(const QByteArray& mainState) const;
    };

    const std::uint32_t address_;
    const int port_;
    TcpSocketClass socket_;
    Step step_ = Step::Connection;
    /// While a main console that is to be followed is missing: how long it may still take, the stage's cable being in.
    std::optional<std::chrono::milliseconds> timeToFind_;
    bool hasFollowed_ = false;
    bool hasToldOfVersion_ = false;
    std::optional<Charge> charge_;             ///< while this console stands in for one that it has followed
    StartTime aloneSince_ = StartTime::max();  ///< when one that met no main console began to send
    std::vector<Handle> runningBefore_;        ///< the lists that ran by then
    QByteArray mainRun_;
    QByteArray received_;
    TrackingStateClass state_;
    QByteArray stateText_;  ///< how the main console stood last
    /// Which file the main console plays from: when it was saved, and its edition.
    struct ShowFileThere {
        std::int32_t stamp = 0;
        std::int32_t edition = 0;
        friend bool operator==(const ShowFileThere&, const ShowFileThere&) = default;
    };
    ShowFileThere FileThere() const { return {state_.showStamp.value_or(0), state_.showEdition}; }
    ShowFileThere fetched_;                   ///< which the copy here is of
    std::optional<ShowFileThere> refused_;    ///< that came damaged; the next one is fetched again
    EngineTime nextTry_ = EngineTime::min();  ///< to connect, or to ask
    EngineTime lastHeard_ = GetEngineTimeMs();
    EngineTime lastPoll_ = GetEngineTimeMs();
    std::chrono::milliseconds cutOffFor_{};  ///< the stage's cable being out
};

/// Made by the system start, before the loop runs.
inline std::unique_ptr<TelnetClientDataClass> trackingBackup;
