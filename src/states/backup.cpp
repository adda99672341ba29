#include "states/backup.h"

#include "core/files.h"
#include "core/notice.h"
#include "core/text.h"
#include <algorithm>
#include <cerrno>

static constexpr const char *Folder = "backups", *RestoreFile = "backups/restore.txt", *Cards = "memcards", *Rooms = "solo/rooms";
static constexpr const char* Reasons[] = {"launch", "play", "before-restore"};
static constexpr std::size_t MostKept = 10, MostListed = 64;
static constexpr std::time_t PlaySeconds = 900;

static std::string s_root, s_protected;  // the latter is being put back and must stay
static std::time_t s_lastAttempt;

using Names = std::vector<std::string>;

static std::string inRoot(const std::string& path) { return s_root.empty() ? path : s_root + '/' + path; }

void Backup_SetRoot(const std::string& folder) {
    s_root = folder;
    s_lastAttempt = 0;
}

// ---- names: 20260131-235959, and -2 to -9 in the same second
static int numberAt(const std::string& name, std::size_t at, std::size_t digits) {  // -1 none
    int number = 0;
    for (std::size_t i = at; i < at + digits; ++i) {
        if (i >= name.size() || name[i] < '0' || name[i] > '9') return -1;
        number = number * 10 + (name[i] - '0');
    }
    return number;
}

static bool parseTime(const std::string& name, std::tm& time) {
    static constexpr struct {
        std::size_t at, digits;
        int least, most, less;
        int std::tm::*field;
    } Fields[] = {{0, 4, 0, 9999, 1900, &std::tm::tm_year}, {4, 2, 1, 12, 1, &std::tm::tm_mon},  {6, 2, 1, 31, 0, &std::tm::tm_mday},
                  {9, 2, 0, 23, 0, &std::tm::tm_hour},      {11, 2, 0, 59, 0, &std::tm::tm_min}, {13, 2, 0, 60, 0, &std::tm::tm_sec}};
    time = {};
    for (const auto& field : Fields) {
        const int number = numberAt(name, field.at, field.digits);
        if (number < field.least || number > field.most) return false;
        time.*field.field = number - field.less;
    }
    const bool hasCount = name.size() == 17 && name[15] == '-' && name[16] >= '2' && name[16] <= '9';
    return name[8] == '-' && (name.size() == 15 || hasCount);
}

static bool isBackup(const std::string& name) {
    std::tm time;
    return parseTime(name, time) && Plat_Stat(inRoot(Path_Join(Folder, name))).kind == PlatKind::Folder;
}

static Names newest(std::size_t most) {
    std::vector<PlatEntry> entries;
    Plat_ListDir(inRoot(Folder), entries);
    Names names;
    for (const PlatEntry& entry : entries)
        if (isBackup(entry.name)) names.push_back(entry.name);
    std::sort(names.rbegin(), names.rend());
    names.resize(std::min(names.size(), most));
    return names;
}

static std::string freeName(std::time_t now) {
    std::tm local = {};
    char text[32];
    localtime_r(&now, &local);
    std::strftime(text, sizeof text, "%Y%m%d-%H%M%S", &local);
    std::string name = text;
    for (char count = '2'; Plat_Stat(inRoot(Path_Join(Folder, name))).kind != PlatKind::Missing; ++count) {
        if (count > '9') return {};
        name = std::string(text) + '-' + count;
    }
    return name;
}

// ---- what a backup holds
static bool list(const std::string& folder, std::vector<PlatEntry>& entries) {  // a folder that is not there is empty
    return Plat_ListDir(folder, entries) || errno == ENOENT || errno == ENOTDIR;
}

static bool isSkipped(const std::string& name) { return name.starts_with('.') || name.starts_with('~') || name.ends_with(".tmp"); }

static bool collectArea(const std::string& from, const std::string& area, std::string_view ending, Names& files) {
    std::vector<PlatEntry> folders, entries;
    if (!list(Path_Join(from, area), folders)) return false;
    for (const PlatEntry& folder : folders) {
        const std::string relative = Path_Join(area, folder.name);
        if (isSkipped(folder.name) || folder.kind == PlatKind::File) continue;
        if (!list(Path_Join(from, relative), entries)) return false;
        for (const PlatEntry& entry : entries)
            if (!isSkipped(entry.name) && entry.kind != PlatKind::Folder && entry.name.ends_with(ending)) files.push_back(Path_Join(relative, entry.name));
    }
    return true;
}

static bool collect(const std::string& from, Names& files) {  // false when something could not be listed
    files.clear();
    if (!collectArea(from, Cards, "", files) || !collectArea(from, Rooms, ".apsave", files)) return false;
    std::sort(files.begin(), files.end());
    return true;
}

static std::string rootFolder() { return s_root.empty() ? "." : s_root; }

static bool isSame(const std::string& a, const std::string& b) {
    std::FILE* files[] = {Plat_Open(a, "rb"), Plat_Open(b, "rb")};
    bool same = files[0] && files[1];
    for (std::size_t count = 1; same && count;) {
        char pieces[2][4096];
        count = std::fread(pieces[0], 1, sizeof pieces[0], files[0]);
        same = std::fread(pieces[1], 1, sizeof pieces[1], files[1]) == count && std::equal(pieces[0], pieces[0] + count, pieces[1]);
    }
    for (std::FILE* file : files)
        if (file) std::fclose(file);
    return same;
}

static bool isUnchanged(const Names& files) {
    const Names last = newest(1);
    Names old;
    if (last.empty()) return false;
    const std::string folder = inRoot(Path_Join(Folder, last[0]));
    return collect(folder, old) && old == files &&
           std::all_of(files.begin(), files.end(), [&](const std::string& file) { return isSame(inRoot(file), Path_Join(folder, file)); });
}

// ---- making one
static bool fill(const std::string& folder, const Names& files, BackupReason reason) {
    for (const std::string& file : files) {
        const std::string copy = Path_Join(folder, file);
        if (Dir_CreateParents(copy) && File_CopyNew(inRoot(file), copy)) continue;
        Notice_Print("[VEK Native] backup failed: could not copy %s\n", file.c_str());
        return false;
    }
    const std::string text = std::string("reason=") + Reasons[static_cast<int>(reason)] + '\n';
    return File_WriteTextWhole(Path_Join(folder, "backup.txt"), text) == FileError::None;
}

static void prune() {
    const Names names = newest(MostListed);
    for (std::size_t i = MostKept; i < names.size(); ++i)
        if (names[i] != s_protected) Dir_DeleteTree(inRoot(Path_Join(Folder, names[i])));
}

BackupResult Backup_Create(BackupReason reason, std::time_t now) {
    s_lastAttempt = now;
    Names files;
    if (!collect(rootFolder(), files)) {
        Notice_Print("[VEK Native] backup failed: the saved games could not be listed\n");
        return BackupResult::Failed;
    }
    if (files.empty() || isUnchanged(files)) return BackupResult::Unchanged;
    const std::string name = freeName(now), folder = inRoot(Path_Join(Folder, name)), temporary = folder + ".tmp";
    if (name.empty() || !Dir_Create(inRoot(Folder)) || !Dir_DeleteTree(temporary) || !Dir_Create(temporary)) {
        Notice_Print("[VEK Native] backup failed: no folder could be made for it\n");
        return BackupResult::Failed;
    }
    if (!fill(temporary, files, reason) || !Plat_Replace(temporary, folder)) {
        Dir_DeleteTree(temporary);
        return BackupResult::Failed;
    }
    Notice_Print("[VEK Native] backup %s (%s, %d files)\n", name.c_str(), Reasons[static_cast<int>(reason)], static_cast<int>(files.size()));
    prune();
    return BackupResult::Made;
}

void Backup_OnPlay(std::time_t now) {
    if (!s_lastAttempt || now - s_lastAttempt >= PlaySeconds) Backup_Create(BackupReason::Play, now);
}

static void removeTemporaries() {  // of backups that were interrupted
    std::vector<PlatEntry> entries;
    Plat_ListDir(inRoot(Folder), entries);
    for (const PlatEntry& entry : entries)
        if (entry.name.ends_with(".tmp")) Dir_DeleteTree(inRoot(Path_Join(Folder, entry.name)));
}

void Backup_OnStartup(std::time_t now) {
    removeTemporaries();
    if (!Backup_RunPendingRestore(now)) Backup_Create(BackupReason::Launch, now);
}

// ---- telling of them
static std::string readText(const std::string& path, std::size_t most) {
    const auto data = File_ReadWhole(inRoot(path), most);
    return data ? std::string(data->begin(), data->end()) : std::string();
}

static BackupReason reasonOf(const std::string& name) {
    const std::string text = '\n' + readText(Path_Join(Path_Join(Folder, name), "backup.txt"), 4096) + '\n';
    for (std::size_t i = 0; i < std::size(Reasons); ++i)
        if (text.find(std::string("\nreason=") + Reasons[i] + '\n') != text.npos) return static_cast<BackupReason>(i);
    return BackupReason::Launch;
}

std::vector<BackupInfo> Backup_ListInfo(std::size_t most) {
    std::vector<BackupInfo> infos;
    for (const std::string& name : newest(std::min(most, MostListed))) {
        BackupInfo info = {name, reasonOf(name), {}, 0, 0};
        Names files;
        parseTime(name, info.time);
        collect(inRoot(Path_Join(Folder, name)), files);
        for (const std::string& file : files) ++(file.starts_with("memcards/") ? info.cardFiles : info.otherFiles);
        infos.push_back(info);
    }
    return infos;
}

// ---- putting one back
bool Backup_RequestRestore(const std::string& name) {
    if (!isBackup(name) || File_WriteTextWhole(inRoot(RestoreFile), name + '\n') != FileError::None) return false;
    Notice_Print("[VEK Native] backup %s will be restored at the next start\n", name.c_str());
    return true;
}

void Backup_CancelRestore() { Plat_Remove(inRoot(RestoreFile)); }

std::string Backup_ReadPendingRestore() {
    std::string name = readText(RestoreFile, 63);
    name.resize(name.find_last_not_of("\n\r ") + 1);
    return isBackup(name) ? name : std::string();
}

static bool putBack(const std::string& from, const std::string& file) {
    const std::string target = inRoot(file), temporary = target + ".tmp";
    Plat_Remove(temporary);
    if (Dir_CreateParents(target) && File_CopyNew(Path_Join(from, file), temporary) && Plat_Replace(temporary, target)) return true;
    Plat_Remove(temporary);
    Notice_Print("[VEK Native] restore: could not put back %s\n", file.c_str());
    return false;
}

static bool isOfDeletedRoom(const std::string& file) {
    return file.starts_with("solo/") && Plat_Stat(inRoot(file.substr(0, file.rfind('/')))).kind != PlatKind::Folder;
}

static void restore(const std::string& name) {
    const std::string from = inRoot(Path_Join(Folder, name));
    Names files;
    int restored = 0, failed = !collect(from, files);
    for (const std::string& file : files)
        if (!isOfDeletedRoom(file)) ++(putBack(from, file) ? restored : failed);
    Notice_Print("[VEK Native] restored backup %s (%d files, %d failed)\n", name.c_str(), restored, failed);
}

bool Backup_RunPendingRestore(std::time_t now) {
    const std::string name = Backup_ReadPendingRestore();
    const bool isForgotten = Plat_Remove(inRoot(RestoreFile));
    if (name.empty() || !isForgotten) return false;  // a request that stays would undo the player's progress at every start
    s_protected = name;
    const bool isSafe = Backup_Create(BackupReason::BeforeRestore, now) != BackupResult::Failed;
    if (isSafe)
        restore(name);
    else
        Notice_Print("[VEK Native] restore of %s cancelled: the current progress could not be backed up\n", name.c_str());
    s_protected.clear();
    return isSafe;
}

bool App_Relaunch() {
    const std::string program = Plat_SelfPath();
    return !program.empty() && Plat_Spawn({program});
}
