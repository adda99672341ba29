/*
 * Runs one runtime command at a time and turns its output into an answer or a failure.
 * `SoloJob_Start` launches the process, and `SoloJob_Step` then polls it: short events go straight
 * to `takeEvent`, while long ones and track lists are read on a thread after the process has
 * exited. `s_job` holds the state that the getters show. An answer, an error, a timeout and a
 * cancellation all lead to `finish`, which resets the process and deletes the job's files.
 */
#include "solo/runtime_job.h"
#include "core/files.h"
#include "core/job.h"
#include "solo/preparation.h"
#include "solo/runtime_events.h"
#include "solo/runtime_files.h"
#include "solo/runtime_process.h"
#include "solo/track_list.h"
#include "tracks/asks.h"

#include <SDL3/SDL_timer.h>
#include <array>
#include <utility>

using nlohmann::json;

namespace {

struct Answer {
    SoloEvent event;
    std::vector<SoloTrackEntry> tracks;
};
Job<Answer>& answerReader() {                     // reads on a thread, since long answers take more than one frame
    static auto* const reader = new Job<Answer>;  // never destroyed; `Solo_ShutdownAll` stops the job
    return *reader;
}

struct {
    JobKind kind = JobKind::None;
    SoloJobState state = SoloJobState::None;
    SoloProcess process;
    std::string status, failure, failureOption;
    json answer;
    std::string unread;  // an event that is too long to read within a frame
    u64 limitMs = UsualJobMs;
} s_job;

struct {
    std::array<std::string, 2> inUse;  // paths of the job's files, by JobFile
    std::vector<std::string> undeleted;
    int count;
} s_files;

bool isRunning() { return s_job.state == SoloJobState::Running; }

// The failure text of the previous job lasts until here, so the getters can still show it after
// that job's end. `limitMs` isn't touched; `SoloJob_Start` sets it afterwards.
void begin(JobKind kind, const std::string& status) {
    SoloProcess_Reset(s_job.process);
    s_job.kind = kind;
    s_job.state = SoloJobState::Running;
    s_job.status = status;
    s_job.failure.clear();
    s_job.failureOption.clear();
    s_job.answer = nullptr;
    s_job.unread.clear();
}

// Leaves `state` alone, so the caller must set it to Done, Failed or None; otherwise the job would
// still count as running.
void finish() {
    answerReader().stop();
    SoloProcess_Reset(s_job.process);
    SoloJob_CleanupFiles();
}

void failAndFinish(const std::string& kind, const std::string& message, const std::string& option = {}) {
    SoloJob_Fail(kind, message, option);
    finish();
}

void takeEvent(SoloEvent event) {
    switch (event.kind) {
    case SoloEventKind::Progress: s_job.status = Json_Text(event.object, "phase"); return;
    // A result is just kept, because the job isn't done until the process has exited. A later
    // result replaces this one.
    case SoloEventKind::Result: s_job.answer = std::move(event.object); return;
    case SoloEventKind::Error: {
        const std::string kind = Json_Text(event.object, "kind");
        return failAndFinish(kind.empty() ? "internal" : kind, Json_Text(event.object, "message"), Json_Text(event.object, "option"));
    }
    default: return;
    }
}

void useAnswer() {
    if (!s_job.answer.is_object()) return failAndFinish("internal", "the runtime exited without an answer");
    // Done is set after the reading, so an answer that makes `SoloAnswer_Read` throw ends as a
    // failure with the exception's text.
    try {
        SoloAnswer_Read(s_job.kind, s_job.answer);
        s_job.state = SoloJobState::Done;
    } catch (const std::exception& wrong) { SoloJob_Fail("internal", wrong.what()); }
    finish();
}

// Short answers are used at once. An unread long event or a track list goes to the thread, and
// `SoloJob_Step` picks up what it found in a later frame.
void readAnswer() {
    const bool isTracks = s_job.kind == JobKind::Tracks;
    if (s_job.unread.empty() && !(isTracks && s_job.answer.is_object())) return useAnswer();
    // The thread gets its own answer and text, moved out of `s_job`, so it doesn't depend on state
    // that the main thread may change.
    const auto read = [isTracks, answer = std::move(s_job.answer), text = std::exchange(s_job.unread, "")] {
        Answer found = {Solo_ParseEvent(text), {}};
        // If the long text turns out to be neither a result nor an error, the short result that
        // came before it is used.
        if (found.event.kind != SoloEventKind::Result && found.event.kind != SoloEventKind::Error) found.event = {SoloEventKind::Result, answer};
        if (isTracks && found.event.kind == SoloEventKind::Result) found.tracks = SoloImport_ReadTrackEntries(found.event.object);
        return found;
    };
    if (!answerReader().start(read)) failAndFinish("internal", "no thread to read the answer");
}

void takeAnswer(JobResult<Answer> read) {
    if (!read.value) return failAndFinish("internal", read.failure);
    if (s_job.kind == JobKind::Tracks && read.value->event.kind == SoloEventKind::Result) Solo_TakeTrackList(std::move(read.value->tracks));
    takeEvent(std::move(read.value->event));
    // An error event has already ended the job in `takeEvent`; calling `useAnswer` then would put
    // a second failure over the first.
    if (isRunning()) useAnswer();
}

}  // namespace

bool SoloJob_Start(JobKind kind, std::vector<std::string> arguments, u64 limitMs) {
    // Returning false leaves the state of the last job untouched. From `begin` on, problems show
    // up as a failed job and the function returns true.
    if (isRunning() || Solo_IsPreparationPending() || !Solo_IsRuntimeInstalled()) return false;
    begin(kind, "Starting runtime");
    if (const std::string problem = Solo_FindLink(); !problem.empty()) {
        SoloJob_Fail("link", problem);
        return true;
    }
    s_job.limitMs = limitMs;
    const bool isWrapped = kind == JobKind::Generate || kind == JobKind::Tracks || kind == JobKind::Export;
    const RuntimeScript script = isWrapped ? RuntimeScript::Wrapped : RuntimeScript::Plain;
    if (!LaunchSoloRuntime(s_job.process, arguments, Solo_SoloPath("runtime.log"), script)) failAndFinish("start", "");
    return true;
}

void SoloJob_Fail(const std::string& kind, const std::string& message, const std::string& option) {
    s_job.state = SoloJobState::Failed;
    s_job.failure = SoloFailureText(kind, message);
    s_job.failureOption = option;
    Solo_Log("job failed (" + kind + "): " + message);
}

void SoloJob_BeginPreparation(JobKind kind, const std::string& status) { begin(kind, status); }
void SoloJob_SetStatus(const std::string& status) { s_job.status = status; }
// Must come before `SoloJob_Start`, which refuses to work while a job counts as running.
void SoloJob_EndPreparation() { s_job.state = SoloJobState::None; }

void SoloJob_Step() {
    if (!isRunning()) return;
    if (auto answer = answerReader().take()) return takeAnswer(std::move(*answer));
    // A job in preparation has no process to read from yet. While the thread is reading an answer,
    // neither the output nor the time limit is looked at.
    if (!s_job.process.child.started() || !answerReader().isIdle()) return;
    for (std::string& line : SoloProcess_ReadLines(s_job.process)) {
        // A long line is kept for the thread if it looks like a JSON object, and dropped
        // otherwise. If several come, the last one counts.
        if (line.size() <= LongestShortEvent)
            takeEvent(Solo_ParseEvent(line));
        else if (line.starts_with('{'))
            s_job.unread = std::move(line);
        // An error event has ended the job and reset the process, so the remaining lines are of no
        // use.
        if (!isRunning()) return;
    }
    // The limit is tested before the exit, so a process whose end is noticed after the limit still
    // counts as too late.
    if (SDL_GetTicks() - s_job.process.startedAt >= s_job.limitMs)
        failAndFinish(s_job.kind == JobKind::Generate ? "timeout" : "internal", "the runtime did not answer in time");
    else if (s_job.process.hasExited)
        readAnswer();
}

void SoloJob_Cancel() {
    if (!isRunning()) return;
    Preparation_Cancel();
    s_job.state = SoloJobState::None;
    finish();
    Solo_Log("job cancelled");
}

void SoloJob_Dismiss() {
    if (isRunning()) return;
    s_job.state = SoloJobState::None;
    SoloJob_CleanupFiles();
}

SoloJobState Solo_GetJobState() { return s_job.state; }
JobKind Solo_GetJobKind() { return s_job.kind; }
bool Solo_IsSeedBeingMade() { return isRunning() && s_job.kind == JobKind::Generate; }
const std::string& Solo_GetJobStatusText() { return s_job.status; }
const std::string& Solo_GetJobFailureText() { return s_job.failure; }
const std::string& Solo_GetJobFailureOption() { return s_job.failureOption; }

void SoloJob_CleanupFiles() {
    for (std::string& file : s_files.inUse)
        if (!file.empty()) s_files.undeleted.push_back(std::exchange(file, {}));
    // A file that can't be deleted yet, for example because the runtime still has it open, stays
    // in the list for the next cleanup.
    std::erase_if(s_files.undeleted, [](const std::string& path) { return Plat_Remove(path) || Plat_Stat(path).kind == PlatKind::Missing; });
}

// Files of the last 24 hours may belong to another running copy of the program.
static void removeOldFiles(const std::string& prefix) {
    constexpr i64 DayNs = 86'400'000'000'000;
    std::vector<PlatEntry> entries;
    Plat_ListDir(Solo_SoloPath(""), entries);
    for (const PlatEntry& entry : entries) {
        const std::string path = Solo_SoloPath(entry.name);
        // The dash keeps files with a longer prefix out. The wall clock is in milliseconds, hence
        // the factor of a million to compare it with nanoseconds.
        if (entry.name.starts_with(prefix + '-') && entry.name.ends_with(".json") && Plat_Stat(path).modifiedNs < Plat_WallMs() * 1'000'000 - DayNs)
            Plat_Remove(path);
    }
}

bool SoloJob_WriteJsonFile(const std::string& text, const std::string& prefix, JobFile which, std::string& path) {
    constexpr int Attempts = 16;
    if (!Dir_CreateParents(Solo_SoloPath("runtime.log"))) return false;
    removeOldFiles(prefix);
    for (int i = 0; i < Attempts; ++i) {
        // With the prefix "options", process 4120 and count 7 this gives options-4120-7.json. If a
        // file can't be created, the next number is tried, up to 16 attempts in all.
        path = Solo_SoloPath(prefix + '-' + std::to_string(Plat_ProcessId()) + '-' + std::to_string(++s_files.count) + ".json");
        const NewFile result = Solo_CreateFileExclusive(path, text);
        if (result == NewFile::NotCreated) continue;
        // Recorded even if the writing failed, so that the cleanup below finds the broken file.
        s_files.inUse[std::size_t(which)] = path;
        if (result == NewFile::Written) return true;
        SoloJob_CleanupFiles();
        return false;
    }
    return false;
}

bool SoloJob_AddJsonFileArgument(const std::string& text, const std::string& prefix, const char* option, JobFile which, std::vector<std::string>& arguments) {
    std::string path;
    if (!SoloJob_WriteJsonFile(text, prefix, which, path)) return false;
    arguments.insert(arguments.end(), {option, path});
    return true;
}

// A list command that is already running counts as success, since its answer serves this caller
// too.
bool Solo_RunListCommand() { return (isRunning() && s_job.kind == JobKind::List) || SoloJob_Start(JobKind::List, {"list"}, UsualJobMs); }

bool Solo_DescribeOptions(const std::string& yaml) {
    std::vector<std::string> arguments = {"describe"};
    if (!yaml.empty()) arguments.insert(arguments.end(), {"--yaml", yaml});
    return SoloJob_Start(JobKind::Describe, std::move(arguments), UsualJobMs);
}

bool Solo_ImportRoom(const std::string& file) { return !file.empty() && SoloJob_Start(JobKind::ImportRoom, {"import-room", file}, UsualJobMs); }
bool Solo_ImportYaml(const std::string& file) { return !file.empty() && SoloJob_Start(JobKind::ImportYaml, {"import-yaml", file}, UsualJobMs); }
