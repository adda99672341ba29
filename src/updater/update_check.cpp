/*
 * Asks for the latest release and decides whether to offer it to the player. The worker fetches
 * the JSON answer, passes it through the strict parser to the release check, and compares the tag
 * found there with the running version and the declined one. It ends with either a status that
 * gives the reason or an offer, both marked with the job's generation.
 */
#include "updater/update_check.h"

#include "core/json_bounded.h"
#include "core/refusal.h"
#include "platform/plat.h"
#include "tracks/store/manifest_fields.h"
#include "updater/release_http.h"
#include "updater/updater_work.h"
#include <nlohmann/json.hpp>
#include <set>

using nlohmann::json;

static constexpr std::size_t LongestAnswer = 1 << 20;

bool UpdateCheck_ParseStrictJson(std::string_view text, json& value) {
    constexpr JsonRules Rules = {128, "nested too deep", "a member has two values"};
    // Null stands for failure here: a text above the limit becomes null without being parsed, and
    // the JSON text `null` is refused too.
    value = Refusal_Catch(nullptr, [&] { return text.size() > LongestAnswer ? json() : Manifest_ParseGuarded(text, Rules); });
    return !value.is_null();
}

static bool isComplete(const std::set<std::string>& assets, const std::string& tag) {
    bool complete = assets.contains("manifest.json") && assets.contains("manifest.json.minisig");
    // One missing archive hides the release on every platform, not just on its own.
    for (int platform = 0; platform < UpdatePlatforms; ++platform) complete &= assets.contains(UpdateFiles_ArchiveName(tag, platform));
    return complete;
}

bool UpdateCheck_ParseRelease(std::string_view answer, std::string& tag) {
    json release;
    if (!UpdateCheck_ParseStrictJson(answer, release)) return false;
    const std::string name = Json_Text(release, "tag_name");
    std::set<std::string> assets;
    for (const json& asset : Json_Member(release, "assets")) assets.insert(Json_Text(asset, "name"));
    const bool isPublic = Json_Member(release, "draft") == false && Json_Member(release, "prerelease") == false;
    if (!isPublic || !UpdateFiles_IsReleaseTag(name) || !isComplete(assets, name)) return false;
    // Written only after all checks, so a refused release leaves the caller's tag as it was.
    tag = name;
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
    // Whole minutes: 119999 ms gives 1 and 120000 ms gives 2, so checks within one minute pass the
    // same number.
    const std::string address = Updater_LatestReleaseUrl(static_cast<u64>(Plat_WallMs()) / 60000);
    if (!Updater_FetchRelease(address, LongestAnswer, job.generation, {}, answer, error)) return report("check failed: " + error);
    if (!UpdateCheck_ParseRelease(Text_Of(answer), tag)) return report("latest release is not updater-visible");
    if (!UpdateFiles_ShouldOffer(tag, job.runningVersion, job.version)) return report(noOfferText(tag, job));
    Updater_SetOffer(job.generation, tag);
}
