/*
 * Lets child processes crash in several ways and checks what they leave behind. `die` forks,
 * installs the crash handlers in the child and runs the given function there, while the parent
 * waits and then reads the signal and the files from the work folder. The tests compare these
 * results, which reach them as a `Died`.
 */
#include "core/crash.h"
#include "tests/support/work_folder.h"

#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <functional>
#include <gtest/gtest.h>
#include <stdexcept>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

// Null from the start. Being volatile, it has to be read at run time, so the compiler can't
// foresee the null write and drop it.
static int* volatile s_nowhere;
// Stays false. It keeps the compiler from seeing that the recursion has no end.
static volatile bool s_enough;

// With the sanitizers on, the write would end in their report and not in a plain SIGSEGV.
__attribute__((no_sanitize("address", "undefined"))) static void writeNowhere() { *s_nowhere = 1; }

// Overflows the stack. Not instrumented, since the address sanitizer may keep local variables outside of the stack.
__attribute__((noinline, no_sanitize("address"))) static int recurse(volatile char* above) {
    // 4 KiB for each call use up a stack of 8 MiB after about 2000 calls.
    volatile char here[4096];
    if (s_enough) return 0;
    here[0] = above ? above[0] : 0;
    // The addition after the call prevents a tail call, which could become a loop that needs no
    // more stack.
    return recurse(here) + here[0];
}

namespace {
struct Died {
    // 0 if the child exited by itself, so a crash that didn't happen fails the comparison.
    int signal;
    std::string note, log, devNote;
};

// Runs `how` in a child process. A lock that another thread held during the fork may let the child hang until its alarm, so there are several tries.
Died die(const std::function<void()>& how, bool asDeveloper = false, int tries = 4) {
    const WorkFolder folder;
    const pid_t child = fork();
    if (!child) {
        alarm(20);
        if (!std::freopen("/dev/null", "w", stderr)) _exit(1);
        // Set in the child alone, and before the next call, which depends on it. The parent's
        // environment stays as it was.
        if (asDeveloper) setenv("VEK_DEV_FAST", "1", 1);
        DevCrash_InstallIfFast();
        CrashHandlers_Install();
        g_crashContext = {12, 345, true};
        how();
        // `_exit` skips destructors and exit functions, so the child can't remove the work folder
        // that the parent still has to read.
        _exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    // A new try has a folder of its own, so a note from the hanging child isn't counted. After the
    // last try SIGALRM is returned.
    if (WIFSIGNALED(status) && WTERMSIG(status) == SIGALRM && tries > 1) return die(how, asDeveloper, tries - 1);
    return {WIFSIGNALED(status) ? WTERMSIG(status) : 0, folder.read("vek-ap-crash.txt"), folder.read("vek-ap.log"), folder.read("crash.txt")};
}

// Overlapping places count too, as the search goes on one character further: "aa" is found twice
// in "aaa".
std::size_t countOf(const std::string& text, const std::string& part) {
    std::size_t count = 0;
    for (std::size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1)) ++count;
    return count;
}
}  // namespace

TEST(CrashNote, OneForEachKindOfCrash) {
    const struct {
        const char* what;
        int signal;
        std::function<void()> how;
    } crashes[] = {
        {"what: SEH exception 0xc0000005 (no such memory)\naddr: 0x0\n", SIGSEGV, writeNowhere},
        {"what: SEH exception 0xc000001d (illegal instruction)\n", SIGILL, [] { __builtin_trap(); }},
        {"what: SEH exception 0xc00000fd (stack overflow)\n", SIGSEGV, [] { recurse(nullptr); }},
        {"what: SIGABRT (abort)\naddr: 0x0\n", SIGABRT, [] { std::abort(); }},
        {"what: SIGABRT (abort)\naddr: 0x0\n", SIGABRT, [] { kill(getpid(), SIGABRT), _exit(0); }},  // as if another process had sent the signal
        {"what: std::terminate (St13runtime_error: out of karts)\n", SIGABRT, [] { std::thread([] { throw std::runtime_error("out of karts"); }).join(); }},
    };
    for (const auto& crash : crashes) {
        const Died died = die(crash.how);
        EXPECT_EQ(died.signal, crash.signal) << crash.what;
        // `std::terminate` goes on to raise SIGABRT, so one crash can pass two handlers. Still
        // there must be one note.
        EXPECT_EQ(countOf(died.note, "\n==== ZANTRO CRASH ====\nrelease: v1.21.2\n"), 1u) << crash.what << died.note;
        EXPECT_EQ(countOf(died.note, crash.what), 1u) << died.note;
        EXPECT_EQ(countOf(died.note, "levelID: 12  frame: 345  ap-connected: 1\n"), 1u);
        EXPECT_GE(countOf(died.note, std::string(" ") + program_invocation_short_name + "+0x"), 2u) << died.note;  // places in this program's code
        // The limit also holds for the stack overflow, whose stack is far too deep to be listed
        // whole.
        EXPECT_TRUE(died.note.ends_with('\n') && died.note.size() < 4096);
        EXPECT_EQ(died.log, died.note);
        EXPECT_EQ(died.devNote, "");
    }
}

TEST(CrashNote, ABackupProgramDoesNotPreventIt) {
    const Died died = die([] {
        for (const char* const name : {"vek-ap-crash.txt", "vek-ap.log"}) {
            WorkFolder::write(name, "older");
            // A second name for the same file, as a backup by hard links makes it.
            std::filesystem::create_hard_link(name, std::string(name) + "-snapshot");
        }
        writeNowhere();
    });
    EXPECT_EQ(countOf(died.note, " CRASH ====\n") + countOf(died.log, " CRASH ====\n"), 2u);
}

TEST(CrashNote, DevelopersSeeTheStack) {
    const std::string note = die(writeNowhere, true).devNote;
    EXPECT_TRUE(note.starts_with("exception 0xc0000005 at 0x")) << note;
    EXPECT_GE(countOf(note, "\n0x"), 2u) << note;
}
