// The custom track that is raced in place of a level of the game.
#pragma once
#include "tracks/store/verified_package.h"

inline constexpr i32 CustomTrackHost = 6;  // the level that custom tracks usually replace

// modeKind: Arcade, TimeTrial or RelicRace of ModeKind
bool VerifiedPackage_CheckModeKind(const VerifiedPackage& package, i32 modeKind, std::string* refusal = nullptr);

// `level` has to be the next level that is loaded; another level clears the track. False: nothing has changed.
bool ActiveTrack_Set(PackageHolder package, i32 level, i32 modeKind, std::string* refusal = nullptr);
// For a race of the seed. `ActiveTrack_IsActiveFor` stays false, so that the race can have checks.
bool ActiveTrack_SetForSeed(PackageHolder package, i32 level, std::string* refusal = nullptr);
// Key and seed usually decide which of the game's levels lends its sounds. Without a call, the package's pin is the key.
void ActiveTrack_SetMusicKey(const std::string& trackKey, u32 seed);
struct TrackMusicKey {
    std::string text;
    u32 seed;
};
TrackMusicKey ActiveTrack_MusicKey();
// 0 to 17: the track uses the sounds of this level; other numbers: the usual choice. Unused at present.
void ActiveTrack_SetMusicLevel(i32 level);
i32 ActiveTrack_ChosenMusicLevel();  // the level of `ActiveTrack_SetMusicLevel`; -1: none
struct TrackLabel {
    std::string title, credits;
};
void ActiveTrack_SetLabel(TrackLabel label);  // for tracks of a seed: title and authors as the player sees them
const TrackLabel& ActiveTrack_Label();        // an empty text: the usual title or credits are shown
void ActiveTrack_Clear();
void ActiveTrack_ClearUnlessLevel(i32 level);

bool ActiveTrack_IsSet();
const VerifiedPackage* ActiveTrack_Package();  // null without an active track
i32 ActiveTrack_Laps();                        // 0 without an active track
bool ActiveTrack_SetLaps(i32 laps);            // false: `laps` isn't 1 to 7, or no track is active
u64 ActiveTrack_ActivationCount();             // also grows if the same track is activated again
