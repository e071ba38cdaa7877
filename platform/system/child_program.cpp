#include "platform/system/child_program.h"

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <ctime>
#include <utility>

extern char** environ;

namespace {

using Clock = std::chrono::steady_clock;

// Starts the program with its output in the pipe, its complaints nowhere and nothing else open.
// 0 on failure.
pid_t Start(const std::string& program, const std::vector<std::string>& arguments, int output) {
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_adddup2(&files, output, STDOUT_FILENO);
    posix_spawn_file_actions_addopen(&files, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    std::vector<char*> words{const_cast<char*>(program.c_str())};
    for (const std::string& argument : arguments)
        words.push_back(const_cast<char*>(argument.c_str()));
    words.push_back(nullptr);
    pid_t child = 0;
    if (posix_spawn(&child, program.c_str(), &files, nullptr, words.data(), environ) != 0)
        child = 0;
    posix_spawn_file_actions_destroy(&files);
    return child;
}

// On a busy computer a program can take long for little.
class Patience {
public:
    Patience(pid_t child, std::chrono::milliseconds time) : time_(time) {
        has_clock_ = clock_getcpuclockid(child, &clock_) == 0;
    }
    [[nodiscard]] bool IsOver() {
        timespec now{};
        if (has_clock_) clock_gettime(clock_, &now);
        const auto worked =
            std::chrono::seconds(now.tv_sec) + std::chrono::nanoseconds(now.tv_nsec);
        if (std::exchange(worked_, worked) != worked) rests_since_ = Clock::now();
        return worked >= time_ || Clock::now() - rests_since_ >= time_;
    }

private:
    std::chrono::milliseconds time_;
    clockid_t clock_{};
    bool has_clock_;
    std::chrono::nanoseconds worked_{};
    Clock::time_point rests_since_ = Clock::now();
};

// False when the program has written too much or for too long.
bool ReadAll(int pipe, std::string& text, pid_t child, const ChildLimits& limits) {
    constexpr int kLook = 50;  // milliseconds
    Patience patience(child, limits.time);
    std::array<char, 1 << 16> piece;
    while (!patience.IsOver()) {
        pollfd wait{pipe, POLLIN, 0};
        const int ready = poll(&wait, 1, kLook);
        if (ready == 0 || (ready < 0 && errno == EINTR)) continue;
        if (ready < 0) return false;
        const ssize_t length = read(pipe, piece.data(), piece.size());
        if (length < 0 && errno == EINTR) continue;
        if (length <= 0) return length == 0;
        text.append(piece.data(), static_cast<std::size_t>(length));
        if (text.size() > limits.output) return false;
    }
    return false;
}

}  // namespace

std::optional<std::string> RunChildProgram(const std::string& program,
                                           const std::vector<std::string>& arguments,
                                           const ChildLimits& limits) {
    std::array<int, 2> ends;
    if (pipe2(ends.data(), O_CLOEXEC) != 0) return std::nullopt;
    const pid_t child = Start(program, arguments, ends[1]);
    close(ends[1]);
    std::string text;
    bool is_whole = false;
    if (child != 0) {
#ifndef __SANITIZE_ADDRESS__  // it takes far more addresses than memory
        const rlimit memory{limits.memory, limits.memory};
        prlimit(child, RLIMIT_AS, &memory, nullptr);
#endif
        is_whole = ReadAll(ends[0], text, child, limits);
        if (!is_whole) kill(child, SIGKILL);
        int state = 0;
        while (waitpid(child, &state, 0) < 0 && errno == EINTR) continue;
        is_whole = is_whole && WIFEXITED(state) && WEXITSTATUS(state) == 0;
    }
    close(ends[0]);
    if (!is_whole) return std::nullopt;
    return text;
}
