/*
 * Checks what a seed pins about its tracks: the level revisions behind its rulings, and the level
 * and texture files of a package. ValidateTrackRulingSources turns the rulings into a
 * TrackRulings, comparing each history with g_communityTables, where an empty table accepts every
 * history. LevPins_FindUnmatched looks a package up in that result, and the two choosing functions
 * build on it to name the level digest that applies. PackagePins_Check works apart from them and
 * shares no state.
 */
#include "ap/contract/level_pins.h"

#include "ap/contract/location_catalogue.h"
#include "ap/contract/plan_records.h"
#include "ap/contract/plan_texts.h"
#include "tracks/runtime/lev_file.h"

#include <algorithm>

namespace {

constexpr i32 NewestRulings = 8;

// True if the seed's list of levels for a track's rulings equals that of the program's table, or if the table doesn't know the track.
bool isKnownHistory(std::string_view packageId, const std::vector<LevelPin>& pins) {
    // Rows are gathered in table order and compared as whole vectors, so the same revisions in
    // another order, or one missing, don't count as equal.
    std::vector<LevelPin> known;
    // The slash after the content id keeps a track "abc" from claiming a package
    // "package/abcd/...".
    for (const TrackRevisionRow& row : g_communityTables.revisions)
        if (packageId.starts_with("package/" + std::string(row.contentId) + "/") || packageId == row.contentId)
            known.push_back({std::string(row.levSha256), std::string(row.revision)});
    return known.empty() || known == pins;
}

std::vector<LevelPin> readReviews(const Json& reviews) {
    std::vector<LevelPin> pins;
    for (const Json& review : reviews) {
        // `is_object` must come first, because `value` throws the JSON library's own error on
        // anything but an object.
        ContentPlan_Require(review.is_object() && review.contains("revision") && ContentPlan_IsDigest(review.value("lev_sha256", Json())),
                            "incomplete or invalid ruling review history");
        const Json& revision = review["revision"];
        // A revision that isn't a string is kept as its JSON text, so the number 3 becomes "3" and
        // can be compared with the text in the table.
        pins.push_back({review["lev_sha256"].get<std::string>(), revision.is_string() ? revision.get<std::string>() : revision.dump()});
    }
    return pins;
}

struct PinForm {
    const char *role, *format;
    i32 mostBytes;
};
// The order is the order demanded of the files: PackagePins_Check pairs `files[i]` with
// `PinForms[i]` and returns the level before the textures.
constexpr PinForm PinForms[] = {{"lev", "vek-lev", MostLevBytes}, {"vrm", "vek-vrm", MostVrmBytes}};

}  // namespace

TrackRulings ValidateTrackRulingSources(const Json& sources) {
    TrackRulings rulings;
    // The field may be absent or true. False is refused, so leaving it out is the one way to have
    // no pickup limits.
    if (const Json* limits = ContentPlan_Member(sources, "pickup_limits")) {
        ContentPlan_CheckRecordFields(sources, {"version", "packages", "pickup_limits"});
        ContentPlan_Require(*limits == true, "pickup limits must be true when present");
        rulings.pickupLimits = true;
    } else {
        ContentPlan_CheckRecordFields(sources, {"version", "packages"});
    }
    rulings.version = ContentPlan_ReadExactInteger(sources["version"], 1, NewestRulings);

    const Json& packages = sources["packages"];
    ContentPlan_Require(packages.is_array() && !packages.empty(), "missing track ruling source packages");
    for (const Json& package : packages) {
        ContentPlan_CheckRecordFields(package, {"package_id", "reviews"});
        const std::string& id = ContentPlan_CheckIdentityText(package["package_id"]);
        // The last key of the map is the package read before, so ids must rise strictly. This
        // refuses a duplicate too, which `emplace` below would silently drop.
        ContentPlan_Require(rulings.pins.empty() || rulings.pins.rbegin()->first < id, "unknown or unordered source package");
        ContentPlan_Require(package["reviews"].is_array(), "invalid ruling review history");
        std::vector<LevelPin> pins = readReviews(package["reviews"]);
        // An empty history passes only if the table has no rows for the track. It is stored all
        // the same, and LevPins_FindUnmatched treats it like a package without rulings.
        ContentPlan_Require(isKnownHistory(id, pins), "incomplete or invalid ruling review history");
        rulings.pins.emplace(id, std::move(pins));
    }
    return rulings;
}

// The returned pointer leads into `rulings`, so it is good only while that object lives and its
// map keeps the entry.
const std::vector<LevelPin>* LevPins_FindUnmatched(const TrackRulings& rulings, const PlanPackage& package) {
    const auto found = rulings.pins.find(package.id);
    if (found == rulings.pins.end() || found->second.empty()) return nullptr;
    const LevelPin own = {package.files.levSha256, package.revision};
    // Digest and revision must both agree: a pin with the package's digest but another revision
    // doesn't count as its own.
    return std::ranges::find(found->second, own) == found->second.end() ? &found->second : nullptr;
}

std::string LevPins_ChooseBy(const TrackRulings& rulings, const PlanPackage& package, const std::function<bool(std::string_view)>& passes) {
    const std::vector<LevelPin>* pins = LevPins_FindUnmatched(rulings, package);
    if (!pins) return package.files.levSha256;
    // Pins are tried in the order of the seed's list, so that order decides if `passes` would
    // accept several.
    const auto pin = std::ranges::find_if(*pins, [&](const LevelPin& candidate) { return passes(candidate.levSha256); });
    return pin == pins->end() ? std::string() : pin->levSha256;
}

// `reviewed` matters only if there are unmatched pins. Otherwise the package's own digest comes
// back, even if it differs from `reviewed`.
std::string LevPins_ChooseFixed(const TrackRulings& rulings, const PlanPackage& package, std::string_view reviewed) {
    return LevPins_ChooseBy(rulings, package, [&](std::string_view level) { return level == reviewed; });
}

PinnedFiles PackagePins_Check(const Json& files, const char* message, std::set<std::string, std::less<>>& digests) {
    ContentPlan_Require(files.is_array() && files.size() == 2, message);
    std::array<std::string, 2> sha256;
    std::array<i32, 2> bytes{};
    for (std::size_t i = 0; i < 2; ++i) {
        const Json& file = files[i];
        const PinForm& form = PinForms[i];
        ContentPlan_CheckRecordFields(file, {"role", "sha256", "bytes", "format", "format_version"});
        const Json& version = file["format_version"];
        // The type is tested as well as the value because the JSON library finds 1.0 equal to 1.
        ContentPlan_Require(file["role"] == form.role && file["format"] == form.format && version.is_number_integer() && version == 1,
                            "package file pin role, format or version mismatch");
        ContentPlan_Require(ContentPlan_IsDigest(file["sha256"]), "package file hash is not 64 lowercase hex characters");
        sha256[i] = file["sha256"].get<std::string>();
        // Digests go in as each file is read, so a refusal at the second file leaves the first
        // one's digest in the caller's set.
        digests.insert(sha256[i]);
        bytes[i] = ContentPlan_ReadExactInteger(file["bytes"], 1, form.mostBytes);
    }
    return {sha256[0], sha256[1], bytes[0], bytes[1]};
}
