// Publishes installed tracks to the solo runtime, which generates seeds.
#pragma once
#include "core/job.h"
#include "tracks/asks.h"
#include <set>
#include <vector>

enum class StorePublicationEntryKind {
    KeyHandover,    // another copy of the track is offered in place of this package
    TrackReady,     // the descriptor goes to "solo/tracks"
    NeedsLaps,      // the descriptor waits in "solo/needs-laps" until the player has chosen the laps
    RelicLeftOut,   // the package only has another revision's relic race, so its descriptor is removed
    RelicOnlyList,  // a list of level and texture files that are only for relic races; goes to "solo/pairs"
    ReplacedFiles   // removes the descriptor of an older build, since a newer build of the track is offered
};

struct StorePublicationEntry {
    StorePublicationEntryKind kind = StorePublicationEntryKind::TrackReady;
    std::string trackKey = {}, revision = {};
    // The descriptor as JSON. RelicLeftOut: only `files`; ReplacedFiles: only `files` and `uuid`; RelicOnlyList: the list; KeyHandover: the uuid.
    std::string descriptor = {};
    std::string title = {}, package = {};
    std::string replacingPackage = {}, replacingTrackKey = {};
    bool isInPlace = false;  // true: needn't be published, since the folder "solo" already has exactly this descriptor
};

struct StorePublication {
    std::vector<StorePublicationEntry> entries;
    std::set<std::string> installed;  // `SoloTracks_PinSignature` of each undamaged track that the scan found
    bool isOfOnePackage = false;
    // pins of the packages whose tracks were published so far; KeyHandover and ReplacedFiles only act if the replacing package is among them
    std::set<std::string> published;
    std::vector<std::string> notes;  // lines for the log
    std::string firstFailure;        // empty: none
    std::string trackSources;        // where known tracks can be downloaded, as JSON for the runtime; may be empty
};

StorePublication SoloTracks_ScanTask(const std::string& assets, bool withSources);  // runs as a job; throws if the job is stopped
bool SoloPublish_PublishEntry(const StorePublicationEntry& entry, StorePublication& publication, std::string& failure);

class PublicationRun {  // publishes what a scan has found, in short steps
public:
    void begin(JobResult<StorePublication> scan);
    bool step();  // publishes entries until 2 ms have passed; true: everything is done
    void drop() { *this = {}; }

    bool isRunning() const { return m_isRunning; }
    const std::string& failure() const { return m_failure; }  // the first failure; the other entries are published nevertheless
    const std::string& trackSources() const { return m_publication.trackSources; }

private:
    StorePublication m_publication;
    std::size_t m_next = 0;
    std::string m_failure;
    bool m_isRunning = false;
};

void SoloPublish_PumpStorePublication();  // call once a frame
bool Solo_IsDescriptorPublicationPending();
void SoloInstalls_PutOffStorePublication();  // interrupts a running or requested publication; `SoloInstalls_ResumeStorePublication` can start it again
// isNeeded false: the tracks were published in another way meanwhile
void SoloInstalls_ResumeStorePublication(bool isNeeded);
void SoloInstalls_StopStorePublication();  // call at the end of the program; waits until the scan has ended
