// The custom track that is raced: an installed package in place of a level of the game. All its files are in memory, so whatever happens to its
// folder changes nothing for the race. The game asks about it through game/asks/custom_tracks.h.
#pragma once
#include "tracks/store/verified_package.h"

inline constexpr i32 CustomTrackHost = 6;  // whose place the tracks take that the player picks by himself

// Whether a package can be raced in one of the three kinds (ModeKind).
bool VerifiedPackage_CheckModeKind(const VerifiedPackage& package, i32 modeKind, std::string* refusal = nullptr);

// False, and nothing changes, while another track is active and for a package that is not fit for it. The level is to be loaded next: any other ends it.
bool ActiveTrack_Set(PackageHolder package, i32 level, i32 modeKind, std::string* refusal = nullptr);
// The same for a race of the seed: checks count there as on the game's own tracks, so ActiveTrack_IsActiveFor says no.
bool ActiveTrack_SetForSeed(PackageHolder package, i32 level, std::string* refusal = nullptr);
// What chooses the sounds of a track without music of its own: the same text and seed always choose the same. Without it the level file does.
void ActiveTrack_SetMusicKey(const std::string& trackKey, u32 seed);
struct TrackMusicKey {
    std::string text;
    u32 seed;
};
TrackMusicKey ActiveTrack_MusicKey();
void ActiveTrack_SetMusicLevel(i32 level);  // the sounds of this level of the game, whatever the key says; out of 0 to 17: as the key has it
i32 ActiveTrack_ChosenMusicLevel();         // -1 none
struct TrackLabel {
    std::string title, credits;
};
void ActiveTrack_SetLabel(TrackLabel label);  // what a seed calls the track, and who made it
const TrackLabel& ActiveTrack_Label();        // empty: the package tells
void ActiveTrack_Clear();
void ActiveTrack_ClearUnlessLevel(i32 level);

bool ActiveTrack_IsSet();
const VerifiedPackage* ActiveTrack_Package();  // null without one
i32 ActiveTrack_Laps();                        // 0 without one
bool ActiveTrack_SetLaps(i32 laps);            // 1 to 7
u64 ActiveTrack_ActivationCount();             // tells one activation from the next
