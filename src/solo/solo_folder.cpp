/*
 * Names, reads, writes and removes the JSON descriptors below the solo folder. Callers first turn
 * id, revision and build into a file name; values that can't form one give an empty name, which
 * reading answers with null and writing refuses. Reading never tells why it failed, while writing
 * and retiring log the reason and can hand it to the caller. Nothing is kept in memory between
 * calls, so what is said about a file comes from the disk.
 */
#include "solo/solo_folder.h"
#include "core/digest.h"
#include "core/files.h"
#include "core/utf8.h"
#include "solo/runtime_events.h"
#include "solo/runtime_files.h"
#include "solo/runtime_scripts.h"
#include "tracks/store/package_texts.h"
#include "tracks/store/track_title.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <limits>

using nlohmann::json;

static constexpr std::size_t LongestDescriptor = 65536, BuildLength = 32;

// Both parts are checked before they are joined, so no unchecked text gets into a path. The empty
// result is passed on by both functions that build on it.
static std::string plainName(std::string_view id, std::string_view revision) {
    return TrackKey_IsWellFormed(id) && Text_IsRevision(revision) ? std::string(id).append("__").append(revision) : "";
}

std::string SoloFolder_DescriptorFileName(std::string_view id, std::string_view revision) {
    const std::string name = plainName(id, revision);
    return name.empty() ? "" : name + ".json";
}

std::string SoloFolder_BesideFileName(std::string_view id, std::string_view revision, std::string_view build) {
    const std::string name = plainName(id, revision);
    return name.empty() || !Text_IsLowerHex(build, BuildLength) ? "" : name + '@' + std::string(build) + ".json";
}

static std::string digestOf(const json& files, std::string_view role) {
    const auto found = std::find_if(files.begin(), files.end(), [&](const json& file) { return Json_Text(file, "role") == role; });
    return found == files.end() ? "" : Json_Text(*found, "sha256");
}

std::string SoloFolder_BuildText(const json& files) {
    if (!files.is_array() || files.size() != 2) return {};
    const std::string lev = digestOf(files, "lev"), vrm = digestOf(files, "vrm");
    // 16 digits from each digest, lev first, whatever the order in the array. Both digests are
    // checked before, so substr can't give a shorter text.
    return Hex64_IsLowerDigest(lev) && Hex64_IsLowerDigest(vrm) ? lev.substr(0, BuildLength / 2) + vrm.substr(0, BuildLength / 2) : "";
}

std::string SoloFolder_PackageLabel(const std::string& title, const std::string& package) {
    // 37 bytes plus three dots make 40, so a title of 41 bytes is cut and one of exactly 40 stays
    // whole.
    constexpr std::size_t Longest = 40, Cut = 37, IdLength = 12;
    const std::string label = title.empty() ? "package " + package.substr(0, IdLength) : title;
    return label.size() <= Longest ? label : std::string(Utf8_Cut(label, Cut)) + "...";
}

bool SoloFolder_IsHiddenTrack(const json& descriptor) {
    const json& files = Json_Member(descriptor, "files");
    const auto& hidden = SoloHiddenTrackDigests;
    return files.is_array() && std::find(hidden.begin(), hidden.end(), digestOf(files, "lev")) != hidden.end();
}

i64 SoloFolder_ManifestTime(const std::string& assets, const std::string& package) {
    const PlatStat manifest = Plat_Stat(assets + "/tracks/packages/" + package + "/manifest.json");
    // The lowest value makes a package without a manifest look older than each installed one.
    return manifest.kind == PlatKind::File ? manifest.modifiedNs : std::numeric_limits<i64>::min();
}

static std::string pathOf(const std::string& folder, const std::string& name) { return Solo_SoloPath(folder + '/' + name); }

static json parse(const std::string& text) {
    json value = json::parse(text, nullptr, false);
    return value.is_discarded() ? json() : value;
}

std::string SoloFolder_ReadPlainFile(const std::string& path, std::size_t limit) {
    return Plat_Stat(path).kind == PlatKind::File ? File_ReadText(path, limit) : "";
}

json SoloFolder_ReadDescriptor(const std::string& folder, const std::string& name) {
    return name.empty() ? json() : parse(SoloFolder_ReadPlainFile(pathOf(folder, name), LongestDescriptor));
}

json SoloFolder_FilesOf(const json& descriptor) { return Json_Member(descriptor, "files"); }

json SoloFolder_CarryLaps(const json& kept, const json& fresh) {
    constexpr i32 Most = 7;
    const i32 laps = Json_Int(kept, "laps", 0);
    const json files = SoloFolder_FilesOf(kept);
    // A missing number reads as 0 and fails the range check. The files are compared as whole
    // arrays, order included: laps 3 with equal files are carried, laps 8 or a changed digest give
    // null.
    if (files.is_null() || files != SoloFolder_FilesOf(fresh) || laps < 1 || laps > Most) return {};
    json carried = fresh;
    carried["laps"] = laps;
    return carried;
}

namespace {
struct Refused {
    std::string message, reason;  // message for the player; reason for the log
};

// With errno at 0, strerror would describe no error, hence the fixed text. Call it right after the
// failed call, before another one changes errno.
std::string systemError() { return errno ? std::strerror(errno) : "write failed"; }

void checkContent(const std::string& name, const std::string& content) {
    if (name.empty()) throw Refused{"its id or version is not a valid file name", "no valid descriptor file name"};
    // The limit is the one SoloFolder_ReadDescriptor uses, so what is written here stays within
    // the limit for reading it back.
    if (content.empty() || content.size() > LongestDescriptor)
        throw Refused{"its descriptor is empty or too large", "descriptor of " + std::to_string(content.size()) + " bytes"};
}

void openFolder(const std::string& folder) {
    const std::string shown = "solo/" + folder;
    // Both link checks come before the folder is created, so that nothing is made or written
    // through a link.
    if (SoloRoom_SoloFolderIsLink()) throw Refused{"the solo folder is a link; make it a normal folder", "solo is a link"};
    if (Plat_Stat(Solo_SoloPath(folder)).kind == PlatKind::Link) throw Refused{shown + " is a link; make it a normal folder", shown + " is a link"};
    if (!Dir_CreateParents(pathOf(folder, "name"))) throw Refused{shown + " could not be created", systemError()};
}

bool isThereAlready(const std::string& folder, const std::string& path, const std::string& content) {
    const PlatStat target = Plat_Stat(path);
    if (target.kind == PlatKind::Missing) return false;
    // Anything but a plain file of normal size is left for the player to delete. A plain file with
    // other content gives false and gets overwritten.
    if (target.kind != PlatKind::File || target.size > LongestDescriptor)
        throw Refused{"its file in solo/" + folder + " is not a plain file; delete it", "not a plain descriptor file, left alone"};
    return SoloFolder_ReadPlainFile(path, LongestDescriptor) == content;
}

void write(const std::string& folder, const std::string& path, const std::string& content) {
    if (File_WriteTextWhole(path, content) == FileError::None) return;
    throw Refused{"could not write in solo/" + folder + " (read-only, full disk or blocked by antivirus)", systemError()};
}
}  // namespace

bool SoloFolder_WriteDescriptor(const std::string& folder, const std::string& name, const std::string& content, std::string* message) {
    try {
        checkContent(name, content);
        openFolder(folder);
        if (isThereAlready(folder, pathOf(folder, name), content)) return true;
        write(folder, pathOf(folder, name), content);
    } catch (const Refused& refused) {
        if (message) *message = refused.message;
        Solo_Log("could not keep " + (name.empty() ? "a descriptor" : "solo/" + folder + '/' + name) + ": " + refused.reason);
        return false;
    }
    Solo_Log("kept the descriptor of " + name + " in solo/" + folder);
    return true;
}

bool SoloFolder_RemoveFile(const std::string& path, std::string& reason) {
    // The second look covers a file that vanished between the first look and the removal: it is
    // gone, so that is no failure.
    if (Plat_Stat(path).kind != PlatKind::File || Plat_Remove(path) || Plat_Stat(path).kind == PlatKind::Missing) return true;
    reason = systemError();
    return false;
}

bool SoloFolder_Retire(const std::string& folder, const std::string& name, const std::string& why, std::string* failure) {
    const std::string shown = "solo/" + folder + '/' + name;
    std::string reason;
    const bool isGone = SoloFolder_RemoveFile(pathOf(folder, name), reason);
    Solo_Log((isGone ? "retired " : "could not retire ") + shown + ": " + (isGone ? why : reason));
    if (!isGone && failure) *failure = "could not remove " + shown + ": " + reason;
    return isGone;
}

void SoloFolder_RemoveNeedsLaps(const std::string& name) {
    std::string ignored;
    if (!name.empty()) SoloFolder_RemoveFile(pathOf(SoloFolder::NeedsLaps, name), ignored);
}

void SoloFolder_DropNeedsLapsIfSame(const std::string& name, const json& files) {
    const json waiting = SoloFolder_ReadDescriptor(SoloFolder::NeedsLaps, name);
    // A broken waiting file is removed too; for a missing one the removal does nothing. A
    // descriptor with other files is another build that still waits for its laps, so it stays.
    if (!waiting.is_object() || SoloFolder_FilesOf(waiting) == files) SoloFolder_RemoveNeedsLaps(name);
}
