// Functions that the tracks need from the folder `solo`: seeds for one player are made with the installed tracks.
#pragma once
#include <string>

struct TrackFilePair;
struct VerifiedPackage;

// Answered in solo/package_offer.cpp
void Solo_NoteInstalled(const VerifiedPackage& package, const std::string& assets);  // call in a job, so that publishing the package reads no files

// Answered in solo/store_publication.cpp
bool Solo_PublishPackageDescriptors(const std::string& package, std::string& failure);  // for a package that was just installed; waits for the end
void SoloPublish_RequestStorePublication();                                             // for all installed tracks, in the background
enum class PublicationResult { None, Running, Done, Failed };
PublicationResult Solo_TakePublicationResult(std::string& failure);  // result of the request for all installed tracks, returned once

// Answered in solo/package_offer.cpp
// The key under which seeds get installed tracks with these files; empty: the tracks' own key.
std::string SoloTracks_CanonicalTrackKey(const TrackFilePair& files, const std::string& title);

// Answered in solo/track_publication.cpp
// Gives a single track to seed makers, with its descriptor. False: the track can be raced, but no seed can have it.
bool SoloPublish_SeedTrack(const std::string& key, const std::string& revision, const std::string& descriptor);
bool SoloPublish_ImportedTrack(const std::string& key, const std::string& revision, const std::string& descriptor, bool needsLaps);
// Copies the laps that the player chose for a track to the track that replaces it.
bool SoloPublish_MoveImportedLaps(const std::string& oldKey, const std::string& oldRevision, const std::string& uuid, const std::string& newKey,
                                  const std::string& newRevision);

// Answered in solo/room_tracks.cpp
// Whether a room of this computer was made with this track. Also true when that can't be found out. On any thread.
bool SoloRoom_UsesTrack(const std::string& uuid, const std::string& trackKey);
