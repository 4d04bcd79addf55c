#include "lua/TelnetServerClass.h"

#include <algorithm>

#include "core/EngineLock.h"
#include "lua/ApiPeers.h"

namespace {
constexpr std::chrono::milliseconds scriptTime(5);
constexpr std::size_t sessionLimit = 250;  // more clients wait; the program needs its files, too
constexpr std::size_t mostUnread = 32768;  // a script that only writes never reads
}  // namespace

bool TelnetServerClass::Listen(int port) {
    EngineGuard guard;
    if (std::ranges::find(listeners_, port, &Listener::port) != listeners_.end()) return false;
    TcpSocketClass socket = isNetworkAllowed_ ? TcpSocketClass::Listen(port) : TcpSocketClass();
    if (isNetworkAllowed_ && !socket.IsOpen()) return false;
    listeners_.push_back({port, std::move(socket)});
    return true;
}

void TelnetServerClass::Poll() {
    const EngineTime deadline = GetEngineTimeMs() + scriptTime;
    ShareSerialInput();
    // Sessions may open and close others meanwhile: new ones wait for the next call, closed ones go after the walk.
    for (std::size_t left = sessions_.size(); left > 0; --left) {
        turn_ = (turn_ == 0 || turn_ > sessions_.size() ? sessions_.size() : turn_) - 1;
        sessions_[turn_]->Serve(deadline);
        if (GetEngineTimeMs() >= deadline) break;
    }
    std::erase_if(sessions_, [](const auto& session) { return session->IsClosed(); });
    AcceptClients();
}

void TelnetServerClass::PollTransfers() {
    for (const auto& session : sessions_) session->ServeTransfer();
    AcceptClients();
}

void TelnetServerClass::ShareSerialInput() {
    using enum TelnetSessionClass::Mode;
    const auto isOnLine = [](const auto& session) { return !session->IsNetwork() && !session->IsClosed(); };
    const bool isReadByScripts = std::ranges::any_of(
        sessions_, [&](const auto& session) { return isOnLine(session) && session->mode() == RawSerial; });
    TelnetSessionClass* listener = nullptr;
    for (const auto& session : sessions_) {
        // What a script's device says is no line of Lua, and the device would be told so.
        const bool listens = session->mode() == Qzm || (session->mode() == Text && !isReadByScripts);
        if (isOnLine(session) && listens) listener = session.get();
    }
    if (!isReadByScripts) unreadByScripts_.clear();
    if (listener == nullptr ? !isReadByScripts : listener->HasInput()) return;
    const std::string bytes = apiPeers.readSerialInput(TelnetSessionClass::receiveSize);
    if (listener != nullptr) listener->TakeInput(bytes);
    if (!isReadByScripts) return;
    if (unreadByScripts_.size() > mostUnread) unreadByScripts_.clear();
    unreadByScripts_ += bytes;
}

void TelnetServerClass::AcceptClients() {
    for (const Listener& listener : listeners_) {
        while (sessions_.size() < sessionLimit) {
            TcpSocketClass client = listener.socket.Accept();
            if (!client.IsOpen()) break;
            sessions_.push_back(std::make_unique<TelnetSessionClass>(std::move(client)));
        }
    }
}

void TelnetServerClass::SetNetworkAccess(bool isAllowed) {
    EngineGuard guard;
    isNetworkAllowed_ = isAllowed;
    for (Listener& listener : listeners_) {
        if (!isAllowed) {
            listener.socket.Close();
        } else if (!listener.socket.IsOpen()) {
            listener.socket = TcpSocketClass::Listen(listener.port);
        }
    }
    if (isAllowed) return;
    for (const auto& session : sessions_) {
        if (session->IsNetwork()) session->Close();
    }
}

void TelnetServerClass::OpenSerialSession(int port, TelnetSessionClass::Mode mode) {
    const auto isThisOne = [&](const auto& session) {
        return session->serialPort() == port && session->mode() == mode && !session->IsClosed();
    };
    if (std::ranges::none_of(sessions_, isThisOne))
        sessions_.push_back(std::make_unique<TelnetSessionClass>(port, mode));
}

void TelnetServerClass::CloseSerialSession(int port) {
    if (TelnetSessionClass* const session = FindSerialSession(port)) session->Close();
}

TelnetSessionClass* TelnetServerClass::FindSerialSession(int port) const {
    if (port < 1 || port > lastScriptPort) return nullptr;
    const auto found = std::ranges::find_if(
        sessions_, [&](const auto& session) { return session->serialPort() == port && !session->IsClosed(); });
    return found == sessions_.end() ? nullptr : found->get();
}

std::string TelnetServerClass::ReadSerial(int port) {
    if (FindSerialSession(port) == nullptr) return {};
    ShareSerialInput();
    std::string bytes = unreadByScripts_.substr(0, TelnetSessionClass::receiveSize);
    unreadByScripts_.erase(0, bytes.size());
    return bytes;
}

void TelnetServerClass::WriteSerial(int port, std::string_view bytes) {
    if (TelnetSessionClass* const session = FindSerialSession(port)) session->Send(bytes);
}

void TelnetServerClass::OpenQzmSerialSession(int port) {
    if (port >= 1) OpenSerialSession(port, TelnetSessionClass::Mode::Qzm);
}

void TelnetServerClass::CloseQzmSessions() {
    for (const auto& session : sessions_) {
        if (session->mode() == TelnetSessionClass::Mode::Qzm) session->Close();
    }
}

void TelnetServerClass::BroadcastQzm(std::string_view frame) {
    for (const auto& session : sessions_) {
        if (session->mode() == TelnetSessionClass::Mode::Qzm) session->Send(frame);
    }
}
