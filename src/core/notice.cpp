#include "core/notice.h"

#include <cstdarg>
#include <cstdio>
#include <string>

static constexpr std::size_t MostWaiting = 2048;
static void (*s_sink)(const char*);
static std::string s_waiting;

void Notice_Print(const char* format, ...) {
    char text[512];
    std::va_list args;
    va_start(args, format);
    std::vsnprintf(text, sizeof text, format, args);
    va_end(args);
    if (s_sink) {
        s_sink(text);
        return;
    }
    std::fputs(text, stdout);
    if (s_waiting.size() + std::char_traits<char>::length(text) < MostWaiting) s_waiting += text;
}

void Notice_SetSink(void (*sink)(const char* text)) {
    s_sink = sink;
    if (sink && !s_waiting.empty()) sink(s_waiting.c_str());
    if (sink) s_waiting.clear();
}
