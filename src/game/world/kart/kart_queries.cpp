#include "game/world/kart/kart_queries.h"
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include <bit>

using namespace ids;

static constexpr u8 HubOverlay = 2, FirstHub = 25, LastHub = 29;

bool Kart_IsFree(const Driver& driver) {
    return driver.kartState == KartState::Driving || driver.kartState == KartState::Drifting || driver.kartState == KartState::AntiShift;
}

bool Kart_IsBusy(const Driver* driver) {
    const Driver& d = *driver;
    const bool away =
        d.kartState == KartState::Crashing || d.kartState == KartState::Spinning || d.kartState == KartState::MaskGrabbed || d.kartState == KartState::Blasted;
    return away || d.effectTimerA > 0 || d.effectTimerB > 0 || d.invisibleTicks > 0 || d.clockTicks || d.carriedObject || d.cloudThread || d.eatenBy;
}

bool Kart_AdventureEligible(const Driver* driver) {
    const GameState& game = Game();
    const bool inHub =
        game.overlayIndex == HubOverlay && Globals().loadStep == 0 && !(game.gameMode & (GameMode::TrapBlocked | GameMode::Paused | GameMode::Cutscene));
    return (driver->kartFlags & KartFlag::ComputerDriven) && inHub && !(driver->robotFlags & RobotFlag::HitReaction) && !game.endOfRaceCountdown;
}

i32 Adventure_CurrentHubIndex() {
    const GameState& game = Game();
    const bool inHub = (game.gameMode & GameMode::Hub) && game.overlayIndex == HubOverlay && game.levelId >= FirstHub && game.levelId <= LastHub;
    return inHub ? game.levelId - FirstHub : -1;
}

i32 Character_CurrentOrderIndex() {
    const i32 character = Globals().characterIds[0];
    return Game().drivers[0] && u32(character) < u32(CharacterCount) ? num(toSlot(CharacterId(character))) : -1;
}

u32 GameMode_ToModeBit(u32 gameMode, u32 gameMode2) {
    struct Kind {
        u32 modes, modes2, bit;
    };
    static constexpr Kind Kinds[] = {
        {GameMode::LoadPending | GameMode::MenuScene, 0, 0}, {GameMode::Hub, 0, 1},         {GameMode::Crystal, 0, 64},  {GameMode::Battle, 0, 32},
        {GameMode::Relic | GameMode::TimeTrial, 0, 8},       {0, GameMode2::TokenRace, 16}, {0, GameMode2::ArcadeCup, 4}};
    for (const Kind& kind : Kinds)
        if ((gameMode & kind.modes) || (gameMode2 & kind.modes2)) return kind.bit;
    return 2;
}

u32 PlayerColour_Fade(const Driver& driver) {
    const i32 counter = driver.hitShake;
    if (counter == 0) return 0x808080;
    return counter < 0 ? u32(7899000 + 261124 * counter) : u32(7895175 - 263164 * counter);
}

bool Bbox_OverlapsSpan(const LVec3& a, const LVec3& b, const SpanBox& box) {
    constexpr i32 Wider = 25;
    const auto overlaps = [](i32 from, i32 to, i32 low, i32 high) { return std::min(from, to) - Wider <= high && std::max(from, to) + Wider >= low; };
    return overlaps(a.x, b.x, box.low.x, box.high.x) && overlaps(a.y, b.y, box.low.y, box.high.y) && overlaps(a.z, b.z, box.low.z, box.high.z);
}

MaskClass Mask_Classify15(u32 mask, i32 value) {
    struct Group {
        int first, last;
        i32 single, several;
    };
    static constexpr Group Groups[] = {{0, 0, 1, 1}, {1, 3, 4, 7}, {4, 8, 3, 6}, {9, 13, 5, 8}, {14, 14, 2, 2}};
    const int lowest = std::countr_zero(mask);
    for (const Group& group : Groups) {
        if (lowest < group.first || lowest > group.last) continue;
        const bool single = std::has_single_bit(mask);
        return {single ? group.single : group.several, value, single && group.first != group.last ? lowest - group.first : -1};
    }
    return {0, value, -1};
}

u32 Instance_AnimFrameWord(const Instance* instance) {
    constexpr u16 HalfRate = 0x8000;
    const ModelRecord* const model = instance ? instance->model.get() : nullptr;
    const ModelLod* const lod = model ? model->lods.get() : nullptr;
    if (!lod || i16(lod->animationCount) <= 0 || !lod->animations) return 0;
    const ModelAnimation* const first = *lod->animations;
    return first ? first->frameCount & ~HalfRate : 0;
}

bool Thread_HasLiveMask(const Thread* thread) {
    for (const Thread* child = thread->child; child; child = child->sibling)
        if ((child->modelIndex == Model::HelperMask || child->modelIndex == Model::VillainMask) && !(child->flags & ThreadFlag::Dead)) return true;
    return false;
}

static const LevelPath* pathAt(i32 number) {
    const LevelHeader* const level = Game().level;
    if (!level || u32(number) >= level->pathCount) return nullptr;
    return level->paths[number].pointCount ? level->paths.get() + number : nullptr;
}

i32 LevelPath_EntryLimit(i32 number) {
    constexpr i32 Rest = 7;
    const LevelPath* const path = pathAt(number);
    if (!path) return 0;
    const u8 flags = u8(u16(path->points.get()[2]) >> 8);
    return i32(path->pointCount) - Rest - (flags >> 3 & 1);
}

PathIndex LevelPath_IndexInEntry(i32 point) {
    constexpr i32 Most = 511;
    const LevelPath* const path = pathAt(point);
    const i32 base = path ? path->points.get()[3 * (path->pointCount - 1)] : 0;
    return {point > Most || point < base ? -1 : point - base, base};
}

WobblePair Motion_Wobble(Wobble& w, i32 step) {
    constexpr i32 Period = 0x1FFFF, One = 4095, SecondPhase = 3200;
    const i32 sum = w.clock + step;
    w.clock = sum;
    if (sum > Period) {
        w.clock = sum & Period;
        w.phaseA += 512;
        w.valueA = ((Math_Sin(w.phaseA) + One) * 32 >> 13) + 150;
        w.phaseB += 200;
        w.valueB = ((Math_Sin(w.phaseB) + One) * 64 >> 13) + 180;
    }
    const i32 time = sum >> 5 & 0xFFF;
    return {Math_Sin(time) + One, Math_Sin(time + SecondPhase) + One};
}
