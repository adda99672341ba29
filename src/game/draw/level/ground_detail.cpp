#include "game/draw/level/ground_detail.h"

#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/level.h"
#include "game/engine/game_globals.h"
#include "game/engine/scratchpad.h"
#include "game/engine/view/player_views.h"

#include <algorithm>
#include <iterator>

namespace {
struct Depths {
    i32 whole;     // from this depth on, a block can be drawn as one quad
    i32 finer[4];  // below each of these depths, the ground gets finer
    i32 flattens;  // from this depth on, blocks other than water get flatter
};
constexpr i32 NeverFlat = 0x10000;

// Factors for the depths, 4 while the option for a longer view is on. `dry` stays 1 in levels with LevelFlag::Water, `near` in levels with LevelFlag::NearLod.
struct Factors {
    i32 all, dry, near;
};
Factors factorsOf(const LevelHeader* level) {
    const u32 refused = level ? level->flags : 0;
    if (!g_levelOptions.increaseDrawDistance) return {1, 1, 1};
    return {4, refused & ids::LevelFlag::Water ? 1 : 4, refused & ids::LevelFlag::NearLod ? 1 : 4};
}

i32 farDepthOfSeveral(const Factors& f) { return 5440 * f.dry; }

// With one view on a track, the depths grow with the projection distance `scale`, so that a quad loses detail at about the same size on the screen.
Depths ofScene(const Factors& f) { return {7680, {1600 * f.all, 1280 * f.near, 640 * f.all, 320 * f.near}, f.dry > 1 ? 6720 : 1920}; }
Depths ofTrack(const Factors& f, i32 scale) {
    return {scale * 8320 / 256, {scale * 96 * f.dry, scale * 12 * f.dry, scale * 7 * f.dry, scale * 896 / 256 * f.near}, scale * 26 + 320};
}
Depths ofTwo(const Factors& f) { return {6592, {4096 * f.near, 2048 * f.near, 1536 * f.near, 768 * f.near}, farDepthOfSeveral(f)}; }
Depths ofMany(const Factors& f) { return {1920, {1600 * f.near, 1280 * f.near, 640 * f.near, 320 * f.near}, NeverFlat}; }

bool isScene(const GameState& game) {
    return game.levelId == ids::Level::Garage || (game.gameMode & ids::GameMode::Battle && game.levelId != ids::Level::Intro37);
}

Depths choose(const GameState& game, const Factors& f, i32 scale) {
    if (game.playerCount > 2) return ofMany(f);
    if (game.playerCount == 2) return ofTwo(f);
    return isScene(game) ? ofScene(f) : ofTrack(f, scale);
}
}  // namespace

void GroundDetail_Choose(const GameState& game, const LevelHeader& level, const CameraView& firstView) {
    const Depths depths = choose(game, factorsOf(&level), firstView.projectionDistance);
    i32(&distance)[7] = Scratch().level.lodDistance;
    distance[0] = depths.whole;
    std::copy(std::begin(depths.finer), std::end(depths.finer), distance + 2);
    distance[6] = depths.flattens;
}

i32 GroundDetail_FarDepth(int views) { return views == 1 ? Scratch().level.lodDistance[6] : farDepthOfSeveral(factorsOf(Game().level.get())); }
