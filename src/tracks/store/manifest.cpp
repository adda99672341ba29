/*
 * Reads, checks and writes package manifests. Reading parses the text under the guard, checks each
 * field, sorts the files by role and hashes the compact dump, so spacing, key order and file order
 * don't change the pin. Writing formats a manifest and sends the text through the same reading,
 * with the manifest's own pin as the expected one. A broken rule throws a refusal, which only the
 * version conversion and the writer catch.
 */
#include "tracks/store/manifest.h"

#include "core/digest.h"
#include "core/refusal.h"
#include "core/text.h"
#include "core/utf8.h"
#include "tracks/refused_file.h"
#include "tracks/runtime/lev_file.h"
#include "tracks/store/manifest_fields.h"
#include "tracks/store/track_title.h"

#include <algorithm>
#include <array>
#include <ranges>

using Json = nlohmann::json;

static constexpr std::size_t FewestFiles = 2, MostFiles = 32;
static constexpr std::size_t UuidBytes = 36, MostVersionBytes = 64, MostTitleBytes = 640, MostRoleBytes = 23, MostPathBytes = 240, DigestBytes = 64;
static constexpr std::size_t MostNameBytes = 96;  // longest name of a single folder or file in a path, in bytes
static constexpr u32 MostContract = 65535;
// A valid manifest nests no deeper than 3: document, files, entry, value. The limit stops deeper
// input during parsing, before the field checks run.
static constexpr JsonRules s_rules = {16, "Manifest nesting exceeds limit", "Duplicate manifest key"};

struct RoleLimit {
    const char* role;
    u32 mostBytes;
};
// The roles a package may use. The limits apply to the size that the manifest states, not to a
// file on disk.
static constexpr RoleLimit s_roles[] = {
    {"lev", MostLevBytes},      {"vrm", MostVrmBytes},     {"navigation", 16 << 20}, {"ap_boxes", 4 << 20},   {"vek_letters", 1 << 20},
    {"relic_targets", 1 << 20}, {"presentation", 4 << 20}, {"picture", 64 << 10},    {"race_settings", 4096}, {"sca", 1 << 20},
};

// In lower case, because checkPath gets paths that are already lowered.
static constexpr std::string_view s_deviceNames[] = {"con",  "prn",  "aux",  "nul",  "com1", "com2", "com3", "com4", "com5", "com6", "com7",
                                                     "com8", "com9", "lpt1", "lpt2", "lpt3", "lpt4", "lpt5", "lpt6", "lpt7", "lpt8", "lpt9"};

// Keeps empty parts, which callers rely on to refuse them: "a//b" gives "a", "" and "b". The parts
// point into `text`, so it has to outlive them.
static std::vector<std::string_view> split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (const auto part : std::views::split(text, separator)) parts.emplace_back(part.begin(), part.end());
    return parts;
}

// True for an empty text, too, so callers check for that themselves.
static bool isDigits(std::string_view text) { return text.find_first_not_of("0123456789") == text.npos; }

static bool isVersionText(std::string_view text) {  // text: what follows the three numbers of a version, such as "beta.1"
    static constexpr std::string_view Allowed = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz.-";
    return !text.empty() && text.find_first_not_of(Allowed) == text.npos;
}

static bool isVersionNumber(std::string_view text) { return !text.empty() && isDigits(text) && (text.size() == 1 || text[0] != '0'); }

static void checkVersion(std::string_view version) {
    const char* const refusal = "Invalid package version";
    // A missing sign counts as the end of the text, and a dash after the plus belongs to the build
    // part. "1.2.3-rc.1+b" gives dash 5 and plus 10; "1.2.3+a-b" gives 5 for both, so there is no
    // pre-release.
    const std::size_t plus = std::min(version.find('+'), version.size()), dash = std::min(version.find('-'), plus);
    const std::vector<std::string_view> numbers = split(version.substr(0, dash), '.');
    Refuse_If(numbers.size() != 3 || !std::all_of(numbers.begin(), numbers.end(), isVersionNumber), refusal);

    const char* const badName = "Invalid package version identifier";
    if (dash < plus) {
        const std::string_view preRelease = version.substr(dash + 1, plus - dash - 1);
        Refuse_If(!isVersionText(preRelease), refusal);
        // Names made of digits only can't start with a zero: "rc.01" is refused, "rc.0" and
        // "rc.0a" pass. Build names may have such zeros.
        for (const std::string_view name : split(preRelease, '.')) Refuse_If(name.empty() || (name.size() > 1 && name[0] == '0' && isDigits(name)), badName);
    }
    // A plus at the very end gets in here as well and is refused for its empty build part.
    if (plus < version.size()) {
        const std::string_view build = version.substr(plus + 1);
        Refuse_If(!isVersionText(build), refusal);
        for (const std::string_view name : split(build, '.')) Refuse_If(name.empty(), badName);
    }
}

// Tries the revision as it is, then without a leading "v" and with up to two missing numbers, so
// "v1.2" becomes "1.2.0". Anything else ends up as build text: "1.0-rc" becomes "0.0.0+1-0-rc".
std::string CustomPackage_VersionOf(std::string_view revision) {
    constexpr std::size_t LongestName = 48;
    const auto isVersion = [](const std::string& text) {
        return Refusal_Catch(nullptr, [&] {
            checkVersion(text);
            return true;
        });
    };
    std::string version(revision);
    if (isVersion(version)) return version;
    if (version.starts_with('v')) version.erase(0, 1);
    for (const char* const missing : {"", ".0", ".0.0"})
        if (isVersion(version + missing)) return version + missing;
    // Starts again from the full revision, "v" included. With the prefix, the result has at most
    // 54 bytes, within the 64 for a version. Dots are replaced too, as two in a row would leave an
    // empty build name. Different revisions can give the same result, such as "a.b" and "a b".
    std::string name(revision.substr(0, LongestName));
    for (char& c : name)
        if (!isVersionText({&c, 1}) || c == '.') c = '-';
    return "0.0.0+" + (name.empty() ? "1" : name);
}

// Only lower case is accepted, because the same UUID in capitals would give the package another
// pin.
static bool isUuid(std::string_view text) { return Uuid_IsCanonical(text) && text == Str_Lower(text) && text != "00000000-0000-0000-0000-000000000000"; }

// Refusing a dot at the start rules out "." and "..", so a path can't leave the package folder.
// Empty names, as from a leading or doubled slash, fail too. Windows drops a dot at the end, which
// would make two names one.
static bool isSafeName(std::string_view name) {
    static constexpr std::string_view Allowed = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz_.-";
    const bool startsWell = !name.empty() && name[0] != '.' && name[0] != '-';
    return startsWell && name.size() <= MostNameBytes && !name.ends_with('.') && name.find_first_not_of(Allowed) == name.npos;
}

// Packages go from one system to another, so names that Windows reserves are refused everywhere.
static void checkPath(const std::string& lowerPath) {
    Refuse_If(lowerPath == "manifest.json" || lowerPath.starts_with("manifest.json/"), "Reserved package manifest path");
    for (const std::string_view name : split(lowerPath, '/')) {
        Refuse_If(!isSafeName(name), "Unsafe package path");
        // Windows reserves these names with an extension as well, so only the part before the
        // first dot counts: "nul.txt" is refused, "null.txt" isn't.
        Refuse_If(std::ranges::find(s_deviceNames, name.substr(0, name.find('.'))) != std::end(s_deviceNames), "Reserved package path");
    }
}

// The slash has to follow directly: "a" is a folder of "a/b" but not of "ab/c".
static bool isFolderOf(std::string_view folder, std::string_view path) {
    return path.size() > folder.size() && path.starts_with(folder) && path[folder.size()] == '/';
}

static void checkFile(const Json& entry, std::vector<std::string>& roles, std::vector<std::string>& lowerPaths) {
    // Has to come first: the lookups below use a const object, where [] requires that the key
    // exists.
    Manifest_RequireExactKeys(entry, {"role", "path", "sha256", "bytes"});
    const std::string& role = Manifest_GetText(entry["role"], MostRoleBytes);
    const auto known = std::ranges::find(s_roles, role, &RoleLimit::role);
    Refuse_If(known == std::end(s_roles) || std::ranges::find(roles, role) != roles.end(), "Unknown or duplicate file role");
    roles.push_back(role);

    // Compared in lower case, because "Track.lev" and "track.lev" are the same file on systems
    // that ignore case. The manifest keeps the path as written.
    const std::string path = Str_Lower(Manifest_GetText(entry["path"], MostPathBytes));
    checkPath(path);
    // Checked both ways, so the order of entries doesn't matter: "a" can't be a file if "a/b"
    // needs it as a folder.
    for (const std::string& other : lowerPaths) Refuse_If(path == other || isFolderOf(path, other) || isFolderOf(other, path), "Package path collision");
    lowerPaths.push_back(path);

    Refuse_If(!Hex64_IsLowerDigest(Manifest_GetText(entry["sha256"], DigestBytes)), "Invalid file SHA-256");
    // Called for its check alone: it throws for 0 and for sizes above the role's limit.
    Manifest_GetInteger(entry["bytes"], known->mostBytes);
}

static void checkFiles(const Json& files) {
    Refuse_If(!files.is_array() || files.size() < FewestFiles || files.size() > MostFiles, "Invalid file count");
    std::vector<std::string> roles, lowerPaths;
    // Each accepted entry adds one role, so the size plus one is the number of the current entry,
    // counted from 1.
    for (const Json& entry : files) Refusal_At("file " + std::to_string(roles.size() + 1), [&] { checkFile(entry, roles, lowerPaths); });
    for (const char* role : {"lev", "vrm"}) Refuse_If(std::ranges::find(roles, role) == roles.end(), "Package needs LEV and VRM");
}

static void checkDocument(const Json& document) {
    Manifest_RequireExactKeys(document, {"schema_version", "package_uuid", "version", "title", "compatibility", "files"});
    const auto check = [&document](const char* name, auto rule) { Refusal_At(name, [&] { rule(document[name]); }); };
    check("schema_version", [](const Json& value) { Refuse_If(Manifest_GetInteger(value, MostContract) != 1, "Unsupported manifest schema"); });
    check("package_uuid", [](const Json& value) { Refuse_If(!isUuid(Manifest_GetText(value, UuidBytes)), "Invalid package UUID"); });
    check("version", [](const Json& value) { checkVersion(Manifest_GetText(value, MostVersionBytes)); });
    check("title", [](const Json& value) {
        Refuse_If(!Utf8_IsNormalizedTitle(Manifest_GetText(value, MostTitleBytes)),
                  "Expected bounded Unicode 15 NFC title without controls or edge whitespace");
    });
    check("compatibility", [](const Json& contracts) {
        Manifest_RequireExactKeys(contracts, {"native_contract", "apworld_contract"});
        // Iterating over an object gives its values, so this covers both contracts.
        for (const Json& contract : contracts) Refuse_If(Manifest_GetInteger(contract, MostContract) != 1, "Unsupported package compatibility contract");
    });
    check("files", checkFiles);
}

static CustomPackageManifest read(std::string_view text) {
    Json document = Manifest_ParseGuarded(text, s_rules);
    checkDocument(document);
    Json& files = document["files"];
    // Has to happen before the dump below. The library keeps object keys sorted, but an array
    // keeps its order, which would otherwise change the pin. Roles are unique by now, so there are
    // no ties.
    std::sort(files.begin(), files.end(), [](const Json& a, const Json& b) { return a["role"] < b["role"]; });

    CustomPackageManifest manifest{Sha256_Hex(Bytes_Of(document.dump())), document["package_uuid"], document["version"], document["title"], {}};
    for (const Json& entry : files) manifest.files.push_back({entry["role"], entry["path"], entry["sha256"], entry["bytes"]});
    return manifest;
}

static bool isBounded(std::string_view text) { return !text.empty() && text.size() <= MostManifestBytes; }

CustomPackageManifest CustomPackage_ParseManifest(std::string_view text, std::string_view pin) {
    Refuse_If(!isBounded(text) || !Hex64_IsLowerDigest(pin), "Manifest input or expected pin invalid");
    CustomPackageManifest manifest = read(text);
    Refuse_If(manifest.pin != pin, "Complete package pin mismatch");
    return manifest;
}

std::string CustomPackage_PinOf(std::string_view text) {
    Refuse_If(!isBounded(text), "Manifest input or expected pin invalid");
    return read(text).pin;
}

// The pointer leads into `files` and is valid only as long as that vector is unchanged.
const PackageFile* CustomPackageManifest::file(std::string_view role) const {
    const auto found = std::ranges::find(files, role, &PackageFile::role);
    return found == files.end() ? nullptr : &*found;
}

// For a manifest that was read here, this gives exactly the text its pin was hashed from. Files
// are written in the order given.
std::string CustomPackage_FormatManifest(const CustomPackageManifest& manifest) {
    Json files = Json::array();
    for (const PackageFile& file : manifest.files) files.push_back({{"role", file.role}, {"path", file.path}, {"sha256", file.sha256}, {"bytes", file.bytes}});
    const Json document = {{"schema_version", 1},
                           {"package_uuid", manifest.uuid},
                           {"version", manifest.version},
                           {"title", manifest.title},
                           {"compatibility", {{"native_contract", 1}, {"apworld_contract", 1}}},
                           {"files", files}};
    return document.dump();
}

std::string CustomPackage_WriteManifestText(const CustomPackageManifest& manifest) {
    return Refusal_Catch(nullptr, [&] {
        std::string text = CustomPackage_FormatManifest(manifest);
        // The result isn't needed; the call throws if the text breaks a rule, is too long or has
        // another pin.
        CustomPackage_ParseManifest(text, manifest.pin);
        return text;
    });
}
