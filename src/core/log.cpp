/*
 * Writes two logs, one for the client and one for the native side, each to the console and to a
 * file under its own lock. Client lines first have to get past Sentence_Pass, and their file is
 * opened by the first line that needs it. Native lines collect in memory until NativeLog_Open has
 * a file for them. Control characters are blanked on both ways before anything is written.
 */
#include "core/log.h"
#include "core/log_file.h"
#include "core/one_line.h"
#include "core/sentence_limit.h"
#include "platform/plat.h"

#include <cstring>
#include <mutex>
#include <string>
#include <utility>

char g_rateLimitedText[256];
// Called with true before a client line is handled and with false after it, even if the line is
// then left out. Null: nobody is told.
void (*g_logTimer)(bool);

namespace {

constexpr u64 ClientLogLimit = 4 << 20;  // bytes; a longer log is put aside when it's opened
constexpr double RateLimitMs = 1000;

struct LogPath {
    char text[512];

    // Returns 1 if the path was taken, and 0 if it has 512 or more characters, since the closing
    // zero needs a place, too. Null empties the path, so that NativeLog_Open makes one from its
    // title.
    int set(const char* path) {
        text[0] = 0;
        if (!path) return 1;
        if (std::strlen(path) >= sizeof text) {
            std::fputs("[VEK Native] Error: log path is too long\n", stderr);
            return 0;
        }
        std::strcpy(text, path);
        return 1;
    }
};

LogFile s_client;

struct NativeLog {
    LogPath path;
    LogFile file;
    std::string early;  // lines written before `NativeLog_Open`, which puts them into the file; at most 64 KiB are kept
} s_native;

struct {
    double lastMs;
    bool written;
    unsigned suppressed;
} s_rate;

bool openClientLog() {
    constexpr const char *Path = "vek-ap.log", *Older = "vek-ap.log.old";
    if (Plat_Stat(Path).size > ClientLogLimit) Plat_Replace(Path, Older);
    return s_client.open(Path);
}

std::mutex s_clientLock, s_nativeLock;  // background threads write, too

// One line. Control characters become blanks, since inserted texts may come from strangers.
class Line {
public:
    // vsnprintf returns the length that the whole text would have. For 5000 characters it stores
    // 4095 and a zero, so m_length becomes 4095 and the character at 4094 becomes the newline.
    Line(const char* format, std::va_list args) : m_length(std::vsnprintf(m_text, sizeof m_text, format, args)) {
        if (m_length >= static_cast<int>(sizeof m_text)) {
            m_length = sizeof m_text - 1;
            m_text[m_length - 1] = '\n';  // a text that is too long is cut, but still ends with a newline
        }
        // A negative length would turn into a huge size here.
        if (isValid()) Text_MakeOneLine({m_text, static_cast<std::size_t>(m_length)});
    }
    bool isValid() const { return m_length >= 0; }  // false: vsnprintf has failed
    const char* text() const { return m_text; }
    std::string_view view() const { return {m_text, static_cast<std::size_t>(m_length)}; }

private:
    char m_text[4096];
    int m_length;
};

// ApLog_Print passes its format as `sentence`, so lines that differ only in their inserted values
// share one sentence.
void writeClientLine(const char* sentence, const char* given) {
    const std::optional<u32> leftOut = Sentence_Pass(sentence);
    if (!leftOut) return;
    std::string line = Text_OneLine(given);
    // The remark goes before a closing newline: in "abc\n" it's inserted at 4 - 1 = 3.
    if (*leftOut) line.insert(line.size() - line.ends_with('\n'), " (" + std::to_string(*leftOut) + " like it were left out)");
    const std::lock_guard lock(s_clientLock);
    std::fputs(line.c_str(), stderr);
    // After ApLog_Close or a failed opening, the next line tries to open the file again.
    if (s_client.isOpen() || openClientLog()) s_client.write(line);
}

void timeClientLine(const char* sentence, const char* line) {
    if (g_logTimer) g_logTimer(true);
    writeClientLine(sentence, line);
    if (g_logTimer) g_logTimer(false);
}

}  // namespace

void ApLog_WriteLine(const char* line) { timeClientLine(line, line); }

void ApLog_Print(const char* format, ...) {
    std::va_list args;
    va_start(args, format);
    const Line line(format, args);
    va_end(args);
    if (line.isValid()) timeClientLine(format, line.text());
}

void ApLog_Close() {
    const std::lock_guard lock(s_clientLock);
    s_client.close();
}

// The first call writes at once. If that was at 0 ms, calls at 400 and 900 ms are only counted,
// and one at 1000 ms writes the text of that moment with suppressed=2.
void Log_WriteRateLimited(double nowMs) {
    if (s_rate.written && nowMs - s_rate.lastMs < RateLimitMs) {
        ++s_rate.suppressed;
        return;
    }
    char line[288];
    std::snprintf(line, sizeof line, "%s (suppressed=%u)\n", g_rateLimitedText, s_rate.suppressed);
    s_rate = {nowMs, true, 0};
    writeClientLine("", line);
}

// Returns -1 if the text can't be formatted, 0 while no file is open, and otherwise the result of
// the file's write. The console gets the line in both of the latter cases.
int NativeLog_VPrint(std::FILE* stream, const char* format, std::va_list args) {
    const Line line(format, args);
    if (!line.isValid()) return -1;
    std::fputs(line.text(), stream ? stream : stdout);
    constexpr std::size_t MostEarly = 64 << 10;
    const std::lock_guard lock(s_nativeLock);
    if (s_native.file.isOpen()) return s_native.file.write(line.view());
    s_native.early.reserve(MostEarly);
    // A line that doesn't fit is left out of the file, though a shorter one after it may still get
    // in.
    if (s_native.early.size() + line.view().size() <= MostEarly) s_native.early += line.view();
    return 0;
}

#define PRINT_TO(stream)                                                                                                                                       \
    std::va_list args;                                                                                                                                         \
    va_start(args, format);                                                                                                                                    \
    NativeLog_VPrint(stream, format, args);                                                                                                                    \
    va_end(args)
void NativeLog_Print(const char* format, ...) { PRINT_TO(stdout); }
void NativeLog_PrintInput(const char* format, ...) { PRINT_TO(stdout); }
void NativeLog_PrintError(const char* format, ...) { PRINT_TO(stderr); }
#undef PRINT_TO

// The text goes in as an argument, so a percent sign in it isn't read as a format.
void NativeLog_PrintText(const char* text) { NativeLog_Print("%s", text); }

// Returns 0 without a change once the file is open, so NativeLog_Path keeps naming the file in
// use.
int NativeLog_SetPath(const char* path) { return s_native.file.isOpen() ? 0 : s_native.path.set(path); }
const char* NativeLog_Path() { return s_native.path.text; }

void NativeLog_Open(const char* title) {
    if (s_native.file.isOpen()) return;
    LogPath& path = s_native.path;
    if (!path.text[0] && std::snprintf(path.text, sizeof path.text, "%s.log", title) >= static_cast<int>(sizeof path.text)) {
        // snprintf has left a cut name here, which the next call would take for a path that was
        // set.
        path.text[0] = 0;
        std::fputs("[VEK Native] Error: log filename is too long\n", stderr);
        return;
    }
    if (std::FILE* const emptied = Plat_Open(path.text, "wb")) std::fclose(emptied);
    const std::lock_guard lock(s_nativeLock);
    const bool isOpen = s_native.file.open(path.text);  // appends, since another program may write into this file, too
    if (!isOpen) return void(std::fprintf(stderr, "[VEK Native] Error: cannot create log file '%s'\n", path.text));
    // The exchange also empties the early text, so a later opening doesn't write it again.
    s_native.file.write(std::exchange(s_native.early, {}));
}

void NativeLog_Close() {
    const std::lock_guard lock(s_nativeLock);
    s_native.file.close();
}

void NativeConsole_PrintLine(const char* message) { NativeLog_Print("[VEK Native] %s\n", message); }
