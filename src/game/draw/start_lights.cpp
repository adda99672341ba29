#include "game/draw/start_lights.h"

#include "core/ids/sound.h"
#include "core/table.h"
#include "game/draw/hud/hud_block.h"
#include "game/engine/game_state.h"
#include "game/engine/picture/prims.h"
#include "game/engine/race_time.h"
#include "game/engine/sound/sound.h"

namespace {
constexpr i32 FirstLight = 3 * TicksPerSecond, Shown = 4 * TicksPerSecond;  // values of the countdown: the first light goes on; the lights appear
constexpr int LightCount = 4;

void playBeeps(i32 countdown) {
    i32& last = Hud_Block().lastCountdown;
    for (i32 light = FirstLight; light >= 0; light -= TicksPerSecond)
        if (last > light && countdown <= light) Sound_PlayEffectDefault(light ? ids::Sound::StartBeep : ids::Sound::StartGo, SoundPlain);
    last = countdown;
}

int litLights(i32 countdown) {
    if (countdown > FirstLight) return 0;
    return countdown > 0 ? (FirstLight - countdown) / TicksPerSecond + 1 : LightCount;
}

// Returns how far the lights have come down from the top, `distance` at most. When all are lit, they go up again.
i32 loweredBy(i32 countdown, i32 distance) {
    if (countdown > FirstLight) return (Shown - countdown) * distance / TicksPerSecond;
    return countdown > 0 ? distance : (countdown + TicksPerSecond) * distance / TicksPerSecond;
}
}  // namespace

void StartLights_Draw(const GameState& game) {
    static constexpr auto Scales = Table_Of<i32>({4096, 4096, 2730, 2048, 2048});  // by number of views; 4096 is the full size
    const i32 countdown = game.startCountdown, scale = Scales[game.playerCount];
    playBeeps(countdown);
    if (countdown <= -TicksPerSecond || countdown > Shown || !game.lightRedOff) return;
    const TextureLayout& icon = game.lightRedOff->layout;
    const i32 width = (icon.u1 - icon.u0) * scale >> 12, height = (icon.v2 - icon.v0) * scale >> 12;
    const int lit = litLights(countdown);
    for (int player = 0; player < game.playerCount; ++player) {
        const CameraView& view = game.viewRecords[player];
        const i32 left = (view.width - LightCount * width) / 2, top = loweredBy(countdown, view.height / 3) - height;
        for (int i = 0; i < LightCount; ++i) {
            const bool last = i == LightCount - 1, on = i < lit;
            const IconEntry* const light = last ? (on ? game.lightGreenOn : game.lightGreenOff) : (on ? game.lightRedOn : game.lightRedOff);
            Prim_AddIconFT4(light, left + i * width, top, game.drawBuffer->primitives, view.ot, 0,
                            scale);  // `view.ot` clips the lights to their view
        }
    }
}
