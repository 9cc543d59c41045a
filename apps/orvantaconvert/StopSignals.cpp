// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StopSignals.h"

#include <thread>

// Lets a program tidy up before a stop signal ends it. Signals already ignored, as under nohup,
// are left out. Construct it before other threads start, since they inherit the blocked mask;
// tidyUpBefore() then waits in a detached thread.
StopSignals::StopSignals()
{
    sigemptyset(&m_signals);
    for (const int signal : {SIGHUP, SIGINT, SIGTERM}) {
        struct sigaction action;
        if (sigaction(signal, nullptr, &action) == 0 && action.sa_handler != SIG_IGN)
            sigaddset(&m_signals, signal);
    }
    pthread_sigmask(SIG_BLOCK, &m_signals, nullptr);
}

void StopSignals::tidyUpBefore(const std::function<void()> &tidyUp) const
{
    std::thread([awaited = m_signals, tidyUp] {
        int signal = 0;
        if (sigwait(&awaited, &signal) != 0)
            return;
        tidyUp();
        // While still blocked, the raised signal would only stay pending.
        pthread_sigmask(SIG_UNBLOCK, &awaited, nullptr);
        std::raise(signal); // so that the caller sees what ended the program
    }).detach();
}
