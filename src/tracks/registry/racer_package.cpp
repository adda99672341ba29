#include "tracks/registry/racer_package.h"

#include "core/files.h"
#include "core/json_bounded.h"
#include "core/refusal.h"
#include "core/utf8.h"

#include <algorithm>
#include <cstring>
#include <nlohmann/json.hpp>

using Json = nlohmann::json;

namespace {
constexpr std::size_t MostListBytes = 1 << 20, IdLength = 36, DigestLength = 64, LongestFileName = 63;
constexpr std::size_t LongestName = 31, LongestShortName = 15, LongestVersion = 15, LongestAuthors = 127;
constexpr i32 SmallestModel = 64, SmallestVoice = 16;
constexpr std::string_view Characters[] = {"dax",       "malgrim", "throk", "mirren", "gorvin",  "gatorion", "frostbit", "mewla",
                                           "dapperton", "ogu",     "lope",  "scaly",  "tickard", "pip",      "fakedax",  "zyrox"};
constexpr std::string_view Engines[] = {"balanced", "accel", "speed", "turn"};
}  // namespace

static bool isFileName(std::string_view name) {
    return !name.empty() && name.size() <= LongestFileName && name.find_first_of("/\\:") == name.npos && name != "." && name != ".." &&
           name.find('\0') == name.npos;
}
bool RacerFiles_IsSafeFolderName(std::string_view name) { return isFileName(name) && name[0] != '.'; }

static bool isDisplayName(const std::string& name, std::size_t longest) {
    const bool isPlain = std::ranges::all_of(name, [](char c) { return c >= ' ' && c <= '~'; });
    return !name.empty() && name.size() <= longest && isPlain && name.front() != ' ' && name.back() != ' ';
}

template <std::size_t Count> static i32 indexOf(const std::string_view (&names)[Count], const std::string& name) {  // -1 none
    const auto found = std::ranges::find(names, name);
    return found == std::end(names) ? -1 : static_cast<i32>(found - names);
}

static std::string readAuthors(const Json& object) {
    std::string authors;
    const auto found = object.find("authors");
    if (found == object.end()) return authors;
    const Json list = found->is_structured() ? *found : Json::array({*found});
    for (const Json& author : list) authors += (authors.empty() ? "" : ", ") + author.get<std::string>();
    return std::string(Utf8_Cut(authors, LongestAuthors));
}

static Json parse(std::string_view text, std::size_t most, const char* unknownVersion) {
    auto document = Json_ParseBounded(text, most);
    Refuse_If(!document || !document->is_object(), "not valid JSON");
    const Json& version = document->at("schema_version");
    Refuse_If(!version.is_number_integer() || version != 1, unknownVersion);
    return std::move(*document);
}

// ---- one racer
static i64 numberIn(const Json& object, const char* name, i64 missing) {
    const auto found = object.find(name);
    if (found == object.end()) return missing;
    Refuse_If(!found->is_number_integer(), "a number has another type");
    return found->is_number_unsigned() && *found > 0x7FFFFFFF ? 0x7FFFFFFF : found->get<i64>();
}

static RacerFile readFile(const Json& entry, const char* badPath, i64 least, i64 most, const char* badSize, const char* badDigest) {
    const i64 bytes = numberIn(entry, "bytes", 0);
    RacerFile file = {entry.at("path").get<std::string>(), entry.at("sha256").get<std::string>(), 0};
    Refuse_If(!isFileName(file.name), badPath);
    Refuse_If(bytes < least || bytes > most, badSize);
    Refuse_If(file.sha256.size() != DigestLength, badDigest);
    file.bytes = static_cast<u32>(bytes);
    return file;
}

static u16 lifeOf(u32 bytes, u16 pitch) {  // until its last block has been heard, and a little more
    const u64 samples = bytes / 16 * 28;
    return static_cast<u16>(std::clamp<u64>(samples * 4096 * 150 / (pitch * 44100u) + 15, 30, 1500));
}

static RacerVoice readVoice(const Json& entry) {
    static constexpr const char* BadSize = "voice sample size must be 16-byte aligned and in range";
    RacerVoice voice;
    static_cast<RacerFile&>(voice) = readFile(entry, "bad voice file path", SmallestVoice, MostRacerVoiceBytes, BadSize, "bad voice sha256");
    Refuse_If(voice.bytes % 16, BadSize);
    const i64 flags = numberIn(entry, "flags", 4), volume = numberIn(entry, "volume", 255), pitch = numberIn(entry, "pitch", 1024);
    const bool isInRange = flags >= 0 && flags <= 255 && volume >= 0 && volume <= 255 && pitch >= 1 && pitch <= 16384;
    Refuse_If(!isInRange, "voice sample parameters out of range");
    const i64 life = numberIn(entry, "duration", 0);
    Refuse_If(life > 65535, "voice duration out of range");
    voice.flags = static_cast<u8>(flags);
    voice.volume = static_cast<u8>(volume);
    voice.pitch = static_cast<u16>(pitch);
    voice.life = life > 0 ? static_cast<u16>(life) : lifeOf(voice.bytes, voice.pitch);
    return voice;
}

static i32 readMask(const Json& document) {
    const auto mask = document.find("mask");
    if (mask == document.end() || mask->is_null()) return -1;
    const std::string side = mask->get<std::string>();
    Refuse_If(side != "zeno" && side != "kolo", R"(unknown mask (expected "zeno" or "kolo"))");
    return side == "zeno";
}

RacerManifest RacerManifest_Parse(std::string_view text) {
    const Json document = parse(text, MostRacerManifestBytes, "unknown schema_version");
    RacerManifest racer;
    racer.id = document.at("id").get<std::string>();
    Refuse_If(racer.id.size() != IdLength, "id is not a UUID");
    racer.name = document.at("name").get<std::string>();
    racer.shortName = document.at("short_name").get<std::string>();
    Refuse_If(!isDisplayName(racer.name, LongestName) || !isDisplayName(racer.shortName, LongestShortName),
              "name or short_name is empty, too long or not printable ASCII");
    racer.version = Utf8_Cut(document.value("version", std::string("1")), LongestVersion);
    racer.authors = readAuthors(document);
    racer.character = indexOf(Characters, document.at("template").get<std::string>());
    Refuse_If(racer.character < 0, "unknown template");
    racer.engine = indexOf(Engines, document.at("engine").get<std::string>());
    Refuse_If(racer.engine < 0, "unknown engine");
    racer.hasWheels = document.value("wheels", Json(true)).get<bool>();
    racer.mask = readMask(document);

    const Json& files = document.at("files");
    racer.model = readFile(files.at("model"), "bad file path", SmallestModel, MostRacerModelBytes, "model size out of range", "bad sha256");
    racer.portrait = readFile(files.at("portrait"), "bad file path", sizeof(RacerPortrait), sizeof(RacerPortrait), "portrait is not 44x26", "bad sha256");
    for (int i = 0; i < 2; ++i)
        if (const auto voice = files.find("voice_" + std::to_string(i)); voice != files.end() && !voice->is_null()) racer.voices[i] = readVoice(*voice);
    return racer;
}

// ---- the list
std::vector<NativeRacerCatalogueEntry> RacerList_Parse(std::string_view text, std::size_t most) {
    const Json document = parse(text, MostListBytes, "unknown index schema_version");
    std::vector<NativeRacerCatalogueEntry> racers;
    for (const Json& entry : document.at("racers")) {
        if (racers.size() == most) break;
        const Json& manifest = entry.at("manifest");
        const i64 bytes = numberIn(manifest, "bytes", -1);
        const NativeRacerCatalogueEntry racer = {entry.at("id").get<std::string>(),
                                                 entry.at("name").get<std::string>(),
                                                 readAuthors(entry),
                                                 entry.at("folder").get<std::string>(),
                                                 indexOf(Characters, entry.at("template").get<std::string>()),
                                                 static_cast<u32>(std::clamp<i64>(bytes, 0, MostRacerManifestBytes)),
                                                 manifest.at("sha256").get<std::string>()};
        const bool isGood = racer.id.size() == IdLength && isDisplayName(racer.name, LongestName) && RacerFiles_IsSafeFolderName(racer.folder) &&
                            racer.manifestSha256.size() == DigestLength && racer.character >= 0 && racer.manifestBytes == bytes;
        if (isGood) racers.push_back(racer);
    }
    return racers;
}

// ---- the picture
bool RacerPortrait::isValid() const { return !std::memcmp(magic, "CDP1", sizeof magic) && width == Width && height == Height; }

std::optional<RacerPortrait> RacerPortrait_Read(Bytes file) {
    RacerPortrait portrait;
    if (file.size() != sizeof portrait) return std::nullopt;
    std::memcpy(&portrait, file.data(), sizeof portrait);
    return portrait.isValid() ? std::optional(portrait) : std::nullopt;
}

std::optional<RacerPortrait> RacerPortrait_ReadFile(const std::string& path) {
    const auto data = File_ReadWhole(path, sizeof(RacerPortrait));
    return data ? RacerPortrait_Read(*data) : std::nullopt;
}
