#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/EngineClock.h"
#include "core/Handle.h"
#include "core/OfShow.h"
#include "lua/TcpSocketClass.h"

/// One client of the API server: a network connection, or a user of the console's serial line. It turns the bytes that
/// the client sends into lines and runs them: a few local commands, everything else as Lua.
///
/// Guarded by the engine lock; the server calls it in every tick. A client that is behind with reading its replies is
/// served again when it has them all. One that has read nothing for a minute only writes, as some show controllers do:
/// its lines run, and their replies are dropped.
class TelnetSessionClass {
  public:
    enum class Mode {
        Text,
        RawSerial,  ///< scripts read and write the line themselves
        Qzm,        ///< frames of QZM devices
    };

    static constexpr std::size_t receiveSize = 10240;  ///< the most that is read at once

    /// Greets the client.
    explicit TelnetSessionClass(TcpSocketClass socket);
    TelnetSessionClass(int serialPort, Mode mode);

    /// Reads what came in and acts on it; lines that are still there at the deadline wait for the next call.
    void Serve(EngineTime deadline);
    /// Runs the next line of a network client if that is an "xfer" request. May be called from within any script.
    void ServeTransfer();
    /// A user of the serial line is given its bytes, once it has acted on the last ones.
    void TakeInput(std::string_view bytes) { received_ += bytes; }
    bool HasInput() const { return !received_.empty(); }
    void Send(std::string_view bytes);
    /// Ends the connection at once. The object stays until the server drops it, for a line of its own may be running.
    void Close();

    bool IsClosed() const { return isClosed_; }
    bool IsNetwork() const { return serialPort_ < 0; }
    int serialPort() const { return serialPort_; }
    Mode mode() const { return mode_; }

    OfShow<std::vector<Handle>> xferHandles;  ///< the objects whose state the client's tracking backup asks for

  private:
    void Greet();
    void Receive();
    void Put(std::string_view bytes) {
        if (!dropsReplies_) unsent_ += bytes;
    }
    bool Flush();
    void ServeText(EngineTime deadline);
    bool TakeCharacter(char character);
    bool SkipTelnetCommand(unsigned char byte);
    void EraseCharacter();
    void RunLine();
    std::string Execute(const std::string& line);
    void LogInRemoteHardware(std::string_view number);
    std::string RunLua(const std::string& script);
    void TakeQzmByte(char byte);

    TcpSocketClass socket_;
    const int serialPort_ = -1;
    const Mode mode_ = Mode::Text;
    bool isClosed_ = false;
    bool lendsKeys_ = false;  ///< the client is a console that serves as this one's hardware
    bool isServing_ = false;  ///< one of its own lines may be running
    bool dropsReplies_ = false;
    bool echo_ = false;
    bool prompt_ = true;
    int commandBytes_ = 0;
    std::string received_;
    std::string unsent_;
    std::size_t sent_ = 0;  ///< so many bytes of it the client has
    long underway_ = 0;     ///< after the last writing
    EngineTime lastTaken_;  ///< when something more had reached the client
    std::string line_;      ///< being typed; of a QZM device its frame
    std::string lineEnd_;   ///< the last bytes for which it had no room
    std::string previousLine_;
};
