// Measures how long the game needs to build the drawing packets of eight karts.
#include "game/draw/model/models.h"
#include "core/ids/game_mode.h"
#include "game/draw/fx/tires.h"
#include "psx/gpu/link_bridge.h"
#include "psx/gte/pgeo.h"
#include "tests/support/model_scene.h"

#include <benchmark/benchmark.h>

using namespace ids;

static void Models_EightKarts(benchmark::State& state) {
    PgeoMode = i32(state.range(0));
    ModelScene scene;
    scene.game.renderFlags = RenderFlag::All;
    scene.look(0, {0, 120, 0}, {0, 40, 400});
    Instance* karts[8];
    for (int i = 0; i < 8; ++i) {
        // Two rows of four: kart 5 stands at x = (1 - 2) * 110 = -110 and z = 350 + 1 * 150 = 500.
        const LVec3 place = {(i % 4 - 2) * 110, 0, 350 + i / 4 * 150};
        karts[i] = scene.addKart(CharacterId(i), place, i * 300).kartInstance;
    }
    scene.begin();
    for (Instance* kart : karts) scene.prepare(kart);
    scene.endModels();
    PrimArena& arena = scene.game.drawBuffer->primitives;
    u32* const start = arena.cursor;
    for (auto _ : state) {
        // Without going back to the start, the packets of all iterations would pile up in the
        // arena. It also makes `words` the size of one iteration, because the cursor is left where
        // the last one ended.
        arena.cursor = start;
        Models_DrawInstanceList(scene.game);
        Kart_DrawTiresPass(scene.game);
    }
    state.counters["words"] = double(arena.cursor - start);
    // The mode is global and would otherwise carry over to the next benchmark.
    PgeoMode = 0;
    PsxBridge_Reset();
}
BENCHMARK(Models_EightKarts)->ArgName("precise")->Arg(0)->Arg(2);
