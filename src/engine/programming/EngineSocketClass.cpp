/*
 * Creates and deletes a programming session under the engine lock. For the owner in
 * consoleSessionOwner it also publishes pointers to the session's message log and state, which
 * have to go before the session does.
 */
#include "programming/EngineSocketClass.h"

#include "core/EngineLock.h"
#include "programming/SessionClass.h"
#include "values/Programmer.h"

namespace {
std::uint32_t nextSessionHandle = 0x18000001;
}

// Defined here, where SessionClass is complete, as the unique_ptr needs to delete it.
EngineSocketClass::EngineSocketClass() = default;

EngineSocketClass::~EngineSocketClass() { DeleteSession(); }

void EngineSocketClass::CreateSession() {
    EngineGuard guard;
    session_ = std::make_unique<SessionClass>(Handle(nextSessionHandle++));
    // The owner must stand in consoleSessionOwner before this call, or the two pointers stay
    // unset.
    if (this != consoleSessionOwner.get()) return;
    consoleMessageLog = &session_->messageLog;
    consoleSessionState = &session_->state;
}

void EngineSocketClass::DeleteSession() {
    EngineGuard guard;
    if (session_ == nullptr) return;
    if (consoleMessageLog == &session_->messageLog) consoleMessageLog = nullptr;
    if (consoleSessionState == &session_->state) consoleSessionState = nullptr;
    DiscardBuffer(session_->state.handle);
    session_.reset();
}
