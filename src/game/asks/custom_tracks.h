// What the game must know about a custom track that plays in place of one of its levels, such as the track's files, map and sounds.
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

i32 ActiveTrack_ModeKind();  // kind of race (ModeKind) that the player has chosen for the custom track; None: the track belongs to a seed, or there is none
i32 CustomTrack_LevelIdOrCustom();  // the running level; on a custom track ReportedLevelCustom, since facts about the replaced level don't hold there
std::optional<std::span<const u8>> CustomTrack_LevelFile(i32 archiveEntry);  // the custom track's file in place of the disc's; none: the disc's file is used

// Answered in tracks/runtime/track_identity.cpp
bool CustomTrack_NavIdentity(std::array<u8, 16>& uuid, u32& revision);  // names the track in recorded laps for computer karts; false without a custom track
i32 CustomTrack_RelicTarget(i32 tier);                                  // time in ticks that the custom track's author has chosen for this relic; 0: none
const char* CustomTrack_Pin();                                          // the package's id, as VEK_DEV_CUSTOM expects it; null without a custom track
// sets the package and digests under which the custom track's best times are kept; false: there is no custom track
bool CustomTrack_InitRecordIdentity(RecordKey& key);

const char* CustomTrack_CurrentTitle();        // null on the game's own tracks
const char* TrackCredits_ForLevel(i32 level);  // names of the custom track's authors, whatever `level` is; null without a custom track

enum class TrackMap { Picture, Outline, Hidden };  // how races show the map: the track's own picture, an outline made from the checkpoints, or no map

// Answered in tracks/runtime/track_map.cpp
TrackMap CustomTrack_Map();  // always Picture for the game's own tracks

struct CustomSound {  // a custom track's own samples and songs
    struct Sample {
        u16 number, size;  // number: index in the disc's table of samples; size: in units of 8 bytes
    };
    std::vector<Sample> samples;
    std::span<const u8> bank, songs;  // a sample bank and a song bank, as in the disc's archive
};

// Answered in tracks/runtime/track_sound.cpp
std::optional<CustomSound> CustomTrack_Sound(u32 tableSize);  // tableSize: number of samples in the disc's archive; none: the track has no valid sound
i32 CustomTrack_MusicLevel();  // the custom track uses the effects of this level, and its song if the track has none of its own; -1: no custom track

// Answered in tracks/runtime/active_track.cpp
bool CustomLoad_DropUnfitTrack(i32 level);  // true: the custom track was chosen for another kind of race and is dropped; the caller loads the main menu
void CustomLoad_OnLevelLoaded(i32 level);
void CustomLoad_Finish();
