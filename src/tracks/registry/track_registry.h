// The list of community tracks that the program fetches now and then.
#pragma once
#include "core/types.h"
#include <string>
#include <string_view>

std::string TrackRegistry_CanonicalKey(std::string_view key);  // today's key of a track that was renamed
// True when the registry has a title. The key becomes the registry's own for the level's digests, or for the key given.
bool TrackRegistry_TitleForTrack(std::string_view levSha256, std::string_view roadDigest, std::string& key, std::string& title);

struct DedavProvenance {  // where the track service has a track
    i32 trackId = 0, levMediaId = 0, vrmMediaId = 0;
    std::string key, revision;
};
enum class Provenance { NoRegistry, Found, NotAtTheService, NotListed, OtherSizes };
// A size of 0 is not compared.
Provenance TrackRegistry_FindDedavProvenance(std::string_view levSha256, u32 levBytes, std::string_view vrmSha256, u32 vrmBytes, DedavProvenance& provenance);
