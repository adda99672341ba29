/*
 * Decides which versions are newer, which paths an update may contain, and where each file belongs
 * on the disk. Tags and build versions are reduced to number parts before they are compared. Paths
 * pass a check of their form first and then a list of allowed places. The functions for targets
 * and staged files depend on two shared root folders, which must be set before the first path is
 * resolved, or that path would point beside the program.
 */
#include "updater/update_files.h"
#include "core/publisher_settings.h"
#include "core/text.h"

#include <algorithm>

static constexpr std::string_view Assets = "assets", VenuePrefix = "assets/tracks/malgrim-vortex/";
static constexpr std::string_view WorldFile = "vek.apworld", RuntimeFolder = "solo-runtime";
static constexpr std::size_t LongestPath = 512;

// Never destroyed: a thread may still stage files while the program ends.
static std::string &s_assetsRoot = *new std::string, &s_runtimeRoot = *new std::string;

const char* UpdateFiles_ResultText(UpdateResult result) {
    // The texts stand in the order of `UpdateResult`, since the result is the index. A new result
    // needs its text at the same position, or all later ones get the wrong message.
    static constexpr const char* Texts[] = {
        "ok",
        "built-in public key unusable",
        "signature file malformed",
        "signature made by another key",
        "manifest signature invalid",
        "trusted comment signature invalid",
        "manifest malformed",
        "signed version is not the offered release",
        "signed version is not newer than this build",
        "archive SHA-256 mismatch",
        "archive contents refused",
        "size limit exceeded",
        "file operation failed",
        "staged file changed before install",
        "install failed and the previous files could not all be restored",
    };
    const auto code = static_cast<std::size_t>(result);
    return code < std::size(Texts) ? Texts[code] : "unknown";
}

static bool isLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

bool UpdateFiles_IsReleaseTag(std::string_view text) {
    static constexpr int MostDigits = 6;
    if (!text.starts_with('v')) return false;
    for (int group = 0; group < 3; ++group) {
        text.remove_prefix(1);  // the 'v' before the first number, or the dot before a later one
        const auto digits = std::find_if_not(text.begin(), text.end(), Str_IsDigit) - text.begin();
        if (digits < 1 || digits > MostDigits) return false;
        text.remove_prefix(digits);
        if (group < 2 && !text.starts_with('.')) return false;
    }
    return text.empty();
}

static bool isSuffix(std::string_view text) {
    return !text.empty() && std::all_of(text.begin(), text.end(), [](char c) { return Str_IsDigit(c) || isLetter(c) || c == '.' || c == '-'; });
}

std::optional<BuildVersion> UpdateFiles_ParseBuildVersion(std::string_view text) {
    const std::size_t hyphen = text.find('-');
    const std::string_view numbers = text.substr(0, hyphen);
    BuildVersion version = {{}, hyphen != text.npos};
    // In "0.1.0-beta.7.1" the first hyphen splits off "0.1.0", which has the two dots that a
    // pre-release needs. "1.2-beta" and "1.2.0-" are refused, the second for its empty suffix.
    // Without a hyphen, `numbers` is the whole text.
    if (version.isPreRelease && (!isSuffix(text.substr(hyphen + 1)) || std::ranges::count(numbers, '.') != 2)) return std::nullopt;
    return Version_Parse(numbers, version.parts) ? std::optional(version) : std::nullopt;
}

// The result of the parser is ignored, so callers must first check the text with
// `UpdateFiles_IsReleaseTag`.
static VersionParts partsOfTag(std::string_view tag) {
    VersionParts parts;
    Version_Parse(tag, parts);
    return parts;
}

bool UpdateFiles_IsTagNewer(std::string_view tag, std::string_view build) {
    const auto running = UpdateFiles_ParseBuildVersion(build);
    if (!running || !UpdateFiles_IsReleaseTag(tag)) return false;
    const VersionParts parts = partsOfTag(tag);
    // With equal numbers only a pre-release is older: "v1.21.2" is newer than "1.21.2-beta.1", but
    // not than "1.21.2". A build version that can't be parsed has already returned false above, so
    // such a build gets no offer.
    return parts > running->parts || (parts == running->parts && running->isPreRelease);
}

bool UpdateFiles_ShouldOffer(std::string_view tag, std::string_view build, std::string_view declined) {
    // After "v1.22.0" was declined, only a higher tag such as "v1.22.1" is offered. A `declined`
    // that isn't a release tag, for example an empty one, has no effect.
    return UpdateFiles_IsTagNewer(tag, build) && (!UpdateFiles_IsReleaseTag(declined) || partsOfTag(tag) > partsOfTag(declined));
}

std::string UpdateFiles_FolderName(std::string_view tag) { return std::string(Publisher::GameFileName) + "-" + std::string(tag); }

std::string UpdateFiles_ArchiveName(std::string_view tag, int platform) {
    // `platform` is used as the index without a check, so it must be from 0 to 3. The order must
    // agree with `UpdateFiles_ArchiveKindForPlatform`, or a file would be read as the wrong kind
    // of archive.
    static constexpr const char* Suffixes[UpdatePlatforms] = {"-windows-x86.zip", "-linux-x86_64.tar.gz", "-linux-arm64.tar.gz", "-macos-arm64.tar.gz"};
    return UpdateFiles_FolderName(tag) + Suffixes[platform];
}

ArchiveKind UpdateFiles_ArchiveKindForPlatform(int platform) {
    return platform == 0 ? ArchiveKind::Zip : platform == 3 ? ArchiveKind::Bundle : ArchiveKind::TarGz;
}

const char* UpdateFiles_ProgramFileName(ArchiveKind kind) { return kind == ArchiveKind::Zip ? "vek_native_ap.exe" : "vek_native_ap"; }

bool UpdateFiles_IsPlainPath(std::string_view path) {
    // The cast matters where `char` is signed: bytes of UTF-8 letters from 0x80 up would be
    // negative there and count as control characters.
    const auto isForbidden = [](char c) { return static_cast<u8>(c) < 0x20 || c == 0x7F || c == '\\' || c == ':'; };
    if (path.empty() || path.size() > LongestPath || std::any_of(path.begin(), path.end(), isForbidden)) return false;
    // `begin` may equal the size, so that the empty name after a last slash is seen: "a/" gives
    // "a" and then "", and is refused. A slash at the start or a double slash fails in the same
    // way.
    for (std::size_t begin = 0, end; begin <= path.size(); begin = end + 1) {
        end = std::min(path.find('/', begin), path.size());
        const std::string_view name = path.substr(begin, end - begin);
        if (name.empty() || name == "." || name == "..") return false;
    }
    return true;
}

bool UpdateFiles_IsProgramFile(std::string_view path) {
    return path == UpdateFiles_ProgramFileName(ArchiveKind::Zip) || path == UpdateFiles_ProgramFileName(ArchiveKind::TarGz);
}

bool UpdateFiles_IsRuntimeFile(std::string_view path) {
    return path.starts_with(RuntimeFolderEntry) && path.size() > RuntimeFolderEntry.size() && !path.ends_with('/');
}

bool UpdateFiles_IsAllowedPath(std::string_view path, ArchiveKind kind) {
    // Only files directly in the venue's folder count; a further slash after the prefix means a
    // subfolder, which is refused.
    const bool isOfVenue = path.starts_with(VenuePrefix) && path.size() > VenuePrefix.size() && path.find('/', VenuePrefix.size()) == path.npos;
    return path == UpdateFiles_ProgramFileName(kind) || path == WorldFile || UpdateFiles_IsRuntimeFile(path) || isOfVenue;
}

bool UpdateFiles_IsSafeRelativePath(std::string_view path) {
    // The path doesn't tell its platform, so the program names of both kinds are accepted. A
    // bundle needs no third test because its program has the same name as in a tar.gz.
    return UpdateFiles_IsPlainPath(path) && (UpdateFiles_IsAllowedPath(path, ArchiveKind::Zip) || UpdateFiles_IsAllowedPath(path, ArchiveKind::TarGz));
}

bool UpdateFiles_IsPlanPath(std::string_view path) {
    return path == RuntimeFolderEntry || (UpdateFiles_IsSafeRelativePath(path) && !UpdateFiles_IsRuntimeFile(path));
}

static std::string withoutLastSlashes(std::string root) {
    while (root.size() > 1 && root.back() == '/') root.pop_back();
    return root;
}

void UpdateFiles_SetAssetsRoot(std::string root) { s_assetsRoot = withoutLastSlashes(std::move(root)); }
void UpdateFiles_SetRuntimeRoot(std::string root) { s_runtimeRoot = withoutLastSlashes(std::move(root)); }

std::string UpdateFiles_ResolveTarget(const std::string& program, std::string_view relative) {
    // This root takes the place of "assets" itself: with "/data", "assets/a" becomes "/data/a".
    // The runtime's root below is a parent folder instead: with "/rt", "solo-runtime/a" becomes
    // "/rt/solo-runtime/a".
    if (!s_assetsRoot.empty() && (relative == Assets || relative.starts_with("assets/"))) return s_assetsRoot + std::string(relative.substr(Assets.size()));
    if (!s_runtimeRoot.empty() && (relative == WorldFile || relative.starts_with(RuntimeFolder))) return (s_runtimeRoot + '/').append(relative);
    // For a program path without a slash, `rfind` gives `npos`, and adding 1 wraps to 0, so the
    // relative path is returned alone.
    return program.substr(0, program.rfind('/') + 1).append(relative);
}

std::string UpdateFiles_RuntimeFolder(const std::string& program) { return UpdateFiles_ResolveTarget(program, RuntimeFolder); }

std::string UpdateFiles_TargetForPlanPath(const std::string& program, std::string_view path) {
    if (path == RuntimeFolderEntry) return UpdateFiles_RuntimeFolder(program);
    // The program's own path is used even if the player has renamed it, so the new program takes
    // over that name.
    return UpdateFiles_IsProgramFile(path) ? program : UpdateFiles_ResolveTarget(program, path);
}

std::string UpdateFiles_StagedPath(const std::string& program, std::string_view path) {
    if (!UpdateFiles_IsRuntimeFile(path)) return UpdateFiles_StagedName(UpdateFiles_TargetForPlanPath(program, path));
    // The suffix belongs to the folder, not to the file: "solo-runtime/lib/a" waits in
    // "solo-runtime.update/lib/a", so that one rename can install the whole folder.
    // `RuntimeFolder` has no slash at its end, so the appended rest begins with one.
    return UpdateFiles_StagedName(UpdateFiles_RuntimeFolder(program)).append(path.substr(RuntimeFolder.size()));
}
