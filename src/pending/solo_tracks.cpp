// Installed tracks are not offered to seeds for one yet.
#include "solo/publication.h"
#include "solo/track_list.h"
#include "solo/track_yaml.h"

// Publishing does no work, yet the calls for packages, tracks, laps and entries return true, so a
// caller goes on as after a success. Their error strings stay as they were passed in. No
// publication is ever pending and the result is None, so nothing has to be waited for.
bool Solo_PublishPackageDescriptors(const std::string&, std::string&) { return true; }
void SoloPublish_RequestStorePublication() {}
bool SoloPublish_SeedTrack(const std::string&, const std::string&, const std::string&) { return true; }
bool SoloPublish_ImportedTrack(const std::string&, const std::string&, const std::string&, bool) { return true; }
bool SoloPublish_MoveImportedLaps(const std::string&, const std::string&, const std::string&, const std::string&, const std::string&) { return true; }

StorePublication SoloTracks_ScanTask(const std::string&, bool) {
    StorePublication none;
    // Valid JSON with its three keys present but empty, so a reader can parse it and look them up
    // without a special case.
    none.trackSources = R"({"fallback":{},"patches":{},"registry":{}})";
    return none;
}
bool SoloPublish_PublishEntry(const StorePublicationEntry&, StorePublication&, std::string&) { return true; }
void SoloPublish_PumpStorePublication() {}
bool Solo_IsDescriptorPublicationPending() { return false; }
void SoloInstalls_CancelStorePublication(bool) {}
void SoloInstalls_ResumeStorePublication() {}
void SoloInstalls_StopStorePublication() {}
PublicationResult Solo_TakePublicationResult(std::string&) { return PublicationResult::None; }
bool SoloPublish_ApplyChosenLaps(i32) { return false; }

bool SoloYaml_ExportCustomTracks(const std::string&, const std::string&, bool, std::string& message) {
    message = "Could not copy YAML.";
    return false;
}
