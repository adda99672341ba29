/*
 * Installs packages into the folder "tracks/packages" below the assets and removes them again.
 * Both ways of installing end in `PackageStore_StageIntoInbox`, which publishes the package and
 * counts the change. A removal first puts the copy in the inbox aside, then renames the installed
 * folder, and deletes its files last. Other code can compare the generation number to notice that
 * the store has changed.
 */
#include "tracks/store/package_store.h"

#include "core/files.h"
#include "core/refusal.h"
#include "tracks/asks.h"

#include <atomic>
#include <cerrno>
#include <filesystem>
#include <system_error>

static constexpr std::size_t LongestAssetsPath = 31000;

// Atomic, since any thread may read it while another installs or removes.
static std::atomic<u32> s_generation;
u32 PackageStore_Generation() { return s_generation; }

static bool isAssetsPath(const std::string& path) { return !path.empty() && path.size() <= LongestAssetsPath; }
static std::string systemMessage(int error) { return std::system_category().message(error); }

static std::string tracksFolder(const std::string& assets) {
    std::error_code error;
    // The path is made absolute and freed of "." and ".." as text only, so links aren't resolved.
    return std::filesystem::absolute(Path_Join(assets, "tracks"), error).lexically_normal().string();
}

std::string PackageStore_Folder(const std::string& assets) { return Path_Join(tracksFolder(assets), "packages"); }
std::string PackageStore_PackageFolder(const std::string& assets, std::string_view pin) { return Path_Join(PackageStore_Folder(assets), pin); }

Publishing PackageStore_StageIntoInbox(const VerifiedPackage& package, const std::string& assets, std::string* error) {
    return Refusal_Catch(error, [&] {
        Refuse_If(!isAssetsPath(assets), "Expected verified package and assets directory");
        const std::string store = PackageStore_Folder(assets);
        Refuse_If(!Dir_Create(store), "Cannot create package staging directory");
        const Publishing result = PackageStore_PublishVerified(package, store, error);
        // Adds 1 only for a newly published package; one that needed no publishing leaves the
        // number alone.
        s_generation += result == Publishing::Published;
        if (result != Publishing::Failed) Solo_NoteInstalled(package, assets);
        return result;
    });
}

static void requirePin(const std::string& assets, const std::string& pin) {
    // The pin becomes part of folder names, so it is checked before any path is built from it.
    Refuse_If(!isAssetsPath(assets) || !Hex64_IsLowerDigest(pin), "Expected assets directory and exact lowercase package pin");
}

Publishing PackageStore_InstallFromInbox(const std::string& assets, const std::string& pin) {
    requirePin(assets, pin);
    const PackageHolder package = PackageFolder_Load(Path_Join(tracksFolder(assets), "inbox/" + pin), pin);
    std::string refusal;
    const Publishing result = PackageStore_StageIntoInbox(*package, assets, &refusal);
    if (result == Publishing::Failed) throw Refusal(refusal);
    return result;
}

// Renames a removed track's folder in the inbox; otherwise the next search there would install the track again. The folder isn't deleted, since it belongs to
// the player.
static void putInboxAside(const std::string& assets, const std::string& pin) {
    constexpr int MostTimes = 99;
    const std::string inbox = Path_Join(assets, "tracks/inbox"), first = Path_Join(inbox, RemovedMark + pin);
    std::string aside = first;
    // The names tried are "removed-" with the pin, then the same with "-2", "-3" and so on up to
    // "-99".
    for (int time = 2; Plat_Stat(aside).kind != PlatKind::Missing && time <= MostTimes; ++time) aside = first + '-' + std::to_string(time);
    // ENOENT is no failure: the inbox has no folder for this pin, so there is nothing to put
    // aside.
    if (Plat_MoveNew(Path_Join(inbox, pin), aside) || errno == ENOENT || errno == ELOOP) return;  // ELOOP: nothing is installed from an inbox behind a link
    throw Refusal("Could not remove the track from assets/tracks/inbox: " + systemMessage(errno));
}

bool PackageStore_RemovePackage(const std::string& assets, const std::string& pin, std::string* error) {
    return Refusal_Catch(error, [&] {
        requirePin(assets, pin);
        const std::string folder = PackageStore_Folder(assets), removing = Path_Join(folder, ".removing-" + pin);
        // not `Dir_Exists`, since the lists also show a file or a link with the folder's name, as a damaged track
        Refuse_If(Plat_Stat(Path_Join(folder, pin)).kind == PlatKind::Missing, "This track is not installed any more");
        PackageFolder_Sweep(folder, ".removing-");
        // Comes before the store is changed: if it fails, the track is still installed and the
        // removal can be repeated.
        putInboxAside(assets, pin);
        // From this rename on the track is gone for scans, since a name that starts with
        // ".removing-" is no pin.
        if (!Plat_MoveNew(Path_Join(folder, pin), removing)) throw Refusal("Could not remove the track: " + systemMessage(errno));
        // Counted before the files are deleted, because the track is gone even if some of them are
        // left.
        ++s_generation;
        Refuse_If(!Dir_DeleteTree(removing), "The track was removed, but some files are left");
        return true;
    });
}
