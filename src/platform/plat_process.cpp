// Functions for this process, the time, and starting other programs.
#include "platform/build_mark.h"
#include "platform/plat.h"
#include "platform/terminal.h"

#include <cerrno>
#include <chrono>
#include <csignal>
#include <cstring>
#include <link.h>
#include <malloc.h>
#include <spawn.h>
#include <unistd.h>

static std::string readSelfPath() {
    std::string path(4096, '\0');
    const ssize_t length = readlink("/proc/self/exe", path.data(), path.size());
    path.resize(length > 0 ? length : 0);
    return path;
}

static const std::string s_selfPath = readSelfPath();  // read at the start, since an update moves the file while the program runs

std::string Plat_SelfPath() { return s_selfPath; }
int Plat_ProcessId() { return getpid(); }

// Graphics drivers that draw on the CPU free and allocate much memory in each frame, and returning it to the system can take long.
void Plat_KeepFreedMemory() {
    constexpr int kept = 128 << 20, largestKept = 32 << 20;
    mallopt(M_TRIM_THRESHOLD, kept);
    mallopt(M_MMAP_THRESHOLD, largestKept);
}
bool Plat_HasTerminal() { return isatty(STDERR_FILENO); }
bool Plat_OwnsConsole() { return isatty(STDIN_FILENO) && getsid(0) == getpid(); }

i64 Plat_WallMs() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

bool Plat_Spawn(const std::vector<std::string>& command, const std::string& folder) {
    std::vector<char*> arguments;
    for (const std::string& argument : command) arguments.push_back(const_cast<char*>(argument.c_str()));
    arguments.push_back(nullptr);

    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGDEF);  // a new session, so that the child outlives this program's terminal
    sigset_t brokenPipe;
    sigemptyset(&brokenPipe);
    sigaddset(&brokenPipe, SIGPIPE);
    posix_spawnattr_setsigdefault(&attributes, &brokenPipe);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    if (!folder.empty()) posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
    posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);

    pid_t child;
    errno = command.empty() ? EINVAL : Plat_IsIsolated() ? ECANCELED : posix_spawnp(&child, arguments[0], &actions, &attributes, arguments.data(), environ);
    const int error = errno;
    posix_spawn_file_actions_destroy(&actions);
    posix_spawnattr_destroy(&attributes);
    errno = error;
    return !error;
}

// Start of the build id, a digest that the linker stores among the program's notes; 0: none.
static u64 buildIdIn(const char* notes, std::size_t size) {
    constexpr u32 BuildId = 3;
    constexpr auto rounded = [](std::size_t length) { return (length + 3) & ~std::size_t(3); };
    for (std::size_t at = 0; at + sizeof(ElfW(Nhdr)) <= size;) {
        ElfW(Nhdr) note;
        std::memcpy(&note, notes + at, sizeof note);
        const std::size_t data = at + sizeof note + rounded(note.n_namesz);
        u64 mark = 0;
        if (note.n_type == BuildId && note.n_descsz >= sizeof mark && data + sizeof mark <= size) {
            std::memcpy(&mark, notes + data, sizeof mark);
            return mark;
        }
        at = data + rounded(note.n_descsz);
    }
    return 0;
}

u64 Plat_BuildMark() {
    static const u64 mark = [] {
        u64 found = 0;
        dl_iterate_phdr(
            [](dl_phdr_info* program, std::size_t, void* out) {
                for (int i = 0; i < program->dlpi_phnum && !*static_cast<u64*>(out); ++i) {
                    const auto& part = program->dlpi_phdr[i];
                    if (part.p_type == PT_NOTE)
                        *static_cast<u64*>(out) = buildIdIn(reinterpret_cast<const char*>(program->dlpi_addr + part.p_vaddr), part.p_memsz);
                }
                return 1;  // stops after the first module, which is the program itself
            },
            &found);
        return found;
    }();
    return mark;
}
