// Whether a custom track plays in place of a level of the game, and its load.
#pragma once
#include "core/types.h"

#include <array>
#include <optional>
#include <span>
#include <vector>

struct RecordKey;

// Answered in tracks/runtime/active_track.cpp
bool ActiveTrack_IsActiveFor(i32 level, i32 modeKind);              // ModeKind
bool CustomTrack_AppliesToLevel(i32 level, bool isCup, i32 cupId);  // the configured track
bool CustomTrack_IsVortexServed();                                  // the running race is on the extra venue that comes with the program

i32 ActiveTrack_ModeKind();         // 0 without a custom track
i32 CustomTrack_LevelIdOrCustom();  // the running level, or ReportedLevelCustom: whatever the game knows by number holds for its own levels only
std::optional<std::span<const u8>> CustomTrack_LevelFile(i32 archiveEntry);  // to be read in place of the disc's, while the custom level loads

// Answered in tracks/runtime/track_identity.cpp
bool CustomTrack_NavIdentity(std::array<u8, 16>& uuid, u32& revision);  // what its recorded lanes are kept under
i32 CustomTrack_RelicTarget(i32 tier);                                  // ticks, as its author chose it; 0 without one
const char* CustomTrack_Pin();                                          // as VEK_DEV_CUSTOM takes it; null without one
bool CustomTrack_InitRecordIdentity(RecordKey& key);                    // package and digests of the active track; false: it has none

const char* CustomTrack_CurrentTitle();        // of the running race; null for the game's own
const char* TrackCredits_ForLevel(i32 level);  // who made it; -1: the running race. Null for the game's own

enum class TrackMap { Picture, Outline, Hidden };  // many tracks have something else where the picture of their map should be

// Answered in tracks/runtime/track_map.cpp
TrackMap CustomTrack_Map();  // Picture for the game's own tracks

struct CustomSound {  // what a track brings of its own
    struct Sample {
        u16 number, size;  // in the table of the disc's sound archive; in units of 8 bytes
    };
    std::vector<Sample> samples;
    std::span<const u8> bank, songs;  // as the archive has them
};

// Answered in tracks/runtime/track_sound.cpp
std::optional<CustomSound> CustomTrack_Sound(u32 tableSize);  // checked; tableSize: samples that the archive knows
i32 CustomTrack_MusicLevel();                                 // whose sounds it has beside them; -1 without a track

// Answered in tracks/runtime/active_track.cpp
bool CustomLoad_DropUnfitTrack(i32 level);  // true: it was started for another kind of race, and is no longer there
void CustomLoad_OnLevelLoaded(i32 level);
void CustomLoad_Finish();
