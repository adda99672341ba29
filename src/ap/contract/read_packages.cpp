// Reads the records of the seed's custom tracks, and finds out which tracks have a Trophy Race on a pad of their own.
#include "ap/contract/plan_features.h"
#include "ap/contract/plan_sections.h"
#include "tracks/store/known_tracks.h"

// The package's record without what the seed's fill adds to the track.
static std::string describe(const Json& record, const PlanPackage& package) {
    // A record without a fill is written out unchanged; otherwise the work is done on a copy, so
    // the plan's JSON stays as it is.
    if (!record.contains("fill")) return record.dump();
    Json copy = record;
    copy.erase("fill");
    // Time crates in the fill mean that the relic data came with the fill too. Erasing "fill"
    // alone would leave a text that still claims the relic ability.
    if (!package.fill.timeCrates.empty()) {
        copy.erase("relic_targets");
        copy["capabilities"]["relic"] = false;
    }
    return copy.dump();
}

namespace {

class TwinSearch {  // refuses a track that comes twice, also under another name
public:
    void add(const PlanPackage& package) {
        // The chain stops at the first value already known. The later sets then miss this package,
        // which does no harm because the plan is refused.
        bool isNew = m_contentIds.insert(package.contentId).second && m_uuids.insert(package.uuid).second && addFiles(package.files);
        // Relic files go into the same set as the ordinary ones, so a track is also found if its
        // files serve as another track's relic files.
        if (isNew && package.hasRelicFiles) isNew = addFiles(package.relicFiles);
        ContentPlan_Require(isNew, "a track appears twice in the package list");
    }

private:
    // Both hashes form one key, so two tracks may share one of the files but not the pair.
    bool addFiles(const PinnedFiles& files) { return m_files.insert(files.levSha256 + files.vrmSha256).second; }
    std::set<std::string> m_contentIds, m_uuids, m_files;
};

}  // namespace

static void readPackages(ReaderTables& tables) {
    TwinSearch twins;
    std::string_view last;
    for (const Json& record : tables.root["packages"]) {
        const std::string& id = ContentPlan_CheckIdentityText(record.at("id"));
        // The strict comparison refuses a repeated id as well as a wrong order.
        ContentPlan_Require(last < id, "package records are not sorted by id");
        last = id;
        // Taken before the package is appended, so the number is the package's index in
        // plan.packages and packageTexts.
        tables.packageNumbers[id] = static_cast<i32>(tables.plan.packages.size());
        PlanPackage& package = tables.plan.packages.emplace_back(ValidatePackageRecord(record));
        tables.plan.packageTexts.push_back(describe(record, package));
        // Twins are compared by the content id of the record itself; the canonical key replaces it
        // only afterwards.
        twins.add(package);
        package.contentId = KnownTracks_CanonicalKey(package.contentId);
    }
}

static void findTrophyTracks(ReaderTables& tables) {
    for (const auto& [id, entry] : tables.entries) {
        const Json* modes = ContentPlan_Member(*entry, "modes");
        if (entry->at("kind") != "track" || !modes || !modes->is_array()) continue;
        const std::string& track = ContentPlan_CheckIdentityText(entry->at("track_id"));
        const Json* record = RecordIndex_Find(tables.tracks, track);
        const bool hasTrophy = std::find(modes->begin(), modes->end(), "trophy") != modes->end();
        // A track counts if its entry lists the trophy mode, or if its own record passes the test
        // that depends on vekFirst. That makes vekFirst a value that must be set before this runs.
        if (hasTrophy || (record && TrackModes_HasTrophyAndVek(tables.plan.vekFirst, *record))) tables.trophyTracks.insert(track);
    }
}

void PlanSection_Packages(ReaderTables& tables) {
    readPackages(tables);
    findTrophyTracks(tables);
}
