// Most of this code runs after the program has failed. That part must not allocate memory, take a lock or use buffered output.
#include "core/crash.h"

#include "core/publisher_settings.h"
#include "core/suspect.h"
#include "core/version.h"
#include "platform/plat.h"
#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <cxxabi.h>
#include <exception>
#include <typeinfo>

CrashContext g_crashContext;

// A fault's backtrace can begin with the handler's own functions. framesFrom asks for
// HandlerFrames more, so that dropping those still leaves room for MostFrames of the failed code.
static constexpr int MostFrames = 32, MostModules = 128, HandlerFrames = 16;
static constexpr const char *CrashFile = "vek-ap-crash.txt", *LogFile = "vek-ap.log", *DevFile = "crash.txt";

namespace {
// Builds text in a fixed buffer, without the heap, so that it can be used after a fault. Text that
// doesn't fit is cut, and m_length stays at 4095 or less. No closing null is written, so the text
// must be passed on together with its length.
class Note {
public:
    void clear() { m_length = 0; }
    bool fits(std::size_t bytes) const { return m_length + bytes < sizeof m_text; }
    const char* text() const { return m_text; }
    std::size_t length() const { return m_length; }

    Note& add(const char* text) {
        const std::size_t count = std::min(std::strlen(text), sizeof m_text - 1 - m_length);
        std::memcpy(m_text + m_length, text, count);
        m_length += count;
        return *this;
    }
    // The sign is removed in unsigned arithmetic, because the smallest i64 has no positive
    // counterpart.
    Note& number(i64 value) {
        if (value < 0) add("-");
        return digits(value < 0 ? 0 - static_cast<u64>(value) : static_cast<u64>(value), 10, 1);
    }
    Note& hex(u64 value, int width = 1) { return add("0x").digits(value, 16, width); }

private:
    // Writes from the last digit to the first. The width is the least number of digits: 0x2a with
    // width 8 gives 0000002a, and width 1 makes a zero appear as 0. The longest decimal number has
    // 20 digits, which fits with its null.
    Note& digits(u64 value, u64 base, int width) {
        char text[24], *at = text + sizeof text;
        for (*--at = 0; value || width > 0; value /= base, --width) *--at = "0123456789abcdef"[value % base];
        return add(at);
    }

    char m_text[4096];
    std::size_t m_length = 0;
};
}  // namespace

static Note s_note;
// Set when the terminate path writes its note, so that onAbort doesn't report the same failure
// again.
static volatile std::sig_atomic_t s_isWritten;
static PlatModule s_modules[MostModules];
static int s_moduleCount;

static Note& beginBlock() {
    s_note.clear();
    return s_note.add("\n==== ")
        .add(Publisher::GameNameInCapitals)
        .add(" CRASH ====\nrelease: ")
        .add(ReleaseVersion)
        .add("\nengine: ")
        .add(NativeVersion)
        .add("\nwhat: ");
}

static void addState(u64 address) {
    s_note.add("\naddr: ").hex(address);
    s_note.add("\nlevelID: ").number(g_crashContext.levelId).add("  frame: ").number(g_crashContext.frame);
    s_note.add("  ap-connected: ").number(g_crashContext.connected).add("\n");
}

static void addPlace(std::uintptr_t address) {  // adds module and offset, as " vek+0x1234", or only the address if it is outside of all modules
    const PlatModule* const end = s_modules + s_moduleCount;
    // One unsigned comparison tests both ends. For a module from 0x4000 to 0x5000, address 0x4010
    // gives 0x10, which is below 0x1000; address 0x3000 wraps to a huge number and fails.
    const PlatModule* const module = std::find_if(std::cbegin(s_modules), end, [&](const PlatModule& m) { return address - m.start < m.end - m.start; });
    if (module == end) {
        s_note.add(" ").hex(address);
        return;
    }
    const char* slash = std::strrchr(module->path, '/');
    s_note.add(" ").add(slash ? slash + 1 : module->path).add("+").hex(address - module->start);
}

static void addStack(void* const* frames, int count) {
    // Room that must be left before an entry is begun. An address takes at most 19 characters: a
    // blank, 0x and 16 digits. A name may have up to 291, and the line break and two blanks before
    // it bring that to 294, still below 300.
    static constexpr std::size_t AddressLength = 24, PlaceLength = 284, NameLength = 300;
    s_note.add("module-base: ").hex(s_moduleCount ? s_modules[0].start : 0).add("\nstack:");
    for (int i = 0; i < count && s_note.fits(AddressLength); ++i) s_note.add(" ").hex(reinterpret_cast<std::uintptr_t>(frames[i]));
    if (s_note.fits(16)) s_note.add("\nstack-modules:");
    for (int i = 0; i < count && s_note.fits(PlaceLength); ++i) addPlace(reinterpret_cast<std::uintptr_t>(frames[i]));
    if (s_note.fits(16)) s_note.add("\nstack-names:");
    for (int i = 0; i < count && s_note.fits(NameLength); ++i) {
        const char* name = Plat_FunctionAt(frames[i]);
        if (name && std::strlen(name) < NameLength - 8) s_note.add("\n  ").add(name);
    }
    if (s_note.fits(1)) s_note.add("\n");
}

static void writeNote() {
    for (const char* path : {CrashFile, LogFile}) Plat_AppendAfterFault(path, s_note.text(), s_note.length());
}

void CrashReport_Write(const char* what) {
    void* frames[MostFrames + 1];
    const int count = Plat_Backtrace(frames, MostFrames + 1);
    // addPlace searches s_modules, so the list must be filled before addStack runs.
    s_moduleCount = Plat_Modules(s_modules, MostModules);
    beginBlock().add(what);
    addState(0);
    addStack(frames + 1, std::max(count - 1, 0));  // frames[0] only shows how this report was made
    writeNote();
}

void CrashReport_FromTerminate(const char* what) {
    s_isWritten = 1;
    CrashReport_Write(what);
}

static const char* nameOf(PlatFaultCode code) {
    switch (code) {
    case PlatFaultCode::BadAccess: return " (no such memory)";
    case PlatFaultCode::BadInstruction: return " (illegal instruction)";
    case PlatFaultCode::DivisionByZero: return " (division by zero)";
    case PlatFaultCode::StackOverflow: return " (stack overflow)";
    }
    return "";
}

// Fills `frames` with the stack from the fault on, without the fault handler's own functions. Returns the number of filled frames, at least 1.
static int framesFrom(const PlatFault& fault, void** frames) {
    void* all[MostFrames + HandlerFrames];
    void* const instruction = reinterpret_cast<void*>(fault.instruction);
    const int count = Plat_Backtrace(all, MostFrames + HandlerFrames);
    // The failed instruction marks where the handler's frames end. If it is found at index 5 of 40
    // frames, 35 remain, and the next line cuts them to 32.
    void** const first = std::find(all, all + count, instruction);
    const int rest = static_cast<int>(std::min<std::ptrdiff_t>(all + count - first, MostFrames));
    std::copy_n(first, rest, frames);
    // Nothing remains if the backtrace doesn't contain the instruction. The instruction alone then
    // stands for the stack.
    if (rest) return rest;
    frames[0] = instruction;
    return 1;
}

static void onFault(const PlatFault& fault) {
    void* frames[MostFrames];
    const int count = framesFrom(fault, frames);
    s_moduleCount = Plat_Modules(s_modules, MostModules);
    beginBlock().add("SEH exception ").hex(static_cast<u32>(fault.code), 8).add(nameOf(fault.code));
    addState(fault.address);
    s_note.add("fault-module:");
    addPlace(fault.instruction);
    s_note.add("\ncontext: ip=").hex(fault.instruction, 16).add(" sp=").hex(fault.stack, 16).add(" fp=").hex(fault.frame, 16).add("\n");
    addStack(frames, count);
    writeNote();
    if (fault.code == PlatFaultCode::DivisionByZero || Suspect_IsGamesMemory(fault.address)) Suspect_Accuse();
}

static void endByAbort() {  // raises the signal again: a SIGABRT from another program doesn't end this one after the handler returns
    std::signal(SIGABRT, SIG_DFL);
    std::raise(SIGABRT);
}

static void onAbort(int) {
    if (!s_isWritten) CrashReport_Write("SIGABRT (abort)");
    endByAbort();
}

static void describeException(char* text, std::size_t size) {
    std::snprintf(text, size, "std::terminate");
    const std::type_info* type = abi::__cxa_current_exception_type();
    // Without a current exception, the bare throw below would call std::terminate again, so the
    // plain text from above is kept.
    if (!type) return;
    try {
        throw;
    } catch (const std::exception& error) { std::snprintf(text, size, "std::terminate (%s: %s)", type->name(), error.what()); } catch (...) {
        std::snprintf(text, size, "std::terminate (non-std exception)");
    }
}

[[noreturn]] static void onTerminate() {
    // Describing the exception or writing the note can itself end in std::terminate. The second
    // entry then goes straight to the abort instead of looping.
    static volatile std::sig_atomic_t entered;
    if (!entered) {
        entered = 1;
        char what[256];
        describeException(what, sizeof what);
        CrashReport_FromTerminate(what);
    }
    std::abort();
}

extern "C" const char __executable_start, etext;  // from the linker: where the program begins in memory, and where its code ends
static bool s_hasDevNote;

static void writeDevNote(std::uintptr_t stack) {
    static constexpr std::uintptr_t MostBytes = 16384;
    std::uintptr_t word;
    s_note.add("stack words into the code section:\n");
    // Starts at the word boundary at or below the stack pointer, so 0x7003 becomes 0x7000 with
    // words of 8 bytes. It goes up towards the callers for 16 KiB or until a word can't be read.
    // Words that point into the program's code are kept, since return addresses are among them.
    for (std::uintptr_t at = stack & ~(sizeof word - 1); at < stack + MostBytes && Plat_SafeRead(reinterpret_cast<void*>(at), &word, sizeof word);
         at += sizeof word)
        if (word >= reinterpret_cast<std::uintptr_t>(&__executable_start) && word < reinterpret_cast<std::uintptr_t>(&etext)) s_note.hex(word).add("\n");
    Plat_RemoveAfterFault(DevFile);
    Plat_AppendAfterFault(DevFile, s_note.text(), s_note.length());
}

static void onDevFault(const PlatFault& fault) {
    s_note.clear();
    s_note.add("exception ").hex(static_cast<u32>(fault.code), 8).add(" at ").hex(fault.instruction).add("\n");
    writeDevNote(fault.stack);
}

static void onDevAbort(int signal) {
    s_note.clear();
    s_note.add("abort (signal ").number(signal).add(")\n");
    // A signal handler of this kind is given no stack pointer, so the search begins at its own
    // frame.
    writeDevNote(reinterpret_cast<std::uintptr_t>(__builtin_frame_address(0)));
    endByAbort();
}

void DevCrash_InstallIfFast() {
    const char* fast = std::getenv("VEK_DEV_FAST");
    if (!fast || !*fast || *fast == '0') return;
    s_hasDevNote = true;
    Plat_InstallFaultHandlers(onDevFault);
    std::signal(SIGABRT, onDevAbort);
}

void CrashHandlers_Install() {
    Plat_InstallFaultHandlers([](const PlatFault& fault) {
        // Both notes are built in s_note, and each clears it first, so this one is written out
        // before onFault begins.
        if (s_hasDevNote) onDevFault(fault);
        onFault(fault);
    });
    std::signal(SIGABRT, onAbort);
    std::set_terminate(onTerminate);
}
