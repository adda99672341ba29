/*
 * Loads package folders and publishes new ones under their pin. Publishing fills a staging folder
 * inside the store and then moves it to its final name, so a folder that is half written doesn't
 * appear under a pin. A folder that already has the name is loaded, and thereby checked, instead
 * of being written again. Failures travel as exceptions up to `Refusal_Catch` in the two functions
 * that take an `error` text.
 */
#include "tracks/store/package_folder.h"

#include "core/files.h"
#include "core/refusal.h"
#include "tracks/refused_file.h"
#include "tracks/store/package_files.h"
#include "tracks/store/package_music.h"

#include <atomic>
#include <cerrno>

// The gap of 700 leaves room for a slash and the 64 digits of a pin: a store path of 32000 gives a
// folder path of 32065, which `PackageFolder_Load` still accepts.
static constexpr std::size_t LongestStorePath = 32000, LongestFolderPath = 32700;
static constexpr int MostStagingNames = 100;
static constexpr const char* Staged = ".pending-";  // start of the names of folders that are being filled

PackageHolder PackageFolder_Load(const std::string& folder, std::string_view pin) {
    Refuse_If(folder.empty() || folder.size() > LongestFolderPath, "Expected bounded directory and empty package output");
    CustomPackageManifest manifest = PackageFile_ReadManifest(folder, pin);
    // Each file is read with its size in the manifest as the limit, so one that has grown is
    // refused before verification.
    std::vector<PackageInput> inputs;
    for (const PackageFile& file : manifest.files)
        Refusal_At(file.path, [&] { inputs.push_back({file.role, PackageFile_ReadBounded(folder, file.path, file.bytes)}); });
    const auto package = VerifiedPackage_Build(std::move(manifest), std::move(inputs));
    // Music named in the manifest has priority; added music is looked up only for a package
    // without any.
    if (!package->manifest.file("sca")) {
        PackageMusic music = PackageMusic_ReadCompanion(folder, pin);
        VerifiedPackage_AttachSoundArchive(*package, std::move(music.archive), music.mediaId);
    }
    return package;
}

PackageHolder PackageFolder_LoadVerified(const std::string& folder, std::string_view pin, std::string* error) {
    return Refusal_Catch(error, [&] { return PackageFolder_Load(folder, pin); });
}

void PackageFolder_Sweep(const std::string& store, std::string_view start) {
    std::vector<PlatEntry> entries;
    Plat_ListDir(store, entries);
    for (const PlatEntry& entry : entries)
        if (entry.name.starts_with(start)) Dir_DeleteTree(Path_Join(store, entry.name));
}

// Returns the name of a folder that this call has created, such as ".pending-<pin>-4711-3". The
// process id separates programs that run at once, and the atomic counter separates threads. A
// leftover folder with the same name only costs one of the 100 tries, while another error ends the
// search at once.
static std::string makeStaging(const std::string& store, const std::string& pin) {
    static std::atomic<u32> s_lastNumber;
    const std::string start = Staged + pin + "-" + std::to_string(Plat_ProcessId()) + "-";
    for (int i = 0; i < MostStagingNames; ++i) {
        const std::string name = start + std::to_string(++s_lastNumber);
        if (Plat_MakeDir(Path_Join(store, name))) return name;
        Refuse_If(errno != EEXIST, "Cannot create package staging directory");
    }
    throw Refusal("No unused staging name available");
}

// The manifest is written last, since a folder without one is no package.
static void writePackage(const std::string& folder, const VerifiedPackage& package) {
    // `files` and `manifest.files` have the same order, so one index serves both.
    for (std::size_t i = 0; i < package.files.size(); ++i) PackageFile_WriteNew(folder, package.manifest.files[i].path, package.files[i]);
    const std::string text = CustomPackage_WriteManifestText(package.manifest);
    Refuse_If(text.empty(), "Verified manifest serialization failed");
    PackageFile_WriteNew(folder, "manifest.json", Bytes_Of(text));
}

static void publishNew(const std::string& store, const VerifiedPackage& package) {
    LockFile lock;  // held while a folder is being filled, so nobody is still filling the folders that `PackageFolder_Sweep` deletes here
    // Must come before `makeStaging`, since the new folder's name has the same start and would be
    // swept away too.
    if (lock.open(store + ".lock", true) == PlatLock::Held) PackageFolder_Sweep(store, Staged);
    const std::string &pin = package.manifest.pin, folder = Path_Join(store, makeStaging(store, pin));
    try {
        writePackage(folder, package);
        // Fails if the name has been taken since the caller looked, for instance by another
        // process that published the same package.
        if (!Plat_MoveNew(folder, Path_Join(store, pin)))
            throw Refusal("Cannot publish package without replacement (Windows error " + std::to_string(errno) + ")");
    } catch (...) {
        Dir_DeleteTree(folder);  // a track that doesn't fit on the disk must not use up the space for the player's saves
        throw;
    }
}

Publishing PackageStore_PublishVerified(const VerifiedPackage& package, const std::string& storeFolder, std::string* error) {
    return Refusal_Catch(error, [&] {
        Refuse_If(storeFolder.empty() || storeFolder.size() > LongestStorePath || package.manifest.pin.empty(),
                  "Expected verified package and bounded existing store directory");
        const std::string &pin = package.manifest.pin, folder = Path_Join(storeFolder, pin);
        // A kind that is unknown is refused without touching the entry; a file or link is first
        // handed to `File_KeepDamaged`, and publishing goes on if that succeeds.
        const PlatKind present = Plat_Stat(folder).kind;
        // A stranger may have sent a file or a link with the folder's name.
        const bool isInWay = present != PlatKind::Folder && (present == PlatKind::Unknown || !File_KeepDamaged(folder));
        Refuse_If(isInWay, "Cannot inspect existing package revision");
        if (present == PlatKind::Folder) {
            // Throws if the folder is damaged, so a damaged package is reported and not replaced.
            PackageFolder_Load(folder, pin);
            return Publishing::WasThere;
        }
        publishNew(storeFolder, package);
        return Publishing::Published;
    });
}
