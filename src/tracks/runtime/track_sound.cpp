// The music of a custom track, and the level of the game whose sounds the track uses.
#include "core/digest.h"
#include "core/ids/level.h"
#include "core/log.h"
#include "game/asks/custom_tracks.h"
#include "tracks/runtime/active_track.h"
#include "tracks/runtime/sca_archive.h"
#include "tracks/store/known_tracks.h"

// Gives none without a package, without a sound archive or if the archive is refused; only the
// refusal is logged. The view is read after validation succeeded, so the loop relies on its sample
// count.
std::optional<CustomSound> CustomTrack_Sound(u32 tableSize) {
    const VerifiedPackage* const package = ActiveTrack_Package();
    const Bytes archive = package ? package->soundArchive() : Bytes();
    if (archive.empty()) return {};
    ScaView view;
    std::string refusal;
    if (!Sca_Validate(archive, tableSize, &view, &refusal)) {
        ApLog_Print("[CUSTOM MUSIC] track music refused, fallback music: %s\n", refusal.c_str());
        return {};
    }
    CustomSound sound{{}, view.bank, view.song};
    for (u32 i = 0; i < view.sampleCount; ++i) sound.samples.push_back({u16(view.sampleId(i)), u16(view.sampleSize(i))});
    return sound;
}

// The first rule that applies wins: the chosen level, then the terrain marker, then the music key.
// Without a package the result is -1.
i32 CustomTrack_MusicLevel() {
    constexpr u32 Tracks = 18;
    constexpr i32 WithoutKey = 15, OfMapleCircuit = 14;
    const VerifiedPackage* const package = ActiveTrack_Package();
    if (!package) return -1;
    if (const i32 chosen = ActiveTrack_ChosenMusicLevel(); chosen >= 0) return chosen;
    if (package->report.counts.hasTerrainMarker) return ids::Level::TundraTrail;
    const TrackMusicKey key = ActiveTrack_MusicKey();
    if (key.text.empty()) return WithoutKey;
    if (KnownTracks_CanonicalKey(key.text) == "maple-circuit-2025") return OfMapleCircuit;
    // The remainder is from 0 to 17, and the same text and seed give the same level each time: a
    // hash of 100 gives level 10.
    return i32(Fnv1a32(Bytes_Of(key.text), key.seed) % Tracks);
}
