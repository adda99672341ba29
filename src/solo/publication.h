// Publishes installed tracks to the runtime, which reads a descriptor of each in the folder "solo". A background scan finds out what must be done; then the
// game's thread carries out the entries one by one.
#pragma once
#include "core/job.h"
#include "tracks/asks.h"
#include <set>
#include <vector>

enum class StorePublicationEntryKind {
    KeyHandover,    // the package isn't offered: another copy of the track takes over its laps
    TrackReady,     // written to "solo/tracks"
    NeedsLaps,      // written to "solo/needs-laps", until the player has chosen the laps
    RelicLeftOut,   // contains only another revision's relic race, so it is no track of its own
    RelicOnlyList,  // the list of all files that are only for relic races
    ReplacedFiles   // an older build of an offered package
};

struct StorePublicationEntry {
    StorePublicationEntryKind kind = StorePublicationEntryKind::TrackReady;
    std::string trackKey = {}, revision = {};
    // Usually the track's descriptor. KeyHandover: the uuid; RelicLeftOut: the files; ReplacedFiles: both; RelicOnlyList: the list.
    std::string descriptor = {};
    std::string title = {}, package = {};
    std::string replacingPackage = {}, replacingTrackKey = {};
    bool isInPlace = false;  // nothing has to be done for this entry
};

struct StorePublication {
    std::vector<StorePublicationEntry> entries;
    std::set<std::string> installed;  // SoloTracks_PinSignature of each undamaged track that was found
    bool isOfOnePackage = false;      // the scan was for one package that was just installed
    std::set<std::string> published;  // packages whose tracks were published
    std::vector<std::string> notes;   // for the log
    std::string firstFailure;         // empty: everything has worked
    std::string trackSources;         // where the tracks are available, in the runtime's format; empty unless requested
};

StorePublication SoloTracks_ScanTask(const std::string& assets, bool withSources);  // runs as a job; throws if the job is stopped
bool SoloPublish_PublishEntry(const StorePublicationEntry& entry, StorePublication& publication, std::string& failure);

class PublicationRun {  // carries out the entries that a scan has found
public:
    void begin(JobResult<StorePublication> scan);
    bool step();  // handles entries for about 2 ms, at least one; returns true when everything is done
    void drop() { *this = {}; }

    bool isRunning() const { return m_isRunning; }
    const std::string& failure() const { return m_failure; }  // the first failure; the remaining entries are carried out nevertheless
    const std::string& trackSources() const { return m_publication.trackSources; }

private:
    StorePublication m_publication;
    std::size_t m_next = 0;
    std::string m_failure;
    bool m_isRunning = false;
};

// ---- publishing in the background after installs
void SoloPublish_PumpStorePublication();  // call once a frame
bool Solo_IsDescriptorPublicationPending();
void SoloInstalls_PutOffStorePublication();               // pauses until SoloInstalls_ResumeStorePublication
void SoloInstalls_ResumeStorePublication(bool isNeeded);  // isNeeded: false if all tracks were published in another way meanwhile
void SoloInstalls_StopStorePublication();                 // for the end of the program; waits until the scan has ended
