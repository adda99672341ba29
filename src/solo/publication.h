// The installed tracks on their way to the runtime, which reads a descriptor of each in the folder "solo". A scan in the background finds out what there
// is to do, then the entries are carried out one by one on the game's thread.
#pragma once
#include "tracks/asks.h"
#include <vector>

enum class StorePublicationEntryKind { KeyHandover, TrackReady, NeedsLaps, RelicLeftOut, RelicOnlyList, ReplacedFiles };

struct StorePublicationEntry {
    StorePublicationEntryKind kind = StorePublicationEntryKind::TrackReady;
    std::string trackKey = {}, revision = {}, descriptor = {}, title = {}, package = {};
    std::string replacingPackage = {}, replacingTrackKey = {};
};

struct StorePublication {
    std::vector<StorePublicationEntry> entries;
    std::vector<std::string> notes;  // for the log
    std::string firstFailure;        // empty: none
    std::string trackSources;        // where the tracks can be had, as the runtime reads it; only when it was asked for
};

StorePublication SoloTracks_ScanTask(const std::string& assets, bool withSources);  // a job's work
bool SoloPublish_PublishEntry(const StorePublicationEntry& entry, StorePublication& publication, std::string& failure);

// ---- the publication that goes on by itself, after installs
void SoloPublish_PumpStorePublication();  // once a frame
bool Solo_IsDescriptorPublicationPending();
void SoloInstalls_CancelStorePublication(bool isPutOff);  // put off: it runs again when it is resumed
void SoloInstalls_ResumeStorePublication();
void SoloInstalls_StopStorePublication();  // for the program's end; waits

enum class PublicationResult { None, Running, Done, Failed };
PublicationResult Solo_TakePublicationResult(std::string& failure);  // an end is told once
