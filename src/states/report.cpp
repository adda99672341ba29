/*
 * Creates the folder of a recorded run, keeps its paths, and writes its metadata and settings.
 * `ReplayReport_CreateFolder` must succeed first: until then the paths are empty and
 * `Report_WriteMetadata` does nothing. The settings functions don't depend on that state and take
 * their path from the caller. Writing and reading settings go through the same filter,
 * `decidesRaces`, so a file can't change a setting that a recording wouldn't contain.
 */
#include "states/report.h"

#include "core/files.h"
#include "core/log.h"
#include "core/settings.h"
#include "core/text.h"
#include "core/version.h"
#include "states/replay.h"

#include <algorithm>
#include <charconv>
#include <ctime>
#include <iterator>

namespace {
constexpr const char* Root = "debug/reports";
constexpr u32 CheckpointInterval = 300;
ReportPaths s_paths;
bool s_active, s_finalized;

std::string formatted(const char* format, const std::tm& time) {
    char text[32];
    return {text, std::strftime(text, sizeof text, format, &time)};
}

// A path counts as taken whatever stands there, file or folder. If `vek-101500` is taken,
// `vek-101500-01` is tried, later `-09`, `-10` and so on up to `-99`; if that is taken too, the
// result is empty and the caller gives up.
std::string freeName(const std::string& first) {
    constexpr int MostTries = 99;
    std::string name = first;
    for (int i = 1; Plat_Stat(name).kind != PlatKind::Missing; ++i) {
        if (i > MostTries) return {};
        name = first + (i < 10 ? "-0" : "-") + std::to_string(i);
    }
    return name;
}
}  // namespace

const ReportPaths& Report_Paths() { return s_paths; }
bool Report_IsActive() { return s_active; }
void Report_Finalize() { s_finalized = s_active; }
bool Report_IsFinalized() { return s_finalized; }

int ReplayReport_CreateFolder() {
    const std::time_t now = std::time(nullptr);
    const std::tm* const time = std::localtime(&now);
    const std::string folder = time ? freeName(Path_Join(Path_Join(Root, formatted("%Y%m%d", *time)), formatted("vek-%H%M%S", *time))) : "";
    // Clears the old report first, so that a failure below leaves no active report with stale
    // paths.
    s_paths = {};
    s_active = false;
    if (folder.empty() || !Dir_Create(folder)) return 0;
    const std::string log = folder + "/vek-native.log";
    if (!NativeLog_SetPath(log.c_str())) return 0;
    s_paths = {folder,
               folder + "/input.vekreplay",
               folder + "/state.vekstates",
               folder + "/memcard.seed",
               folder + "/memcard.recording",
               folder + "/settings.txt",
               folder + "/metadata.txt",
               log};
    s_active = true;
    return 1;
}

void Report_WriteMetadata(const ReportState& state, const ReplayHeader& header) {
    if (!s_active) return;
    std::FILE* const out = Plat_Open(s_paths.metadata, "w");
    if (!out) return NativeLog_Print("[VEK Replay] failed to write report metadata: %s\n", s_paths.metadata.c_str());
    const bool isRolling = header.checkpointMode == CheckpointMode::Rolling;
    std::fprintf(out, "vek_native_report=1\nfinalized=%d\nrecording_status=%s\nmanual_start=%d\n", state.isFinalized,
                 state.isFinalized || s_finalized ? "finalized" : state.status, state.isManual);
    std::fprintf(out, "start_hotkey=F9\nstop_hotkey=F10\nvek_native_version=%s\nbuild_id=%s\nbuild_mark=%s\nplatform=%s\n", NativeVersion, header.buildId,
                 Build_Mark().c_str(), header.platform);
    std::fprintf(out, "replay_version=%u\nframe_record_size=%u\ncheckpoint_size=%u\nnative_state_size=%u\n", header.version, header.frameSize,
                 header.checkpointSize, header.nativeStateSize);
    std::fprintf(out, "fps60=%u\ncheckpoint_mode=%s\nidentity_checksum=0x%08x\n", header.fps60, isRolling ? "rolling" : "bootstrap-only", header.identity);
    std::fprintf(out, "frame_count=%u\ncheckpoint_count=%u\ncheckpoint_interval_frames=%u\n", header.frameCount, header.checkpointCount,
                 isRolling ? CheckpointInterval : 0);
    std::fprintf(out, "report_dir=%s\nreplay_path=%s\ncheckpoint_path=%s\n", s_paths.folder.c_str(), s_paths.replay.c_str(), s_paths.checkpoints.c_str());
    std::fprintf(out, "memcard_seed_path=%s\nmemcard_recording_path=%s\n", s_paths.cardSeed.c_str(), s_paths.cards.c_str());
    std::fprintf(out, "log_path=%s\nplayback_command=build/vek_native --replay \"%s\"\n", NativeLog_Path(), s_paths.replay.c_str());
    // Buffered text may reach the disk only now, so a full disk can show up here first.
    if (std::fclose(out) != 0) NativeLog_Print("[VEK Replay] failed to write report metadata: %s\n", s_paths.metadata.c_str());
}

// Text and action entries have no number to store. Of the rest, the list names those that stay as
// they are on the playing machine, such as window and picture settings. A new setting of that sort
// must be added to the list, or recordings will carry it along. `fps60` is in the list, but the
// replay's header has a field for it.
static bool decidesRaces(const ConfigEntry& entry) {
    constexpr std::string_view OfThisMachine[] = {"dithering",     "fullscreen", "pgeo",           "render_scale", "screen_filter", "texture_filtering",
                                                  "colour_filter", "vsync",      "fps60",          "window_x",     "window_y",      "window_maximized",
                                                  "window_w",      "window_h",   "discord_status", "update_check"};
    if (entry.kind == ConfigKind::Text || entry.kind == ConfigKind::Action) return false;
    return std::find(std::begin(OfThisMachine), std::end(OfThisMachine), entry.key) == std::end(OfThisMachine);
}
static i32 valueOf(const ConfigEntry& entry) { return entry.kind == ConfigKind::Switch ? entry.flag() : entry.number(); }

bool ReplaySettings_Write(const std::string& path) {
    std::string text;
    for (const ConfigEntry& entry : Config_Table())
        if (decidesRaces(entry)) text += std::string(entry.section) + '/' + entry.key + '=' + std::to_string(valueOf(entry)) + '\n';
    return File_WriteTextWhole(path, text) == FileError::None;
}

// With a maximum of 10, 500 becomes 10 and -7 becomes -1. A choice is kept between its lowest and
// highest code, so its list must not be empty: `minmax` needs at least one element.
static i32 withinRange(const ConfigEntry& entry, i32 value) {  // a damaged file may contain any value
    constexpr i32 LeftToGame = -1;
    if (entry.kind != ConfigKind::Choice) return std::clamp(value, LeftToGame, entry.maximum);
    const auto [lowest, highest] = std::ranges::minmax(entry.choices, {}, &ConfigChoice::code);
    return std::clamp(value, lowest.code, highest.code);
}

// Takes one line of the form `section/key=value`. In `a/b=3` the slash is at 1 and the equals sign
// at 3, so the key has 3 - 1 - 1 = 1 character. Lines of another shape and unknown keys are
// skipped, and the rest of the file still counts.
static void useSetting(std::string_view line) {
    const std::size_t slash = line.find('/'), equals = line.find('=');
    if (slash == line.npos || equals == line.npos || equals < slash) return;
    const ConfigEntry* const entry = Config_Find(line.substr(0, slash), line.substr(slash + 1, equals - slash - 1));
    i32 value;
    // Numbers too large for `i32` give an error and are skipped. Text after the digits is ignored:
    // `5x` reads as 5.
    const bool isNumber = std::from_chars(line.data() + equals + 1, line.data() + line.size(), value).ec == std::errc();
    if (!entry || !isNumber || !decidesRaces(*entry)) return;
    if (entry->kind == ConfigKind::Switch)
        entry->flag() = value != 0;
    else
        entry->number() = withinRange(*entry, value);
}

bool ReplaySettings_Use(const std::string& path) {
    constexpr std::size_t Longest = 65536;
    const auto data = File_ReadWhole(path, Longest);
    if (!data) return false;
    for (const std::string& line : Str_Lines({reinterpret_cast<const char*>(data->data()), data->size()})) useSetting(line);
    // Called once, after the last line. Entries that the file doesn't name keep their current
    // values.
    Settings_Apply();
    return true;
}
