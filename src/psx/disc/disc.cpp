/*
 * Finds disc images, decides whether they hold the right game, and reads whole files from them.
 * Each candidate goes through `Disc_ValidateImage`, which opens it, reads its root folder and
 * compares the boot id. The first failure leaves its text in `s_message`, and only a valid image
 * that is to be kept replaces `s_disc`. The folder scan tries candidates in this way until one
 * fits, while `Disc_SearchFolder` leaves the decision to its caller's test.
 */
#include "psx/disc/disc.h"

#include "core/files.h"
#include "core/log.h"
#include "core/text.h"
#include "psx/disc/assets.h"
#include "psx/disc/iso9660.h"

#include <algorithm>

// In the form that `normalised` produces: `SCUS_908.17` without its punctuation.
static constexpr std::string_view BootId = "SCUS90817";
static constexpr std::size_t LongestBootId = 31;

static DiscImage s_disc;
static std::string s_message;

const DiscImage& Disc_Current() { return s_disc; }
const std::string& Disc_CurrentPath() { return s_disc.path; }
std::vector<std::string> Disc_CommandFor(const std::string& program) {
    if (s_disc.path.empty()) return {program};
    return {program, "--disc", s_disc.path};
}
const std::string& Disc_LastMessage() { return s_message; }

// The line `BOOT = cdrom:\SCUS_908.17;1` names the program that the console starts.
static std::string_view bootIdOf(std::string_view settings) {
    static constexpr std::string_view Key = "BOOT";
    while (!settings.empty()) {
        const std::string_view whole = settings.substr(0, settings.find_first_of("\r\n"));
        // Also removes the character that ended the line; the last line may have none. `\r\n` just
        // produces an empty line, which is skipped.
        settings.remove_prefix(std::min(whole.size() + 1, settings.size()));
        // For a blank line the search finds nothing, and the minimum turns this into an empty
        // `line`.
        const std::string_view line = whole.substr(std::min(whole.find_first_not_of(" \t"), whole.size()));
        const std::size_t equals = line.find('=');
        // Comparing just the first four characters leaves room for spaces before the equals sign.
        if (!Str_EqualsNoCase(line.substr(0, Key.size()), Key) || equals == line.npos) continue;
        std::string_view value = line.substr(equals + 1);
        // ` cdrom:\SCUS_908.17;1` is cut after the last separator to `SCUS_908.17;1`, then before
        // the semicolon to `SCUS_908.17`. The colon also covers a value without a backslash.
        const std::size_t separator = value.find_last_of("\\/:");
        if (separator != value.npos) value.remove_prefix(separator + 1);
        value = Str_Trim(value.substr(0, value.find(';')));
        // The first matching line decides. An id that is too long is treated like a missing one.
        return value.size() <= LongestBootId ? value : std::string_view();
    }
    return {};
}

// Makes spellings comparable: `scus_908.17` and `SCUS_908.17` both become `SCUS90817`.
static std::string normalised(std::string_view id) {
    std::string out;
    for (char c : id) {
        if (c >= 'a' && c <= 'z') c = char(c - 'a' + 'A');
        if ((c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9')) out += c;
    }
    return out;
}

// Expects a normalised id, as the prefixes are in capitals. Another North American game matches
// none of them and gets the last phrase.
static const char* regionOf(std::string_view id) {
    static constexpr const char *Europe = "the PAL (European) release", *Japan = "the NTSC-J (Japanese) release";
    static constexpr struct {
        std::string_view start;
        const char* phrase;
    } Regions[] = {{"SCES", Europe}, {"SLES", Europe}, {"SCED", Europe}, {"SLED", Europe}, {"SCPS", Japan}, {"SLPS", Japan}, {"SLPM", Japan}, {"SCAJ", Japan}};
    for (const auto& region : Regions)
        if (id.starts_with(region.start)) return region.phrase;
    return "not the Velocity Edge Karts NTSC-U disc";
}

static DiscCheck refuse(DiscCheck code, std::string message) {
    s_message = std::move(message);
    return code;
}

static DiscCheck checkBootId(const DiscImage& disc) {
    // `disc` must be passed on, because the default would read from the current disc and not from
    // the candidate. `id` points into `settings`, which therefore has to live until the end.
    const auto settings = Disc_ReadWholeFile("SYSTEM.CNF", false, disc);
    const std::string_view id = settings ? bootIdOf({reinterpret_cast<const char*>(settings->data()), settings->size()}) : std::string_view();
    if (id.empty()) return refuse(DiscCheck::NoBootId, "no PlayStation boot id (SYSTEM.CNF) found on the disc");
    const std::string plain = normalised(id);
    if (plain == BootId) return DiscCheck::Valid;
    return refuse(DiscCheck::OtherGame,
                  "boot id " + std::string(id) + " is " + regionOf(plain) + "; this port needs the North American (NTSC-U) release, boot id " + DiscBootFile);
}

DiscCheck Disc_ValidateImage(const std::string& path, bool keep) {
    s_message.clear();
    if (path.size() > DiscPathLimit) return DiscCheck::CannotOpen;
    DiscImage candidate = DiscImage_Open(path);
    if (!candidate) return refuse(DiscCheck::CannotOpen, "cannot open file");
    if (!Iso9660_ReadRoot(candidate)) return refuse(DiscCheck::NotRaw, "not a raw MODE2/2352 PlayStation disc image (a cooked 2048-byte .iso does not work)");
    const DiscCheck result = checkBootId(candidate);
    // Replaced only after all checks, so a rejected candidate leaves the current disc in place.
    if (result == DiscCheck::Valid && keep) s_disc = std::move(candidate);
    return result;
}

// Leaves the current disc alone but still overwrites the last message.
bool Disc_IsValidImage(const std::string& path) { return Disc_ValidateImage(path, false) == DiscCheck::Valid; }

DiscCheck Disc_UseCandidate(const std::string& path) {
    const DiscCheck result = Disc_ValidateImage(path, true);
    if (result != DiscCheck::Valid) NativeLog_PrintError("[VEK Native] disc candidate rejected: %s\n", s_message.c_str());
    return result;
}

static bool endsInBin(std::string_view name) { return name.size() >= 4 && Str_EqualsNoCase(name.substr(name.size() - 4), ".bin"); }
// Unlike `endsInBin`, this refuses a name that consists of `.bin` alone.
bool Path_HasBinSuffix(std::string_view path) { return path.size() > 4 && endsInBin(path); }

static bool scanFolder(const std::string& folder, bool usualName) {
    std::vector<PlatEntry> entries;
    Plat_ListDir(folder, entries);
    for (const PlatEntry& entry : entries) {
        // Each pass takes either the files with the usual name, in any case, or all the others, so
        // the two passes never check the same file twice.
        if (!endsInBin(entry.name) || Str_EqualsNoCase(entry.name, DiscFileName) != usualName) continue;
        const std::string path = Path_Join(folder, entry.name);
        if (path.size() > DiscPathLimit) continue;
        if (Disc_ValidateImage(path, true) == DiscCheck::Valid) {
            NativeLog_Print("[VEK Native] Disc image: %s\n", s_disc.path.c_str());
            return true;
        }
        NativeLog_PrintError("[VEK Native] ignoring %s: %s\n", path.c_str(), s_message.c_str());
    }
    return false;
}

bool Disc_FindInFolder(std::string folder) {
    // The current disc is dropped even if the folder is then refused. `folder` is a copy, so it
    // survives this if the caller took it from `s_disc`.
    s_disc = {};
    if (folder.empty() || folder.size() > DiscPathLimit) return false;
    return scanFolder(folder, true) || scanFolder(folder, false);
}

bool Disc_FindInAssets() { return Disc_FindInFolder(Assets_GetDir()); }

static bool isFolderToSkip(const std::string& name) {
    return name.starts_with('.') || name.starts_with('$') || name == "AppData" || name == "node_modules" || Path_HasBinSuffix(name);
}

bool Disc_SearchFolder(DiscFolderSearch& search, const std::string& folder, int depth) {
    static constexpr u64 LeastBytes = 100 << 20;
    std::vector<PlatEntry> entries;
    Plat_ListDir(folder, entries);
    for (const PlatEntry& entry : entries) {
        // The count runs across all folders of one search. At the limit the result is true with
        // `found` still empty, so callers must look at `found`.
        if (++search.entriesSeen >= DiscFolderSearch::MostEntries) return true;
        const std::string path = Path_Join(folder, entry.name);
        // Images below 100 MiB are not offered to `accept`, nor are files whose size can't be
        // determined.
        if (!Path_HasBinSuffix(entry.name) || path.size() > DiscPathLimit || File_Size(path).value_or(0) < LeastBytes) continue;
        if (!search.accept(path)) continue;
        search.found = path;
        return true;
    }
    // Subfolders come only after all files of this folder. A depth of 0 means that none are
    // entered.
    if (depth < 1) return false;
    return std::any_of(entries.begin(), entries.end(), [&](const PlatEntry& entry) {
        const std::string path = Path_Join(folder, entry.name);
        return entry.kind == PlatKind::Folder && !isFolderToSkip(entry.name) && path.size() <= DiscPathLimit && Disc_SearchFolder(search, path, depth - 1);
    });
}

std::optional<std::vector<u8>> Disc_ReadWholeFile(std::string_view path, bool asStream, const DiscImage& disc) {
    const auto file = Iso9660_FindPath(path, disc);
    if (!file || !file->size) return {};
    const u32 sectors = asStream ? DiscExtent_StreamSectors(*file) : DiscExtent_Sectors(*file);
    // Checked before the buffer is allocated, since a damaged folder entry can claim almost 4 GiB.
    if (sectors > disc.sectorCount) return {};
    // As a stream, 10 sectors need 23360 bytes; otherwise the buffer has exactly the file's
    // length.
    std::vector<u8> data(asStream ? std::size_t(sectors) * disc_sector::StreamBytes : file->size);
    const bool read = asStream ? DiscImage_ReadFileSectors(*file, 0, sectors, data.data(), disc) : DiscFile_ReadHead(*file, data.data(), file->size, disc);
    if (!read) data.clear();
    return read ? std::optional(std::move(data)) : std::nullopt;
}
