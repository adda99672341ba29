/*
 * Decides which folders are used for best times, ghosts and race recordings, by two variables that
 * `RunFolder` reads. A recording keeps a seed copy in the report and redirects new race recordings
 * there; playback works on a second copy made from that seed. `RunFolders_Leave` ends both
 * redirections.
 */
#include "states/run_folders.h"

#include "core/files.h"
#include "core/log.h"
#include "core/sent_files.h"
#include "psx/disc/progress_folder.h"

#include <algorithm>
#include <utility>

namespace {
constexpr const char *Races = "replays", *Names[] = {"records", "custom-records", Races}, *Kept = "files.seed";
std::string s_played;    // folder with the copies for the played run; empty: no run is played
std::string s_recorded;  // folder for recordings of single races while a run is recorded; empty: the usual folder is used

// Compares endings, not full names, so `records` also lets `custom-records` through.
bool isOurs(std::string_view name) {
    constexpr std::string_view Endings[] = {"records", "replays", "slot0", ".times", ".ghost", ".rpl"};
    return std::ranges::any_of(Endings, [name](std::string_view ending) { return name.ends_with(ending); });
}

std::string ownFolder(const std::string& name) { return name == "custom-records" ? name : Progress_Folder(name); }

// A missing source folder counts as success, since a player may not have such files yet.
bool copyAll(const std::string& from, const std::string& to) {
    constexpr std::size_t LargestFile = 1 << 20;  // in bytes; larger files aren't copied
    SentLimit limit(256 << 20);
    if (Plat_Stat(from).kind == PlatKind::Missing || SentFolder_Copy(from, to, LargestFile, limit, isOurs)) return true;
    NativeLog_Print("[VEK Replay] failed to copy all of %s to %s\n", from.c_str(), to.c_str());
    return false;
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
    s_recorded = Path_Join(report, "replays.recording");
    copyAll(ownFolder(Races), s_recorded);
}

bool RunFolders_Enter(const std::string& report) {
    const std::string kept = Path_Join(report, Kept), played = Path_Join(report, PlayedFiles);
    const auto copy = [&](const char* name) { return copyAll(Path_Join(kept, name), Path_Join(played, name)); };
    // Leftovers of an earlier playback are deleted before copying. `all_of` stops at the first
    // failed copy; the partial folder is then removed and `s_played` becomes empty.
    const bool isCopied = Dir_DeleteTree(played) && Dir_Create(played) && std::ranges::all_of(Names, copy);
    if (!isCopied) Dir_DeleteTree(played);
    s_played = isCopied ? played : "";
    return isCopied;
}

void RunFolders_Leave() {
    s_recorded.clear();
    // Deletes the playback copies, while the races in `s_recorded` stay in the report.
    if (const std::string played = std::exchange(s_played, ""); !played.empty()) Dir_DeleteTree(played);
}
