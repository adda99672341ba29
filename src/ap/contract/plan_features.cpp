/*
 * Answers questions about a plan by searching its JSON; nothing is kept between calls. Required
 * features decide which encounters are kept, and `Plan_ReachableEntries` follows the pads and the
 * kept encounters to their entries. Its result points into `plan`, which must outlive it and stay
 * unchanged.
 */
#include "ap/contract/plan_features.h"

#include "ap/contract/location_catalogue.h"
#include "core/refusal.h"

#include <algorithm>
#include <nlohmann/json.hpp>

// A value of the wrong type is no match here and doesn't throw.
static bool holds(const Json& list, std::string_view text) {
    return list.is_array() &&
           std::ranges::any_of(list, [&](const Json& element) { return element.is_string() && element.get_ref<const std::string&>() == text; });
}

bool Plan_RequiresFeature(const Json& plan, std::string_view name) {
    const auto features = plan.find("required_features");
    return features != plan.end() && holds(*features, name);
}
bool Plan_RequiresRepeatablePickups(const Json& plan) { return Plan_RequiresFeature(plan, "repeatable_pickups_v1"); }
bool Plan_RequiresFinalOnlyVenue(const Json& plan) { return Plan_RequiresFeature(plan, "final_only_venue_v1"); }

bool TrackModes_HasTrophyAndVek(bool vekFirst, const Json& track) {
    const auto modes = track.find("modes");
    return vekFirst && modes != track.end() && holds(*modes, "trophy") && holds(*modes, "vek");
}

// Only two encounters can drop out, each through a feature of its own; any other id is kept.
bool Encounter_IsKept(const Json& plan, const Json& encounter) {
    const std::string& id = encounter.at("id").get_ref<const std::string&>();
    if (id == "encounter/garage:4/0") return !Plan_RequiresRepeatablePickups(plan);
    return id != "encounter/garage:4/1" || !Plan_RequiresFinalOnlyVenue(plan);
}

std::map<std::string, const Json*> Plan_ReachableEntries(const Json& plan) {
    std::map<std::string, const Json*> entries, reached;
    for (const Json& entry : plan.at("entries")) entries.emplace(entry.at("id").get<std::string>(), &entry);
    // `always` is set for encounters: a boss's entry counts whatever its kind and modes. An entry
    // named by a pad must be a cup or have one of the two modes, so a track with only a relic race
    // is left out.
    const auto reach = [&](const Json& id, bool always) {
        const auto found = entries.find(id.get<std::string>());
        Refuse_If(found == entries.end(), "a pad or an encounter names no entry");
        const Json& entry = *found->second;
        const std::string& kind = entry.at("kind").get_ref<const std::string&>();
        const bool isRace = kind == "cup" || (kind == "track" && (holds(entry.at("modes"), "trophy") || holds(entry.at("modes"), "vek")));
        // If several pads lead to the same entry, the map keeps it once.
        if (always || isRace) reached.insert(*found);
    };
    for (const Json& pad : plan.at("pads"))
        if (!pad.at("entry_id").is_null()) reach(pad.at("entry_id"), false);
    for (const Json& encounter : plan.at("encounters"))
        if (Encounter_IsKept(plan, encounter)) reach(encounter.at("entry_id"), true);
    return reached;
}

std::set<std::string> KestraTrack_FindTracks(const Json& plan) {
    // Gives the digest of the first file with this role as a view into the plan's own text, or an
    // empty view if no file has the role.
    const auto fileOf = [](const Json& package, std::string_view role) -> std::string_view {
        for (const Json& file : package.at("files"))
            if (file.at("role") == role) return file.at("sha256").get_ref<const std::string&>();
        return {};
    };
    std::set<std::string> packages, tracks;
    // Both files must match as a pair. The tracks are then found through their package, so their
    // own ids don't matter.
    for (const Json& package : plan.at("packages"))
        if (KnownTracks_IsPairOf(g_communityTables.kestraPairs, fileOf(package, "lev"), fileOf(package, "vrm")))
            packages.insert(package.at("id").get<std::string>());
    for (const Json& track : plan.at("tracks"))
        if (packages.contains(track.value("package_id", ""))) tracks.insert(track.at("id").get<std::string>());
    return tracks;
}
