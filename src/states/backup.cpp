#include "states/backup.h"

#include "core/files.h"
#include "core/notice.h"
#include "core/secret_text.h"
#include "core/sent_files.h"
#include "core/text.h"
#include "game/asks/save_rooms.h"
#include "game/engine/cards/card_driver.h"
#include "psx/disc/disc.h"
#include "psx/disc/progress_folder.h"
#include "psx/memcard/card_files.h"
#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <set>

static constexpr const char *Folder = "backups", *RestoreFile = "backups/restore.txt", *StartedFile = "backups/restoring.txt", *Rooms = "solo/rooms",
                            *AboutFile = "backup.txt";
static constexpr const char* Reasons[] = {"launch", "play", "before-restore"};
static constexpr std::size_t MostKept = 10, MostListed = 64;
static constexpr std::size_t LargestRoom = 64 << 20, LargestBackup = 256 << 20;
static constexpr const char* TimeForm = "%Y%m%d-%H%M%S";
static constexpr std::time_t PlaySeconds = 900, Day = 24 * 60 * 60;

static std::string s_root;
static std::time_t s_lastAttempt;

using Names = std::vector<std::string>;
static Names s_leftOut;  // files that were already reported as left out

static std::string inRoot(const std::string& path) {
    const std::string own = path.starts_with(Rooms) ? path : Progress_Folder(path);
    return s_root.empty() ? own : s_root + '/' + own;
}

void Backup_SetRoot(const std::string& folder) {
    s_root = folder;
    s_lastAttempt = 0;
    s_leftOut.clear();
}

// Backups are named after their time, like 20260131-235959, with -2 to -9 for further ones in the same second.
static std::string nameOf(const std::tm& time) {
    char text[32];
    std::strftime(text, sizeof text, TimeForm, &time);
    return text;
}

static std::string nameAt(std::time_t time) {
    std::tm local = {};
    localtime_r(&time, &local);
    return nameOf(local);
}

static bool parseTime(const std::string& name, std::tm& time) {
    time = {};
    const char* const count = strptime(name.c_str(), TimeForm, &time);
    const bool hasSoundCount = count && (!*count || (count[0] == '-' && count[1] >= '2' && count[1] <= '9' && !count[2]));
    return hasSoundCount && name.starts_with(nameOf(time));  // strptime also accepts shorter numbers
}

static bool isBackup(const std::string& name) {
    std::tm time;
    return parseTime(name, time) && Plat_Stat(inRoot(Path_Join(Folder, name))).kind == PlatKind::Folder;
}

static std::vector<std::string> aboutLines(const std::string& name) {
    return Str_Lines(File_ReadText(inRoot(Path_Join(Path_Join(Folder, name), AboutFile)), 4096));
}

// The seal is valid only for this relative path from "backups" to the game's folder. Moving the game usually keeps the path, but a link to other backups
// changes it.
static std::string sealOwner() {
    std::error_code error;
    return "backup " + std::filesystem::relative(".", inRoot(Folder), error).string();
}

// `prune` deletes only own backups, and `newest` lists all others last.
static bool isOwn(const std::string& folder) {
    const std::string name = folder.substr(0, folder.find('.'));
    const std::vector<std::string> lines = aboutLines(folder);
    if (lines.size() != 2) return false;
    if (lines[1].empty()) return Secret_Protect(name, sealOwner()).empty();  // where the user's key can't be kept, own backups have no seal
    return Secret_Unprotect(lines[1], sealOwner()) == name;
}

// Backups for which `isOwn` is false, or dated more than a day ahead, come last.
static Names newest(std::size_t most, std::time_t now) {
    std::vector<PlatEntry> entries;
    Plat_ListDir(inRoot(Folder), entries);
    Names names;
    for (const PlatEntry& entry : entries)
        if (isBackup(entry.name)) names.push_back(entry.name);
    std::sort(names.rbegin(), names.rend());
    std::ranges::stable_partition(names, [tomorrow = nameAt(now + Day)](const std::string& name) { return name < tomorrow && isOwn(name); });
    names.resize(std::min(names.size(), most));
    return names;
}

static std::string freeName(std::time_t now) {
    const std::string text = nameAt(now);
    std::string name = text;
    for (char count = '2'; Plat_Stat(inRoot(Path_Join(Folder, name))).kind != PlatKind::Missing; ++count) {
        if (count > '9') return {};
        name = text + '-' + count;
    }
    return name;
}

static bool list(const std::string& folder, std::vector<PlatEntry>& entries) {  // a missing folder or a refused link counts as empty
    return Plat_ListDir(folder, entries) || errno == ENOENT || errno == ENOTDIR || errno == ELOOP;
}

static std::string folderOf(const std::string& file) { return file.substr(0, file.rfind('/')); }

// True for the names of files that belong in a backup. Other files are neither backed up nor restored.
static bool isOurs(const std::string& folder, const std::string& name) {
    static constexpr std::string_view RoomEndings[] = {".apsave", ".journal", ".memory"};
    if (!folder.starts_with(Rooms)) return MemCard_IsSave(name) || name == std::string(SlotsSaveName) + ".ap.json";
    return std::ranges::any_of(RoomEndings, [&](std::string_view ending) { return name.ends_with(ending); });
}

// backup: empty for the current progress; false: a card could not be listed
static bool collect(const std::string& backup, Names& files) {
    const auto placeOf = [&](const std::string& path) { return backup.empty() ? inRoot(path) : Path_Join(backup, path); };
    files.clear();
    Names folders = {"memcards/slot0", "memcards/slot1"};
    std::vector<PlatEntry> entries;
    list(placeOf(Rooms), entries);
    for (const PlatEntry& room : entries) folders.push_back(Path_Join(Rooms, room.name));
    for (const std::string& folder : folders) {
        if (!list(placeOf(folder), entries) && !folder.starts_with(Rooms)) return false;
        for (const PlatEntry& entry : entries)
            if (entry.kind != PlatKind::Folder && isOurs(folder, entry.name)) files.push_back(Path_Join(folder, entry.name));
    }
    std::sort(files.begin(), files.end());
    return true;
}

static std::size_t largestOf(const std::string& file) { return file.starts_with(Rooms) ? LargestRoom : LargestCardFile; }

static bool isSame(const std::string& a, const std::string& b, std::size_t largest) {
    const auto data = File_ReadWhole(a, largest);
    return data && data == File_ReadWhole(b, largest);
}

static const std::string Adventures = std::string("/") + SlotsSaveName;

static void tellOfLeftOut(const std::string& file, const char* why) {
    constexpr std::size_t MostTold = 20;
    if (s_leftOut.size() == MostTold || std::find(s_leftOut.begin(), s_leftOut.end(), file) != s_leftOut.end()) return;
    s_leftOut.push_back(file);
    Notice_Print("[VEK Native] backup: %s %s and is left out\n", file.c_str(), why);
    if (file.ends_with(Adventures)) Notice_Print("[VEK] Your adventures are in no backup: their file %s\n", why);
    if (s_leftOut.size() == MostTold) Notice_Print("[VEK Native] backup: more files may be left out\n");
}

// The adventures' files get the limited space first, then files that the last backup (`old`) has, then others, which may come from strangers.
static void leaveOutUnsound(Names& files, const Names& old) {
    SentLimit limit(LargestBackup);
    std::ranges::stable_partition(files, [&](const std::string& file) { return std::ranges::binary_search(old, file); });
    std::ranges::stable_partition(files, [](const std::string& file) { return file.find(Adventures) != file.npos; });
    std::erase_if(files, [&](const std::string& file) {
        const std::string path = inRoot(file);
        const char* const fault = limit.take(path) ? SentFile_Fault(path, largestOf(file)) : "is more than a backup can hold";
        if (fault) tellOfLeftOut(file, fault);
        return fault;
    });
    std::ranges::sort(files);
}

static std::string latest(std::time_t now) {  // folder of the last backup; empty: there is none
    const Names names = newest(1, now);
    return names.empty() ? "" : inRoot(Path_Join(Folder, names[0]));
}

static bool isIn(const std::string& backup, const std::string& file) { return isSame(inRoot(file), Path_Join(backup, file), largestOf(file)); }

// ---- making and deleting backups
static bool fill(const std::string& folder, const std::string& name, const Names& files, BackupReason reason) {
    const std::string text = std::string("reason=") + Reasons[static_cast<int>(reason)] + '\n' + Secret_Protect(name, sealOwner()) + '\n';
    if (File_WriteTextWhole(Path_Join(folder, AboutFile), text) != FileError::None) return false;
    for (const std::string& file : files) {
        const std::string copy = Path_Join(folder, file);
        if (Dir_CreateParents(copy) && SentFile_CopyNew(inRoot(file), copy, largestOf(file))) continue;
        Notice_Print("[VEK Native] backup failed: could not copy %s\n", file.c_str());
        return false;
    }
    return true;
}

static void prune(const std::string& made, std::time_t now) {
    const Names names = newest(MostListed, now);
    const std::string wanted = Backup_ReadPendingRestore();  // the backup that is to be restored; empty: none
    for (std::size_t i = MostKept; i < names.size(); ++i)
        if (names[i] != wanted && names[i] != made && isOwn(names[i])) Dir_DeleteTree(inRoot(Path_Join(Folder, names[i])));
}

BackupResult Backup_Create(BackupReason reason, std::time_t now) {
    s_lastAttempt = now;
    Names files;
    if (!collect("", files)) {
        Notice_Print("[VEK Native] backup failed: the saved games could not be listed\n");
        return BackupResult::Failed;
    }
    const std::string last = latest(now);
    Names old;
    if (!last.empty()) collect(last, old);
    leaveOutUnsound(files, old);
    const bool isUnchanged = files == old && std::ranges::all_of(files, [&](const std::string& file) { return isIn(last, file); });
    if (files.empty() || isUnchanged) return BackupResult::Unchanged;
    const std::string name = freeName(now), folder = inRoot(Path_Join(Folder, name)), temporary = folder + ".tmp";
    if (name.empty() || !Dir_DeleteTree(temporary) || !Dir_Create(temporary)) {
        Notice_Print("[VEK Native] backup failed: no folder could be made for it\n");
        return BackupResult::Failed;
    }
    if (!fill(temporary, name, files, reason) || !Plat_Replace(temporary, folder)) {
        Dir_DeleteTree(temporary);
        return BackupResult::Failed;
    }
    Notice_Print("[VEK Native] backup %s (%s, %d files)\n", name.c_str(), Reasons[static_cast<int>(reason)], static_cast<int>(files.size()));
    prune(name, now);
    return BackupResult::Made;
}

static void keepOrTell(BackupReason reason, std::time_t now) {
    if (Backup_Create(reason, now) == BackupResult::Failed) Notice_Print("[VEK] No backup of your saved games could be made\n");
}

void Backup_OnPlay(std::time_t now) {
    if (!s_lastAttempt || now < s_lastAttempt || now - s_lastAttempt >= PlaySeconds) keepOrTell(BackupReason::Play, now);
}

static void removeTemporaries() {  // deletes incomplete backups that an interruption has left, if `isOwn` recognises them
    std::vector<PlatEntry> entries;
    Plat_ListDir(inRoot(Folder), entries);
    for (const PlatEntry& entry : entries)
        if (entry.name.ends_with(".tmp") && isOwn(entry.name)) Dir_DeleteTree(inRoot(Path_Join(Folder, entry.name)));
}

void Backup_OnStartup(std::time_t now) {
    removeTemporaries();
    if (!Backup_RunPendingRestore(now)) keepOrTell(BackupReason::Launch, now);
}

// ---- information about backups
static BackupReason reasonOf(const std::string& name) {
    const std::vector<std::string> lines = aboutLines(name);
    for (std::size_t i = 0; i < std::size(Reasons); ++i)
        if (std::ranges::find(lines, std::string("reason=") + Reasons[i]) != lines.end()) return static_cast<BackupReason>(i);
    return BackupReason::Launch;
}

std::vector<BackupInfo> Backup_ListInfo(std::size_t most) {
    std::vector<BackupInfo> infos;
    for (const std::string& name : newest(std::min(most, MostListed), std::time(nullptr))) {
        BackupInfo info = {name, reasonOf(name), {}, 0, 0};
        Names files;
        parseTime(name, info.time);
        collect(inRoot(Path_Join(Folder, name)), files);
        for (std::size_t i = 0; i < files.size(); ++i) {  // the files are sorted, so those of a room stand together
            const bool isOfSameRoom = i && folderOf(files[i]) == folderOf(files[i - 1]);
            if (!files[i].starts_with(Rooms))
                ++info.cardFiles;
            else if (!isOfSameRoom)
                ++info.otherFiles;
        }
        infos.push_back(info);
    }
    return infos;
}

// ---- restoring a backup, and starting the program anew
static constexpr const char* CardsOnlyLine = "cards only\n";  // second line of a request to restore only the memory cards

bool Backup_RequestRestore(const std::string& name, RestoredParts parts) {
    const std::string text = name + '\n' + (parts == RestoredParts::CardsOnly ? CardsOnlyLine : ""), sealed = Secret_Protect(text, RestoreFile);
    if (!isBackup(name) || File_WriteTextWhole(inRoot(RestoreFile), sealed.empty() ? text : sealed) != FileError::None) return false;
    Notice_Print("[VEK Native] backup %s will be restored at the next start\n", name.c_str());
    return true;
}

void Backup_CancelRestore() { Plat_Remove(inRoot(RestoreFile)); }

static std::string readRequest() {  // empty: there is no valid request
    const std::string text = File_ReadText(inRoot(RestoreFile), 4096);
    // where texts can't be encrypted, the request is plain text
    return Secret_Protect(RestoreFile, RestoreFile).empty() ? text : Secret_Unprotect(text, RestoreFile);
}

std::string Backup_ReadPendingRestore() {
    const std::string request = readRequest(), name = request.substr(0, request.find('\n'));
    return isBackup(name) ? name : "";
}

static std::string asideOf(const std::string& target) { return target + ".before-restore-" + std::to_string(Plat_WallMs()); }

// Keeps the present file under another name, unless the last backup has the same data. Returns why the file could not be restored, or null.
static const char* putBack(const std::string& from, const std::string& file, const std::string& last) {
    const std::string target = inRoot(file), aside = asideOf(target);
    const auto data = File_ReadWhole(Path_Join(from, file), largestOf(file));
    if (!data) return "its file in the backup is a link, too large or damaged";
    const bool isReplaced = Plat_Stat(target).kind == PlatKind::Missing || isIn(last, file);
    if (!isReplaced && !Plat_MoveNew(target, aside)) return "what is there now can't be kept";
    const bool isDone = Dir_CreateParents(target) && File_WriteWhole(target, *data) == FileError::None;
    if (!isReplaced && isDone) Notice_Print("[VEK] What %s was before is kept as %s\n", target.c_str(), aside.c_str());
    if (!isReplaced && !isDone) Plat_MoveNew(aside, target);
    return isDone ? nullptr : "it can't be written";
}

// true: the file's solo room has no folder here, or an adventure on another disc may play the room
static bool isLeftAlone(const std::string& file) {
    if (!file.starts_with(Rooms)) return false;
    const std::string room = folderOf(file);
    return Plat_Stat(inRoot(room)).kind != PlatKind::Folder || SaveRoom_IsPlayedOnOtherDisc(room.substr(room.rfind('/') + 1));
}

// In the restored solo rooms, renames files that `isOurs` accepts and the backup doesn't have, since they could bring later wins back.
static void setLaterFilesAside(const Names& restored) {  // `restored` must be sorted
    std::set<std::string> rooms;
    for (const std::string& file : restored) rooms.insert(folderOf(file));
    Names present;
    collect("", present);
    for (const std::string& file : present) {
        const bool isLater = rooms.contains(folderOf(file)) && !std::ranges::binary_search(restored, file);
        if (file.starts_with(Rooms) && isLater && !isLeftAlone(file)) Plat_MoveNew(inRoot(file), asideOf(inRoot(file)));
    }
}

static void restore(const std::string& name, RestoredParts parts, std::time_t now) {
    const std::string from = inRoot(Path_Join(Folder, name)), last = latest(now);
    Names files;
    int restored = 0, failed = !collect(from, files);
    if (parts == RestoredParts::CardsOnly) std::erase_if(files, [](const std::string& file) { return file.starts_with(Rooms); });
    setLaterFilesAside(files);
    std::set<std::string> leftRooms;
    for (const std::string& file : files) {
        if (isLeftAlone(file)) {
            leftRooms.insert(folderOf(file));
            continue;
        }
        const char* const fault = putBack(from, file, last);
        ++(fault ? failed : restored);
        if (fault) Notice_Print("[VEK Native] restore: could not put back %s: %s\n", file.c_str(), fault);
    }
    Notice_Print("[VEK Native] restored backup %s (%d files, %d failed)\n", name.c_str(), restored, failed);
    if (failed) Notice_Print("[VEK] %d files of the backup could not be put back\n", failed);
    if (!leftRooms.empty())
        Notice_Print("[VEK] Solo seeds that were not restored: %zu. Their folders are gone, or an adventure on another disc plays them\n", leftRooms.size());
}

static bool secureProgress(const std::string& restored, std::time_t now) {
    if (Backup_Create(BackupReason::BeforeRestore, now) != BackupResult::Failed) return true;
    Notice_Print("[VEK Native] restore of %s cancelled: the current progress could not be backed up\n", restored.c_str());
    Notice_Print("[VEK] The backup was not restored: what you have now could not be backed up first\n");
    return false;
}

// While a restore runs, its request has the name `StartedFile`. After an interruption the next start finds this file and restores again. A request that can't
// be renamed is dropped, since every start would carry it out.
bool Backup_RunPendingRestore(std::time_t now) {
    Plat_MoveNew(inRoot(StartedFile), inRoot(RestoreFile));
    const std::string name = Backup_ReadPendingRestore();
    const RestoredParts parts = readRequest().ends_with(CardsOnlyLine) ? RestoredParts::CardsOnly : RestoredParts::Everything;
    if (name.empty() || !secureProgress(name, now) || !Dir_DeleteTree(inRoot(StartedFile)) || !Plat_Replace(inRoot(RestoreFile), inRoot(StartedFile))) {
        Backup_CancelRestore();
        return false;
    }
    restore(name, parts, now);
    Plat_Remove(inRoot(StartedFile));
    return true;
}

bool App_Relaunch() {
    const std::string program = Plat_SelfPath();
    return !program.empty() && Plat_Spawn(Disc_CommandFor(program));
}
