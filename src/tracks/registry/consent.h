// Which authors allow that the game downloads their tracks. They have said so in one published list; whoever has not said yes, or where nobody can tell,
// has said no. On any thread.
#pragma once
#include "tracks/registry/published_list.h"

enum class DedavPermission { NotStated, Allowed, Refused };  // what the track service itself tells of a track
enum class ConsentDecision { Undecided, Allowed, Refused };  // only `Allowed` allows

struct ConsentQuery {
    i32 trackId = 0, authorId = 0;  // at the track service; 0 unknown
    DedavPermission permission = DedavPermission::NotStated;
    std::string trackKey;  // empty: unknown
};
ConsentDecision Consent_IsDownloadAllowed(ConsentQuery query);
std::string Consent_StatusText();  // for the player, where a download is not allowed

bool Consent_StartInFolder(const std::string& folder);  // fetches the list; its copy is kept in the folder. False while that runs
ListStatus Consent_GetState();
void Consent_AwaitCheck();                              // that runs, if one does; in a job
void CustomTracks_CheckSeedPermissions(bool isForced);  // every frame while a seed is played
void Consent_Forget();                                  // tests only

// What the track service tells of a track, noted while its catalogue is read.
void Consent_NoteServiceTrack(i32 trackId, i32 authorId, DedavPermission permission);
i32 Consent_ServiceTrackAuthor(i32 trackId);  // 0 unknown

i32 TrackService_TrackIdFromUrl(std::string_view address);  // of ".../tracks/12/..."; 0 for any other
