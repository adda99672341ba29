/*
 * Tests how the platform layer deals with other programs and with its own death. Child processes
 * are mostly small shell scripts; their output can arrive in pieces, so it is collected inside
 * Wait_Until until the expected text is complete. The test itself serves the sockets, in a scratch
 * folder named by XDG_RUNTIME_DIR. Faults and fatal errors happen in the child processes of death
 * tests, which are judged by their standard error and their way of ending.
 */
#include "core/fatal.h"
#include "core/file_dialog.h"
#include "platform/child_process.h"
#include "platform/local_socket.h"
#include "platform/plat.h"
#include "renderer/window_services.h"
#include "tests/support/wait.h"
#include "tests/support/work_folder.h"

#include <SDL3/SDL.h>
#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <sys/socket.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

TEST(ChildProcess, TalksBothWaysAndEnds) {
    const ScratchFolder folder;
    setenv("VEK_TEST_DROPPED", "x", 1);
    ChildProcess child;
    std::string error, said;
    // The shell prints "none" only if the variable is unset, not merely empty. `cat` keeps the
    // shell running until its input ends, so there is no exit code yet when the text has been
    // read.
    const std::string script = "echo \"$VEK_TEST_GIVEN${VEK_TEST_DROPPED-none}\"; echo oops >&2; cat > /dev/null; exit 3";
    ASSERT_TRUE(child.start({{"sh", "-c", script}, {{"VEK_TEST_GIVEN", "given "}}, {"VEK_TEST_DROPPED"}, folder / "log"}, error)) << error;
    unsetenv("VEK_TEST_DROPPED");
    const auto readUntil = [&](const char* end) {
        return Wait_Until([&] {
            char piece[100];
            said.append(piece, child.read(piece, sizeof piece));
            return said.ends_with(end);
        });
    };
    EXPECT_TRUE(readUntil("given none\n")) << said;
    EXPECT_FALSE(child.exitCode());
    child.kill();
    EXPECT_FALSE(child.started());
    std::ifstream log(folder / "log");
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(log), {}), "oops\n");
}

TEST(ChildProcess, DoesNotHearCtrlCInTheTerminal) {
    ChildProcess child;
    std::string error, said;
    // The shell signals itself; it gets to `cat` only if both signals are ignored, and an ignored
    // signal stays ignored across exec.
    ASSERT_TRUE(child.start({{"sh", "-c", "kill -INT $$; kill -HUP $$; exec cat"}, {}, {}, {}}, error)) << error;
    child.write("here");
    EXPECT_TRUE(Wait_Until([&] {
        char piece[100];
        said.append(piece, child.read(piece, sizeof piece));
        return said == "here" || child.exitCode();
    }));
    EXPECT_EQ(said, "here");
}

TEST(ChildProcess, NoWriteWaitsForASlowReader) {
    ChildProcess child;
    std::string error;
    // The child sleeps first, so the pipe fills up while nobody reads. The count that `wc` prints
    // shows that no byte was lost.
    ASSERT_TRUE(child.start({{"sh", "-c", "sleep 0.1; head -c 1000000 | wc -c"}, {}, {}, {}}, error));
    EXPECT_TRUE(child.write(std::string(1000000, 'x')));  // much more than a pipe can store
    std::string said;
    EXPECT_TRUE(Wait_Until([&] {
        char piece[100];
        said.append(piece, child.read(piece, sizeof piece));
        return said == "1000000\n";
    }));
    EXPECT_TRUE(Wait_Until([&] { return child.exitCode() == 0; }));
    EXPECT_FALSE(child.write("more"));
    // Either way to fail is allowed: start() refuses, or the child starts and ends with a code
    // other than 0. A child that still runs counts as 0 and is waited for.
    EXPECT_FALSE(child.start({{"/no/such/program"}, {}, {}, {}}, error) && !Wait_Until([&] { return child.exitCode().value_or(0) != 0; }));
}

TEST(Platform, SpawnedProgramLivesInItsFolderWithoutOurFiles) {
    const ScratchFolder folder;
    int lock;
    ASSERT_EQ(Plat_LockOpen(folder / "lock", lock), PlatLock::Held);
    // The count is written under another name first, so the file "out" is complete as soon as it
    // can be seen.
    ASSERT_TRUE(Plat_Spawn({"sh", "-c", "ls /proc/self/fd | wc -l > out.part; mv out.part out"}, folder.path()));
    ASSERT_TRUE(Wait_Until([&] { return Plat_Stat(folder / "out").kind == PlatKind::File; }));
    int open = 0;
    std::ifstream(folder / "out") >> open;
    EXPECT_EQ(open, 4);  // three standard streams, and the folder that `ls` reads
    Plat_LockClose(lock);
    EXPECT_FALSE(Plat_Spawn({"/no/such/program"}));
    EXPECT_TRUE(Plat_SelfPath().ends_with("_tests"));
}

// A recorded run may come from a stranger, so it must not open a web page, start a program or change the clipboard.
TEST(Platform, APlayedRunReachesNobody) {
    const WorkFolder folder;
    // Its folder is put in front of PATH, so the first round below finds this empty script and
    // opens no browser.
    WorkFolder::write("xdg-open", "#!/bin/sh\n");
    ASSERT_TRUE(Plat_AddMode("xdg-open", 0111) && SDL_InitSubSystem(SDL_INIT_VIDEO));
    const std::string path = std::getenv("PATH");
    setenv("PATH", (folder.path().string() + ":" + path).c_str(), 1);
    const auto reached = [] { return std::vector<bool>{Desktop_OpenUrl("https://host.invalid/?who=you"), Clipboard_SetText("text"), Plat_Spawn({"true"})}; };
    EXPECT_EQ(reached(), (std::vector<bool>{true, true, true}));
    Plat_Isolate({});
    EXPECT_EQ(reached(), (std::vector<bool>{false, false, false}));
    EXPECT_TRUE(FileDialog_Open("Files", "*")->hasFailed());
    setenv("PATH", path.c_str(), 1);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

TEST(LocalSocket, SpeaksWithNobodyElsesProgram) {
    constexpr uid_t Nobody = 65534;
    if (geteuid() != 0) GTEST_SKIP() << "only root can be somebody else";
    const ScratchFolder folder;
    setenv("XDG_RUNTIME_DIR", folder.path().c_str(), 1);
    sockaddr_un address = {AF_UNIX, {}};
    std::strcpy(address.sun_path, (folder / "peer-9").c_str());
    const int listener = ::socket(AF_UNIX, SOCK_STREAM, 0);
    ASSERT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    // The system notes the owner of a listening socket when listen() is called, so this one call
    // is made as another user.
    ASSERT_EQ(seteuid(Nobody), 0);
    const int listens = listen(listener, 1);
    // Goes back to root before the result is checked, because a failed ASSERT would leave the
    // process as the other user.
    ASSERT_EQ(seteuid(0), 0);
    ASSERT_EQ(listens, 0);
    EXPECT_FALSE(LocalSocket().open("peer-9"));
    close(listener);
    unsetenv("XDG_RUNTIME_DIR");
}

TEST(LocalSocket, SpeaksWithAProgramOfTheSession) {
    const ScratchFolder folder;
    setenv("XDG_RUNTIME_DIR", folder.path().c_str(), 1);
    sockaddr_un address = {AF_UNIX, {}};
    std::strcpy(address.sun_path, (folder / "peer-0").c_str());
    const int listener = ::socket(AF_UNIX, SOCK_STREAM, 0);
    ASSERT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    ASSERT_EQ(listen(listener, 1), 0);

    LocalSocket socket;
    EXPECT_FALSE(socket.open("peer-1"));
    Plat_Isolate({});
    EXPECT_FALSE(socket.open("peer-0")) << "a played run would choose what others read about the player";
    // The same open() succeeds after this call, so a change of folder, even to the current one,
    // lifts the isolation.
    Plat_ChDir(".");
    ASSERT_TRUE(socket.open("peer-0"));
    const int peer = accept(listener, nullptr, nullptr);
    EXPECT_EQ(socket.waiting(), 0);
    ASSERT_EQ(send(peer, "hello", 5, 0), 5);
    EXPECT_EQ(socket.waiting(), 5);
    char text[10] = {};
    EXPECT_EQ(socket.read(text, 5), 5u);
    EXPECT_STREQ(text, "hello");

    // A million bytes are more than a socket usually holds, so somebody has to read while write()
    // runs. The join below makes sure that the peer is closed before waiting() is expected to be
    // -1.
    std::thread reader([&] {
        std::string all(1000000, '\0');
        EXPECT_EQ(recv(peer, all.data(), all.size(), MSG_WAITALL), 1000000);
        close(peer);
    });
    EXPECT_TRUE(socket.write(std::string(1000000, 'x').data(), 1000000));
    reader.join();
    EXPECT_EQ(socket.waiting(), -1);
    EXPECT_FALSE(socket.write("x", 1));
    close(listener);
    unsetenv("XDG_RUNTIME_DIR");
}

// Runs in the process that has failed. It prints the bare code only if the faulting instruction
// lies in the first module, address 16 can't be read but the fault itself can, and the backtrace
// is deeper than three frames; otherwise the added words keep the line from matching the expected
// one.
static void tellFault(const PlatFault& fault) {
    void* frames[32];
    PlatModule modules[64];
    const int count = Plat_Modules(modules, 64);
    const bool isPlaced = fault.instruction >= modules[0].start && fault.instruction < modules[0].end;
    int word;
    const bool isSafe = !Plat_SafeRead(reinterpret_cast<void*>(16), &word, 4) && Plat_SafeRead(&fault, &word, 4);
    char line[100];
    const int length = std::snprintf(line, sizeof line, "fault %08X%s\n", static_cast<u32>(fault.code),
                                     count > 3 && isPlaced && isSafe && Plat_Backtrace(frames, 32) > 3 ? "" : " without its place");
    if (write(STDERR_FILENO, line, length) != length) _exit(1);
}

// Each call takes at least 4000 bytes of stack. The array is volatile and the sum is formed after
// the inner call, so the calls can't be turned into a loop. The -1 is out of reach, as the values
// count up from 1.
static int deeper(volatile int* above) {
    volatile int here[1000];
    here[0] = *above + 1;
    return here[0] == -1 ? 0 : deeper(here) + here[0];
}

// The sanitizers would otherwise step in before the handlers see these faults. The volatile zero
// hides the bad address and the division from the compiler.
__attribute__((no_sanitize("undefined", "address"))) static void fail(PlatFaultCode kind) {
    Plat_InstallFaultHandlers(tellFault);
    volatile int zero = 0;
    if (kind == PlatFaultCode::BadAccess) *reinterpret_cast<volatile int*>(zero + 8) = 1;
    if (kind == PlatFaultCode::BadInstruction) __builtin_trap();
    if (kind == PlatFaultCode::DivisionByZero) zero = 100 / zero;
    if (kind == PlatFaultCode::StackOverflow) deeper(&zero);
}

TEST(PlatformDeathTest, FaultsAreReportedAndStillEndTheProgram) {
    const std::pair<PlatFaultCode, int> cases[] = {{PlatFaultCode::BadAccess, SIGSEGV},
                                                   {PlatFaultCode::BadInstruction, SIGILL},
                                                   {PlatFaultCode::DivisionByZero, SIGFPE},
                                                   {PlatFaultCode::StackOverflow, SIGSEGV}};
    for (const auto& [kind, signal] : cases) {
        char line[40];
        std::snprintf(line, sizeof line, "fault %08X\n", static_cast<u32>(kind));
        EXPECT_EXIT(fail(kind), testing::KilledBySignal(signal), line);
    }
}

TEST(FatalDeathTest, EndsWithStatusOneAndItsMessage) {
    setenv("VEK_DEV_HIDDEN", "1", 1);
    // The expected text is a regular expression, hence the escaped brackets.
    EXPECT_EXIT(Native_Fatal("title", "no disc"), testing::ExitedWithCode(1), "\\[VEK Native\\] FATAL: no disc\n");
    EXPECT_EXIT(Native_Fatal(nullptr, nullptr), testing::ExitedWithCode(1), "FATAL: \\(no message\\)\n");
    unsetenv("VEK_DEV_HIDDEN");
}
