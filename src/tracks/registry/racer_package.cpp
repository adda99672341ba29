/*
 * Reads what is published about custom racers: a racer's manifest, the list of racers and the
 * portrait. JSON text goes through `parse`, which limits its size and checks the schema version,
 * and then through `Fields`, which reads typed members and throws a `Refusal` that names the
 * faulty place. A manifest is refused as a whole at its first fault. The list leaves out entries
 * with invalid values, but a missing or mistyped member still throws. Of the digests, just the
 * length is checked here; racer_store.cpp compares them with the files.
 */
#include "tracks/registry/racer_package.h"

#include "core/files.h"
#include "core/json_bounded.h"
#include "core/refusal.h"
#include "core/utf8.h"

#include <algorithm>
#include <cstring>
#include <nlohmann/json.hpp>
#include <tuple>

using Json = nlohmann::json;

namespace {
// 36 is the length of a UUID written with hyphens, 64 that of a SHA-256 digest in hexadecimal
// digits.
constexpr std::size_t MostListBytes = 1 << 20, IdLength = 36, DigestLength = 64, LongestFileName = 63;
constexpr std::size_t LongestName = 31, LongestShortName = 15, LongestVersion = 15, LongestAuthors = 127;
constexpr i32 SmallestModel = 64, SmallestVoice = 16;
// The position of a name is the number stored in `character`, so reordering these names would base
// racers on the wrong character. The same holds for `Engines` and `engine`.
constexpr std::string_view Characters[] = {"dax",       "malgrim", "throk", "mirren", "gorvin",  "gatorion", "frostbit", "mewla",
                                           "dapperton", "ogu",     "lope",  "scaly",  "tickard", "pip",      "fakedax",  "zyrox"};
constexpr std::string_view Engines[] = {"balanced", "accel", "speed", "turn"};
}  // namespace

// A name that passes has no separator or colon and is neither "." nor "..", so appending it to a
// folder's path names an entry directly in that folder. A NUL is refused because a C string would
// end there.
static bool isFileName(std::string_view name) {
    return !name.empty() && name.size() <= LongestFileName && name.find_first_of("/\\:") == name.npos && name != "." && name != ".." &&
           name.find('\0') == name.npos;
}
// A leading dot is refused as well, since racer_store.cpp uses hidden names for folders in the
// middle of a change.
bool RacerFiles_IsSafeFolderName(std::string_view name) { return isFileName(name) && name[0] != '.'; }

static bool isDisplayName(const std::string& name, std::size_t longest) {
    const bool isPlain = std::ranges::all_of(name, [](char c) { return c >= ' ' && c <= '~'; });
    // `front` and `back` need a name that isn't empty, so that test has to come first.
    return !name.empty() && name.size() <= longest && isPlain && name.front() != ' ' && name.back() != ' ';
}

template <std::size_t Count> static i32 indexOf(const std::string_view (&names)[Count], const std::string& name) {
    const auto found = std::ranges::find(names, name);
    return found == std::end(names) ? -1 : static_cast<i32>(found - names);
}

namespace {
// An object of a JSON file. A fault names the member's place, since people write racer.json by hand.
class Fields {
public:
    // An empty place stands for the whole file, and appears as "the file" in the message.
    Fields(const Json& object, std::string place) : m_object(object), m_place(std::move(place)) {
        if (!object.is_object()) throw Refusal((m_place.empty() ? "the file" : m_place) + " is no object");
    }

    // A member that is null counts as absent here. The defaults below apply only if the member is
    // missing, so a null "flags" is a fault.
    bool has(const char* name) const { return !Json_Member(m_object, name).is_null(); }
    std::string text(const char* name) const { return textOf(member(name), name); }
    std::string text(const char* name, const char* other) const { return m_object.contains(name) ? text(name) : other; }
    i64 number(const char* name, i64 other) const {
        if (!m_object.contains(name)) return other;
        const Json& value = member(name);
        if (!value.is_number_integer()) fail(name, " is no whole number");
        // Numbers beyond `i64` would turn negative: 18446744073709551615 would become -1. Large
        // unsigned numbers are therefore capped at 2147483647, which the callers' range checks
        // still recognise as too large.
        return value.is_number_unsigned() && value > 0x7FFFFFFF ? 0x7FFFFFFF : value.get<i64>();
    }
    bool flag(const char* name, bool other) const {
        if (!m_object.contains(name)) return other;
        if (!member(name).is_boolean()) fail(name, " is neither true nor false");
        return member(name).get<bool>();
    }
    Fields object(const char* name) const { return {member(name), placeOf(name)}; }
    // The member must exist but may be null, and a loop over null runs zero times.
    const Json& list(const char* name) const {
        const Json& value = member(name);
        if (!value.is_array() && !value.is_null()) fail(name, " is no list");
        return value;
    }
    std::string authors() const {
        std::string all;
        if (!m_object.contains("authors")) return all;
        const Json& value = member("authors");
        // "authors" may be a single text or a list: "A" gives "A", and ["A", "B"] gives "A, B".
        // The single text is wrapped in a list so that one loop serves both.
        for (const Json& author : value.is_structured() ? value : Json::array({value})) all += (all.empty() ? "" : ", ") + textOf(author, "authors");
        return std::string(Utf8_Cut(all, LongestAuthors));
    }

private:
    // Nested objects build up the path: "files", then "model", then "bytes" gives
    // "files.model.bytes", to which `fail` adds the fault.
    std::string placeOf(const char* name) const { return m_place.empty() ? name : m_place + '.' + name; }
    [[noreturn]] void fail(const char* name, const char* fault) const { throw Refusal(placeOf(name) + fault); }
    const Json& member(const char* name) const {
        const auto found = m_object.find(name);
        if (found == m_object.end()) fail(name, " is missing");
        return *found;
    }
    std::string textOf(const Json& value, const char* name) const {
        if (!value.is_string()) fail(name, " is no text");
        return value.get<std::string>();
    }

    // A reference, so the parsed document must outlive this object and those that `object` makes
    // from it.
    const Json& m_object;
    std::string m_place;  // like "files.model"; empty: the whole file
};
}  // namespace

static std::string whereBroken(std::string_view text, std::size_t most) {
    try {
        if (text.size() <= most) std::ignore = Json::parse(text);
    } catch (const Json::parse_error& fault) {
        return "line " + std::to_string(1 + std::ranges::count(text.substr(0, fault.byte), '\n')) + " is not valid JSON";
    }
    return "not valid JSON";  // the text exceeds a limit, for example in length or depth
}

static Json parse(std::string_view text, std::size_t most, const char* unknownVersion) {
    auto document = Json_ParseBounded(text, most);
    if (!document) throw Refusal(whereBroken(text, most));
    // A missing version reads as 0 and is refused like an unknown one.
    Refuse_If(Fields(*document, "").number("schema_version", 0) != 1, unknownVersion);
    return std::move(*document);
}

// Equal limits demand one exact size. A missing "bytes" reads as 0, which is below the `least` of
// each caller, so it ends as `badSize`. Once the range is checked, the conversion to `u32` loses
// nothing.
static RacerFile readFile(const Fields& entry, const char* badPath, i64 least, i64 most, const char* badSize, const char* badDigest) {
    const i64 bytes = entry.number("bytes", 0);
    RacerFile file = {entry.text("path"), entry.text("sha256"), 0};
    Refuse_If(!isFileName(file.name), badPath);
    Refuse_If(bytes < least || bytes > most, badSize);
    Refuse_If(file.sha256.size() != DigestLength, badDigest);
    file.bytes = static_cast<u32>(bytes);
    return file;
}

static u16 lifeOf(u32 bytes, u16 pitch) {  // in 150ths of a second: a little longer than the sample plays, but at most ten seconds
    const u64 samples = bytes / 16 * 28;
    return static_cast<u16>(std::clamp<u64>(samples * 4096 * 150 / (pitch * 44100u) + 15, 30, 1500));
}

static RacerVoice readVoice(const Fields& entry) {
    static constexpr const char* BadSize = "voice sample size must be 16-byte aligned and in range";
    RacerVoice voice;
    // The cast assigns just the file part of the voice; the playing parameters follow once their
    // ranges are checked.
    static_cast<RacerFile&>(voice) = readFile(entry, "bad voice file path", SmallestVoice, MostRacerVoiceBytes, BadSize, "bad voice sha256");
    Refuse_If(voice.bytes % 16, BadSize);
    const i64 flags = entry.number("flags", 4), volume = entry.number("volume", 255), pitch = entry.number("pitch", 1024);
    const bool isInRange = flags >= 0 && flags <= 255 && volume >= 0 && volume <= 255 && pitch >= 1 && pitch <= 16384;
    Refuse_If(!isInRange, "voice sample parameters out of range");
    const i64 life = entry.number("duration", 0);
    Refuse_If(life > 65535, "voice duration out of range");
    voice.flags = static_cast<u8>(flags);
    voice.volume = static_cast<u8>(volume);
    voice.pitch = static_cast<u16>(pitch);
    // A duration that is missing, 0 or negative is replaced by one calculated from the size and
    // pitch.
    voice.life = life > 0 ? static_cast<u16>(life) : lifeOf(voice.bytes, voice.pitch);
    return voice;
}

static i32 readMask(const Fields& document) {
    if (!document.has("mask")) return -1;
    const std::string side = document.text("mask");
    Refuse_If(side != "zeno" && side != "kolo", R"(unknown mask (expected "zeno" or "kolo"))");
    // The comparison yields 1 for "zeno" and 0 for "kolo", as `RacerManifest::mask` expects.
    return side == "zeno";
}

RacerManifest RacerManifest_Parse(std::string_view text) {
    // Kept in a variable because `document` and `files` refer to it until the end.
    const Json json = parse(text, MostRacerManifestBytes, "unknown schema_version");
    const Fields document(json, "");
    RacerManifest racer;
    racer.id = document.text("id");
    Refuse_If(racer.id.size() != IdLength, "id is not a UUID");
    racer.name = document.text("name");
    racer.shortName = document.text("short_name");
    Refuse_If(!isDisplayName(racer.name, LongestName) || !isDisplayName(racer.shortName, LongestShortName),
              "name or short_name is empty, too long or not printable ASCII");
    racer.version = Utf8_Cut(document.text("version", "1"), LongestVersion);
    racer.authors = document.authors();
    racer.character = indexOf(Characters, document.text("template"));
    Refuse_If(racer.character < 0, "unknown template");
    racer.engine = indexOf(Engines, document.text("engine"));
    Refuse_If(racer.engine < 0, "unknown engine");
    racer.hasWheels = document.flag("wheels", true);
    racer.mask = readMask(document);

    const Fields files = document.object("files");
    racer.model = readFile(files.object("model"), "bad file path", SmallestModel, MostRacerModelBytes, "model size out of range", "bad sha256");
    // Both limits are the size of the struct, 612 bytes. Whether the contents are a portrait shows
    // only when `RacerPortrait_Read` gets the file.
    racer.portrait = readFile(files.object("portrait"), "bad file path", sizeof(RacerPortrait), sizeof(RacerPortrait), "portrait is not 44x26", "bad sha256");
    // A voice that is absent or null keeps `bytes` at 0, which means that there is no such file.
    for (int i = 0; i < 2; ++i)
        if (const char* const voice = i ? "voice_1" : "voice_0"; files.has(voice)) racer.voices[i] = readVoice(files.object(voice));
    return racer;
}

std::vector<NativeRacerCatalogueEntry> RacerList_Parse(std::string_view text, std::size_t most) {
    const Json document = parse(text, MostListBytes, "unknown index schema_version");
    std::vector<NativeRacerCatalogueEntry> racers;
    std::size_t number = 0;
    for (const Json& json : Fields(document, "").list("racers")) {
        // Counts the accepted racers, so entries that were left out don't use up room.
        if (racers.size() == most) break;
        // `number` counts the entries read, starting at 1, so that a fault reads like "racers
        // 3.name is missing".
        const Fields entry(json, "racers " + std::to_string(++number)), manifest = entry.object("manifest");
        const i64 bytes = manifest.number("bytes", -1);
        const NativeRacerCatalogueEntry racer = {entry.text("id"),
                                                 entry.text("name"),
                                                 entry.authors(),
                                                 entry.text("folder"),
                                                 indexOf(Characters, entry.text("template")),
                                                 static_cast<u32>(std::clamp<i64>(bytes, 0, MostRacerManifestBytes)),
                                                 manifest.text("sha256")};
        // The size was clamped above, so a value out of range no longer equals the original: 70000
        // became 65536, and a missing size went from -1 to 0. Both entries are left out.
        const bool isGood = racer.id.size() == IdLength && isDisplayName(racer.name, LongestName) && RacerFiles_IsSafeFolderName(racer.folder) &&
                            racer.manifestSha256.size() == DigestLength && racer.character >= 0 && racer.manifestBytes == bytes;
        if (isGood) racers.push_back(racer);
    }
    return racers;
}

// `magic` has no terminating NUL, so it is compared as four bytes.
bool RacerPortrait::isValid() const { return !std::memcmp(magic, "CDP1", sizeof magic) && width == Width && height == Height; }

std::optional<RacerPortrait> RacerPortrait_Read(Bytes file) {
    RacerPortrait portrait;
    // The struct has the layout of the file: 4 + 4 + 32 + 572 = 612 bytes. The exact size must be
    // checked before the copy, which reads that many bytes.
    if (file.size() != sizeof portrait) return std::nullopt;
    std::memcpy(&portrait, file.data(), sizeof portrait);
    return portrait.isValid() ? std::optional(portrait) : std::nullopt;
}

std::optional<RacerPortrait> RacerPortrait_ReadFile(const std::string& path) {
    const auto data = File_ReadLinked(path, sizeof(RacerPortrait));
    return data ? RacerPortrait_Read(*data) : std::nullopt;
}
