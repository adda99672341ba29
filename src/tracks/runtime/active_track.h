// The custom track that is raced: an installed package in place of a level of the game. All its files are in memory, so changes to its folder don't affect the
// race. The game uses it through game/asks/custom_tracks.h.
#pragma once
#include "tracks/store/verified_package.h"

inline constexpr i32 CustomTrackHost = 6;  // level that is replaced by tracks that the player picks

// Whether a package can be raced in one of the three kinds (ModeKind).
bool VerifiedPackage_CheckModeKind(const VerifiedPackage& package, i32 modeKind, std::string* refusal = nullptr);

// Returns false and changes nothing while another track is active, or if the package can't be raced in this way. `level` has to be the next level that is
// loaded: any other one ends the track.
bool ActiveTrack_Set(PackageHolder package, i32 level, i32 modeKind, std::string* refusal = nullptr);
// For a race of the seed. Checks count there as on the game's own tracks, so ActiveTrack_IsActiveFor returns false.
bool ActiveTrack_SetForSeed(PackageHolder package, i32 level, std::string* refusal = nullptr);
// Key that chooses the sounds of a track without music of its own: the same text and seed always give the same sounds. Without a key
// the package's pin is the text.
void ActiveTrack_SetMusicKey(const std::string& trackKey, u32 seed);
struct TrackMusicKey {
    std::string text;
    u32 seed;
};
TrackMusicKey ActiveTrack_MusicKey();
// 0 to 17: the sounds of this level of the game, whatever the key is; other numbers: the key decides. Unused at present.
void ActiveTrack_SetMusicLevel(i32 level);
i32 ActiveTrack_ChosenMusicLevel();  // -1 none
struct TrackLabel {
    std::string title, credits;
};
void ActiveTrack_SetLabel(TrackLabel label);  // the track's title and authors in a seed
const TrackLabel& ActiveTrack_Label();        // empty: the package's own title counts
void ActiveTrack_Clear();
void ActiveTrack_ClearUnlessLevel(i32 level);

bool ActiveTrack_IsSet();
const VerifiedPackage* ActiveTrack_Package();  // null without an active track
i32 ActiveTrack_Laps();                        // 0 without an active track
bool ActiveTrack_SetLaps(i32 laps);            // 1 to 7
u64 ActiveTrack_ActivationCount();             // number of activations so far, to notice a new one
