// Command line options for recording and playing a run.
#include "core/log.h"
#include "states/replay.h"
#include "states/report.h"

#include <algorithm>
#include <cstdio>
#include <span>
#include <string_view>

namespace {
// Recording is set up in two steps: the first call creates the report folder before the log opens,
// the second checks how the options combine and starts the run. Both search the arguments afresh
// and share no state of their own. Contradictory options are refused before a recording or
// playback starts.
class Options {
public:
    // Skips the program's name; with `argc` 0 the range is simply empty.
    Options(int argc, const char* const* argv) : m_all(argv + std::min(argc, 1), argv + argc) {}
    bool has(std::string_view option) const { return find(option) != m_all.end(); }
    const char* valueOf(std::string_view option) const {  // null: the option is missing or has no value
        const auto at = find(option);
        if (at == m_all.end() || at + 1 == m_all.end()) return nullptr;
        const std::string_view value = at[1];
        // Another option is no value: in "--replay --detailed" the replay path counts as missing.
        return value.starts_with("--") ? nullptr : at[1];
    }

private:
    std::span<const char* const>::iterator find(std::string_view option) const { return std::find(m_all.begin(), m_all.end(), option); }
    std::span<const char* const> m_all;
};

int refuse(const char* why) {
    NativeLog_Print("[VEK Replay] %s\n", why);
    return 1;
}
constexpr const char *OneOfBoth = "choose --record or --replay, not both", *NoFolder = "failed to prepare report folder under: debug/reports";

int refuseEarly(const char* why) {  // shows the reason on the terminal, since the program ends before its log is open
    NativeLog_PrintError("[VEK Replay] %s\n", why);
    return 1;
}
}  // namespace

int Replay_CheckRecordArgs(int argc, const char* const* argv) {
    const Options options(argc, argv);
    if (!options.has("--record")) return 0;
    if (options.has("--replay")) return refuseEarly(OneOfBoth);
    return ReplayReport_CreateFolder() ? 0 : refuseEarly(NoFolder);
}

int Replay_SetupFromArgs(int argc, char** argv) {
    const Options options(argc, argv);
    const bool records = options.has("--record"), plays = options.has("--replay"), waits = options.has("--toggle"), isDetailed = options.has("--detailed");
    const bool acceptsOtherBuild = options.has("--replay-bypass-header");
    // Checked first, so the path passed on below is never null.
    if (plays && !options.valueOf("--replay")) return refuse("missing replay command value");
    if (records && plays) return refuse(OneOfBoth);
    if (acceptsOtherBuild && !plays) return refuse("--replay-bypass-header only applies to --replay");
    if ((waits || isDetailed) && !records) return refuse("--toggle and --detailed only apply to --record");
    // The start functions return true on success, while 0 means success here, hence the negation.
    if (plays) return !Replay_StartPlayback(options.valueOf("--replay"), acceptsOtherBuild);
    if (!records) return 0;
    // The folder normally exists from `Replay_CheckRecordArgs`; it is created here only if no
    // report is active yet.
    if (!Report_IsActive() && !ReplayReport_CreateFolder()) return refuse(NoFolder);
    return !Replay_StartReport(isDetailed, waits);
}
