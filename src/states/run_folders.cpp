#include "states/run_folders.h"

#include "core/files.h"
#include "core/log.h"
#include "psx/disc/progress_folder.h"

#include <filesystem>
#include <utility>

namespace {
constexpr const char *Races = "replays", *Names[] = {"records", "custom-records", Races}, *Kept = "files.seed", *Played = "files.playback";
std::string s_played;    // where the run that plays works; empty: none does
std::string s_recorded;  // where the races of a run lie that is recorded, as their ghosts lie on its memory cards

std::string ownFolder(const std::string& name) { return name == "custom-records" ? name : Progress_Folder(name); }

bool copyAll(const std::string& from, const std::string& to) {
    std::error_code error;
    if (!std::filesystem::exists(from, error)) return true;
    std::filesystem::copy(from, to, std::filesystem::copy_options::recursive, error);
    if (error) NativeLog_Print("[VEK Replay] failed to copy %s to %s: %s\n", from.c_str(), to.c_str(), error.message().c_str());
    return !error;
}
}  // namespace

std::string RunFolder(const std::string& name) {
    if (!s_played.empty()) return Path_Join(s_played, name);
    return name == Races && !s_recorded.empty() ? s_recorded : ownFolder(name);
}

void RunFolders_Keep(const std::string& report) {
    const std::string kept = Path_Join(report, Kept);
    if (!Dir_Create(kept)) return;
    for (const char* const name : Names) copyAll(ownFolder(name), Path_Join(kept, name));
    const std::string recorded = Path_Join(report, "replays.recording");
    if (copyAll(ownFolder(Races), recorded)) s_recorded = recorded;
}

bool RunFolders_Enter(const std::string& report) {
    const std::string played = Path_Join(report, Played);
    if (!Dir_DeleteTree(played) || !Dir_Create(played) || !copyAll(Path_Join(report, Kept), played)) return false;
    s_played = played;
    return true;
}

void RunFolders_Leave() {
    s_recorded.clear();
    if (const std::string played = std::exchange(s_played, ""); !played.empty()) Dir_DeleteTree(played);
}
