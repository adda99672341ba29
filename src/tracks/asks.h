// What the tracks ask of those above them: seeds for one player are made with the tracks that are installed (room solo).
#pragma once
#include <string>

struct TrackFilePair;
struct VerifiedPackage;

// Answered in solo/package_offer.cpp
void Solo_NoteInstalled(const VerifiedPackage& package, const std::string& assets);  // in a job: then the next call need not look into its files

// Answered in solo/store_publication.cpp
bool Solo_PublishPackageDescriptors(const std::string& package, std::string& failure);  // a package that was just installed; waits
void SoloPublish_RequestStorePublication();                                             // all installed tracks, in the background
enum class PublicationResult { None, Running, Done, Failed };
PublicationResult Solo_TakePublicationResult(std::string& failure);  // of that; an end is told once

// Answered in solo/package_offer.cpp
// The key under which installed tracks with these files are offered; empty: their own.
std::string SoloTracks_CanonicalTrackKey(const TrackFilePair& files, const std::string& title);

// Answered in solo/track_publication.cpp
// Single tracks with the descriptor that a seed maker reads. False: the tracks can be raced, but no such seed has them.
bool SoloPublish_SeedTrack(const std::string& key, const std::string& revision, const std::string& descriptor);
bool SoloPublish_ImportedTrack(const std::string& key, const std::string& revision, const std::string& descriptor, bool needsLaps);
// The laps that the player chose for a track hold for the one that takes its place.
bool SoloPublish_MoveImportedLaps(const std::string& oldKey, const std::string& oldRevision, const std::string& uuid, const std::string& newKey,
                                  const std::string& newRevision);

// Answered in solo/room_tracks.cpp
// Whether a room of this computer was made with this track. Also true when that can't be found out. On any thread.
bool SoloRoom_UsesTrack(const std::string& uuid, const std::string& trackKey);
