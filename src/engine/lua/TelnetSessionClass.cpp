/*
 * Cuts the bytes of a client into lines or frames, runs them and gathers the replies until the
 * client takes them. Serve flushes unsent_, reads only when received_ is empty, and in text mode
 * lets ServeText feed TakeCharacter byte by byte; a line end leads through RunLine to Execute, and
 * from there to a local command or a Lua script. Put appends to unsent_, and sent_ marks how far
 * Flush has written it. In Qzm mode line_ holds a frame instead of typed text. Once isClosed_ is
 * set, nothing more is read or sent.
 */
#include "lua/TelnetSessionClass.h"

#include <QScopedValueRollback>
#include <QString>
#include <array>
#include <cerrno>
#include <charconv>
#include <system_error>
#include <utility>

#include "core/LogFileClass.h"
#include "core/OutgoingGate.h"
#include "lua/ApiPeers.h"
#include "lua/LuaSessionClass.h"

namespace {
constexpr std::size_t sendSize = 10239;  // gathered before it is sent within one call
constexpr std::size_t lineSize = 10239;
constexpr std::chrono::minutes readerPatience(1);

constexpr std::string_view banner =
    "API Remote Connection\r\n"
    "Tessary stage lighting control, by Meridax. A line that is no local command runs as a Lua script\r\n"
    "    local commands: echo, noecho, prompt, noprompt, help, exit\r\n"
    "<tab><enter> at the start of a line will re-run the previous command\r\n";
static_assert(banner.size() == 255);
constexpr std::string_view prompt = "API>";
constexpr char transferWord[] = "xfer ";
// Steps back, overwrites the character with a space and steps back again, since a backspace alone
// only moves the cursor.
constexpr std::string_view eraseOnScreen = "\b \b";

/// A piece of a character beyond ASCII, in UTF-8.
bool IsBeyondAscii(char byte) { return (byte & 0x80) != 0; }
// In UTF-8 the bytes of a character after its first have 10 as their top bits: é is C3 A9, of
// which only A9 passes.
bool IsContinuation(char byte) { return (byte & 0xC0) == 0x80; }
bool IsPrintable(char byte) { return (byte >= ' ' && byte <= '~') || IsBeyondAscii(byte); }

constexpr std::string_view httpVersion = " HTTP/1.1";
/// Any web page can make a browser that reaches this port send a request, with lines of its own behind the first.
/// Through a proxy that may end with another version; the host follows it.
bool IsHttpRequest(std::string_view line) { return line.ends_with(httpVersion) || line.starts_with("Host: "); }
}  // namespace

TelnetSessionClass::TelnetSessionClass(TcpSocketClass socket) : socket_(std::move(socket)) { Greet(); }

// A greeting or an echo would mix with the data of raw and Qzm lines, so text mode alone gets
// them. A network client starts without echo.
TelnetSessionClass::TelnetSessionClass(int serialPort, Mode mode)
    : serialPort_(serialPort), mode_(mode), echo_(mode == Mode::Text) {
    if (mode == Mode::Text) Greet();
}

void TelnetSessionClass::Greet() {
    Put(banner);
    Put(prompt);
    Flush();
}

void TelnetSessionClass::Serve(EngineTime deadline) {
    if (mode_ == Mode::RawSerial || isClosed_) return;
    const bool isBehind = !Flush();
    // A client that is behind waits until lastTaken_ is a minute old. After that its lines run
    // again, with Put discarding their replies during this call; unsent_ keeps what was waiting,
    // so a reply that is half sent can still be completed.
    if (isBehind && GetEngineTimeMs() - lastTaken_ < readerPatience) return;
    const QScopedValueRollback dropping(dropsReplies_, isBehind);
    // Keeps ServeTransfer out while a line of this session runs: it would cut bytes from the front
    // of received_, through which ServeText is counting.
    const QScopedValueRollback serving(isServing_, true);
    if (IsNetwork() && !HasInput()) Receive();
    if (mode_ == Mode::Qzm) {
        for (const char byte : std::exchange(received_, {})) TakeQzmByte(byte);
    } else {
        ServeText(deadline);
    }
}

void TelnetSessionClass::ServeTransfer() {
    constexpr char lineEnds[] = "\r\n";
    // A half-typed line in line_ would be overwritten here, so the request waits until Serve has
    // finished that line.
    if (!IsNetwork() || isServing_ || isClosed_ || !line_.empty() || !Flush()) return;
    if (!HasInput()) Receive();
    // When received_ holds nothing but line ends, the search gives npos and all of it is erased.
    received_.erase(0, received_.find_first_not_of(lineEnds));
    const std::size_t end = received_.find_first_of(lineEnds);
    if (end == std::string::npos || !received_.starts_with(transferWord)) return;
    line_ = received_.substr(0, end);
    // The line end stays behind; TakeCharacter later meets it with line_ empty and ignores it.
    received_.erase(0, end);
    RunLine();
    Flush();
}

void TelnetSessionClass::Receive() {
    std::array<char, receiveSize> buffer;
    const long count = socket_.Read(buffer);
    if (count == TcpSocketClass::ended) Close();
    // Replaces what was there, so callers must have used up received_ first. A negative count
    // leaves it empty.
    received_.assign(buffer.data(), static_cast<std::size_t>(std::max(count, 0L)));
}

void TelnetSessionClass::Send(std::string_view bytes) {
    Put(bytes);
    Flush();
}

void TelnetSessionClass::Close() {
    isClosed_ = true;
    socket_.Close();
    // Clearing the flag in the same step keeps a second Close from releasing the shift again.
    if (std::exchange(lendsKeys_, false)) apiPeers.releaseLentShift();
}

/// Whether the client has taken everything.
bool TelnetSessionClass::Flush() {
    if (unsent_.empty() || isClosed_) return true;
    if (!IsNetwork()) {
        outgoingGate.Pass([this] { apiPeers.sendSerialData(unsent_); });
        unsent_.clear();
        return true;
    }
    const long underway = socket_.CountUnderway();
    // Progress shows in the count underway: if it was 5000 after the last writing and is 3000 now,
    // the client took 2000 and its minute starts anew. An unchanged 5000 leaves lastTaken_ alone,
    // which is how Serve knows a client that reads nothing.
    if (underway == 0 || underway < underway_) lastTaken_ = GetEngineTimeMs();
    const long count = socket_.Write(std::string_view(unsent_).substr(sent_));
    underway_ = underway + count;
    // A failed write discards the rest, so the session no longer counts as behind.
    if (count == TcpSocketClass::ended) {
        const std::string error = std::generic_category().message(errno);
        engineLog.Write("TCP Transmit ERR " + QString::fromStdString(error), LogCode::CriticalHardware);
    } else {
        sent_ += static_cast<std::size_t>(count);
        if (sent_ < unsent_.size()) return false;
    }
    unsent_.clear();
    sent_ = 0;
    return true;
}

void TelnetSessionClass::ServeText(EngineTime deadline) {
    std::size_t taken = 0;
    while (taken < received_.size() && !isClosed_) {
        const bool hasRunLine = TakeCharacter(received_[taken++]);
        // The deadline is looked at only after a line has run, so even a late call gets one line
        // done; what follows stays in received_.
        if (hasRunLine && GetEngineTimeMs() >= deadline) break;
        // While replies are dropped, a large unsent_ that the client leaves lying would stop the
        // loop after each character, so it isn't checked then.
        if (!dropsReplies_ && unsent_.size() >= sendSize && !Flush()) break;
    }
    received_.erase(0, taken);
    Flush();
}

/// True when the character ended a line, which then has run.
bool TelnetSessionClass::TakeCharacter(char character) {
    if (SkipTelnetCommand(static_cast<unsigned char>(character))) return false;
    switch (character) {
        case '\t':
            if (!line_.empty()) return false;
            line_ = previousLine_;
            Put(line_);
            return false;
        case '\b':
        case '\x7F':
            EraseCharacter();
            return false;
        case '\r':
        case '\n':
            // Ignoring an empty line also makes CR LF count as one line end, not two.
            if (line_.empty()) return false;
            RunLine();
            return true;
    }
    if (!IsPrintable(character)) return false;
    // Of the bytes beyond the limit only the last nine are kept, the length of httpVersion. If a
    // request is 10243 bytes long, lineEnd_ holds "/1.1" and line_ ends in " HTTP"; Execute joins
    // the two to recognize it.
    if (line_.size() >= lineSize) {
        if (lineEnd_.size() == httpVersion.size()) lineEnd_.erase(0, 1);
        lineEnd_ += character;
        return false;
    }
    line_ += character;
    if (echo_) Put({&character, 1});
    return false;
}

/// Telnet programs offer their options as soon as they connect to port 23, in three bytes each of which the last may
/// look like a typed character.
bool TelnetSessionClass::SkipTelnetCommand(unsigned char byte) {
    constexpr unsigned char commandStart = 0xFF, firstOptionVerb = 0xFB;
    // FF FB 01 takes the count to 2, 1 and 0, and all three bytes are swallowed. FF F1 ends after
    // two, since F1 is below the option verbs. The count is a member because a command can be
    // split over two reads. FF never occurs in UTF-8, so no text is lost.
    if (commandBytes_ == 0) {
        commandBytes_ = byte == commandStart ? 2 : 0;
        return commandBytes_ > 0;
    }
    --commandBytes_;
    if (byte < firstOptionVerb) commandBytes_ = 0;
    return true;
}

void TelnetSessionClass::EraseCharacter() {
    if (line_.empty()) return;
    // The bytes beyond the limit came after the erased character; if kept, they would pass for the
    // end of a line that is typed on.
    lineEnd_.clear();
    std::size_t start = line_.size() - 1;
    while (start > 0 && IsContinuation(line_[start])) --start;
    const std::string erased = line_.substr(start);
    line_.erase(start);
    if (!echo_) return;
    if (unsent_.ends_with(erased)) {
        unsent_.erase(unsent_.size() - erased.size());
    } else {
        Put(eraseOnScreen);
    }
}

void TelnetSessionClass::RunLine() {
    // Set before the line runs, so a tab recalls it whatever came of it.
    previousLine_ = std::exchange(line_, {});
    const std::string reply = Execute(previousLine_);
    if (echo_) Put("\r\n");
    Put(reply);
    if (prompt_ && !reply.empty()) Put("\r\n");
    if (prompt_) Put(prompt);
}

/// Returns the reply. A local command is known by the first letters of the line; every other line is Lua.
std::string TelnetSessionClass::Execute(const std::string& line) {
    // Ignores case and compares only as far as the word goes, so both "ECHO on" and a line like
    // "echoLevel = 2" count as echo.
    const auto beginsWith = [&](const char* word) { return qstrnicmp(line.c_str(), word, qstrlen(word)) == 0; };
    // Emptied here so that the next line starts without leftovers. The request is looked for
    // before anything runs, and Close then ends the loop in ServeText, so the lines behind it
    // don't run as Lua.
    const bool isHttpRequest = IsHttpRequest(line + std::exchange(lineEnd_, {}));
    if (IsNetwork() && isHttpRequest) {
        engineLog.Write("API: cut off a web browser", LogCode::Software);
        Close();
    } else if (beginsWith("prompt")) {
        prompt_ = true;
    } else if (beginsWith("noprompt")) {
        prompt_ = false;
    } else if (beginsWith("echo")) {
        echo_ = true;
    } else if (beginsWith("noecho")) {
        echo_ = false;
    } else if (beginsWith("remotehw")) {
        LogInRemoteHardware(line.substr(qstrlen("remotehw")));
    } else if (beginsWith("help")) {
        return RunLua("KX.Help()");
    } else if (beginsWith(transferWord)) {
        apiPeers.handleXfer(*this, std::string_view(line).substr(qstrlen(transferWord)));
    } else if (beginsWith("exit")) {
        // Flush sends nothing once isClosed_ is set, so earlier replies have to go out first.
        Flush();
        Close();
    } else {
        return RunLua(line);
    }
    return {};
}

/// Another console serves as this one's hardware: a program that wants neither echo nor prompt. It tells its number.
void TelnetSessionClass::LogInRemoteHardware(std::string_view number) {
    constexpr std::chrono::seconds latestKey(2);
    echo_ = prompt_ = false;
    lendsKeys_ = true;
    socket_.EndWhenUnheardFor(latestKey);
    if (luaSession == nullptr) return;
    // If there are only spaces, npos is cut down to the size and number becomes empty. from_chars
    // leaves its target alone when it finds no number, which is why 0 is set before it: " 12"
    // gives 12, an empty text 0.
    number.remove_prefix(std::min(number.find_first_not_of(' '), number.size()));
    luaSession->sessionNumber = 0;
    std::from_chars(number.data(), number.data() + number.size(), luaSession->sessionNumber);
}

std::string TelnetSessionClass::RunLua(const std::string& script) {
    if (luaSession == nullptr) return {};
    // Lets code that the script calls find this client, but only while the script runs.
    luaSession->currentApiConnection = this;
    std::string output = luaSession->RunScript(script, apiConnectionSource);
    luaSession->currentApiConnection = nullptr;
    return output;
}

/// A frame begins with the only 0 in it; the low five bits of its third byte are its length.
void TelnetSessionClass::TakeQzmByte(char byte) {
    constexpr std::size_t shortestFrame = 5, lengthMask = 31;
    // A 0 drops an unfinished frame and begins a new one; bytes before the first 0 are skipped. If
    // the third byte is 0x48, its low five bits give 8 and the eighth byte completes the frame. A
    // length below 5 never matches, so such a frame is thrown away at 32 bytes.
    if (byte == 0) line_.clear();
    if (byte != 0 && line_.empty()) return;
    line_ += byte;
    if (line_.size() >= shortestFrame && line_.size() == (static_cast<unsigned char>(line_[2]) & lengthMask)) {
        apiPeers.handleQzmFrame(std::exchange(line_, {}));
    } else if (line_.size() > lengthMask) {
        line_.clear();
    }
}
