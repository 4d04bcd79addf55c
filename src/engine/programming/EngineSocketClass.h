#pragma once

#include <memory>

class SessionClass;

/// Owns one programming session. Guarded by the engine lock.
class EngineSocketClass {
  public:
    EngineSocketClass();
    ~EngineSocketClass();

    void CreateSession();
    void DeleteSession();
    /// The session, or null while there is none; callers accept both.
    SessionClass* GetSession() const { return session_.get(); }

  private:
    std::unique_ptr<SessionClass> session_;
};

/// The owner of the console's own session, for which nearly everything in the engine acts; null before the system
/// start and after the shut-down.
inline std::unique_ptr<EngineSocketClass> consoleSessionOwner;

/// The console's own session, or null.
inline SessionClass* ConsoleSession() {
    return consoleSessionOwner == nullptr ? nullptr : consoleSessionOwner->GetSession();
}
