/*
 * Sets how the system schedules threads, and remembers per thread the priority it was granted.
 */
#include "core/ThreadPriority.h"

#include <sched.h>
#include <sys/prctl.h>
#include <unistd.h>

namespace {
thread_local RankedThread current{gettid()};

bool SetPriority(pid_t thread, ThreadPriority priority) {
    sched_param parameters{};
    parameters.sched_priority = static_cast<int>(priority);
    const int policy = priority == ThreadPriority::Common ? SCHED_OTHER : SCHED_FIFO;
    // With the reset flag, threads started from this one begin as common ones.
    return sched_setscheduler(thread, policy | SCHED_RESET_ON_FORK, &parameters) == 0;
}
}  // namespace

void GoFirst(ThreadPriority priority) {
    // Id 0 means the calling thread; a refusal leaves the remembered priority unchanged.
    if (SetPriority(0, priority)) current.priority = priority;
    prctl(PR_SET_TIMERSLACK, 1, 0, 0, 0);
}

const RankedThread& RankedThread::Current() { return current; }

void RankedThread::RunWith(ThreadPriority lent) const { SetPriority(id, lent); }

void NameThread(const char* name) { prctl(PR_SET_NAME, name, 0, 0, 0); }
