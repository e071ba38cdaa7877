#pragma once

#include <sys/wait.h>
#include <unistd.h>

#include <functional>

// What a second running program does, which knows what this one knows by now. False when `act` is.
inline bool InAnotherProgram(const std::function<bool()>& act) {
    const pid_t program = fork();
    if (program == 0) _exit(act() ? 0 : 1);
    int status = 1;
    return waitpid(program, &status, 0) == program && WIFEXITED(status) && WEXITSTATUS(status) == 0;
}
