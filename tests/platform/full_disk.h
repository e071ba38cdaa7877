#pragma once

#include <sys/resource.h>

#include <csignal>

// For as long as it lives no file of this program can grow beyond the size.
class FullDisk {
public:
    explicit FullDisk(rlim_t room = 0) : old_signal_(std::signal(SIGXFSZ, SIG_IGN)) {
        getrlimit(RLIMIT_FSIZE, &old_limit_);
        const rlimit limit{room, old_limit_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &old_limit_);
        std::signal(SIGXFSZ, old_signal_);
    }
    FullDisk(const FullDisk&) = delete;
    FullDisk& operator=(const FullDisk&) = delete;

private:
    void (*old_signal_)(int);
    rlimit old_limit_{};
};
