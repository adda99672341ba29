// Which authors allow the game to download their tracks, according to a published list and to the track service. Without a "yes", or without the list, nothing
// may be downloaded. For any thread.
#pragma once
#include "tracks/registry/published_list.h"

enum class DedavPermission { NotStated, Allowed, Refused };  // what the track service itself says about a track
enum class ConsentDecision { Undecided, Allowed, Refused };  // downloads need `Allowed`

struct ConsentQuery {
    i32 trackId = 0, authorId = 0;  // numbers at the track service; 0: unknown
    DedavPermission permission = DedavPermission::NotStated;
    std::string trackKey;  // empty: unknown
};
ConsentDecision Consent_IsDownloadAllowed(ConsentQuery query);
std::string Consent_StatusText();  // text for the player if a download isn't allowed

bool Consent_StartInFolder(const std::string& folder);  // fetches the list and keeps a copy in the folder; false: no new fetch was started
ListStatus Consent_GetState();
void Consent_AwaitCheck();                              // waits up to two minutes for a fetch that runs; only for jobs
void CustomTracks_CheckSeedPermissions(bool isForced);  // call regularly while a seed is played; isForced: fetches the list again if a track is missing
void Consent_Forget();                                  // for tests only

// Data of the track service, noted while its catalogue is read.
void Consent_NoteServiceTrack(i32 trackId, i32 authorId, DedavPermission permission);
i32 Consent_ServiceTrackAuthor(i32 trackId);  // 0: unknown

i32 TrackService_TrackIdFromUrl(std::string_view address);  // from ".../tracks/12/..."; 0 for any other address
