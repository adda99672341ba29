/*
 * Runs the work in a child process under ptrace, which stops at the beginning and end of each
 * system call. Before a call that may change files, the parent copies the folder and shows the
 * copy to the test while the child stands still. A last copy shows the finished folder.
 */
#include "tests/support/crash_moments.h"

#include "tests/support/places.h"

#include <algorithm>
#include <csignal>
#include <fcntl.h>
#include <sys/ptrace.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

static constexpr long s_changes[] = {SYS_write, SYS_writev, SYS_pwrite64, SYS_ftruncate, SYS_mkdirat, SYS_unlinkat, SYS_renameat, SYS_renameat2, SYS_linkat,
#ifdef SYS_mkdir  // only some processors, x86-64 among them, have these calls
                                     SYS_mkdir, SYS_rename, SYS_unlink,   SYS_rmdir
#endif
};

// Only the beginning of a call counts, as the folder is then still unchanged. `openat` has its
// flags in `args[2]` and matters only if it may create a file.
static bool isChange(const __ptrace_syscall_info& call) {
    if (call.op != PTRACE_SYSCALL_INFO_ENTRY) return false;
    if (call.entry.nr == SYS_openat) return call.entry.args[2] & O_CREAT;
    return std::find(std::begin(s_changes), std::end(s_changes), static_cast<long>(call.entry.nr)) != std::end(s_changes);
}

// Lets the child run until a system call begins or ends, or a signal comes. False if the child has ended.
static bool goOn(pid_t child, int& status) {
    const int stop = WSTOPSIG(status);
    const bool isOurs = stop == SIGSTOP || (stop & ~0x80) == SIGTRAP;  // other signals must reach the child, or it never ends after a crash
    return ptrace(PTRACE_SYSCALL, child, 0, isOurs ? 0 : stop) == 0 && waitpid(child, &status, 0) == child && WIFSTOPPED(status);
}

static pid_t startStopped(const std::function<void()>& work) {
    const pid_t child = fork();
    if (child == 0) {
        if (ptrace(PTRACE_TRACEME, 0, 0, 0) != 0) _exit(1);
        // Waits here until the parent has set its tracing options, so that no call of `work` is
        // missed.
        raise(SIGSTOP);
        work();
        _exit(0);
    }
    return child;
}

int CrashMoments_Each(const std::filesystem::path& folder, const std::function<void()>& work, const std::function<void(const std::string& copy)>& look) {
    int moments = 0;
    const auto lookAtCopy = [&] {
        const ScratchFolder copy;
        std::filesystem::copy(folder, copy.path(), std::filesystem::copy_options::recursive | std::filesystem::copy_options::copy_symlinks);
        look(copy.path());
        moments++;
    };
    const pid_t child = startStopped(work);
    int status = 0;
    if (child < 0 || waitpid(child, &status, 0) != child || !WIFSTOPPED(status)) return 0;
    // The child dies with its tracer, and stops at system calls carry the extra bit 0x80, which
    // tells them from a real SIGTRAP.
    ptrace(PTRACE_SETOPTIONS, child, 0, PTRACE_O_EXITKILL | PTRACE_O_TRACESYSGOOD);
    while (goOn(child, status)) {
        __ptrace_syscall_info call = {};
        const bool isCall = WSTOPSIG(status) == (SIGTRAP | 0x80) && ptrace(PTRACE_GET_SYSCALL_INFO, child, sizeof call, &call) > 0;
        if (isCall && isChange(call)) lookAtCopy();
    }
    // Adds the state after the last change: three changes give four copies.
    if (moments) lookAtCopy();
    return WIFEXITED(status) && WEXITSTATUS(status) == 0 ? moments : 0;
}
