/*
 * Turns the JSON text of a pack descriptor into checked settings, and throws at the first thing
 * that is wrong. The text is parsed within a size limit, then the root is checked for unknown
 * fields, version and patch, and then each track is read on its own. Small readers for text and
 * numbers carry the limits and the reasons for a refusal. Optional fields that are absent leave
 * the defaults, which stand for "not given".
 */
#include "tracks/import/pack_descriptor.h"

#include "core/digest.h"
#include "core/json_bounded.h"
#include "core/refusal.h"
#include "tracks/refused_file.h"
#include "tracks/store/track_title.h"

#include <algorithm>
#include <initializer_list>
#include <nlohmann/json.hpp>

using Json = nlohmann::json;

static constexpr std::size_t MostTracks = 256;
// Both limits fit into an i32, which `numberOf` relies on when it converts a checked number.
static constexpr u32 MostLaps = 7, MostTicks = 3600 * 960;

// Also serves as the type check: the callers read members only after this has made sure that the
// value is an object. A misspelt field is refused instead of being ignored.
static void checkMembers(const Json& value, std::initializer_list<std::string_view> names, const std::string& what) {
    constexpr std::size_t ShownBytes = 32;
    if (!value.is_object()) throw Refusal(what + " must be an object");
    for (const auto& [name, member] : value.items())
        if (std::ranges::find(names, name) == names.end()) throw Refusal(what + " has unknown field " + std::string(Utf8_Cut(name, ShownBytes)));
}

// A missing member gives an empty text, but a member that is present and empty is refused. So an
// empty result can only mean "not given". `most` counts bytes, not characters.
static std::string textOf(const Json& object, const char* name, std::size_t most) {
    const auto value = object.find(name);
    if (value == object.end()) return "";
    if (!value->is_string()) throw Refusal(std::string(name) + " must be text");
    const std::string& text = value->get_ref<const std::string&>();
    // The cast to u8 matters where char is signed: without it, the bytes of non-ASCII UTF-8 would
    // be negative, count as less than 0x20 and be refused.
    const bool isClean = std::ranges::none_of(text, [](char c) { return u8(c) < 0x20 || c == 0x7F; });
    if (text.empty() || text.size() > most || !isClean) throw Refusal(std::string(name) + " is empty, too long or has control characters");
    return text;
}

static i32 numberOf(const Json& object, const char* name, u32 most, const char* refusal) {  // throws `refusal` unless the member is a number from 1 to `most`
    const auto value = object.find(name);
    // The parser stores whole numbers without a sign as unsigned, so -1, 2.0 and "2" already fail
    // the type test. The comparisons run only after it, and a missing member never gets
    // dereferenced.
    const bool isNumber = value != object.end() && value->is_number_unsigned() && *value >= 1u && *value <= most;
    Refuse_If(!isNumber, refusal);
    return value->get<i32>();
}

static void readTargets(const Json& targets, TrackRaceData& race) {
    constexpr const char* Missing = "relic_targets needs sapphire, gold and platinum ticks";
    checkMembers(targets, {"sapphire", "gold", "platinum"}, "relic_targets");
    race.sapphire = numberOf(targets, "sapphire", MostTicks, Missing);
    race.gold = numberOf(targets, "gold", MostTicks, Missing);
    race.platinum = numberOf(targets, "platinum", MostTicks, Missing);
    // The check needs all three times, so it has to follow the last assignment.
    Refuse_If(!race.hasTargets(), "relic_targets must be faster from sapphire to platinum");
}

static void readExcluded(const Json& excluded, PackTrackSettings& track) {
    // An empty list is fine and excludes nothing. The same name twice sets the same flag again,
    // but a third entry is refused whatever it says.
    Refuse_If(!excluded.is_array() || excluded.size() > 2, "excluded must be a list");
    for (const Json& name : excluded) {
        Refuse_If(name != "relic" && name != "vek_tokens", "excluded takes relic and vek_tokens");
        (name == "relic" ? track.excludesRelic : track.excludesLetters) = true;
    }
}

static PackTrackSettings readTrack(const Json& entry) {
    checkMembers(entry, {"title", "author", "laps", "relic_targets", "excluded", "version", "track_key"}, "Descriptor track");
    PackTrackSettings track = {.title = textOf(entry, "title", 640),
                               .author = textOf(entry, "author", 80),
                               .version = textOf(entry, "version", 64),
                               .trackKey = textOf(entry, "track_key", 64)};
    Refuse_If(!track.trackKey.empty() && !TrackKey_IsWellFormed(track.trackKey), "track_key must be a registry track key");
    // `numberOf` refuses a missing member, so the optional field is tested first. Without it, laps
    // stay 0, which means "not given".
    if (entry.contains("laps")) track.race.laps = numberOf(entry, "laps", MostLaps, "laps must be 1 to 7");
    if (entry.contains("relic_targets")) {
        readTargets(entry["relic_targets"], track.race);
        track.hasTargets = true;
    }
    if (entry.contains("excluded")) readExcluded(entry["excluded"], track);
    return track;
}

static i32 archiveIndexOf(const std::string& name) {
    constexpr std::size_t MostDigits = 4;
    // Each index has just one accepted spelling: "0" and "12" pass, "012" doesn't. So two
    // different keys can't lead to the same entry of the map. With four digits at most,
    // `std::stoi` can neither overflow nor throw.
    const bool isNumber = !name.empty() && name.size() <= MostDigits && name.find_first_not_of("0123456789") == name.npos && (name[0] != '0' || name == "0");
    Refuse_If(!isNumber, "Descriptor track keys are BIGFILE indexes");
    return std::stoi(name);
}

PackDescriptor PackDescriptor_Read(std::string_view text, std::string_view patchSha256) {
    const auto document = Json_ParseBounded(text, MostDescriptorBytes);
    Refuse_If(!document, "it is not valid JSON");
    const Json& root = *document;
    checkMembers(root, {"descriptor_version", "patch_sha256", "pack_title", "pack_author", "source_url", "tracks"}, "Descriptor");
    // A missing member reads as null, which differs from 1, so the version can't be left out. The
    // same goes for the patch's checksum below.
    Refuse_If(root.value("descriptor_version", Json()) != 1, "Unsupported descriptor version");
    Refuse_If(root.value("patch_sha256", Json()) != std::string(patchSha256), "Descriptor is for another patch");
    PackDescriptor pack = {.sha256 = Sha256_Hex(Bytes_Of(text)),
                           .title = textOf(root, "pack_title", 160),
                           .author = textOf(root, "pack_author", 80),
                           .sourceUrl = textOf(root, "source_url", 512),
                           .tracks = {}};
    const Json tracks = root.value("tracks", Json());
    Refuse_If(!tracks.is_object() || tracks.size() > MostTracks, "Descriptor needs a tracks object");
    // A wrong key or entry refuses the whole descriptor, not just this track. The label names the
    // track in question.
    for (const auto& [name, entry] : tracks.items()) Refusal_At("track " + name, [&] { pack.tracks[archiveIndexOf(name)] = readTrack(entry); });
    return pack;
}
