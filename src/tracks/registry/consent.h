// Which authors allow the game to download their tracks.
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
std::string Consent_StatusText();  // why a download isn't allowed; call after a refusal

// fetches the list in the background and saves a copy in `folder`; false: a fetch is already running, or none can be started
bool Consent_StartInFolder(const std::string& folder);
ListStatus Consent_GetState();
void Consent_AwaitCheck();  // for jobs; waits up to two minutes for the end of a running fetch
// Starts a fetch of the list when the seed turns out to lack a track. Call regularly on the game's thread. isForced: even if the list was already fetched.
void CustomTracks_CheckSeedPermissions(bool isForced);
void Consent_Forget();  // for tests

// Used by `Consent_IsDownloadAllowed` if a query lacks these facts.
void Consent_NoteServiceTrack(i32 trackId, i32 authorId, DedavPermission permission);
i32 Consent_ServiceTrackAuthor(i32 trackId);  // 0: unknown

i32 TrackService_TrackIdFromUrl(std::string_view address);  // the number after "/tracks/"; 0: none
