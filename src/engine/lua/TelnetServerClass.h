#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "lua/TcpSocketClass.h"
#include "lua/TelnetSessionClass.h"

/// The API server: other programs and consoles type lines to it, on TCP ports and on the console's serial line, which
/// run as scripts. It also carries what scripts and QZM devices send over that line.
///
/// Everything happens in Poll, which the tick calls; the sockets need no thread and no event loop. Guarded by the
/// engine lock, which the operations that other threads need take themselves.
class TelnetServerClass {
  public:
    /// Opens one more TCP port; false when it is open already or the system refuses it.
    bool Listen(int port);
    /// Serves every session that has something to say and lets new clients in. Scripts of a flood of lines may take a
    /// few ms of the tick, the rest waits for the next one; a single script has its own limit.
    void Poll();
    /// While a script keeps Poll from its turn: answers stand-by consoles, and leaves all other lines waiting.
    void PollTransfers();
    /// Off closes all network connections and ports at once; the serial line stays.
    void SetNetworkAccess(bool isAllowed);

    // --- The serial line. Port 0 is the console's own session, 1 to 16 are those of scripts and macros ---

    static constexpr int lastScriptPort = 16;

    /// A port that is open in this mode stays as it is.
    void OpenSerialSession(int port, TelnetSessionClass::Mode mode);
    void CloseSerialSession(int port);
    /// The session of a port from 1 to 16, or null.
    TelnetSessionClass* FindSerialSession(int port) const;
    std::string ReadSerial(int port);
    void WriteSerial(int port, std::string_view bytes);

    /// Port 0 means that there are no such devices.
    void OpenQzmSerialSession(int port);
    void CloseQzmSessions();
    void BroadcastQzm(std::string_view frame);

  private:
    struct Listener {
        int port;
        TcpSocketClass socket;
    };
    void AcceptClients();
    /// There is one line, whatever the port. What comes in goes to the newest session that acts on it by itself. While
    /// scripts have a port open it is kept for them too, and no line of text is run.
    void ShareSerialInput();

    bool isNetworkAllowed_ = true;
    std::vector<Listener> listeners_;
    std::vector<std::unique_ptr<TelnetSessionClass>> sessions_;
    std::string unreadByScripts_;
    std::size_t turn_ = 0;  ///< the session served last; the next Poll begins below it
};

/// Exists from the system start to the shut-down.
inline std::unique_ptr<TelnetServerClass> apiServer;
