/*
 * Turns JSON from the track service and the repository into checked values. Readers of required
 * fields throw on bad input, while permission and target times fall back to "not stated" or to no
 * change. The media readers build on the integer and checksum readers, and the search for music
 * builds on the reader of a download. `find` lets optional fields be missing at any level without
 * an exception.
 */
#include "tracks/service/service_records.h"

#include "core/digest.h"
#include "core/json_bounded.h"
#include "core/publisher_settings.h"
#include "core/refusal.h"
#include "core/text.h"
#include "tracks/store/manifest_fields.h"
#include "tracks/store/package_texts.h"

#include <algorithm>
#include <limits>
#include <set>

using Json = nlohmann::json;

Json ServiceJson_Parse(const std::vector<u8>& body) {
    auto value = Json_ParseBounded({reinterpret_cast<const char*>(body.data()), body.size()}, body.size());
    Refuse_If(!value, "The answer is not valid JSON");
    return std::move(*value);
}

// The bounds are compared on the JSON value, before the conversion to i32. Converted first,
// 4294967297 would wrap to 1 and pass. A fraction such as 3.0 is refused, too.
i32 DedavJson_ReadSourceInteger(const Json& value, i32 most) {
    const bool isInBounds = value.is_number_integer() && value >= 1 && value <= most;
    Refuse_If(!isInBounds, "Invalid Dedav source integer");
    return value.get<i32>();
}

// `longest` counts bytes of UTF-8, not characters, so a title in a non-Latin script reaches its
// limit with fewer letters.
static std::string readDisplayText(const Json& value, std::size_t longest, bool mayBeEmpty) {
    Refuse_If(!value.is_string(), "Invalid Dedav display text");
    const std::string& text = value.get_ref<const std::string&>();
    Refuse_If((text.empty() && !mayBeEmpty) || text.size() > longest || !Text_IsPrintable(text), "Dedav display text exceeds supported bounds");
    return text;
}
std::string DedavJson_ReadTitleText(const Json& value) { return readDisplayText(value, 640, false); }
std::string DedavJson_ReadVersionText(const Json& value) { return readDisplayText(value, 64, false); }
std::string DedavJson_ReadAuthorText(const Json& value, bool mayBeEmpty) { return readDisplayText(value, 80, mayBeEmpty); }

std::string DedavJson_ReadPinText(const Json& value, const char* sentence) {
    const std::string& text = value.get_ref<const std::string&>();
    Refuse_If(!Text_IsHexOfLength(text, 64), sentence);
    return text;
}

// Unlike a source integer, a checksum may be 0, and it may use all 32 bits.
static u32 readCrc32(const Json& value, const char* sentence) {
    const bool isInBounds = value.is_number_integer() && value >= 0 && value <= std::numeric_limits<u32>::max();
    Refuse_If(!isInBounds, sentence);
    return value.get<u32>();
}

u32 DedavJson_ReadModeTags(const Json& value) {
    // The position of a name gives its bit, so the order must match the constants of `DedavMode`:
    // "relic_race" is at index 2 and gives 1 << 2 = 0x4. The tags "arcade" and "relic_race"
    // together give 0x5.
    static constexpr std::string_view Known[] = {"arcade", "time_trial", "relic_race", "vek_challenge", "crystal_challenge", "battle"};
    Refuse_If(!value.is_array() || value.size() > 16, "Invalid Dedav mode tags");
    u32 modes = 0;
    std::set<std::string> unknown;
    for (const Json& tag : value) {
        Refuse_If(!tag.is_string(), "Invalid Dedav mode name");
        const std::string& name = tag.get_ref<const std::string&>();
        const auto known = std::find(std::begin(Known), std::end(Known), name);
        if (known == std::end(Known)) {
            // An unknown tag sets no bit, but it counts towards the limit of 16, and a repeated
            // one is refused like a repeated known tag.
            Refuse_If(!unknown.insert(name).second, "Duplicate Dedav mode tag");
            continue;
        }
        const u32 bit = 1u << (known - std::begin(Known));
        Refuse_If(modes & bit, "Unknown or duplicate Dedav mode tag");
        modes |= bit;
    }
    return modes;
}

// The pointer leads into `object`, so it is valid only while that document lives and isn't
// changed.
static const Json* find(const Json& object, const char* name) {
    if (!object.is_object()) return nullptr;
    const auto found = object.find(name);
    return found == object.end() ? nullptr : &*found;
}

static bool isTrue(const Json* value) { return value && value->is_boolean() && value->get<bool>(); }

// `public_non_profit` counts only if `specified` is true. A missing field or one of the wrong type
// gives NotStated instead of an exception.
DedavPermission DedavPermission_Get(const Json& track) {
    const Json* permissions = find(track, "permissions");
    if (!permissions || !isTrue(find(*permissions, "specified"))) return DedavPermission::NotStated;
    const Json* use = find(*permissions, "public_non_profit");
    if (!use || !use->is_boolean()) return DedavPermission::NotStated;
    return use->get<bool>() ? DedavPermission::Allowed : DedavPermission::Refused;
}

void DedavTargetTimes_Read(const Json& track, TrackRaceData& race) {
    constexpr i32 MostHundredths = 359999;
    const Json* times = find(track, "target_times");
    if (!times || !times->is_array()) return;
    // Times are collected in a copy, so each early return below leaves `race` as it was.
    TrackRaceData read = race;
    read.sapphire = read.gold = read.platinum = 0;
    const std::pair<const char*, i32*> kinds[] = {{"relic_sapphire", &read.sapphire}, {"relic_gold", &read.gold}, {"relic_platinum", &read.platinum}};
    for (const Json& entry : *times) {
        const Json* kind = find(entry, "kind");
        const auto wanted = std::find_if(std::begin(kinds), std::end(kinds), [&](const auto& known) { return kind && *kind == known.first; });
        if (wanted == std::end(kinds)) continue;
        const Json* time = find(entry, "time");
        // A filled slot means that the kind appears twice, which discards all the times, as does a
        // bad time. The next line turns hundredths of a second into units of 1/960 second, rounded
        // up: 1 becomes (96 + 9) / 10 = 10, and 6000 (one minute) becomes 57600. The result is at
        // least 10, so 0 can stand for an empty slot. The largest product, about 34.6 million,
        // fits in an i32.
        if (*wanted->second || !time || !time->is_number_integer() || *time < 1 || *time > MostHundredths) return;
        *wanted->second = (time->get<i32>() * 96 + 9) / 10;
    }
    if (read.hasTargets()) race = read;
}

// Leaves `path` empty, so the file doesn't count as hosted until the caller sets a path.
DedavMediaFile DedavMediaFile_ReadPinnedFile(const Json& entry) {
    DedavMediaFile file;
    file.size = DedavJson_ReadSourceInteger(entry.at("bytes"), MostTrackFileBytes);
    file.crc32 = readCrc32(entry.at("crc32"), "Invalid track checksum");
    if (const Json* sha256 = find(entry, "sha256")) {
        file.sha256 = DedavJson_ReadPinText(*sha256, "Invalid track SHA-256");
        Refuse_If(!Hex64_IsLowerDigest(file.sha256), "Invalid track SHA-256");
    }
    return file;
}

// Track 12, version 3 and download 345 give "/api/v3/tracks/12/downloads/345".
std::string DedavMediaFile_Path(i32 trackId, int apiVersion, i32 id) {
    return "/api/v" + std::to_string(apiVersion) + "/tracks/" + std::to_string(trackId) + "/downloads/" + std::to_string(id);
}

DedavMediaFile DedavMediaFile_ReadDownload(const Json& row, i32 trackId, int apiVersion) {
    DedavMediaFile file;
    file.id = DedavJson_ReadSourceInteger(row.at("id"), std::numeric_limits<i32>::max());
    const Json &url = row.at("download_url"), &size = row.at("file_size");
    if (url.is_null() && size == 0) return file;  // the service lists the file, but offers no download
    file.size = DedavJson_ReadSourceInteger(size, MostTrackFileBytes);
    file.crc32 = readCrc32(row.at("crc32_hash"), "Invalid Dedav media checksum");

    std::string_view path = url.get_ref<const std::string&>();
    // The address may be absolute or only a path. `base` has no slash at its end, so what remains
    // after the cut still begins with one and can be compared with the expected path.
    const std::string base = "https://" + std::string(Publisher::TrackServiceHost);
    if (path.starts_with(base)) path.remove_prefix(base.size());
    Refuse_If(path != DedavMediaFile_Path(trackId, apiVersion, file.id), "Dedav media URL does not match its source identity");
    file.path = path;
    const Json* sha256 = find(row, "sha256_hash");
    // A missing or malformed hash leaves `sha256` empty, that is, unknown.
    // `DedavMediaFile_ReadPinnedFile` refuses a malformed one instead.
    if (sha256 && sha256->is_string() && Hex64_IsLowerDigest(sha256->get_ref<const std::string&>())) file.sha256 = *sha256;
    return file;
}

DedavMediaFile DedavMediaFile_FindCurrentMusic(const Json& downloads, i32 trackId, int apiVersion, const std::string* version) {
    if (!downloads.is_array() || trackId <= 0) return {};
    const auto isWanted = [&](const Json& row) {
        const Json *type = find(row, "type"), *rowVersion = find(row, "version");
        return isTrue(find(row, "is_current")) && type && *type == "sca" && (!version || (rowVersion && *rowVersion == *version));
    };
    DedavMediaFile found;
    for (const Json& row : downloads) {
        if (!isWanted(row)) continue;
        DedavMediaFile file = DedavMediaFile_ReadDownload(row, trackId, apiVersion);
        const bool fits = file.size >= 1 && file.size <= MostMusicBytes;
        // With version 2, one wanted row that is too large or not hosted ends the search without
        // music. Other versions skip such a row: of two rows with sizes 0 and 5000, version 3
        // returns the second, version 2 nothing. Two fitting rows give nothing in either case,
        // because the choice would be ambiguous.
        if (!fits && apiVersion != 2) continue;
        if (!fits || found.id) return {};
        found = std::move(file);
    }
    return found;
}
