// Laps that the player chooses for tracks without a number of laps.
#include "core/files.h"
#include "solo/relic_pairs.h"
#include "solo/runtime_events.h"
#include "solo/runtime_files.h"
#include "solo/solo_folder.h"
#include "solo/track_list.h"
#include "solo/track_publication.h"

using nlohmann::json;

bool SoloPublish_ApplyChosenLaps(i32 index) {
    const SoloTrackEntry* const track = Solo_GetTrackEntry(index);
    if (!track || !track->needsLaps) return false;
    json descriptor = SoloFolder_ReadDescriptor(SoloFolder::NeedsLaps, track->descriptor);
    const json files = SoloFolder_FilesOf(descriptor);
    const std::string build = SoloFolder_BuildText(files);
    // The file is read anew and may have changed since the list was made, hence the check of the
    // build. The first check has to run before `laps` is set, because
    // SoloTracks_IsPackageDescriptor refuses a descriptor that has laps.
    if (!SoloTracks_IsPackageDescriptor(descriptor, track->descriptor) || (!track->build.empty() && track->build != build)) return false;

    descriptor["laps"] = track->laps;
    const std::string text = SoloTracks_WithRelicFiles(descriptor, {}).dump();
    const json other = SoloFolder_FilesOf(SoloFolder_ReadDescriptor(SoloFolder::Tracks, track->descriptor));
    // If another build already holds the plain name in solo/tracks, this one goes beside it under
    // its own name instead of overwriting it.
    const bool isTaken = !other.is_null() && other != files;
    const std::string beside = SoloFolder_BesideFileName(Json_Text(descriptor, "content_id"), track->revision, build);
    if (!SoloFolder_WriteDescriptor(SoloFolder::Tracks, isTaken ? beside : track->descriptor, text)) return false;
    // Only after the write has succeeded: a failure above leaves the track waiting.
    SoloFolder_RemoveNeedsLaps(track->descriptor);
    return true;
}

// Includes the descriptors of the track's other builds.
static std::vector<std::string> filesOfTrack(const std::string& folder, const std::string& plain) {
    constexpr std::size_t Most = 16, BesideLength = 1 + 32 + 5;
    // `plain` has to end in .json, the 5 characters cut here. For a__1.json the stem is a__1@ with
    // 5 characters. It already holds the '@' that BesideLength counts, hence the -1 below: a match
    // has 5 - 1 + 38 = 42 characters.
    const std::string stem = plain.substr(0, plain.size() - 5) + '@';
    std::vector<std::string> names = {plain};
    std::vector<PlatEntry> entries;
    Plat_ListDir(Solo_SoloPath(folder), entries);
    for (const PlatEntry& entry : entries)
        if (names.size() < Most && entry.name.starts_with(stem) && entry.name.size() == stem.size() - 1 + BesideLength) names.push_back(entry.name);
    return names;
}

// If the new track has the same files and no number of laps yet, the new track gets the old track's number. False: its descriptor could not be written.
static bool carryLaps(const json& old, const LapsMove& move, std::string& target) {
    const json files = SoloFolder_FilesOf(old);
    const std::string plain = SoloFolder_DescriptorFileName(move.newKey, move.newRevision);
    const std::string beside = SoloFolder_BesideFileName(move.newKey, move.newRevision, SoloFolder_BuildText(files));
    const auto isWaiting = [&](const std::string& name) { return SoloFolder_FilesOf(SoloFolder_ReadDescriptor(SoloFolder::NeedsLaps, name)) == files; };
    const std::string waiting = isWaiting(plain) ? plain : !beside.empty() && isWaiting(beside) ? beside : "";
    if (waiting.empty()) return true;

    const json there = SoloFolder_FilesOf(SoloFolder_ReadDescriptor(SoloFolder::Tracks, plain));
    // The plain name is used only if it was the waiting name and no other build holds it in
    // solo/tracks. `target` is set before the write, so the caller can name the file that failed.
    target = waiting == plain && (there.is_null() || there == files) ? plain : beside;
    const json carried = SoloTracks_WithRelicFiles(SoloFolder_CarryLaps(old, SoloFolder_ReadDescriptor(SoloFolder::NeedsLaps, waiting)), old);
    // Having no valid laps to carry is not a failure: with true, the caller goes on and retires
    // the old file.
    if (carried.is_null() || target.empty()) return true;
    if (!SoloFolder_WriteDescriptor(SoloFolder::Tracks, target, carried.dump())) return false;
    SoloFolder_DropNeedsLapsIfSame(waiting, files);
    return true;
}

bool SoloPublish_MoveLaps(const LapsMove& move, bool mustRetire, std::string& reason) {
    const std::string oldName = SoloFolder_DescriptorFileName(move.oldKey, move.oldRevision);
    // A descriptor without a uuid reads as having an empty one, so an empty `uuid` would match
    // unrelated files.
    if (oldName.empty() || SoloFolder_DescriptorFileName(move.newKey, move.newRevision).empty() || move.uuid.empty()) return true;
    bool areRetired = true;
    for (const char* const folder : {SoloFolder::Tracks, SoloFolder::NeedsLaps}) {
        for (const std::string& name : filesOfTrack(folder, oldName)) {
            const json old = SoloFolder_ReadDescriptor(folder, name);
            if (Json_Text(old, "uuid") != move.uuid) continue;
            std::string target;
            // The folders are compared as pointers, which works because the loop takes them from
            // these same constants.
            if (folder == SoloFolder::Tracks && old.contains("laps") && !carryLaps(old, move, target)) {
                reason = "its laps could not be moved to solo/tracks/" + target;
                Solo_Log("kept solo/tracks/" + name + ": " + reason);
                // Returns before the old file is retired, so its laps aren't lost.
                return false;
            }
            areRetired &= SoloFolder_Retire(folder, name, "the active copy lists the track under another key", &reason);
        }
    }
    // A file that couldn't be removed matters only with mustRetire; `reason` can be filled even
    // when the result is true.
    return areRetired || !mustRetire;
}

bool SoloPublish_MoveImportedLaps(const std::string& oldKey, const std::string& oldRevision, const std::string& uuid, const std::string& newKey,
                                  const std::string& newRevision) {
    std::string ignored;
    // With an unchanged key and revision, old and new name are the same file, and the move would
    // retire the track's own descriptor.
    const bool isSame = oldKey == newKey && oldRevision == newRevision;
    return isSame || SoloPublish_MoveLaps({oldKey, oldRevision, uuid, newKey, newRevision}, true, ignored);
}
