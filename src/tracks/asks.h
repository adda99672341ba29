// What the tracks need from the folder `solo`.
#pragma once
#include <set>
#include <string>

struct TrackFilePair;
struct VerifiedPackage;

// Answered in solo/package_offer.cpp
// Remembers what solo seeds need to know of a new package, so that publishing needn't read the package's files again. Only for jobs.
void Solo_NoteInstalled(const VerifiedPackage& package, const std::string& assets);

// Answered in solo/store_publication.cpp
// updates which tracks new solo seeds can have, after a package was installed; waits until that is done
bool Solo_PublishPackageDescriptors(const std::string& package, std::string& failure);
void SoloPublish_RequestStorePublication();  // updates which tracks new solo seeds can have, from all installed packages; works in the background
enum class PublicationResult { None, Running, Done, Failed };
// Result of `SoloPublish_RequestStorePublication`. Done and Failed are returned once.
PublicationResult Solo_TakePublicationResult(std::string& failure);

// Answered in solo/package_offer.cpp
// The key under which seeds list a track with these files or this title; empty: neither is known, so the track keeps its own key.
std::string SoloTracks_CanonicalTrackKey(const TrackFilePair& files, const std::string& title);

// Answered in solo/track_publication.cpp
// The tracks that solo seeds can have, each as LEV+VRM (digests of its files) and as ID/LEV+VRM. Rooms can give the same files any number of names, so check
// here first whether a room's track is already offered. Only for jobs.
std::set<std::string> SoloPublish_OfferedTracks();
// Offers a track for solo seeds. needsLaps: the descriptor has no number of laps, so the track isn't offered before that number is known.
bool SoloPublish_SeedTrack(const std::string& key, const std::string& revision, const std::string& descriptor);
bool SoloPublish_ImportedTrack(const std::string& key, const std::string& revision, const std::string& descriptor, bool needsLaps);
// Withdraws a replaced track from solo seeds. A new track with the same files gets the old number of laps if it has none yet. Does nothing if key and revision
// stay the same. False: a part of this failed.
bool SoloPublish_MoveImportedLaps(const std::string& oldKey, const std::string& oldRevision, const std::string& uuid, const std::string& newKey,
                                  const std::string& newRevision);

// Answered in solo/room_tracks.cpp
// True if a room on this computer uses this track, or if that can't be found out. Can run on any thread.
bool SoloRoom_UsesTrack(const std::string& uuid, const std::string& trackKey);

// Answered in solo/runtime_job.cpp
bool Solo_IsSeedBeingMade();  // true: no room names the seed's tracks yet, so every installed track may be needed
