/*
 * Takes the crystal model out of a model pack in the game's data and enters it in the game's model
 * table under an id of its own. The pack is read at most once, into memory that is kept, and
 * `s_state` remembers the outcome between calls. After a failure, further calls do nothing and the
 * table is left as it is.
 */
#include "ap/content/ap_crystal.h"

#include "core/ids/archive.h"
#include "core/ids/model.h"
#include "core/log.h"
#include "game/engine/formats/level_gate.h"
#include "game/engine/formats/model_format.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/bigfile.h"
#include "psx/console_space.h"

#include <algorithm>

static constexpr u32 PackRoom = 0x4D000, MostModels = 512;
static constexpr i32 SourcePack = ids::Archive::PackOnePlayer0;

static enum { NotTried, Harvested, GivenUp } s_state;
static ModelRecord* s_crystal;

// A record before the payload gives a negative distance, which becomes huge as `size_t` and fails
// `at <= size`. That test also has to come before `size - at`, which would wrap otherwise.
static bool isInside(const void* record, std::size_t bytes, const u8* payload, u32 size) {
    const std::size_t at = std::size_t(static_cast<const u8*>(record) - payload);
    return record && at <= size && bytes <= size - at;
}

static ModelRecord* findCrystal(u8* payload, u32 size) {
    const auto* const models = reinterpret_cast<const ConsolePtr<ModelRecord>*>(payload);
    // Entry 0 is skipped and a null entry ends the table. The limit keeps `i` within the payload:
    // 8 bytes allow only entry 1. Below 4 bytes the subtraction would wrap, so the caller must
    // check the size first.
    for (u32 i = 1; i <= std::min(MostModels, size / 4 - 1) && models[i]; ++i) {
        ModelRecord* const model = models[i];
        if (!isInside(model, sizeof *model, payload, size)) return nullptr;
        if (model->id != ids::Model::Crystal) continue;
        // The count is tested first, so a negative one is not turned into a huge size.
        const bool whole = model->lodCount >= 1 && isInside(model->lods, std::size_t(model->lodCount) * sizeof(ModelLod), payload, size);
        return whole ? model : nullptr;
    }
    return nullptr;
}

static void harvest() {
    ApLog_Print("[AP CRYSTAL] harvesting the retail crystal from the game data...\n");
    // Set before anything can fail, so each early return leaves it in place and the harvest isn't
    // repeated.
    s_state = GivenUp;
    static void* const room = Arena_Alloc(PackRoom);  // never freed: `s_crystal` may point into this memory
    u32 size = 0;
    u8* const payload = static_cast<u8*>(Bigfile_ReadEntry(SourcePack, true, room, PackRoom, &size));
    if (!payload) return ApLog_Print("[AP CRYSTAL] could not read the source model pack; progression keeps the marker\n");
    ModelGate_PassPack({{payload, size}, PsxSpace_ToConsole(payload)});
    s_crystal = size >= 8 ? findCrystal(payload, size) : nullptr;
    if (!s_crystal) return ApLog_Print("[AP CRYSTAL] crystal absent from the source pack; progression keeps the marker\n");
    s_state = Harvested;
    ApLog_Print("[AP CRYSTAL] harvested retail crystal '%.16s': pack %d, %u bytes, %d header(s)\n", s_crystal->name, SourcePack, size, s_crystal->lodCount);
}

void ApCrystal_HarvestRetailModel(GameState* game) {
    static constexpr i32 NoLoad = -1;
    if (!game || s_state == GivenUp) return;
    // While another load step is active the state stays `NotTried`, so a later call tries again.
    if (s_state == NotTried && Globals().loadStep == NoLoad) harvest();
    // Written on each call after a successful harvest, not just once, so a table that has lost the
    // entry gets it back.
    if (s_state == Harvested) game->modelTable[ids::Model::HarvestedCrystal] = s_crystal;
}
