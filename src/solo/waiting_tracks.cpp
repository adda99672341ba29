// Installed tracks that wait until the player has chosen their laps.
#include "core/files.h"
#include "core/text.h"
#include "psx/disc/assets.h"
#include "solo/relic_pairs.h"
#include "solo/runtime_events.h"
#include "solo/runtime_files.h"
#include "solo/solo_folder.h"
#include "solo/track_list.h"
#include "solo/track_pins.h"
#include "tracks/store/package_store.h"

#include <algorithm>

using nlohmann::json;

namespace {

struct Installed {
    std::string revision;
    TrackFilePair files;
    std::string uuid, source;  // source: path of the file that says where the track comes from; may be empty
};

// The filter does the collecting and returns false for each package, so `visit` stays empty. A
// package with a null manifest, or without both a lev and a vrm file, is left out.
std::vector<Installed> listInstalled() {  // reads only the manifests: publishing has already checked the contents
    std::vector<Installed> all;
    PackageScan scan = {.visit = [](const InstalledRevisionRecord&) {}};
    scan.filter = [&all](const std::string&, const CustomPackageManifest* manifest) {
        const PackageFile* const lev = manifest ? manifest->file("lev") : nullptr;
        const PackageFile* const vrm = manifest ? manifest->file("vrm") : nullptr;
        const PackageFile* const source = manifest ? manifest->file("presentation") : nullptr;
        if (lev && vrm) all.push_back({manifest->version, {lev->sha256, vrm->sha256, lev->bytes, vrm->bytes}, manifest->uuid, source ? source->path : ""});
        return false;
    };
    PackageStore_Scan(PackageStore_Folder(Assets_GetDir()), scan);
    return all;
}

std::vector<std::string> listWaiting() {
    constexpr std::size_t Most = 256;
    std::vector<PlatEntry> entries;
    std::vector<std::string> names;
    Plat_ListDir(Solo_SoloPath(SoloFolder::NeedsLaps), entries);
    for (const PlatEntry& entry : entries)
        if (names.size() < Most && entry.name.size() > 5 && entry.name.ends_with(".json")) names.push_back(entry.name);
    // The order matters to giveId: of two waiting builds with the same id, the first keeps it and
    // the later one gets the '@' form.
    std::ranges::sort(names);
    return names;
}

// Fallback for a track without a matching package: looks for a .lev and a .vrm file of the
// expected sizes. Digests are not compared.
bool hasLooseFiles(const TrackFilePair& files, const std::string& key) {
    std::vector<PlatEntry> entries;
    const std::string folder = Path_Join(Assets_GetDir(), "tracks/" + key + "/original");
    Plat_ListDir(folder, entries);
    const auto has = [&](const char* extension, u32 bytes) {
        return std::ranges::any_of(entries, [&](const PlatEntry& entry) {
            const PlatStat file = Str_Lower(entry.name).ends_with(extension) ? Plat_Stat(Path_Join(folder, entry.name)) : PlatStat();
            return file.kind == PlatKind::File && file.size == bytes;
        });
    };
    return has(".lev", files.levBytes) && has(".vrm", files.vrmBytes);
}

json locatorOf(const json& descriptor, const Installed* copy) {
    // The descriptor's own locator wins. Otherwise the path of the package's source file decides
    // the kind, and null means that the origin is not known.
    if (descriptor.contains("locator")) return descriptor["locator"];
    if (!copy) return {};
    if (copy->source == "metadata/dedav-source.json" || copy->source == "metadata/seed-source.json") return {{"kind", "dedav"}};
    return copy->source == "metadata/xdelta-source.json" ? json{{"kind", "patch"}} : json();
}

class WaitingTracks {
public:
    explicit WaitingTracks(const std::vector<SoloTrackEntry>& listed) {
        // Tracks that are already listed count first, so a waiting build with the same id gets a
        // longer id or is dropped.
        for (const SoloTrackEntry& track : listed) remember(track);
    }

    void add(const std::string& fileName, std::map<std::string, json>& locators) {
        json descriptor = SoloFolder_ReadDescriptor(SoloFolder::NeedsLaps, fileName);
        const auto files = SoloTracks_ReadLevVrmPins(descriptor);
        if (!files || !SoloTracks_IsPackageDescriptor(descriptor, fileName) || SoloFolder_IsHiddenTrack(descriptor)) return;
        // SoloTracks_AddRelicFiles works on the descriptor itself, so the entry below is built
        // from its result. A Relic Race file gets no entry of its own, since the track's race file
        // carries it.
        if (SoloTracks_AddRelicFiles(descriptor, m_pairs).outcome == RelicRace::IsRelicRace) return;
        SoloTrackEntry track = {.id = Json_Text(descriptor, "id"),
                                .displayName = Json_Text(descriptor, "display_name"),
                                .revision = Json_Text(descriptor, "revision"),
                                .author = Json_Text(descriptor, "author"),
                                .build = SoloFolder_BuildText(SoloFolder_FilesOf(descriptor)),
                                .descriptor = fileName,
                                .needsLaps = true};
        const Installed* const copy = findCopy(*files, track.revision, Json_Text(descriptor, "uuid"));
        // giveId may lengthen the id, so it must run before the id becomes a key in `locators`. A
        // track whose files are found neither in a package nor loose is not listed.
        if (!giveId(track) || !(copy || hasLooseFiles(*files, Json_Text(descriptor, "content_id")))) return;
        locators[track.id] = locatorOf(descriptor, copy);
        remember(track);
        tracks.push_back(std::move(track));
    }

    std::vector<SoloTrackEntry> tracks;

private:
    // Cuts the id at '@' so that all builds of a track share one key, which giveId looks up.
    void remember(const SoloTrackEntry& track) { m_builds.emplace(track.id.substr(0, track.id.find('@')), track.build); }

    // Adds `build` to the id if a listed track with other files has the same id. False: the same files may already be listed.
    bool giveId(SoloTrackEntry& track) const {
        const auto [first, last] = m_builds.equal_range(track.id);
        // Example: with "dune" listed as build A, a waiting "dune" of build B becomes "dune@B",
        // and a second one of build B is refused. An empty build on either side counts as equal,
        // because nothing shows that the files differ.
        if (std::any_of(first, last, [&](const auto& other) { return other.second.empty() || track.build.empty() || other.second == track.build; }))
            return false;
        if (first != last) track.id += '@' + track.build;
        return true;
    }

    // Of several packages with these files and this revision, prefers the one with this uuid. Null: no package has these files and this revision.
    const Installed* findCopy(const TrackFilePair& files, const std::string& revision, const std::string& uuid) const {
        const Installed* found = nullptr;
        // The first match is only a fallback: a later one with the right uuid replaces it. The
        // returned pointer stays valid as long as the object, because m_installed is const.
        for (const Installed& one : m_installed)
            if (one.revision == revision && one.files == files && (!found || one.uuid == uuid)) found = &one;
        return found;
    }

    const std::vector<PinnedTrackRevision> m_pairs = SoloTracks_LoadRelicPairs();
    const std::vector<Installed> m_installed = listInstalled();
    std::multimap<std::string, std::string> m_builds;  // builds that are already listed, by the track's id
};

}  // namespace

std::vector<SoloTrackEntry> SoloImport_ReadWaitingTracks(const std::vector<SoloTrackEntry>& listed, std::map<std::string, json>& locators) {
    const std::vector<std::string> names = listWaiting();
    // Making a WaitingTracks loads the relic pairs and scans the packages, which is not worth
    // doing when nothing waits.
    if (names.empty()) return {};
    WaitingTracks waiting(listed);
    for (const std::string& name : names) waiting.add(name, locators);
    // A plain return would copy the list, as a member is not moved automatically.
    return std::move(waiting.tracks);
}
