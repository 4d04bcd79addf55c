#pragma once

/// Which of the engine's threads goes first when they all want to run.
enum class ThreadPriority { Network = 9, Loop = 10 };

/// Asks the system to let the calling thread go before all common ones. Without the right to it, the thread only gets
/// exact timers.
void GoFirst(ThreadPriority priority);

/// What debuggers and crash dumps call the calling thread; 15 letters at most.
void NameThread(const char* name);
