/*
 * Finds, checks, installs and deletes custom racers, each in a folder of its own that is
 * identified by the id in its racer.json. Changes are made by renaming: new files are written into
 * a hidden folder with the ending `Staged`, and folders to be replaced get the ending `Aside`.
 * `endChange` then deletes what is obsolete or restores what was moved aside. It also runs before
 * each change and, if hidden folders are left, in a scan, so that an interrupted change is
 * completed or undone. Installing and deleting open the lock file before they touch any racer.
 */
#include "tracks/registry/racer_store.h"

#include "core/files.h"
#include "core/json_bounded.h"
#include "core/refusal.h"
#include "core/text.h"
#include "core/utf8.h"
#include "game/world/kart/racer_model.h"

#include <algorithm>
#include <functional>
#include <nlohmann/json.hpp>
#include <set>
#include <tuple>

static constexpr const char* ManifestName = "/racer.json";

std::string RacerStore_Folder(const std::string& assets) { return Path_Join(assets, "racers"); }

// Leaves out links. isHidden: returns only names that begin with '.'; otherwise only the other names.
static std::vector<std::string> foldersIn(const std::string& racersFolder, bool isHidden = false) {
    std::vector<std::string> names;
    std::vector<PlatEntry> entries;
    Plat_ListDir(racersFolder, entries);
    for (const PlatEntry& entry : entries)
        if (entry.kind == PlatKind::Folder && entry.name.starts_with('.') == isHidden) names.push_back(entry.name);
    // The descending order matters to `endChange`: ".kart.racer-part" comes before
    // ".kart.racer-old", so the staged folder is gone when the one moved aside needs its name. In
    // a scan it puts "kart-2" before "kart".
    std::ranges::sort(names, std::greater());
    return names;
}

static std::vector<std::string> filesIn(const std::string& racersFolder) {  // names of files that look like a packed racer, or like a part of a racer
    std::vector<std::string> names;
    std::vector<PlatEntry> entries;
    Plat_ListDir(racersFolder, entries);
    for (const PlatEntry& entry : entries)
        for (const char* const ending : {".zip", ".7z", ".rar", ".tar", ".gz", ".json", ".mdl"})
            if (entry.kind == PlatKind::File && Str_Lower(entry.name).ends_with(ending)) names.push_back(entry.name);
    std::ranges::sort(names);
    return names;
}

// An empty racer.json gives the same result as a missing one. `error` tells the caller whether the
// file was too large.
static std::string readManifest(const std::string& folder, FileError* error = nullptr) {  // empty if racer.json is missing or can't be read
    const auto data = File_ReadWhole(folder + ManifestName, MostRacerManifestBytes, error);
    return data ? std::string(data->begin(), data->end()) : "";
}

static bool isPinned(Bytes data, const RacerFile& file) { return data.size() == file.bytes && Sha256Hex_Equals(file.sha256, Sha256_Hex(data)); }

static void checkModel(Bytes file) { Refuse_If(!RacerModel_IsSound(file), "the model can't be used"); }

// Reads and hashes the files that racer.json names, skipping voices that the racer lacks. The
// portrait's format isn't judged here, because a scan reports a wrong one without refusing the
// racer.
static void checkFiles(const InstalledRacer& racer) {
    for (const RacerFile* const file :
         {&racer.model, &racer.portrait, static_cast<const RacerFile*>(&racer.voices[0]), static_cast<const RacerFile*>(&racer.voices[1])}) {
        if (!file->bytes) continue;
        const auto data = File_ReadSha256Verified(racer.pathOf(*file), file->bytes, file->sha256);
        Refusal_At(file->name, [&] {
            Refuse_If(!data, "a file is missing or does not match racer.json");
            // The list holds pointers into `racer`, so the model is recognised by its address.
            if (file == &racer.model) checkModel(*data);
        });
    }
}

static InstalledRacer readRacer(const std::string& racersFolder, const std::string& folder, const std::string& manifest) {
    InstalledRacer racer;
    std::string fault;
    static_cast<RacerManifest&>(racer) = Refusal_Catch(&fault, [&] { return RacerManifest_Parse(manifest); });
    if (!fault.empty()) throw Refusal("racer.json: " + fault);
    racer.folder = folder;
    racer.path = racersFolder + "/" + folder;
    // Calculated from the same text that was parsed, not from a second reading of the file, which
    // could have changed in between.
    racer.manifestSha256 = Sha256_Hex(Bytes_Of(manifest));
    checkFiles(racer);
    return racer;
}

static std::string shownAs(const std::string& folder) { return "assets/racers/" + folder; }

// Looks for the likeliest mistake, to give the player a useful hint. For a racer.json in
// assets/racers/pack/kart, the hint is to move "kart" up. The general message is used only if
// nothing more specific fits.
static RefusedFile refuseWithoutManifest(const std::string& path, const std::string& folder, FileError error) {
    if (error == FileError::TooLarge) return {Made::Racer, shownAs(folder), Refusal("racer.json is too long")};
    for (const std::string& inner : foldersIn(path))
        if (!readManifest(path + "/" + inner).empty()) return {shownAs(folder), "it lies one folder too deep", "Move \"" + inner + "\" up into assets/racers"};
    if (File_IsRegular(path + "/manifest.json")) return {shownAs(folder), "it is a track", "Move the folder to assets/tracks/inbox"};
    return {Made::Racer, shownAs(folder), Refusal("racer.json is missing")};
}

// Needs valid JSON but not a valid racer, so a racer with a fault elsewhere is still recognised
// and can be replaced by a new installation. Empty if there is no id.
static std::string idOf(const std::string& manifest) {
    const auto document = Json_ParseBounded(manifest, MostRacerManifestBytes);
    return document ? Json_Text(*document, "id") : "";
}

// Endings of hidden folders that an interrupted change can leave; other hidden folders belong to the player.
static constexpr std::string_view Staged = ".racer-part", Aside = ".racer-old";
// "kart" with `Staged` becomes ".kart.racer-part". `endChange` takes the name apart again, so both
// must change together.
static std::string hidden(const std::string& racersFolder, const std::string& folder, std::string_view ending) {
    return racersFolder + "/." + folder + std::string(ending);
}
// The lock lies beside the folder of racers, not in it.
static std::string lockOf(const std::string& racersFolder) { return racersFolder + ".lock"; }

static std::string idIn(const std::string& racersFolder, const std::string& folder) { return idOf(readManifest(racersFolder + "/" + folder)); }

// Restores a racer that was moved aside, unless the new one is in place, and deletes what a change has left. Needs the lock.
static void endChange(const std::string& racersFolder) {
    const std::vector<std::string> left = foldersIn(racersFolder, true);
    std::set<std::string> inPlace;  // ids of the installed racers, read once, since there may be thousands of hidden folders
    if (!left.empty())
        for (const std::string& folder : foldersIn(racersFolder)) inPlace.insert(idIn(racersFolder, folder));
    for (const std::string& name : left) {
        const std::string path = racersFolder + "/" + name;
        // A staged folder is either unfinished or meant to be deleted, so it is never restored.
        if (name.ends_with(Staged)) Dir_DeleteTree(path);
        if (!name.ends_with(Aside)) continue;
        const std::string folder = name.substr(1, name.size() - 1 - Aside.size()), home = racersFolder + "/" + folder;
        // The old racer is obsolete if something has its former place, or if its id is installed
        // under another folder name. `insert` also records an id that is about to be restored, so
        // a second folder with that id, also moved aside, is deleted and not restored too.
        const bool isReplaced = Plat_Stat(home).kind != PlatKind::Missing || !inPlace.insert(idIn(racersFolder, name)).second;
        // renamed before the deletion: after a crash, the next scan must not restore half a folder
        const std::string next = isReplaced ? hidden(racersFolder, folder, Staged) : home;
        // If the renaming fails, nothing is deleted, and the next call tries again.
        if (Plat_MoveNew(path, next) && isReplaced) Dir_DeleteTree(next);
    }
}

static void endKilledChange(const std::string& racersFolder) {
    LockFile lock;
    // Hidden folders of the player also count here, but `endChange` leaves them alone. Without
    // hidden folders the lock isn't touched.
    const bool isLeft = !foldersIn(racersFolder, true).empty();
    // another copy of the program may still be making the change
    if (isLeft && lock.open(lockOf(racersFolder)) == PlatLock::Held) endChange(racersFolder);
}

// A fault in one folder doesn't end the scan: it is logged, added to `refused` if the caller wants
// the list, and the next folder follows.
std::vector<InstalledRacer> RacerStore_Scan(const std::string& racersFolder, std::size_t most, std::vector<RefusedFile>* refused) {
    std::vector<InstalledRacer> racers;
    const auto refuse = [&](const RefusedFile& racer) {
        racer.log("Racers");
        if (refused) refused->push_back(racer);
    };
    // Must come before the folders are listed, so that a racer that was moved aside is found in
    // its place again.
    endKilledChange(racersFolder);
    for (const std::string& file : filesIn(racersFolder))
        refuse({shownAs(file), "it lies there loose", "Each racer has a folder of its own. Unpack what is packed"});
    for (const std::string& folder : foldersIn(racersFolder)) {
        FileError error = FileError::None;
        const std::string path = racersFolder + "/" + folder, manifest = readManifest(path, &error);
        if (manifest.empty()) {
            refuse(refuseWithoutManifest(path, folder, error));
            continue;
        }
        try {
            InstalledRacer racer = readRacer(racersFolder, folder, manifest);
            if (!RacerPortrait_ReadFile(racer.pathOf(racer.portrait))) {  // a racer whose picture has a wrong format can still be driven
                RefusedFile portrait(Made::Racer, shownAs(folder) + '/' + racer.portrait.name, Refusal("portrait is not 44x26"));
                portrait.setTitle(racer.name);
                refuse(portrait);
            }
            // The first folder with an id is kept. Because of the descending order, "kart-2" stays
            // and "kart" is refused if both have the same id.
            const auto known = std::ranges::find(racers, racer.id, &InstalledRacer::id);
            if (known == racers.end())
                racers.push_back(std::move(racer));
            else
                refuse({shownAs(folder), "another folder has the same racer id", "Remove this one or " + shownAs(known->folder) + ", or take another id"});
        } catch (const std::exception& failure) { refuse({Made::Racer, shownAs(folder), failure}); }
    }
    // Sorted before the list is shortened, so names and then ids decide who stays, not the
    // folders. With room for two, the racers A, B and C lose C.
    std::ranges::sort(racers, {}, [](const InstalledRacer& racer) { return std::tie(racer.name, racer.id); });
    for (; racers.size() > most; racers.pop_back())
        refuse({shownAs(racers.back().folder), "there is room for " + std::to_string(most) + " racers", "Remove one that you need less"});
    return racers;
}

// Checks the downloaded data in memory against its manifest. Voice data is ignored if the manifest
// has no such voice.
static void checkDownload(const RacerManifest& manifest, const RacerDownload& racer) {
    Refuse_If(!isPinned(racer.model, manifest.model) || !isPinned(racer.portrait, manifest.portrait), "a downloaded file does not match racer.json");
    for (int i = 0; i < 2; ++i)
        Refuse_If(manifest.voices[i].bytes && !isPinned(racer.voices[i], manifest.voices[i]), "a downloaded voice file does not match racer.json");
    checkModel(racer.model);
}

// Stops at the first failure. A voice that the racer lacks counts as written.
static bool writeFiles(const std::string& folder, const RacerManifest& manifest, const RacerDownload& racer) {
    const auto write = [&](const RacerFile& file, Bytes data) { return !file.bytes || File_WriteWhole(folder + "/" + file.name, data) == FileError::None; };
    return Dir_Create(folder) && File_WriteTextWhole(folder + ManifestName, racer.manifest) == FileError::None && write(manifest.model, racer.model) &&
           write(manifest.portrait, racer.portrait) && write(manifest.voices[0], racer.voices[0]) && write(manifest.voices[1], racer.voices[1]);
}

// The player may have made another racer in the wanted folder, for example from a downloaded one, or still be writing its racer.json.
static std::string folderFor(const std::string& racersFolder, const std::string& wanted, const std::string& id) {
    // The longest name has 63 bytes: 56 for the start, one for the hyphen and six for the digits.
    constexpr std::size_t LongestStart = 56;  // leaves space for a number in the longest safe name
    const auto hasOther = [&](const std::string& folder) {
        // A folder without a readable id also counts as another racer's and is left alone. A plain
        // file of that name doesn't; the installation moves it aside.
        return Plat_Stat(racersFolder + "/" + folder).kind == PlatKind::Folder && idIn(racersFolder, folder) != id;
    };
    std::string folder = wanted;
    // If "kart" belongs to another racer, "kart-2" is tried, then "kart-3". A folder that already
    // holds this id is taken, so an update stays in its place.
    for (int number = 2; hasOther(folder); ++number) folder = std::string(Utf8_Cut(wanted, LongestStart)) + '-' + std::to_string(number);
    return folder;
}

// Nothing on disk changes until the folder name, the manifest and the downloaded data have been
// checked. From then on, the old racer stays in its place until the new files are completely
// written.
void RacerStore_Install(const std::string& racersFolder, const std::string& wanted, const RacerDownload& racer) {
    Refuse_If(!RacerFiles_IsSafeFolderName(wanted), "bad folder name");
    const RacerManifest manifest = RacerManifest_Parse(racer.manifest);
    checkDownload(manifest, racer);

    LockFile lock;
    Dir_Create(racersFolder);
    lock.open(lockOf(racersFolder), true);
    // Comes before the folder is chosen: it frees the hidden names needed below, and brings back
    // racers that must be taken into account.
    endChange(racersFolder);
    const std::string folder = folderFor(racersFolder, wanted, manifest.id);
    const std::string target = racersFolder + "/" + folder, staging = hidden(racersFolder, folder, Staged);
    const bool isWritten = writeFiles(staging, manifest, racer);
    std::vector<std::string> replaced = foldersIn(racersFolder);
    // Keeps the folders with this racer's id, whatever their names, so that an older copy in
    // another folder is replaced too.
    std::erase_if(replaced, [&](const std::string& old) { return idIn(racersFolder, old) != manifest.id; });
    // Something else with the target's name, such as a file, isn't among these folders but would
    // block the last renaming.
    if (Plat_Stat(target).kind != PlatKind::Missing && std::ranges::find(replaced, folder) == replaced.end()) replaced.push_back(folder);
    const auto stepAside = [&](const std::string& old) { return Plat_MoveNew(racersFolder + "/" + old, hidden(racersFolder, old, Aside)); };
    // The order is essential: the new folder moves into place only after the old ones have stepped
    // aside. If one step fails, the rest is skipped.
    const bool isInPlace = isWritten && std::ranges::all_of(replaced, stepAside) && Plat_MoveNew(staging, target);
    // Must run before the refusals below throw. After a success it deletes the old folders; after
    // a failure it moves them back and deletes the staged one.
    endChange(racersFolder);
    Refuse_If(!isWritten, "could not write the racer's files");
    Refuse_If(!isInPlace, "could not move the racer into place");
}

void RacerStore_Delete(const std::string& racersFolder, const std::string& folder) {
    Refuse_If(!RacerFiles_IsSafeFolderName(folder), "bad folder name");
    const std::string path = racersFolder + "/" + folder;
    Refuse_If(Plat_Stat(path).kind != PlatKind::Folder, "the racer's folder is not there");
    LockFile lock;
    lock.open(lockOf(racersFolder), true);
    // Also removes a staged folder left under the name that the renaming below needs.
    endChange(racersFolder);
    // Renaming takes the racer out of the list in one step. The ending has to be `Staged`, because
    // `endChange` would restore a folder with the ending `Aside`.
    Refuse_If(!Plat_MoveNew(path, hidden(racersFolder, folder, Staged)), "could not delete the racer's files");
    // Deletes the renamed folder. If the program ends before that, the next `endChange` finds the
    // folder by its ending and deletes it.
    endChange(racersFolder);
}
