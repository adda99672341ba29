// The list of community tracks that the program fetches now and then.
#pragma once
#include <string>
#include <string_view>

std::string TrackRegistry_CanonicalKey(std::string_view key);  // today's key of a track that was renamed
// True when the registry has a title. The key becomes the registry's own for the level's digests, or for the key given.
bool TrackRegistry_TitleForTrack(std::string_view levSha256, std::string_view roadDigest, std::string& key, std::string& title);
