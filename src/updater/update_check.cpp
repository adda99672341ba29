#include "updater/update_check.h"

#include "core/json_bounded.h"
#include "platform/plat.h"
#include "updater/release_http.h"
#include "updater/updater_work.h"
#include <nlohmann/json.hpp>
#include <set>

using nlohmann::json;

static constexpr std::size_t LongestAnswer = 1 << 20;

static bool hasDoubleNames(std::string_view text) {
    std::vector<std::set<std::string>> names;  // member names of each open object
    bool found = false;
    const auto look = [&](int, json::parse_event_t event, json& value) {
        if (event == json::parse_event_t::object_start) names.emplace_back();
        if (event == json::parse_event_t::object_end) names.pop_back();
        if (event == json::parse_event_t::key) found |= !names.back().insert(value.get<std::string>()).second;
        return true;
    };
    return json::parse(text, look, false).is_discarded() || found;
}

bool UpdateCheck_ParseStrictJson(std::string_view text, json& value) {
    auto parsed = Json_ParseBounded(text, LongestAnswer);
    if (!parsed || hasDoubleNames(text)) return false;
    value = std::move(*parsed);
    return true;
}

static bool isFalse(const json& object, const char* name) {
    const auto member = object.find(name);
    return member != object.end() && member->is_boolean() && !member->get<bool>();
}

static std::set<std::string> assetNames(const json& assets) {
    std::set<std::string> names;
    for (const json& asset : assets)
        if (asset.is_object() && asset.contains("name") && asset["name"].is_string()) names.insert(asset["name"].get<std::string>());
    return names;
}

static bool isComplete(const std::set<std::string>& assets, const std::string& tag) {
    bool complete = assets.contains("manifest.json") && assets.contains("manifest.json.minisig");
    for (int platform = 0; platform < UpdatePlatforms; ++platform) complete &= assets.contains(UpdateFiles_ArchiveName(tag, platform));
    return complete;
}

bool UpdateCheck_ParseRelease(std::string_view answer, std::string& tag) {
    json release;
    if (!UpdateCheck_ParseStrictJson(answer, release) || !release.is_object() || !isFalse(release, "draft") || !isFalse(release, "prerelease")) return false;
    const auto name = release.find("tag_name"), assets = release.find("assets");
    if (name == release.end() || !name->is_string() || assets == release.end() || !assets->is_array()) return false;
    const std::string found = name->get<std::string>();
    if (!UpdateFiles_IsReleaseTag(found) || !isComplete(assetNames(*assets), found)) return false;
    tag = found;
    return true;
}

static std::string noOfferText(const std::string& tag, const UpdateJob& job) {
    const std::string declined = UpdateFiles_IsReleaseTag(job.version) ? ", declined " + job.version : "";
    return "no newer release to offer (latest " + tag + ", running " + job.runningVersion + declined + ")";
}

void UpdateCheck_Worker(const UpdateJob& job) {
    const auto report = [&](const std::string& message) { Updater_SetStatus(job.generation, UpdaterState::NoUpdate, message, -1); };
    std::vector<u8> answer;
    std::string error, tag;
    const std::string address = Updater_LatestReleaseUrl(static_cast<u64>(Plat_WallMs()) / 60000);
    if (!Updater_FetchRelease(address, LongestAnswer, job.generation, {}, answer, error)) return report("check failed: " + error);
    if (!UpdateCheck_ParseRelease(Text_Of(answer), tag)) return report("latest release is not updater-visible");
    if (!UpdateFiles_ShouldOffer(tag, job.runningVersion, job.version)) return report(noOfferText(tag, job));
    Updater_SetOffer(job.generation, tag);
}
