#pragma once

#include <sys/types.h>

/// Which of the engine's threads goes first when they all want to run.
enum class ThreadPriority { Common = 0, Network = 9, Loop = 10 };

/// Asks the system to let the calling thread go before all common ones. Without the right to it, the thread only gets
/// exact timers.
void GoFirst(ThreadPriority priority);

/// A thread as the system knows it, and the priority that it has for itself.
struct RankedThread {
    pid_t id = 0;
    ThreadPriority priority = ThreadPriority::Common;

    static const RankedThread& Current();
    /// Lets it go on with this priority until it gets another one.
    void RunWith(ThreadPriority lent) const;
};

/// What debuggers and crash dumps call the calling thread; 15 letters at most.
void NameThread(const char* name);
