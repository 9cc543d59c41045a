// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <csignal>
#include <functional>

/**
 * Ctrl+C and the like, held back until the program has tidied up.
 *
 * Threads inherit what their maker holds back, so this must exist before the
 * first of them. What the caller has the program ignore stays ignored.
 */
class StopSignals
{
public:
    StopSignals();

    /// From now on each of them runs `tidyUp`, in a thread of its own, and ends the program.
    void tidyUpBefore(const std::function<void()> &tidyUp) const;

private:
    sigset_t m_signals;
};
