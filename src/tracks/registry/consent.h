// Which authors allow the game to download their tracks from the track service, according to a published list and to the service itself. Without a "yes", or
// without the list, no track is downloaded from there. For any thread, except where noted.
#pragma once
#include "tracks/registry/published_list.h"

enum class DedavPermission { NotStated, Allowed, Refused };  // what the track service itself says about a track
enum class ConsentDecision { Undecided, Allowed, Refused };  // downloads from the track service need `Allowed`

struct ConsentQuery {
    i32 trackId = 0, authorId = 0;  // numbers at the track service; 0: unknown
    DedavPermission permission = DedavPermission::NotStated;
    std::string trackKey;  // empty: unknown
};
ConsentDecision Consent_IsDownloadAllowed(ConsentQuery query);
std::string Consent_StatusText();  // the reason why a download isn't allowed, as a sentence for the player; only call this after a refusal

// fetches the list in the background and saves a copy in `folder`; false: a fetch is already running, or none can be started
bool Consent_StartInFolder(const std::string& folder);
ListStatus Consent_GetState();
void Consent_AwaitCheck();  // waits up to two minutes for a fetch that runs; only for jobs
// Fetches the list if a track of the seed is missing and the list wasn't fetched yet. Call regularly on the game's thread while a seed is played. isForced:
// fetches the list again, but only if a track is missing.
void CustomTracks_CheckSeedPermissions(bool isForced);
void Consent_Forget();  // for tests only

// What the track service says about a track, noted while its catalogue is read. `Consent_IsDownloadAllowed` uses these facts if a query lacks them.
void Consent_NoteServiceTrack(i32 trackId, i32 authorId, DedavPermission permission);
i32 Consent_ServiceTrackAuthor(i32 trackId);  // 0: unknown

i32 TrackService_TrackIdFromUrl(std::string_view address);  // the number after "/tracks/" in the address; 0 if there is none
