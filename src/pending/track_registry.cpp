// No registry was ever fetched: only what is built in is known.
#include "tracks/registry/track_registry.h"
#include "tracks/store/known_tracks.h"

std::string TrackRegistry_CanonicalKey(std::string_view key) { return std::string(KnownTracks_CanonicalKey(key)); }
bool TrackRegistry_TitleForTrack(std::string_view, std::string_view, std::string&, std::string&) { return false; }
Provenance TrackRegistry_FindDedavProvenance(std::string_view, u32, std::string_view, u32, DedavProvenance&) { return Provenance::NoRegistry; }
