#include "programming/EngineSocketClass.h"

#include "core/EngineLock.h"

namespace {
std::uint32_t nextSessionHandle = 0x18000001;
}

void EngineSocketClass::CreateSession() {
    EngineGuard guard;
    session_ = std::make_unique<SessionClass>(Handle(nextSessionHandle++));
    if (this == consoleSessionOwner.get()) consoleMessageLog = &session_->messageLog;
}

void EngineSocketClass::DeleteSession() {
    EngineGuard guard;
    if (session_ != nullptr && consoleMessageLog == &session_->messageLog) consoleMessageLog = nullptr;
    session_.reset();
}
