// Custom tracks that play in place of the game's levels.
#pragma once
#include "core/types.h"

#include <array>
#include <optional>
#include <span>
#include <vector>

struct RecordKey;

// Answered in tracks/runtime/active_track.cpp
// true: in this kind of race (ModeKind), a custom track that the player has chosen takes the level's place
bool ActiveTrack_IsActiveFor(i32 level, i32 modeKind);
bool CustomTrack_AppliesToLevel(i32 level);  // true: a custom track of the seed replaces this level
bool CustomTrack_IsVortexServed();           // true: a race of the seed is running on the extra track Malgrim Vortex

i32 ActiveTrack_ModeKind();                                                  // kind of race chosen for the custom track; None: the player has chosen no track
i32 CustomTrack_LevelIdOrCustom();                                           // the running level; ReportedLevelCustom on a custom track
std::optional<std::span<const u8>> CustomTrack_LevelFile(i32 archiveEntry);  // none: the disc's file is used

// Answered in tracks/runtime/track_identity.cpp
bool CustomTrack_NavIdentity(std::array<u8, 16>& uuid, u32& revision);  // names the track in recorded laps for computer karts; false without a custom track
i32 CustomTrack_RelicTarget(i32 tier);                                  // time to beat, in ticks; 0: none
const char* CustomTrack_Pin();                                          // the package's id, as VEK_DEV_CUSTOM expects it; null without a custom track
// sets the package and digests under which the custom track's best times are kept; false: there is no custom track
bool CustomTrack_InitRecordIdentity(RecordKey& key);

const char* CustomTrack_CurrentTitle();        // null on the game's own tracks
const char* TrackCredits_ForLevel(i32 level);  // the custom track's authors, whatever `level` is; null without a custom track

enum class TrackMap { Picture, Outline, Hidden };  // Outline: drawn from the track's checkpoints

// Answered in tracks/runtime/track_map.cpp
TrackMap CustomTrack_Map();  // always Picture for the game's own tracks

struct CustomSound {
    struct Sample {
        u16 number, size;  // number: index in the disc's table of samples; size: in units of 8 bytes
    };
    std::vector<Sample> samples;
    std::span<const u8> bank, songs;  // in the format of the disc's archive
};

// Answered in tracks/runtime/track_sound.cpp
std::optional<CustomSound> CustomTrack_Sound(u32 tableSize);  // tableSize: number of samples in the disc's archive; none: the track has no valid sound
i32 CustomTrack_MusicLevel();                                 // level whose effects and default song the custom track uses; -1: no custom track

// Answered in tracks/runtime/active_track.cpp
bool CustomLoad_DropUnfitTrack(i32 level);  // true: the track was dropped, and the caller has to load the main menu
void CustomLoad_OnLevelLoaded(i32 level);
void CustomLoad_Finish();
