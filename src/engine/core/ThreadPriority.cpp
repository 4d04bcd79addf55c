#include "core/ThreadPriority.h"

#include <sched.h>
#include <sys/prctl.h>

void GoFirst(ThreadPriority priority) {
    sched_param parameters{};
    parameters.sched_priority = static_cast<int>(priority);
    sched_setscheduler(0, SCHED_FIFO | SCHED_RESET_ON_FORK, &parameters);
    prctl(PR_SET_TIMERSLACK, 1, 0, 0, 0);
}

void NameThread(const char* name) { prctl(PR_SET_NAME, name, 0, 0, 0); }
