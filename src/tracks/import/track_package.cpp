/*
 * Builds a package from a level's LEV and VRM, together with a JSON record of where they came
 * from. The record names the patch, the base disc and the place in the archive, and then takes
 * details of how the level was cut. The draft has to exist before those details are added, because
 * it supplies the digest of the LEV.
 */
#include "tracks/import/track_package.h"

#include "tracks/import/import_digests.h"
#include "tracks/store/package_draft.h"

#include <nlohmann/json.hpp>

using Json = nlohmann::json;

static Json sourceOf(const ImportedPackage& track, const PatchIdentity& patch, const std::string& sourceUrl) {
    Json source = {{"schema_version", 1},
                   {"provider", "xdelta"},
                   {"patch_sha256", patch.sha256},
                   {"patch_bytes", patch.bytes},
                   {"base_disc_sha256", patch.baseDiscSha256},
                   {"bigfile_index", track.cut.archiveIndex},
                   {"cutter_version", 1}};
    // Leaves an empty text out of the record, so that a reader finds no field instead of an empty
    // one.
    const auto addText = [&source](const char* name, const std::string& text) {
        if (!text.empty()) source[name] = text;
    };
    const bool hasSettings = track.settings.has_value();
    addText("author", track.author);
    addText("descriptor_sha256", patch.descriptorSha256);
    addText("source_url", sourceUrl);
    addText("track_key", track.trackKey.empty() && hasSettings ? track.settings->trackKey : track.trackKey);
    // Indexing creates a null entry, and push_back turns it into an array. With both exclusions
    // the field is ["relic", "vek_tokens"]; with neither it doesn't exist.
    if (hasSettings && track.settings->excludesRelic) source["excluded"].push_back("relic");
    if (hasSettings && track.settings->excludesLetters) source["excluded"].push_back("vek_tokens");
    if (track.titleSource == TitleSource::Player) source["edited_title"] = true;
    if (track.titleSource == TitleSource::Placeholder) source["generated_title"] = true;
    return source;
}

// Adds the normalizer's fields if the cut has a digest of the original LEV, with sizes and digests
// from before and after. The fields about a disc file depend on its path in the same way.
static void addCut(Json& source, const CutLevel& cut, const PackageDraft& draft, std::size_t levBytes) {
    if (!cut.originalLevSha256.empty())
        source.update({{"lev_normalizer_version", 1},
                       {"normalized_lev_bytes", levBytes},
                       {"normalized_lev_sha256", draft.levSha256()},
                       {"original_lev_bytes", cut.originalLevBytes},
                       {"original_lev_sha256", cut.originalLevSha256}});
    if (cut.vrmArchiveIndex) source["vrm_bigfile_index"] = cut.vrmArchiveIndex;
    if (!cut.discFile.empty())
        source["disc_file"] = {{"path", cut.discFile},
                               {"sha256", cut.discFileSha256},
                               {"lev_offset", cut.levOffset},
                               {"map_offset", cut.mapOffset},
                               {"vrm_offset", cut.vrmOffset}};
}

PackageHolder XdeltaImport_BuildTrackPackage(const ImportedPackage& track, std::vector<u8> lev, std::vector<u8> vrm, const PatchIdentity& patch,
                                             const std::string& sourceUrl) {
    // Index 9 gives original/bigfile-9.lev and original/bigfile-9.vrm.
    const std::string path = "original/bigfile-" + std::to_string(track.cut.archiveIndex);
    // Must be read before the move below, after which the vector's size can't be relied on.
    const std::size_t levBytes = lev.size();
    PackageDraft draft(std::move(lev), path + ".lev", std::move(vrm), path + ".vrm");
    Json source = sourceOf(track, patch, sourceUrl);
    addCut(source, track.cut, draft, levBytes);
    draft.add("presentation", "metadata/xdelta-source.json", source);
    // Laps of 0 mean unknown, and then the package gets no race data.
    if (track.settings && track.settings->race.laps) draft.addRace(track.settings->race, track.settings->hasTargets);
    // The UUID's inputs leave out title and version, so building a renamed track again passes the
    // same ones.
    return draft.build(NameUuid_Make(patch.sha256, i32(track.cut.archiveIndex)), track.version, track.title);
}
