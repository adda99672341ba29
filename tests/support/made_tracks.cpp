/*
 * Generates track packages with the `testdisc` program and describes them as a track service and a
 * publisher would. `MadeTracks` loads and verifies the packages once, and `MadeTrack_AtTheService`
 * copies one of them into a `PeerTrack`. The registry and the consent list are both built from
 * such tracks and name them by the same key.
 */
#include "tests/support/made_tracks.h"

#include "tests/support/places.h"

#include <algorithm>
#include <cstdlib>

using nlohmann::json;

const std::vector<PackageHolder>& MadeTracks() {
    // Runs at the first call only. A failure is kept too: later calls return the same empty list
    // without another try.
    static const std::vector<PackageHolder> tracks = [] {
        const ScratchFolder folder;
        const std::string packages = folder / "packages";
        std::vector<PackageHolder> made;
        // The single quotes allow spaces in the paths, but a path must not contain a single quote
        // itself.
        if (std::system(("'" + Places_Program("testdisc").string() + "' --packages '" + packages + "' >/dev/null").c_str()) != 0) return made;
        for (const auto& entry : std::filesystem::directory_iterator(packages))
            made.push_back(PackageFolder_LoadVerified(std::filesystem::absolute(entry.path()).string(), entry.path().filename().string()));
        // A folder is listed in no particular order. Sorting by title gives each index the same
        // track in every run.
        std::ranges::sort(made, {}, [](const PackageHolder& package) { return package->manifest.title; });
        return made;
    }();
    return tracks;
}

PeerTrack MadeTrack_AtTheService(int number) {
    // `at` throws if the number is too high or the generator failed.
    const VerifiedPackage& package = *MadeTracks().at(std::size_t(number));
    const auto bytes = [&](const char* role) { return std::vector<u8>(package.file(role).begin(), package.file(role).end()); };
    return {.id = number + 1, .name = package.manifest.title, .lev = bytes("lev"), .vrm = bytes("vrm"), .sca = SmallSca()};
}

// Track ids start at 1 and keys at 0, so id 1 has the key "made-track-0".
static std::string keyOf(const PeerTrack& track) { return "made-track-" + std::to_string(track.id - 1); }

json MadeTracks_Registry(const std::vector<PeerTrack>& tracks) {
    json rows = json::array();
    for (const PeerTrack& track : tracks) {
        // The hash and size come from the bytes that the track holds now, so a test can change a
        // track first and still get a matching entry.
        const auto file = [](const std::vector<u8>& data) { return json{{"sha256", Sha256_Hex(data)}, {"size", data.size()}}; };
        const json downloads = {{{"kind", "lev"}, {"download_id", track.levId()}}, {{"kind", "vrm"}, {"download_id", track.vrmId()}}};
        const json revision = {{"revision", track.version},
                               {"files", {{"lev", file(track.lev)}, {"vrm", file(track.vrm)}}},
                               {"hash_state", "verified"},
                               {"provenance", {{"dedav_downloads", downloads}}}};
        rows.push_back(
            {{"track_key", keyOf(track)}, {"display_title", track.name}, {"revisions", {revision}}, {"provenance", {{"dedav", {{"track_id", track.id}}}}}});
    }
    return {{"schema_version", 1}, {"tracks", rows}};
}

json MadeTracks_Consent(const std::vector<PeerTrack>& tracks) {
    json rows = json::array();
    // Every given track is granted. To test a track without consent, leave it out of `tracks`.
    for (const PeerTrack& track : tracks) rows.push_back({{"track_key", keyOf(track)}, {"client_listing", {{"status", "granted"}}}});
    return {{"format", 1}, {"authors", json::array()}, {"tracks", rows}};
}
