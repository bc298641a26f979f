#pragma once

#include <sys/resource.h>

#include <csignal>

// As long as it lives, no file grows beyond so many bytes: writing fails there, perhaps half-way.
class CFullDisk
{
public:
    explicit CFullDisk(rlim_t nBytes)
    {
        getrlimit(RLIMIT_FSIZE, &limitBefore);
        const rlimit limit{nBytes, limitBefore.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~CFullDisk()
    {
        setrlimit(RLIMIT_FSIZE, &limitBefore);
        std::signal(SIGXFSZ, handlerBefore);
    }
    CFullDisk(const CFullDisk&) = delete;
    CFullDisk& operator=(const CFullDisk&) = delete;

private:
    rlimit limitBefore;
    void (*handlerBefore)(int) = std::signal(SIGXFSZ, SIG_IGN);
};
