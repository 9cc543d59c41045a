// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <csignal>
#include <sys/resource.h>

/// As long as it lives, no file grows beyond so many bytes.
class FullDisk
{
public:
    explicit FullDisk(rlim_t room = 100)
    {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &m_before);
        const rlimit limit{room, m_before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &m_before); }
    FullDisk(const FullDisk &) = delete;
    FullDisk &operator=(const FullDisk &) = delete;

private:
    rlimit m_before;
};
