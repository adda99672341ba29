// Publishes installed tracks to the runtime, which reads a descriptor of each in the folder "solo". A background scan finds out what must be done; then the
// game's thread carries out the entries one by one.
#pragma once
#include "core/job.h"
#include "tracks/asks.h"
#include <set>
#include <vector>

enum class StorePublicationEntryKind {
    KeyHandover,    // another copy of the track is offered in place of this package, and gets the laps that the player chose for the package
    TrackReady,     // the track's descriptor goes to "solo/tracks", so seeds can have the track
    NeedsLaps,      // the track's descriptor waits in "solo/needs-laps" until the player has chosen the laps
    RelicLeftOut,   // contains only another revision's relic race, so it is no track of its own and its descriptor is removed
    RelicOnlyList,  // the list of all level files that are only for relic races; goes to "solo/pairs"
    ReplacedFiles   // an older build of an offered package; the older build's descriptor is removed
};

struct StorePublicationEntry {
    StorePublicationEntryKind kind = StorePublicationEntryKind::TrackReady;
    std::string trackKey = {}, revision = {};
    // Usually the track's descriptor, as JSON. RelicLeftOut: only its member `files`; ReplacedFiles: only `files` and `uuid`; RelicOnlyList: the list;
    // KeyHandover: the package's uuid as plain text.
    std::string descriptor = {};
    std::string title = {}, package = {};
    std::string replacingPackage = {}, replacingTrackKey = {};
    bool isInPlace = false;  // the folder "solo" already has exactly this descriptor
};

struct StorePublication {
    std::vector<StorePublicationEntry> entries;
    std::set<std::string> installed;  // SoloTracks_PinSignature of each undamaged track that was found
    bool isOfOnePackage = false;      // the scan was for one package that was just installed
    // pins of the packages whose tracks were published so far; KeyHandover and ReplacedFiles only act if the replacing package is among them
    std::set<std::string> published;
    std::vector<std::string> notes;  // lines for the log: which packages and relic races were left out or added, and why
    std::string firstFailure;        // empty: none. If all packages were scanned, a package that can't be offered is no failure, but is in `notes`
    std::string trackSources;  // where known tracks can be downloaded, as JSON for the runtime; empty unless SoloTracks_ScanTask was called with `withSources`
};

StorePublication SoloTracks_ScanTask(const std::string& assets, bool withSources);  // runs as a job; throws if the job is stopped
bool SoloPublish_PublishEntry(const StorePublicationEntry& entry, StorePublication& publication, std::string& failure);

class PublicationRun {  // publishes what a scan has found, entry by entry over several frames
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
void SoloInstalls_PutOffStorePublication();  // interrupts a running or requested publication; SoloInstalls_ResumeStorePublication can start it again
// isNeeded: starts the interrupted publication again; false: all tracks were published in another way meanwhile
void SoloInstalls_ResumeStorePublication(bool isNeeded);
void SoloInstalls_StopStorePublication();  // for the end of the program; waits until the scan has ended
