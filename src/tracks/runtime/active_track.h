// The custom track that is raced: a package in place of a level of the game. All files of the package are in memory, so changes to its folder don't affect the
// race. The game itself asks about the track through game/asks/custom_tracks.h.
#pragma once
#include "tracks/store/verified_package.h"

inline constexpr i32 CustomTrackHost = 6;  // the game's level that custom tracks usually replace

// True if the package can be used for this kind of race. modeKind: Arcade, TimeTrial or RelicRace of ModeKind.
bool VerifiedPackage_CheckModeKind(const VerifiedPackage& package, i32 modeKind, std::string* refusal = nullptr);

// Puts a custom track in place of the game's `level` for the next race. `level` has to be the next level that is loaded: loading any other one clears the
// track. False: nothing has changed, for example because another custom track is still active.
bool ActiveTrack_Set(PackageHolder package, i32 level, i32 modeKind, std::string* refusal = nullptr);
// Like `ActiveTrack_Set`, for a race of the seed. `ActiveTrack_IsActiveFor` stays false, so that the race can have checks, like races on the game's own tracks.
bool ActiveTrack_SetForSeed(PackageHolder package, i32 level, std::string* refusal = nullptr);
// A custom track uses the sounds of one of the game's levels. This key and seed usually decide which level that is. Without a call, the package's pin serves as
// the key.
void ActiveTrack_SetMusicKey(const std::string& trackKey, u32 seed);
struct TrackMusicKey {
    std::string text;
    u32 seed;
};
TrackMusicKey ActiveTrack_MusicKey();
// 0 to 17: the track uses the sounds of this level; other numbers: the level is chosen as usual. Unused at present.
void ActiveTrack_SetMusicLevel(i32 level);
i32 ActiveTrack_ChosenMusicLevel();  // the level of `ActiveTrack_SetMusicLevel`; -1: none
struct TrackLabel {
    std::string title, credits;
};
void ActiveTrack_SetLabel(TrackLabel label);  // for tracks of a seed: title and authors as the player sees them
const TrackLabel& ActiveTrack_Label();        // may have empty texts; players then see those of the package
void ActiveTrack_Clear();
void ActiveTrack_ClearUnlessLevel(i32 level);

bool ActiveTrack_IsSet();
const VerifiedPackage* ActiveTrack_Package();  // null without an active track
i32 ActiveTrack_Laps();                        // 0 without an active track
bool ActiveTrack_SetLaps(i32 laps);            // false: `laps` isn't 1 to 7, or no track is active
u64 ActiveTrack_ActivationCount();             // grows whenever a track is activated, even if it's the same track as before
