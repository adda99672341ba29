/*
 * Starts the solo runtime as a child process and cuts its output into lines. `LaunchSoloRuntime`
 * resets the given `SoloProcess` and starts the command; the caller then calls
 * `SoloProcess_ReadLines` repeatedly until `hasExited` is set. Text after the last line break
 * waits in `unfinishedLine` for the next call.
 */
#include "solo/runtime_process.h"
#include "core/files.h"
#include "solo/runtime_events.h"
#include "solo/runtime_files.h"
#include "solo/runtime_scripts.h"

#include <SDL3/SDL_timer.h>

static std::string hiddenTracks() {
    std::string text;
    for (const std::string_view digest : SoloHiddenTrackDigests) text.append(text.empty() ? "" : ",").append(digest);
    return text;
}

// A plain command is Python with its switches, the script and the arguments. A wrapped one puts -c
// and the wrapper before the script, and the comma-separated digests between the script and the
// arguments, so the wrapper finds both at fixed places in `sys.argv`.
static std::vector<std::string> commandLine(const std::vector<std::string>& arguments, RuntimeScript script) {
    std::vector<std::string> line = {Solo_PythonPath(), "-I", "-B"};
    if (script == RuntimeScript::Wrapped) line.insert(line.end(), {"-c", SoloWrapperScript});
    line.push_back(Solo_ScriptPath());
    if (script == RuntimeScript::Wrapped) line.push_back(hiddenTracks());
    line.insert(line.end(), arguments.begin(), arguments.end());
    return line;
}

bool LaunchSoloRuntime(SoloProcess& process, const std::vector<std::string>& arguments, const std::string& errorLog, RuntimeScript script) {
    SoloProcess_Reset(process);
    // Needs at least one argument, the command's name. An isolated copy may run just these two
    // commands.
    const bool onlyAsks = arguments[0] == "list" || arguments[0] == "describe";
    if (Plat_IsIsolated() && !onlyAsks) return false;
    Dir_CreateParents(Solo_SoloPath("runtime.log"));
    const ChildCommand command = {
        .arguments = commandLine(arguments, script),
        .environment = {{"PYTHONDONTWRITEBYTECODE", "1"}, {"PYTHONUTF8", "1"}, {"PYTHONIOENCODING", "utf-8"}, {"SKIP_REQUIREMENTS_UPDATE", "1"}},
        .withoutVariables = {"PYTHONPATH", "PYTHONHOME"},
        .errorLog = errorLog,
    };
    std::string error;
    // Taken before the start, so the job's time limit includes the launch.
    process.startedAt = SDL_GetTicks();
    if (process.child.start(command, error)) return true;
    Solo_Log("could not start the runtime: " + error);
    return false;
}

void SoloProcess_AddOption(std::vector<std::string>& arguments, const char* name, const std::string& value) {
    if (value.starts_with('-'))  // as a separate argument the value would be read as an option
        arguments.push_back(name + ('=' + value));
    else if (!value.empty())
        arguments.insert(arguments.end(), {name, value});
}

static void readOutput(SoloProcess& process, int mostChunks) {
    char chunk[4096];
    for (int i = 0; i < mostChunks; ++i) {
        const std::size_t size = process.child.read(chunk, sizeof chunk);
        if (size == 0) return;
        process.unfinishedLine.append(chunk, size);
    }
}

static std::vector<std::string> takeCompleteLines(std::string& text) {
    std::vector<std::string> lines;
    std::size_t from = 0;
    for (std::size_t end; (end = text.find('\n', from)) != text.npos; from = end + 1) {
        // For "a\r\nb\nc" the lines are "a" and "b", and "c" stays in `text`. The first test keeps
        // an empty line from looking at the character before it.
        const bool hasReturn = end > from && text[end - 1] == '\r';
        lines.push_back(text.substr(from, end - from - hasReturn));
    }
    text.erase(0, from);
    return lines;
}

std::vector<std::string> SoloProcess_ReadLines(SoloProcess& process) {
    // In pieces of 4 KB. Without these limits, long output would hold up the game.
    constexpr int ChunksAFrame = 64, ChunksAtTheEnd = 256;
    if (!process.child.started()) return {};
    std::string& rest = process.unfinishedLine;
    // At most 64 x 4 KB = 256 KB in a frame; once the exit is noticed, up to 1 MB more.
    readOutput(process, ChunksAFrame);
    if (!process.hasExited && process.child.exitCode()) {
        process.hasExited = true;
        // Reads again after the exit, since the process may have written something between the
        // first read and its end.
        readOutput(process, ChunksAtTheEnd);
        if (!rest.empty() && rest.back() != '\n') rest += '\n';
    }
    std::vector<std::string> lines = takeCompleteLines(rest);
    // Bounds the memory that output without a line break can take.
    if (rest.size() > LongestEvent) rest.clear();
    return lines;
}

void SoloProcess_Reset(SoloProcess& process) {
    process.child.kill();
    process.unfinishedLine.clear();
    process.hasExited = false;
}
