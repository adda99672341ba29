/*
 * Formats a message, logs it and hands it as one line to the sink. Without a sink, up to 32 lines
 * wait for the next one, and further ones reach only the log. Texts are cut after 511 characters.
 */
#include "core/notice.h"

#include "core/log.h"
#include "core/one_line.h"

#include <string>
#include <utility>
#include <vector>

static constexpr std::size_t MostWaiting = 32;
static void (*s_sink)(const char*);
static std::vector<std::string> s_waiting;

void Notice_Print(const char* format, ...) {
    char text[512];
    std::va_list args;
    va_start(args, format);
    std::vsnprintf(text, sizeof text, format, args);
    va_end(args);
    NativeLog_PrintText(text);
    const std::string line = Text_OneLine(text);
    if (s_sink)
        s_sink(line.c_str());
    else if (s_waiting.size() < MostWaiting)
        s_waiting.push_back(line);
}

void Notice_SetSink(void (*sink)(const char* text)) {
    s_sink = sink;
    if (!sink) return;
    for (const std::string& line : std::exchange(s_waiting, {})) sink(line.c_str());
}
