// The installed tracks on their way to the runtime, which reads a descriptor of each in the folder "solo". A scan in the background finds out what there
// is to do, then the entries are carried out one by one on the game's thread.
#pragma once
#include "core/job.h"
#include "tracks/asks.h"
#include <set>
#include <vector>

enum class StorePublicationEntryKind {
    KeyHandover,    // a package that isn't offered: the one in its place takes over its laps
    TrackReady,     // to "solo/tracks"
    NeedsLaps,      // to "solo/needs-laps", until the player has chosen them
    RelicLeftOut,   // the files of another revision's relic race, no track of their own
    RelicOnlyList,  // all files that are for relic races only, as the runtime reads them
    ReplacedFiles   // an older build of a package that is offered
};

struct StorePublicationEntry {
    StorePublicationEntryKind kind = StorePublicationEntryKind::TrackReady;
    std::string trackKey = {}, revision = {};
    std::string descriptor = {};  // KeyHandover: the uuid. RelicLeftOut: the files. ReplacedFiles: both
    std::string title = {}, package = {};
    std::string replacingPackage = {}, replacingTrackKey = {};
    bool isInPlace = false;  // nothing is left to do for it
};

struct StorePublication {
    std::vector<StorePublicationEntry> entries;
    std::set<std::string> installed;  // SoloTracks_PinSignature of all that are there
    bool isOfOnePackage = false;      // that was just installed
    std::set<std::string> published;  // packages whose entry was carried out
    std::vector<std::string> notes;   // for the log
    std::string firstFailure;         // empty: none
    std::string trackSources;         // where the tracks can be had, as the runtime reads it; only when it was asked for
};

StorePublication SoloTracks_ScanTask(const std::string& assets, bool withSources);  // a job's work; throws when it is told to stop
bool SoloPublish_PublishEntry(const StorePublicationEntry& entry, StorePublication& publication, std::string& failure);

class PublicationRun {  // carries out what a scan has found
public:
    void begin(JobResult<StorePublication> scan);
    bool step();  // as much as a frame has time for, at least one entry; true when all is done
    void drop() { *this = {}; }

    bool isRunning() const { return m_isRunning; }
    const std::string& failure() const { return m_failure; }  // the first one; the other entries are carried out nevertheless
    const std::string& trackSources() const { return m_publication.trackSources; }

private:
    StorePublication m_publication;
    std::size_t m_next = 0;
    std::string m_failure;
    bool m_isRunning = false;
};

// ---- the publication that goes on by itself, after installs
void SoloPublish_PumpStorePublication();  // once a frame
bool Solo_IsDescriptorPublicationPending();
void SoloInstalls_PutOffStorePublication();               // until it is resumed
void SoloInstalls_ResumeStorePublication(bool isNeeded);  // not when somebody else has published all tracks meanwhile
void SoloInstalls_StopStorePublication();                 // for the program's end; waits
