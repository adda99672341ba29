// Which authors allow that the game downloads their tracks. Whoever has not said yes, or where nobody knows, has said no.
#pragma once
#include "core/types.h"
#include <string>

enum class DedavPermission { NotStated, Allowed, Refused };  // what the track service itself tells of a track
enum class ConsentDecision { Undecided, Allowed, Refused };  // only `Allowed` allows

struct ConsentQuery {
    i32 trackId = 0, authorId = 0;  // of the track service; 0 unknown
    DedavPermission permission = DedavPermission::NotStated;
    std::string trackKey;  // empty: unknown
};
ConsentDecision Consent_IsDownloadAllowed(const ConsentQuery& query);  // on any thread
std::string Consent_StatusText();                                      // for the player, where a download is not allowed
