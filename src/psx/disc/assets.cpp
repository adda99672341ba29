/*
 * Chooses the game's folder and turns asset names into readable files. `Paths_SetFolderTrimmed`
 * sets the folder state, and the getters trigger the choice if nobody has made it yet.
 * `Assets_ResolveFile` looks for a loose file, first under the exact name and then in an index
 * that ignores case. Functions that also accept the disc turn to the image only after that.
 * `Assets_CheckMedia` uses all this to decide whether the game can start.
 */
#include "psx/disc/assets.h"

#include "core/disc_path.h"
#include "core/files.h"
#include "core/log.h"
#include "core/notice.h"
#include "core/text.h"
#include "psx/disc/disc.h"
#include "psx/disc/iso9660.h"
#include "psx/disc/xnf.h"

#include <algorithm>
#include <unordered_map>

// Without the archive or the sounds the game can't start; a missing video or stream list only
// causes a warning.
static constexpr const char *Archive = "BIGFILE.BIG", *Sounds = "SOUNDS/KART.HWL", *Video = "TEST.STR", *StreamList = "XA/ENG.XNF";
// The assets folder itself counts as level 1. Files in a folder at level 16 are still indexed, but
// its subfolders are not entered.
static constexpr int DeepestFolder = 16;

static std::string s_gameFolder, s_assetsFolder = "assets";
static bool s_located;
static std::optional<std::unordered_map<std::string, std::string>> s_index;  // paths of the loose files; `keyOf` makes the keys from their names

// A lone `/` stays, as it is the root folder: `/games/vek//` becomes `/games/vek`, but `//`
// becomes `/`.
static std::string_view trimmed(std::string_view folder) {
    while (folder.size() > 1 && folder.back() == '/') folder.remove_suffix(1);
    return folder;
}

// An exact match wins wherever it stands in the list; otherwise the first entry that differs only
// in case is taken. `best` points into `entries`, so the list must not change during the search.
static std::string findEntryNoCase(const std::string& folder, std::string_view name) {
    std::vector<PlatEntry> entries;
    Plat_ListDir(folder, entries);
    const PlatEntry* best = nullptr;
    for (const PlatEntry& entry : entries) {
        if (entry.name == name) return Path_Join(folder, name);
        if (!best && Str_EqualsNoCase(entry.name, name)) best = &entry;
    }
    return best ? Path_Join(folder, best->name) : std::string();
}

// The second step finds a folder such as `Assets` where the file system distinguishes case. An
// empty result means there is neither.
static std::string findAssetsDir(const std::string& folder) {
    const std::string usual = Path_Join(folder, "assets");
    return Dir_Exists(usual) ? usual : findEntryNoCase(folder, "assets");
}

bool Paths_FolderHasGameData(const std::string& folder) {
    const std::string assets = findAssetsDir(folder);
    if (assets.empty()) return false;
    for (const char* name : {Archive, DiscFileName}) {
        const std::string path = findEntryNoCase(assets, name);
        // The file must really open; an entry in the list is not enough.
        if (!path.empty() && FileHandle(Plat_OpenLinked(path))) return true;
    }
    std::vector<PlatEntry> entries;
    Plat_ListDir(assets, entries);
    // Here the name alone decides. Whether such a file is a proper image is left to the disc
    // check.
    return std::any_of(entries.begin(), entries.end(), [&](const PlatEntry& entry) {
        return entry.name.size() >= 4 && Str_EqualsNoCase(std::string_view(entry.name).substr(entry.name.size() - 4), ".bin");
    });
}

bool Paths_SetFolderTrimmed(std::string_view folder) {
    folder = trimmed(folder);
    // Refused before any state changes, so the previous folder stays in use.
    if (folder.empty() || folder.size() > DiscPathLimit) return false;
    s_gameFolder = folder;
    s_assetsFolder = findAssetsDir(s_gameFolder);
    if (s_assetsFolder.empty()) {
        s_assetsFolder = Path_Join(s_gameFolder, "assets");
        // A failure to create the folder is not an error here: the path is set all the same, and
        // files will just be missing.
        if (Dir_Create(s_assetsFolder)) NativeLog_Print("[VEK Native] Created assets folder: %s\n", s_assetsFolder.c_str());
    }
    // The index holds paths of the previous folder. The next lookup that needs it builds a new
    // one.
    s_index.reset();
    s_located = true;
    return true;
}

// Any one of these entries counts as a sign of earlier use, whatever its kind.
static bool hasBeenPlayed(const std::string& folder) {
    const char* const names[] = {"assets", DiscPath_Picked, DiscPath_Named};
    return std::ranges::any_of(names, [&](const char* name) { return Plat_Stat(Path_Join(folder, name)).kind != PlatKind::Missing; });
}

bool Assets_LocateGameFolder(std::string_view start) {
    start = trimmed(start.empty() ? "." : start);
    // The folders above are only searched if the program was never used in `start`.
    if (hasBeenPlayed(std::string(start))) return Paths_SetFolderTrimmed(start);
    std::string_view folder = start;
    // Looks at `start` and at most two folders above it: `/a/b/c`, `/a/b`, `/a`. A path without a
    // separator, such as `.`, has nothing above it here and ends the loop.
    for (int level = 0; level < 3; ++level) {
        if (Paths_FolderHasGameData(std::string(folder))) return Paths_SetFolderTrimmed(folder);
        const std::size_t separator = folder.rfind('/');
        if (separator == folder.npos || folder.size() == 1) break;
        // For `/a` the separator is at 0, and the minimum length of 1 keeps the root `/` instead
        // of an empty path.
        folder = folder.substr(0, std::max<std::size_t>(separator, 1));
    }
    // No folder had game data, so `start` is used and gets an assets folder if it has none.
    return Paths_SetFolderTrimmed(start);
}

const std::string& Assets_GetDir() {
    if (!s_located) Assets_LocateGameFolder(".");
    return s_assetsFolder;
}

const std::string& Assets_GetGameDir() {
    // Called for its side effect: it chooses a folder if there is none yet, before `s_gameFolder`
    // is read.
    Assets_GetDir();
    return s_gameFolder;
}

std::string Assets_JoinPath(std::string_view name) {
    std::string path = Path_JoinNormalized(Assets_GetDir(), name);
    return path.size() > DiscPathLimit ? std::string() : path;
}

// Building the index and searching it must both use this function. `XA/ENG.XNF` and `xa/eng.xnf`
// get the same key.
static std::string keyOf(std::string_view name) { return Path_JoinNormalized("", Str_Lower(name)); }

static bool isInstalled(const std::string& folder) {  // These folders may hold thousands of files, none of them from the disc.
    return Str_EqualsNoCase(folder, "tracks") || Str_EqualsNoCase(folder, "racers");
}

static void indexFolder(const std::string& folder, std::string_view relative, int depth) {
    std::vector<PlatEntry> entries;
    Plat_ListDir(folder, entries);
    for (const PlatEntry& entry : entries) {
        const std::string path = Path_Join(folder, entry.name), name = std::string(relative) + entry.name;
        // `name` is relative to the assets folder, so only `tracks` and `racers` directly inside
        // it are skipped; a folder `XA/tracks` is indexed.
        if (entry.kind == PlatKind::Folder && depth < DeepestFolder && !isInstalled(name)) indexFolder(path, name + '/', depth + 1);
        // If two names differ only in case, the one listed first stays.
        if (entry.kind != PlatKind::Folder && File_IsRegular(path)) s_index->try_emplace(keyOf(name), path);
    }
}

static bool canRead(const std::string& path) { return !path.empty() && File_IsRegular(path) && FileHandle(Plat_OpenLinked(path)); }

std::string Assets_ResolveFile(std::string_view name) {
    std::string path = Assets_JoinPath(name);
    // The exact name is tried first, so the folders need no indexing as long as names match.
    if (canRead(path)) return path;
    // Built once per game folder. A file added later is found only by its exact name until the
    // folder is set again.
    if (!s_index) {
        s_index.emplace();
        indexFolder(Assets_GetDir(), "", 1);
    }
    const auto found = s_index->find(keyOf(name));
    // Tested again because the file may have vanished since the index was built.
    return found != s_index->end() && canRead(found->second) ? found->second : std::string();
}

// Tries the loose file, then a file of that name in the game folder itself, then names the disc
// image without checking that it has the file.
std::string Assets_SourceOf(std::string_view name) {
    const std::string loose = Assets_ResolveFile(name), beside = Path_Join(Assets_GetGameDir(), name);
    return !loose.empty() ? loose : File_IsRegular(beside) ? beside : Disc_CurrentPath();
}

bool Assets_Exists(std::string_view name) { return !Assets_ResolveFile(name).empty() || Iso9660_FindPath(name); }

bool Assets_Require(std::string_view name) {
    // Only the length matters here: a path that is too long gets its own message instead of being
    // reported as missing.
    const std::string path = Assets_JoinPath(name);
    if (path.empty()) {
        NativeLog_PrintError("[VEK Native] asset path too long: %.*s\n", int(name.size()), name.data());
        return false;
    }
    if (Assets_Exists(name)) return true;
    NativeLog_PrintError("[VEK Native] missing asset: %s\n", path.c_str());
    return false;
}

std::FILE* Assets_Open(std::string_view name) { return Plat_OpenLinked(Assets_ResolveFile(name)); }

std::FILE* Assets_OpenBigfile() { return Assets_Open(Archive); }

std::optional<std::vector<u8>> Assets_ReadWhole(std::string_view name) {
    static constexpr std::size_t Most = 64 << 20;
    const std::string path = Assets_ResolveFile(name);
    auto data = path.empty() ? std::nullopt : File_ReadLinked(path, Most);
    // An empty file counts as none, so `Assets_ReadSmall` goes on to the disc for it.
    return data && !data->empty() ? std::move(data) : std::nullopt;
}

std::optional<std::vector<u8>> Assets_ReadSmall(std::string_view name) {
    const DiscImage& disc = Disc_Current();
    auto data = Assets_ReadWhole(name);
    if (data || !disc) return data;
    // The store belongs to the disc image, so another disc never gets these contents. Loose files
    // are not stored and are read anew on each call.
    auto& kept = disc.known->smallFiles;
    if (const auto known = kept.find(name); known != kept.end()) return known->second;
    data = Disc_ReadWholeFile(name, false);
    if (data) kept.emplace(name, *data);
    return data;
}

bool Assets_HasExtractedMedia() {
    const char* const names[] = {Archive, Sounds, Video, StreamList};
    return std::all_of(std::begin(names), std::end(names), [](const char* name) { return !Assets_ResolveFile(name).empty(); });
}

// With both missing the list reads `TEST.STR, XA/ENG.XNF`; the comma appears only when there are
// two parts.
static void warnAboutOptional(bool hasVideo, const char* streams) {
    NativeLog_PrintError("[VEK Native] Warning: missing optional media (%s%s%s). Unavailable audio/video will be skipped.\n", hasVideo ? "" : Video,
                         hasVideo || !*streams ? "" : ", ", streams);
}

// False only if the list of streams exists but can't be evaluated. Missing media lead to a warning
// and true.
static bool checkStreams() {
    const bool hasVideo = Assets_Exists(Video);
    if (!Assets_Exists(StreamList)) {
        warnAboutOptional(hasVideo, StreamList);
        return true;
    }
    int missing = 0;
    if (!Xnf_CountMissingStreams(&missing)) return false;
    if (missing || !hasVideo) warnAboutOptional(hasVideo, missing ? "XA streams" : "");
    return true;
}

static void printWhatIsNeeded() {
    NativeLog_PrintError("[VEK Native] Missing or invalid assets.\n");
    NativeLog_PrintError("[VEK Native] Expected NTSC-U retail assets under: %s\n", Assets_GetDir().c_str());
    NativeLog_PrintError("[VEK Native] Place a raw .bin disc image of your NTSC-U Velocity Edge Karts disc in that folder.\n");
    NativeLog_PrintError("[VEK Native] Any filename ending in .bin works; %s is the conventional name.\n", DiscFileName);
    NativeLog_PrintError("[VEK Native] Alternatively provide extracted files:\n");
    NativeLog_PrintError("[VEK Native]   Required: %s, %s\n", Archive, Sounds);
    NativeLog_PrintError("[VEK Native]   For complete audio/video: %s, %s, plus XA files referenced by %s\n", Video, StreamList, StreamList);
}

static void tellIfCut() {
    const DiscImage& disc = Disc_Current();
    // Only the first damaged file is reported. The sum is made in 64 bits so that it can't wrap: a
    // file of 500 sectors from sector 300000 doesn't fit into an image of 300200.
    for (const auto& [name, file] : disc.known->places)
        if (u64(file.sector) + DiscExtent_StreamSectors(file) > disc.sectorCount)
            return Notice_Print("[VEK] The disc image is cut off: %s is not whole. Please copy it again.\n", name.c_str());
}

// For use after `Assets_CheckMedia` has failed: if archive and sounds are there, the list of streams must be damaged.
std::string Assets_FindDamaged() { return Assets_Exists(Archive) && Assets_Exists(Sounds) ? Assets_SourceOf(StreamList) : std::string(); }

bool Assets_CheckMedia() {
    // Both calls are made before the results are combined, so the log names both files if both are
    // missing.
    const bool hasArchive = Assets_Require(Archive), hasSounds = Assets_Require(Sounds);
    // The streams are checked only if archive and sounds exist. `Assets_FindDamaged` relies on
    // this to blame the list of streams.
    const bool isEnough = hasArchive && hasSounds && checkStreams();
    tellIfCut();
    if (isEnough) return true;
    printWhatIsNeeded();
    if (const std::string damaged = Assets_FindDamaged(); !damaged.empty())
        NativeLog_PrintError("[VEK Native] Please replace or move away %s\n", damaged.c_str());
    return false;
}
