/*
 * Explains why a room's seed can't be played, as a short upper-case message and as a longer line
 * for the log. Versions are looked up in the slot data and its `vek_options`, and pass through
 * Version_Normalize before they may appear in the message. The message uses the most exact hint
 * available: the room's version, then a release whose names have the same checksum, then a general
 * request to ask the host. The log line instead shows the metadata as found, only shortened.
 */
#include "ap/session/slot_data_text.h"
#include "core/json_bounded.h"
#include "core/publisher_settings.h"
#include "core/text.h"
#include "core/types.h"
#include "core/version.h"
#include <algorithm>
#include <nlohmann/json.hpp>

using json = nlohmann::json;

namespace {

constexpr std::size_t LongestVersion = 31, LongestOldBuild = 20;  // bytes; a longer text counts as no version
// bytes; if the version of the room or of this program is at least so long, the words around that version are shorter, so that the line fits
constexpr std::size_t RoomTextLimit = 18, OwnTextLimit = 19;
constexpr i64 FirstModernSchema = 18;

bool isWordCharacter(char c) { return Str_IsDigit(c) || (c >= 'A' && c <= 'Z'); }

// Removes a number from the front, or leaves the text as it is and returns false. "0" and "10" are
// accepted, "01" is not. The digits are never converted, so a long number can't overflow.
bool takeNumber(std::string_view& text) {
    const std::size_t digits = std::min(text.find_first_not_of("0123456789"), text.size());
    if (digits == 0 || (digits > 1 && text[0] == '0')) return false;
    text.remove_prefix(digits);
    return true;
}

bool takeDot(std::string_view& text) {
    if (!text.starts_with('.')) return false;
    text.remove_prefix(1);
    return true;
}

// Expects upper-case text. "BETA--2" fails at the second hyphen, because no word precedes it;
// "BETA-" and an empty text fail at the end.
bool isSuffix(std::string_view text) {  // true for words with single dots or hyphens between them, for example "BETA-2.1"
    bool wordBefore = false;
    for (const char c : text) {
        const bool isWord = isWordCharacter(c);
        if (!isWord && (!wordBefore || (c != '.' && c != '-'))) return false;
        wordBefore = isWord;
    }
    return wordBefore;
}

bool isVersion(std::string_view text) {
    for (int part = 0; part < 3; ++part)
        if ((part > 0 && !takeDot(text)) || !takeNumber(text)) return false;
    // A dot after the third number is already removed here, so "1.2.3." must fail instead of
    // passing as "1.2.3".
    if (takeDot(text) && !takeNumber(text)) return false;
    return text.empty() || (text[0] == '-' && isSuffix(text.substr(1)));
}

// The result is an object or null, so callers can look up members without checking the type. The
// null value is static because a reference to it is returned.
const json& optionsOf(const json& slotData) {
    static const json none;
    const json& options = Json_Member(slotData, "vek_options");
    return options.is_object() ? options : none;
}

bool has(const json& object, const char* name) { return object.is_object() && object.contains(name); }

// The first text that isn't empty decides, even if it is no valid version: with "dev" in the slot
// data the result is empty, whatever the options say. The world's version counts as a build only
// if it has a hyphen, as in "1.2.3-BETA".
std::string buildOf(const json& slotData, std::size_t longest) {
    const json& options = optionsOf(slotData);
    const std::string world = Json_Text(options, "world_version");
    for (const std::string& build : {Json_Text(slotData, "build_version"), Json_Text(options, "build_version"), world.find('-') == world.npos ? "" : world})
        if (!build.empty()) return Version_Normalize(build, longest);
    return {};
}

bool isModernSchema(const json& object) {
    const json& schema = Json_Member(object, "schema_version");
    // Unsigned numbers are compared as such, because one above the range of i64 could turn
    // negative and seem old. Fractions and texts count as not modern.
    return schema.is_number_unsigned() ? schema.get<u64>() >= u64(FirstModernSchema) : schema.is_number_integer() && schema.get<i64>() >= FirstModernSchema;
}

// Chooses the kind of message: current worlds are described by both versions, older ones by the
// client to use.
bool isCurrent(const json& slotData) { return has(slotData, "content_plan") || has(optionsOf(slotData), "content_plan") || SlotData_IsModernWorld(slotData); }

std::string generatedWith(const std::string& world) {
    // The first character of ReleaseVersion is dropped, since a version must begin with a digit to
    // be accepted.
    std::string own = Version_Normalize(std::string_view(ReleaseVersion).substr(1), LongestVersion);
    if (own.empty()) own = "UNKNOWN";
    if (world == own) return "THIS SEED CAN'T BE PLAYED.";  // the version is the same, so the problem is something else
    // Each side is shortened by itself. With 17 and 18 bytes the long words give 15 + 17 + 16 + 18
    // + 1 = 67 bytes; with 31 bytes on both sides the short words give 11 + 31 + 13 + 31 + 1 = 87.
    return (world.size() >= RoomTextLimit ? "ROOM BUILD " : "GENERATED WITH ") + world + (own.size() >= OwnTextLimit ? ". THIS BUILD " : ". THIS BUILD IS ") +
           own + ".";
}

json inShort(const json& value) {  // for the log: cuts long texts, and names only the type of lists and objects
    constexpr std::size_t Longest = 100;
    if (value.is_structured()) return value.type_name();
    return value.is_string() ? json(Utf8_Cut(value.get_ref<const std::string&>(), Longest)) : value;
}

}  // namespace

std::string Version_Normalize(std::string_view text, std::size_t longest) {
    std::string upper(text);
    for (char& c : upper)
        if (c >= 'a' && c <= 'z') c = static_cast<char>(c - 'a' + 'A');
    // Too long or malformed texts become empty, which callers treat as no version. Only ASCII
    // letters were changed, so "1.2.3-beta" gives "1.2.3-BETA" while other letters are rejected.
    return text.size() <= longest && isVersion(upper) ? upper : std::string();
}

bool SlotData_IsModernWorld(const json& slotData) {
    const json& options = optionsOf(slotData);
    // Needs both a valid world version and a modern schema number, which may stand in either
    // place.
    return !Version_Normalize(Json_Text(options, "world_version"), LongestVersion).empty() && (isModernSchema(slotData) || isModernSchema(options));
}

std::string SlotData_MismatchText(const json& slotData, const std::string& checksum) {
    const json& options = optionsOf(slotData);
    if (isCurrent(slotData)) {
        std::string world = Version_Normalize(Json_Text(options, "world_version"), LongestVersion);
        // Reached if the world's version is missing or malformed; the build may still tell the
        // version.
        if (world.empty()) world = buildOf(slotData, LongestVersion);
        if (!world.empty()) return generatedWith(world);
        // One of these members without a readable version still shows a current world. If both are
        // missing too, the checksum below decides.
        if (has(options, "version") || has(options, "room_compatibility")) return generatedWith("UNKNOWN");
    } else if (const std::string build = buildOf(slotData, LongestOldBuild); !build.empty()) {
        return "VEK APWORLD VERSION MISMATCH. USE CLIENT " + build + ".";
    }
    // An empty checksum is excluded, so that it can't match a release that has none.
    for (const Publisher::WorldRelease& release : Publisher::WorldReleases)
        if (!checksum.empty() && release.namesChecksum == checksum) return "VEK APWORLD VERSION MISMATCH. CHECK " + std::string(release.client) + " CLIENT.";
    return "VEK APWORLD VERSION MISMATCH. ASK HOST FOR MATCHING CLIENT.";
}

std::string SlotData_DescribeMetadata(const json& slotData, const std::string& checksum) {
    json found{{"datapackage_checksum", checksum}};
    // The check with `has` is needed, because reading a missing key of a constant object is
    // undefined.
    for (const char* name : {"schema_version", "build_version"})
        if (has(slotData, name)) found[name] = inShort(slotData[name]);
    const json& options = optionsOf(slotData);
    // The prefix keeps these entries apart from those of the same name in the slot data itself.
    for (const char* name : {"schema_version", "world_version", "build_version"})
        if (has(options, name)) found[std::string("vek_options.") + name] = inShort(options[name]);
    // Invalid UTF-8 is replaced in the output, because by default `dump` would throw on it and the
    // log line would be lost.
    return "[AP NET] This room may use a different VEK apworld version or modified/invalid slot data. Use the client matching the host's apworld build. A "
           "checksum family only identifies item/location tables, not an exact build or compatible content plan. Metadata: " +
           found.dump(-1, ' ', false, json::error_handler_t::replace) + "\n";
}
