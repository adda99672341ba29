/*
 * Explains to the player why things in the track folders aren't used, and lists the packages that
 * wait in the inbox. `listRefused` walks through one folder and applies that folder's rule to its
 * entries; a rule returns nothing for what may stay, or else a reason with a remedy.
 * `PackageInbox_List` does this for four folders and then collects the waiting packages in a
 * second pass. `PackageInbox_Refuse` serves the later step, when a package from that list has
 * failed to install.
 */
#include "tracks/store/package_inbox.h"

#include "core/files.h"
#include "core/text.h"
#include "tracks/store/manifest.h"
#include "tracks/store/package_folder.h"
#include "tracks/store/package_store.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstring>
#include <functional>
#include <optional>

namespace {
constexpr int MostExplained = 250;  // entries of a folder that are examined; limited, since the menu waits meanwhile
constexpr const char *ManifestName = "manifest.json", *Inbox = "tracks/inbox", *Store = "tracks/packages";

std::string readManifest(const std::string& folder) { return File_ReadText(Path_Join(folder, ManifestName), MostManifestBytes); }

// Other faults are reported first, since mending them can change the manifest, and with it the right name.
RefusedFile refuseName(const std::string& folder, const std::string& shown) {
    // The pin is computed from the manifest as it is now, so the load can't fail because of the
    // folder's name. What it throws is another fault, and that one is shown instead.
    try {
        const std::string pin = CustomPackage_PinOf(readManifest(folder));
        PackageFolder_Load(folder, pin);
        return {shown, "its name must be the package's digest", "Rename the folder to " + pin};
    } catch (const std::exception& failure) { return {Made::Package, shown, failure}; }
}

bool hasManifest(const std::string& folder) { return File_IsRegular(Path_Join(folder, ManifestName)); }

// Called for folders without a manifest of their own. The checks go from the particular to the
// general: a racer, then a package inside another folder, as in my-track/my-track/manifest.json,
// and at last the plain statement that the manifest is missing.
std::optional<RefusedFile> refuseFolder(const std::string& folder, const std::string& shown) {
    if (File_IsRegular(Path_Join(folder, "racer.json"))) return RefusedFile{shown, "it is a racer", "Move the folder to assets/racers"};
    std::vector<PlatEntry> entries;
    Plat_ListDir(folder, entries);
    for (const PlatEntry& inner : entries)
        if (File_IsRegular(Path_Join(folder, inner.name + '/' + ManifestName)))
            return RefusedFile{shown, "it lies one folder too deep", "Move \"" + inner.name + "\" up into assets/" + Inbox};
    return RefusedFile{shown, "manifest.json is missing", "docs/making-tracks.md shows one"};
}

bool endsWith(const std::string& name, std::initializer_list<const char*> endings) {
    // The name is lowered once, when the lambda is made, so `endings` must be written in small
    // letters. "Track.ZIP" matches ".zip".
    return std::ranges::any_of(endings, [lower = Str_Lower(name)](const char* ending) { return lower.ends_with(ending); });
}
bool isPacked(const std::string& name) { return endsWith(name, {".zip", ".7z", ".rar", ".tar", ".gz", ".tgz", ".xz", ".zst"}); }

std::optional<RefusedFile> refuseLoose(const std::string& name, const std::string& shown) {
    if (isPacked(name)) return RefusedFile{shown, "it is packed", std::string("Unpack it, and put the folder with manifest.json into assets/") + Inbox};
    if (endsWith(name, {".xdelta", ".vcdiff"}))
        return RefusedFile{shown, "it is a patch of the disc", "Move it to assets/tracks/import, and open it by MODS > Import"};
    if (endsWith(name, {".lev", ".vrm"}) || name == ManifestName)
        return RefusedFile{shown, "it lies there loose", "LEV, VRM and manifest.json need a folder of their own: docs/making-tracks.md shows one"};
    // Unknown files, such as a readme, are left without a message.
    return {};
}

std::optional<RefusedFile> refuseInInbox(const std::string& path, const std::string& shown) {
    if (hasManifest(path)) return {};  // a package is checked when it's installed
    return File_IsRegular(path) ? refuseLoose(path.substr(path.rfind('/') + 1), shown) : refuseFolder(path, shown);
}

std::optional<RefusedFile> refuseInStore(const std::string& path, const std::string& shown) {
    // `listRefused` skips names that are digests, so a package that gets here has some other name
    // and doesn't count as installed.
    if (hasManifest(path)) return RefusedFile{shown, "it is not installed", std::string("Move the folder to assets/") + Inbox};
    return refuseInInbox(path, shown);
}

std::optional<RefusedFile> refuseForImport(const std::string& path, const std::string& shown) {
    constexpr std::string_view Descriptor = ".vekpack.json";
    if (isPacked(path)) return RefusedFile{shown, "it is packed", "Unpack it: the .xdelta or .vcdiff file belongs here"};
    if (endsWith(path, {".ppf", ".ips", ".bps", ".bin"}))
        return RefusedFile{shown, "the game can't read it", "It needs a patch made by xdelta3, as docs/making-tracks.md shows"};
    // For a plain file this yields no entries, and the loop is passed over.
    std::vector<PlatEntry> entries;
    Plat_ListDir(path, entries);
    for (const PlatEntry& inner : entries)
        if (endsWith(inner.name, {".xdelta", ".vcdiff"}))
            return RefusedFile{shown, "it is a folder", "Move \"" + inner.name + "\" up into assets/tracks/import"};
    // Swaps the descriptor's ending for that of a patch: "my.vekpack.json" loses 13 characters and
    // becomes "my.xdelta". The length is subtracted unchecked, so the test of `path` for that
    // ending must stay in front of the call.
    const auto hasPatch = [&](const char* ending) { return File_IsRegular(path.substr(0, path.size() - Descriptor.size()) + ending); };
    const bool isBesideOne = path.ends_with(Descriptor) && std::ranges::any_of(std::to_array({".xdelta", ".vcdiff", ".XDELTA", ".VCDIFF"}), hasPatch);
    // Only .json files can still be refused here; patches themselves and unknown files may stay.
    if (!endsWith(path, {".json"}) || isBesideOne) return {};
    return RefusedFile{shown, "no patch of that name lies beside it", "my.xdelta needs my.vekpack.json: small and capital letters differ"};
}

// Package folders belong in the inbox, so they are refused here. Folders of the track manager may stay: their manifests are of another kind.
std::optional<RefusedFile> refuseBesideInbox(const std::string& path, const std::string& shown) {
    if (File_IsRegular(path)) return refuseLoose(path.substr(path.rfind('/') + 1), shown);
    // A folder whose manifest is missing or of another kind makes this throw, which ends as no
    // value and so as no complaint.
    return Refusal_Catch(nullptr, [&] {
        const std::string pin = CustomPackage_PinOf(readManifest(path));
        return std::optional(RefusedFile{shown, "it lies beside the inbox", std::string("Move it there, as assets/") + Inbox + '/' + pin});
    });
}

using Rule = std::optional<RefusedFile> (*)(const std::string& path, const std::string& shown);

RefusedFile refuseUnread(const std::string& shown, int error) {
    if (error == ELOOP) return {shown, "it is behind a link", "Only assets/tracks itself can be a link, and only to a folder that isn't hidden"};
    return {shown, std::string("the folder can't be read: ") + std::strerror(error), "Give yourself the right to read it"};
}

void listRefused(const std::string& assets, const char* place, Rule rule, std::vector<RefusedFile>& refused) {
    const std::string folder = Path_Join(assets, place), shown = std::string("assets/") + place;
    std::vector<PlatEntry> entries;
    // A missing folder is normal and isn't reported. Other errors are, since the player's files
    // would otherwise be passed over in silence.
    if (!Plat_ListDir(folder, entries) && errno != ENOENT) refused.push_back(refuseUnread(shown, errno));
    // Sorted before the limit applies, so the same entries are explained on each call.
    std::ranges::sort(entries, {}, &PlatEntry::name);
    int explained = 0;
    for (const auto& [name, kind] : entries) {
        // In the inbox and the store a digest is the right name for a package, so such entries are
        // left to installation; in the other two places they are judged like the rest.
        const bool isPackage = (rule == refuseInInbox || rule == refuseInStore) && Hex64_IsLowerDigest(name);
        // Names with a leading dot include the staging folders of packages that are being
        // published.
        if (name[0] == '.' || name.starts_with(RemovedMark) || isPackage) continue;
        // Counted after the skipping, so that a large store of installed packages doesn't use up
        // the limit.
        if (++explained > MostExplained) break;
        if (auto found = rule(Path_Join(folder, name), shown + '/' + name)) refused.push_back(std::move(*found));
    }
}
}  // namespace

PackageInbox PackageInbox_List(const std::string& assets) {
    PackageInbox inbox;
    listRefused(assets, Inbox, refuseInInbox, inbox.refused);
    listRefused(assets, Store, refuseInStore, inbox.refused);
    listRefused(assets, "tracks/import", refuseForImport, inbox.refused);
    listRefused(assets, "tracks", refuseBesideInbox, inbox.refused);
    std::vector<PlatEntry> entries;
    Plat_ListDir(Path_Join(assets, Inbox), entries);
    for (const auto& [name, kind] : entries) {
        // A folder named by a digest waits until the store has a folder of that name. One with
        // another name waits if it has a manifest; its installation then fails, and
        // `PackageInbox_Refuse` tells the player the right name.
        const bool isNamed = Hex64_IsLowerDigest(name), isPutAside = name[0] == '.' || name.starts_with(RemovedMark);
        const bool waits = isNamed ? Plat_Stat(PackageStore_PackageFolder(assets, name)).kind != PlatKind::Folder
                                   : !isPutAside && hasManifest(Path_Join(assets, std::string(Inbox) + '/' + name));
        if (waits) inbox.folders.push_back(name);
    }
    std::ranges::sort(inbox.folders, std::greater());  // backwards, since packages are installed from the end of the list
    return inbox;
}

RefusedFile PackageInbox_Refuse(const std::string& assets, const std::string& folder, const std::exception& failure) {
    const std::string name = std::string(Inbox) + '/' + folder, shown = "assets/" + name;
    constexpr std::string_view OtherName = "Complete package pin mismatch";
    // A wrong name is recognised by the exception's text, so `OtherName` must equal that message
    // letter for letter.
    if (!Hex64_IsLowerDigest(folder) || failure.what() == OtherName) return refuseName(Path_Join(assets, name), shown);
    RefusedFile refused(Made::Package, shown, failure);
    // The title is an addition: if the manifest can't be read or parsed, the refusal is returned
    // without it.
    Refusal_Catch(nullptr, [&] {
        refused.setTitle(CustomPackage_ParseManifest(readManifest(Path_Join(assets, name)), folder).title);
        return true;
    });
    return refused;
}
