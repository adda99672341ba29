/*
 * Describes the current race's track by level number and recording identity; laps count as a
 * custom track's only if that identity is valid.
 */
#include "ap/lanes/lap_track.h"

#include "game/engine/game_state.h"
#include "game/world/race/recording_identity.h"

LapTrack LapTrack_OfRace(const GameState& game) {
    const RecordingIdentity& identity = Race_RecordingIdentity();
    return {.level = game.levelId, .isCustom = identity.valid, .uuid = identity.uuid, .revision = identity.revision};
}

bool LapTrack_HasIdentity() { return Race_RecordingIdentity().valid || !Race_RecordingIdentity().isCustom; }
