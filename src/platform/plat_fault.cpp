// Functions for crash reports.
#include "platform/plat.h"

#include <algorithm>
#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <dlfcn.h>
#include <execinfo.h>
#include <fcntl.h>
#include <link.h>
#include <sys/stat.h>
#include <sys/uio.h>
#include <ucontext.h>
#include <unistd.h>

static constexpr int s_signals[] = {SIGSEGV, SIGBUS, SIGILL, SIGFPE};
static constexpr std::uintptr_t StackGuard = 64 << 10;  // bytes; an invalid access this close to the stack pointer means that the stack is full
static void (*s_report)(const PlatFault&);
static std::string s_program;  // path of the program's file, read early since nothing may be allocated after a fault
static std::atomic_flag s_reporting;
alignas(16) static char s_ownStack[256 << 10];

static PlatFault faultOf(int signal, const siginfo_t& info, const ucontext_t& context) {
    PlatFault fault = {};
    fault.address = reinterpret_cast<std::uintptr_t>(info.si_addr);
#if defined(__x86_64__)
    const auto& registers = context.uc_mcontext.gregs;
    fault.instruction = registers[REG_RIP];
    fault.stack = registers[REG_RSP];
    fault.frame = registers[REG_RBP];
#elif defined(__aarch64__)
    fault.instruction = context.uc_mcontext.pc;
    fault.stack = context.uc_mcontext.sp;
    fault.frame = context.uc_mcontext.regs[29];
#else
#error "Name the registers of this processor."
#endif
    const bool nearStack = fault.address - (fault.stack - StackGuard) < 2 * StackGuard;
    fault.code = signal == SIGILL                 ? PlatFaultCode::BadInstruction
                 : signal == SIGFPE               ? PlatFaultCode::DivisionByZero
                 : signal == SIGSEGV && nearStack ? PlatFaultCode::StackOverflow
                                                  : PlatFaultCode::BadAccess;
    return fault;
}

static void onFault(int signal, siginfo_t* info, void* context) {
    while (s_reporting.test_and_set()) pause();  // another thread is writing the report and will end the program
    s_report(faultOf(signal, *info, *static_cast<ucontext_t*>(context)));
    std::signal(signal, SIG_DFL);
    if (info->si_code <= 0) raise(signal);  // a signal that was sent must be raised again; after a real fault the instruction fails again by itself
}

void Plat_InstallFaultHandlers(void (*report)(const PlatFault&)) {
    s_report = report;
    s_program = Plat_SelfPath();
    void* frame;
    backtrace(&frame, 1);  // loads the library that backtrace needs, because that is impossible after a fault

    stack_t stack = {};
    stack.ss_sp = s_ownStack;
    stack.ss_size = sizeof s_ownStack;
    sigaltstack(&stack, nullptr);

    struct sigaction action = {};
    action.sa_sigaction = onFault;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    for (const int signal : s_signals) sigaddset(&action.sa_mask, signal);
    for (const int signal : s_signals) sigaction(signal, &action, nullptr);
    std::signal(SIGPIPE, SIG_IGN);
    const auto end = +[](int) { raise(SIGTERM); };
    if (std::signal(SIGHUP, end) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);  // SIGHUP was ignored before: the program was started to outlive its terminal
}

int Plat_Backtrace(void** frames, int most) { return backtrace(frames, most); }

const char* Plat_FunctionAt(const void* address) {
    Dl_info info;
    return dladdr(address, &info) ? info.dli_sname : nullptr;
}

void Plat_RemoveAfterFault(const char* path) { unlink(path); }

static void moveToOld(const char* path) {
    static constexpr char Ending[] = ".old";
    char old[256];
    const std::size_t length = std::strlen(path);
    if (length + sizeof Ending > sizeof old) return;
    std::memcpy(old, path, length);
    std::memcpy(old + length, Ending, sizeof Ending);
    rename(path, old);
}

void Plat_AppendAfterFault(const char* path, const char* text, std::size_t length) {
    // A stranger may have put a link or pipe there, to make the program write into another file. A file with several names is renamed to *.old.
    struct stat info;
    if (lstat(path, &info) == 0 && info.st_nlink != 1) moveToOld(path);
    const int handle = open(path, O_WRONLY | O_CREAT | O_APPEND | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC, 0666);
    if (handle < 0) return;
    if (fstat(handle, &info) != 0 || !S_ISREG(info.st_mode) || info.st_nlink != 1) length = 0;
    while (length) {
        const ssize_t count = write(handle, text, length);
        if (count <= 0) break;
        text += count;
        length -= static_cast<std::size_t>(count);
    }
    close(handle);
}

struct ModuleList {
    PlatModule* out;
    int most, count;
};

static int addModule(dl_phdr_info* info, std::size_t, void* data) {
    ModuleList& list = *static_cast<ModuleList*>(data);
    if (list.count == list.most) return 1;
    std::uintptr_t start = UINTPTR_MAX, end = 0;
    for (int i = 0; i < info->dlpi_phnum; ++i) {
        const auto& part = info->dlpi_phdr[i];
        if (part.p_type != PT_LOAD) continue;
        start = std::min<std::uintptr_t>(start, info->dlpi_addr + part.p_vaddr);
        end = std::max<std::uintptr_t>(end, info->dlpi_addr + part.p_vaddr + part.p_memsz);
    }
    if (end) list.out[list.count++] = {info->dlpi_name[0] ? info->dlpi_name : s_program.c_str(), start, end};
    return 0;
}

int Plat_Modules(PlatModule* out, int most) {
    ModuleList list = {out, most, 0};
    dl_iterate_phdr(addModule, &list);
    return list.count;
}

bool Plat_SafeRead(const void* from, void* to, std::size_t size) {
    const iovec local = {to, size}, remote = {const_cast<void*>(from), size};
    return process_vm_readv(getpid(), &local, 1, &remote, 1, 0) == static_cast<ssize_t>(size);
}
