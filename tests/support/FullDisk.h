#pragma once

#include <csignal>

#include <sys/resource.h>

/// While it lives, files cannot grow beyond a size: what a full disk does, for one process.
struct FullDisk
{
    rlimit before{};
    explicit FullDisk(rlim_t size)
    {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before);
        rlimit limit{size, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before); }
    FullDisk(const FullDisk&) = delete;
};
