/*
 * Puts a track's descriptor into solo/tracks or the needs-laps folder and settles what happens to
 * a descriptor already there. A TrackPublication does one write: it checks the text, picks a file
 * name, judges what both folders hold under that name, removes what is replaced, and only then
 * writes. Refusals travel as a thrown Refused, which SoloPublish_TrackDescriptor turns into false,
 * a message and a log line. The other functions test whether a descriptor is in place, list the
 * offered tracks, or publish with an empty context.
 */
#include "solo/track_publication.h"
#include "core/files.h"
#include "solo/relic_pairs.h"
#include "solo/runtime_events.h"
#include "solo/runtime_files.h"
#include "solo/solo_folder.h"

using nlohmann::json;
using Kind = StorePublicationEntryKind;

namespace {

struct Refused {
    std::string message, reason;  // message for the player; reason for the log
};

struct Slot {  // kept: the descriptor in this folder that already has the track's file name
    const char* folder;
    json kept = {};
    bool isReplaced = false;
    std::string shown = std::string("solo/") + folder;

    bool isSame(const json& files) const { return SoloFolder_FilesOf(kept) == files; }
    // a descriptor without files belongs to no build
    bool differs(const json& files) const { return !SoloFolder_FilesOf(kept).is_null() && !isSame(files); }
};

// Keeps references to the caller's key, revision, text and context, so these must outlive the
// object. Serves one call of run.
class TrackPublication {
public:
    TrackPublication(Kind kind, const std::string& key, const std::string& revision, const std::string& text, const PublicationContext& context)
        : m_needsLaps(kind == Kind::NeedsLaps), m_key(key), m_revision(revision), m_text(text), m_context(context) {}

    bool run(std::string& message) {
        m_plainName = m_name = SoloFolder_DescriptorFileName(m_key, m_revision);
        // Fills m_files, which the later steps compare against. The folders are read again after
        // chooseName because the name may have changed.
        check();
        m_name = chooseName();
        m_tracks.kept = SoloFolder_ReadDescriptor(SoloFolder::Tracks, m_name);
        m_waiting.kept = SoloFolder_ReadDescriptor(SoloFolder::NeedsLaps, m_name);
        // Both slots are judged before a file is deleted, because giveWay may throw for the second
        // one.
        for (Slot* const slot : {&m_tracks, &m_waiting})
            if (slot->differs(m_files)) giveWay(*slot);
        // A replaced waiting file goes in both cases. One in solo/tracks is deleted only if the
        // new descriptor waits for laps; otherwise writeTrack overwrites it under the same name.
        if (m_waiting.isReplaced) remove(m_waiting);
        if (m_needsLaps && m_tracks.isReplaced) remove(m_tracks);
        if (!m_needsLaps) return writeTrack(m_text, message);
        return m_tracks.isSame(m_files) ? renewTrack(message) : writeWaiting(message);
    }
    std::string label() const { return m_name.empty() ? m_key + ' ' + m_revision : m_name; }

private:
    void check() {
        if (m_name.empty()) throw Refused{"its id or version is not a valid file name", "not a valid descriptor file name"};
        // With false, bad JSON gives a discarded value instead of an exception, which the caller
        // would not catch: it handles only Refused.
        m_descriptor = json::parse(m_text, nullptr, false);
        m_files = SoloFolder_FilesOf(m_descriptor);
        if (m_files.is_null()) throw Refused{"its descriptor is not valid", "descriptor is not an object with file pins"};
        if (SoloRoom_SoloFolderIsLink()) throw Refused{"the solo folder is a link; make it a normal folder", "solo is a link"};
        if (Plat_Stat(Solo_SoloPath(SoloFolder::Tracks)).kind == PlatKind::Link)
            throw Refused{"solo/tracks is a link; make it a normal folder", "solo/tracks is a link"};
    }

    bool isStale(const json& old) const { return SoloTracks_IsStaleEntry(old, m_descriptor, m_key, m_revision, m_context); }

    // Returns the plain file name or, usually if another build keeps that name, a longer one.
    std::string chooseName() const {
        const json tracks = SoloFolder_ReadDescriptor(SoloFolder::Tracks, m_name), waiting = SoloFolder_ReadDescriptor(SoloFolder::NeedsLaps, m_name);
        const json tracksFiles = SoloFolder_FilesOf(tracks);
        const bool isSame = tracksFiles == m_files || SoloFolder_FilesOf(waiting) == m_files;
        // Example: under the plain name, solo/tracks holds build A and needs-laps holds build B.
        // When B arrives with its laps, isSame is true, but so is isTaken unless A is stale, so
        // the search for a longer name goes on and B does not run into A.
        const bool isTaken = !m_needsLaps && tracksFiles.is_array() && tracksFiles != m_files && !isStale(tracks);
        const std::string beside = SoloFolder_BesideFileName(m_key, m_revision, SoloFolder_BuildText(m_files));
        if ((isSame && !isTaken) || beside.empty()) return m_name;
        // A build that already has a file under its longer name stays there, or the same build
        // would get a second file.
        for (const char* const folder : {SoloFolder::Tracks, SoloFolder::NeedsLaps})
            if (SoloFolder_FilesOf(SoloFolder_ReadDescriptor(folder, beside)).is_array()) return beside;
        // Only a build with a title and files that is not stale makes the new one step aside.
        // Without a title the plain name is returned, and giveWay decides what happens to the
        // other build.
        for (const json* const other : {&tracks, &waiting}) {
            const std::string title = Json_Text(*other, "display_name");
            if (title.empty() || !SoloFolder_FilesOf(*other).is_array() || isStale(*other)) continue;
            Solo_Log("listing " + m_name + " beside another installed build of the same version (" + title + ") as " + beside);
            return beside;
        }
        return m_name;
    }

    // Called once isStale has agreed, so it only words the decision for the log. The first fitting
    // case wins, and two empty uuids do not count as the same package.
    std::string whyReplaced(const json& old) const {
        if (SoloTracks_IsRelicPairOf(old, m_descriptor)) return "it is the Relic Race file of this track, which the race file carries";
        if (SoloFolder_IsHiddenTrack(old)) return "the previous copy is hidden";
        if (!m_context.isJustInstalled) return "its files are no longer installed";
        const std::string uuid = Json_Text(old, "uuid");
        return !uuid.empty() && uuid == Json_Text(m_descriptor, "uuid") ? "a newer cut of the same package was just installed"
                                                                        : "a copy with other files was just installed, the old files are gone";
    }

    void giveWay(Slot& slot) {
        const std::string file = slot.shown + '/' + m_name;
        if (isStale(slot.kept)) {
            slot.isReplaced = true;
            return Solo_Log("replacing " + file + ": " + whyReplaced(slot.kept));
        }
        // An entry that is not stale may stay only if the other folder already holds the new
        // files. checkFree later keeps it from being overwritten.
        if (!m_tracks.isSame(m_files) && !m_waiting.isSame(m_files))
            throw Refused{"another installed copy has the same name and version but other files; reinstall the copy you want to play",
                          slot.shown + " holds other file pins of a copy that is still installed"};
        Solo_Log("left " + file + " alone: it is another installed build of this version");
    }

    void remove(const Slot& slot) const {
        std::string reason;
        if (!SoloFolder_RemoveFile(Solo_SoloPath(std::string(slot.folder) + '/' + m_name), reason))
            throw Refused{"its file in " + slot.shown + " is read-only or in use (antivirus?)", "stale entry kept: " + reason};
    }

    // A track published under its longer name may still have its waiting entry under the plain
    // one, like build B in chooseName, so both names are tried.
    void dropWaiting() const {
        SoloFolder_DropNeedsLapsIfSame(m_name, m_files);
        if (m_name != m_plainName) SoloFolder_DropNeedsLapsIfSame(m_plainName, m_files);
    }

    void checkFree(const Slot& slot) const {
        if (slot.differs(m_files) && !slot.isReplaced)
            throw Refused{"its file in " + slot.shown + " belongs to another installed build", slot.shown + '/' + m_name + " kept"};
    }

    bool writeTrack(const std::string& text, std::string& message) const {
        checkFree(m_tracks);
        // The waiting entry is dropped only after a successful write; the other way round, a
        // failed write could leave the track in neither folder.
        if (!SoloFolder_WriteDescriptor(SoloFolder::Tracks, m_name, text, &message)) return false;
        dropWaiting();
        return true;
    }

    bool writeWaiting(std::string& message) const {
        checkFree(m_waiting);
        return SoloFolder_WriteDescriptor(SoloFolder::NeedsLaps, m_name, m_text, &message);
    }

    bool renewTrack(std::string& message) const {  // updates a track whose number of laps is already known; false: its file could not be written
        const json& kept = m_tracks.kept;
        // Kept relic targets from a package with another uuid are not touched. This counts as
        // done, and the waiting entry stays too.
        if (kept.contains("relic_targets") && Json_Text(kept, "uuid") != Json_Text(m_descriptor, "uuid")) return true;
        const json renewed = SoloTracks_WithRelicFiles(SoloFolder_CarryLaps(kept, m_descriptor), kept);
        if (renewed.is_null()) throw Refused{"its kept lap count is not 1 to 7; delete its file in solo/tracks", "kept laps are missing or out of range"};
        if (renewed != kept) return writeTrack(renewed.dump(), message);
        dropWaiting();
        return true;
    }

    const bool m_needsLaps;
    const std::string &m_key, &m_revision, &m_text;
    const PublicationContext& m_context;
    std::string m_plainName, m_name;
    json m_descriptor, m_files;
    Slot m_tracks = {.folder = SoloFolder::Tracks}, m_waiting = {.folder = SoloFolder::NeedsLaps};
};

}  // namespace

bool SoloPublish_TrackDescriptor(Kind kind, const std::string& key, const std::string& revision, const std::string& descriptor,
                                 const PublicationContext& context, std::string& message) {
    TrackPublication publication(kind, key, revision, descriptor, context);
    try {
        return publication.run(message);
    } catch (const Refused& refused) {
        message = refused.message;
        Solo_Log("refused " + publication.label() + ": " + refused.reason);
        return false;
    }
}

bool SoloPublish_IsInPlace(const StorePublicationEntry& entry) {
    constexpr std::size_t Longest = 65536;
    if (entry.kind != Kind::TrackReady && entry.kind != Kind::NeedsLaps) return false;
    const std::string name = SoloFolder_DescriptorFileName(entry.trackKey, entry.revision);
    const auto pathIn = [&name](const char* folder) { return Solo_SoloPath(std::string(folder) + '/' + name); };
    const bool isReady = entry.kind == Kind::TrackReady;
    // In place means that the right folder holds exactly this text and the other folder has no
    // file of that name. Only the plain name is looked at, so a build stored under its longer name
    // gives false and goes through a full publication.
    return !name.empty() && Plat_Stat(pathIn(isReady ? SoloFolder::NeedsLaps : SoloFolder::Tracks)).kind == PlatKind::Missing &&
           SoloFolder_ReadPlainFile(pathIn(isReady ? SoloFolder::Tracks : SoloFolder::NeedsLaps), Longest) == entry.descriptor;
}

std::set<std::string> SoloPublish_OfferedTracks() {
    std::set<std::string> offered;
    std::vector<PlatEntry> entries;
    Plat_ListDir(Solo_SoloPath(SoloFolder::Tracks), entries);
    for (const PlatEntry& entry : entries) {
        const json descriptor = SoloFolder_ReadDescriptor(SoloFolder::Tracks, entry.name);
        const auto files = SoloTracks_ReadLevVrmPins(descriptor);
        if (!files) continue;
        const std::string both = files->levSha256 + '+' + files->vrmSha256;
        // Each track goes in twice, with and without its id: id "dune" with digests L and V gives
        // "L+V" and "dune/L+V".
        offered.insert({both, Json_Text(descriptor, "id") + '/' + both});
    }
    return offered;
}

bool SoloPublish_SeedTrack(const std::string& key, const std::string& revision, const std::string& descriptor) {
    std::string ignored;
    // The empty context stands for no scan and no fresh install. The message is dropped, but a
    // refusal is still logged.
    return SoloPublish_TrackDescriptor(Kind::TrackReady, key, revision, descriptor, {}, ignored);
}

bool SoloPublish_ImportedTrack(const std::string& key, const std::string& revision, const std::string& descriptor, bool needsLaps) {
    std::string ignored;
    const bool isDone = SoloPublish_TrackDescriptor(needsLaps ? Kind::NeedsLaps : Kind::TrackReady, key, revision, descriptor, {}, ignored);
    if (isDone && Solo_IsDescriptorPublicationPending()) SoloPublish_RequestStorePublication();  // the running scan may have missed this track
    return isDone;
}
