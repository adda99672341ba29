/*
 * Chooses a track's background sounds in each frame from where the racers and cameras are.
 * Level_UpdateAmbience picks one routine by level: sounds of the ground under the karts, a rolling
 * sound for karts that are carried or pushed, or sounds from points of the level's paths. Loops
 * and countdowns live in the shared sound state, where the routines use the same slots, so only
 * one routine may run per frame.
 */
#include "game/world/hazards/level_ambience.h"

#include "core/ids/level.h"
#include "core/ids/sound.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_state.h"
#include "game/engine/surface.h"
#include "game/world/hazards/level_objects.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr i32 Channels = 2, Full = 255;

// Sounds that come from points of the level: channel 0 uses the points of path 0, and channel 1 those of path 1.
struct Ambience {
    i32 level;
    i32 sounds[Channels];  // by channel; 0: none
};
constexpr Ambience Levels[] = {{Level::MarlinBay, {0, Sound::Ambience133}}, {Level::EchoGrotto, {Sound::Ambience134, 0}}};

// Empty driver slots and karts without a terrain are skipped. Computer karts count as well, not
// just the players.
template <class Is> bool anyDriver(const GameState& game, Is is) {
    return std::any_of(std::begin(game.drivers), std::end(game.drivers), [&](const Ptr<Driver>& d) { return d && d->terrain && is(*d->terrain); });
}
bool soundsLike(const GameState& game, i32 sound) {
    return anyDriver(game, [sound](const SurfaceRecord& ground) { return ground.engineSound == sound || ground.skidSound == sound; });
}

void updateDrains(const GameState& game) {
    constexpr i32 Pipes[] = {0, 1, 11}, Base = 6, Spread = 90, Step = 8;
    SoundEngineState& s = Sound_State();
    const bool inPipe = anyDriver(game, [&](const SurfaceRecord& ground) {
        // Compares addresses, not contents: a kart's terrain points to the very record that
        // Surface_For returns.
        return std::any_of(std::begin(Pipes), std::end(Pipes), [&](i32 terrain) { return &ground == &Surface_For(terrain); });
    });
    if (inPipe) Sound_RandomIntervalEffect(&s.levelCountdown[0], Sound::Ambience134, frames(Base), frames(Spread), Full);
    // Called even when no kart is on such ground, because a target of 0 is what lets the loop fade
    // out. At 8 per call, the whole range of 255 takes 32 calls.
    Sound_FadeLoop(&s.levelLoops[0], Sound::Ambience135, soundsLike(game, Sound::Ambience135) ? Full : 0, Step);
}

void updatePipes(const GameState& game) {
    SoundEngineState& s = Sound_State();
    Sound_FadeLoop(&s.levelLoops[0], Sound::Ambience136, soundsLike(game, Sound::Ambience136) ? Full : 0, 8);
    Sound_FadeLoop(&s.levelLoops[1], Sound::Ambience139, soundsLike(game, Sound::Ambience139) ? Full : 0, 4);
}

void updateRolling(const GameState& game) {
    constexpr i32 Step = 32;
    const auto isCarried = [](const Ptr<Driver>& d) {
        const auto any = [](const LVec3& v) { return v.x || v.y || v.z; };
        return d && (any(d->carryVelocity) || any(d->pushDistance));
    };
    const bool rolls = std::any_of(std::begin(game.drivers), std::end(game.drivers), isCarried);
    Sound_FadeLoop(&Sound_State().levelLoops[0], Sound::Rolling, rolls ? Full : 0, Step);
}

// Shortest distance between a player's camera and one of the `places`; -1: there are no places.
i32 nearest(const GameState& game, const LevelPathView& places) {
    i64 best = -1;
    for (i32 place = 0; place < places.count; ++place)
        for (i32 view = 0; view < game.playerCount; ++view) {
            const SVec3 at = places.point(place, 3), &eye = game.viewRecords[view].position;
            // A difference of two 16-bit coordinates can reach 65535, and the sum of three such
            // squares needs more than 32 bits.
            const i64 x = at.x - eye.x, y = at.y - eye.y, z = at.z - eye.z, squared = x * x + y * y + z * z;
            if (best < 0 || squared < best) best = squared;
        }
    // The square root takes 32 bits, so larger sums are capped first; a wrapped sum would make a
    // far place seem near. With no places or no players, best stays at -1.
    return best < 0 ? -1 : i32(Math_SquareRoot(u32(std::min<i64>(best, UINT32_MAX))));
}

void updateChannel(const GameState& game, i32 channel, i32 sound) {
    constexpr i32 Base = 30, Spread = 120;
    // A channel without a sound gets the same -1 as a path without points, and both end in the
    // next line.
    const i32 distance = sound ? nearest(game, Level_Path(channel)) : -1;
    if (distance < 0) return;
    SoundEngineState& s = Sound_State();
    // These two are single effects, repeated after a random wait at a volume for the distance.
    // Another sound would be a loop that follows the distance.
    if (sound == Sound::Ambience133 || sound == Sound::Ambience134)
        Sound_RandomIntervalEffect(&s.levelCountdown[channel], sound, frames(Base), frames(Spread), Sound_VolumeAt(distance));
    else
        Sound_UpdateDistanceLoop(&s.levelLoops[channel].handle, sound, distance);
}
}  // namespace

void Level_UpdateAmbience(GameState& game) {
    constexpr i32 MostPlayers = 2;
    const i32 level = CustomTrack_LevelIdOrCustom();
    // Tested before the limit on players, so the rolling sound also plays with three or four.
    if (level == Level::AmberShrine || level == Level::MalgrimKeep) return updateRolling(game);
    if (level > Level::CellarWorks || game.playerCount > MostPlayers) return;
    if (level == Level::LoopyDrains) return updateDrains(game);
    if (level == Level::DrainpipeDash) return updatePipes(game);
    // The level is part of the inner condition, so rows of other levels end before their first
    // channel.
    for (const Ambience& ambience : Levels)
        for (i32 channel = 0; ambience.level == level && channel < Channels; ++channel) updateChannel(game, channel, ambience.sounds[channel]);
}
