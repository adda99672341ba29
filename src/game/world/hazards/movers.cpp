/*
 * Brings movers to life and runs them frame by frame. Movers_ResetLevel has to come first, as it
 * makes the tables that the rest reaches by mover index. Mover_Birth then either adds an instance
 * to the siblings of a mover or starts a thread whose object is the Mover state. From there
 * Movers_Update leads: it advances the clock, lets a running reaction or the description place the
 * instance, looks for karts that touch it, and passes the pose on to siblings, colliders and the
 * record. A reaction begun by a touch first shows in the next update.
 */
#include "game/world/hazards/movers.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/mempack.h"
#include "game/engine/race_time.h"
#include "game/world/dev/dev_movers.h"
#include "game/world/dev/dev_ram_test.h"
#include "game/world/hazards/level_objects.h"
#include "game/world/hazards/mover_colliders.h"
#include "game/world/hazards/mover_effects.h"
#include "game/world/hazards/mover_path.h"
#include "game/world/hazards/mover_switches.h"
#include "game/world/kart/kart_move.h"
#include "game/world/weapons/hits.h"
#include <cmath>
#include <cstdio>
#include <cstring>

namespace {
using namespace ids;

constexpr u32 ThreadFlags = 60u << ThreadFlag::ObjectSizeShift | ThreadFlag::SmallStack | Bucket::LevelObject;
constexpr float One = 4096;

struct Parts {  // null: the level file has no such entry
    const MoverDescription* description;
    const MoverParameters* parameters;
};
Parts partsOf(i32 index) {
    const LevelHeader* const level = Game().level;
    const MoverTable* const table = level ? level->movers.as<MoverTable>() : nullptr;
    if (!table || u32(index) >= table->count) return {};
    return {table->entries[index].description, table->entries[index].parameters};
}
MoverRecord* recordOf(i32 index) {
    MoverTables* const tables = Mover_Tables();
    return tables && u32(index) < MoverCount ? &tables->records[index] : nullptr;
}
MoverEffect* effectOf(i32 index) {
    MoverTables* const tables = Mover_Tables();
    return tables && u32(index) < MoverCount ? &tables->effects[index] : nullptr;
}

// Nodes come from the stock behind the tables, one for each static definition that
// Movers_ResetLevel counted, and aren't given back. An instance that is already listed takes no
// second node, or the stock could run out before the last sibling.
void registerSibling(Instance* instance, i32 index) {
    MoverTables* const tables = Mover_Tables();
    MoverRecord* const record = recordOf(index);
    if (!record || !tables->freeSiblings) return;
    for (const MoverSibling* s = record->first; s; s = s->next)
        if (s->instance.get() == instance) return;
    MoverSibling* const node = tables->nextSibling;
    tables->nextSibling = node + 1;
    --tables->freeSiblings;
    *node = {nullptr, instance};
    if (record->last)
        record->last->next = node;
    else
        record->first = node;
    record->last = node;
}
// Mover_Birth leaves instance->thread unset for some movers, so that field alone can't prevent a
// second thread for the same instance. Searching the bucket can.
bool hasThread(const Instance* instance) {
    for (const Thread* t = Game().threadBuckets[Bucket::LevelObject].first; t; t = t->sibling)
        if (t->instance.get() == instance && t->update == callback<Movers_Update>) return true;
    return false;
}

void moveBy(Instance& instance, const SVec3& axis, float amount) {
    LVec3& t = instance.matrix.t;
    t = {t.x + i32(std::lround(float(axis.x) * amount)), t.y + i32(std::lround(float(axis.y) * amount)), t.z + i32(std::lround(float(axis.z) * amount))};
}
float pressHeight(const Mover& state, const MoverDescription& d) {
    constexpr i32 Rise = 550, Fall = 1666;
    // Adding a period first keeps t from going negative while the clock is below the phase. With a
    // period of 6000, a hold of 3000 and no phase, t = 275 gives 0.5, 550 to 2999 give 1, 3833
    // gives 0.5, and 4666 onwards 0. So hold is the moment at which the return begins, not a
    // duration.
    const i32 period = std::max<i32>(d.period, 1), t = (state.clock + period - d.phase % period) % period;
    if (t < Rise) return float(t) / Rise;
    return t < d.hold ? 1 : std::max(0.f, 1 - float(t - d.hold) / Fall);
}
void turnWith(Instance& instance, i32 angle, i32 step, const MoverParameters& p) {
    Matrix_AxisRotation(instance.matrix, 1, angle);
    // With a step of 0, as for StepTurn, no kart is carried. Karts up to 128 units above or below
    // count even if the amplitude is smaller.
    if (step && p.radius) Mover_CarryKarts(instance, p.radius, std::max(p.amplitude, 128), step);
}
void pushKarts(const Instance& instance, const MoverParameters& p, i32 ticks) {
    for (const Ptr<Driver> driver : Game().drivers) {
        if (!driver || driver->kartState == KartState::MaskGrabbed) continue;
        const float x = float(driver->position.x >> 8) - float(instance.matrix.t.x), z = float(driver->position.z >> 8) - float(instance.matrix.t.z);
        const float distance = std::sqrt(x * x + z * z);
        if (distance < 1 || distance > float(p.radius)) continue;
        // Multiplied by x and z, this gives a push in 256ths of a unit whose length doesn't depend
        // on the kart's distance: an amplitude of 4096 and 32 ticks give 256, one world unit. A
        // negative amplitude draws karts in.
        const float way = float(p.amplitude) / 16 * float(ticks) / 32 / distance;
        Mover_MoveKart(*driver, i32(x * way), i32(z * way));
    }
}
void rideKart(Instance& instance, const Mover& state, const MoverParameters& p) {
    instance.matrix.t = state.rest;
    if (MoverSwitch_Held() || u32(p.driver) >= Game().playerCount) return;
    const Driver* const driver = Game().drivers[p.driver];
    if (driver) instance.matrix.t = {driver->position.x >> 8, driver->position.y >> 8, driver->position.z >> 8};
}
i32 msUntil(i32 ticks) { return i32(i64(ticks) * 1000 / TicksPerSecond); }  // takes ticks since the level's start, so that rounding errors don't add up

void move(Instance& instance, Mover& state, const MoverDescription& d, const MoverParameters& p, i32 ticks) {
    // A period of 960, a clock of 1200 and no phase in the description give 1.25 here and a turn
    // of 0.25: the second period, a quarter done. The maximum guards against a period of 0.
    const float phase = float(state.clock + d.phase) / float(std::max<u16>(d.period, 1)), turn = phase - std::floor(phase);
    // 4096 stands for the full length of the axis, and 0 means the same.
    const float amount = p.amplitude ? float(p.amplitude) / One : 1;
    const SinCos round = Math_SinCos(i32(turn * One));
    const float sine = float(round.sine) / One, cosine = float(round.cosine) / One;
    const i32 elapsedMs = msUntil(Game().levelTicks) - msUntil(Game().levelTicks - ticks), step = i32(ticks * 4096 / std::max<i32>(d.period, 1));
    switch (d.kind) {
    case MoverKind::Still:
    case MoverKind::PointPath:
        if (const MoverPath* path = p.path) Mover_FollowPointPath(instance, state, *path, d, instance.matrix, elapsedMs);
        break;
    case MoverKind::BackAndForth: moveBy(instance, d.axisA, (turn < 0.5f ? turn * 2 : 2 - turn * 2) * amount); break;
    case MoverKind::Bob: moveBy(instance, d.axisA, sine * amount); break;
    // Only whole periods count, so the mover jumps by a quarter turn whenever a period is over.
    case MoverKind::StepTurn: turnWith(instance, i32(phase) * 1024, 0, p); break;
    case MoverKind::Spin: turnWith(instance, i32(turn * One), step, p); break;
    case MoverKind::Press: moveBy(instance, d.axisA, pressHeight(state, d) * amount); break;
    case MoverKind::TimedPath:
        if (const MoverPath* path = p.path) Mover_FollowTimedPath(instance, state, *path, d, instance.matrix, MoverSwitch_Held() ? 0 : elapsedMs);
        break;
    case MoverKind::Circle:
        moveBy(instance, d.axisA, cosine * amount);
        moveBy(instance, d.axisB, sine * amount);
        break;
    // Here the amplitude is an angle: 512 swings the mover 45 degrees to each side.
    case MoverKind::Pendulum: Matrix_AxisRotation(instance.matrix, 2, i32(sine * float(p.amplitude))); break;
    case MoverKind::Pusher: pushKarts(instance, p, ticks); break;
    case MoverKind::RidesKart: rideKart(instance, state, p); break;
    default: break;
    }
}

// False: the mover flies off, and no longer follows its description.
bool stepEffect(Instance& instance, const MoverDescription& d, MoverEffect& effect, i32 ticks) {
    if (!effect.active) return true;
    if (d.kind == MoverKind::Still && (d.flags & MoverFlag::Scripted)) {
        // Mover_Fall goes on returning false below its limit, and the flag has to be set again
        // each time because Movers_Update clears it first.
        if (!Mover_Fall(effect, ticks)) instance.flags |= InstanceFlag::Hidden;
        instance.matrix.t = {i32(effect.place[0]), i32(effect.place[1]), i32(effect.place[2])};
        Matrix_AxisRotation(instance.matrix, 1, i32(effect.angle) & 4095);
        return false;
    }
    constexpr i32 TicksPerStep = 16;
    float angle = 0;
    // 32 ticks make two steps. At least one is made, even when a switch sets the ticks to 0, and
    // the loop leaves an effect alone once it has ended.
    for (i32 step = std::max(ticks / TicksPerStep, 1); step > 0 && effect.active; --step) Mover_StepMotion(effect, angle);
    if (angle != 0) Matrix_AxisRotation(instance.matrix, 1, i32(angle) & 4095);
    return true;
}

void meetKarts(const Instance& instance, const Mover& state, const MoverDescription& d, const MoverParameters& p) {
    if (p.radius <= 0 || (instance.flags & InstanceFlag::Hidden)) return;
    for (const Ptr<Driver> driver : Game().drivers) {
        if (!driver || !driver->kartInstance) continue;
        const i64 x = (driver->position.x >> 8) - instance.matrix.t.x, y = (driver->position.y >> 8) - instance.matrix.t.y,
                  z = (driver->position.z >> 8) - instance.matrix.t.z, reach = p.radius + KartSphereRadius;
        if (x * x + y * y + z * z >= reach * reach) continue;
        const i32 hit = d.flags & MoverFlag::HitMask;
        const bool took = hit && Kart_ApplyHit(driver, hit, nullptr, HitReason::Other);
        Mover_LogEvent(state, d, driver->driverId, instance, took ? "hit" : d.kind == MoverKind::Pusher ? "push" : "struck");
        RamTest_NoteEvent(state.index, took ? RamEvent::Hit : d.kind == MoverKind::Pusher ? RamEvent::Pushed : RamEvent::Struck);
        // a touched StepTurn without a HitKind waits until a second after the last touch
        if (d.kind == MoverKind::Pusher || (d.kind == MoverKind::StepTurn && !hit))
            Mover_StartPush(state.index, i32(d.period), *driver, d.flags);
        else if (instance.definition)
            Mover_StartEffect(state, instance, instance.definition->kind, *driver);
    }
}

void logPose(const Instance& instance, const Mover& state, const MoverDescription& d) {
    char line[256];
    const LVec3& t = instance.matrix.t;
    // The longest line has about 160 characters and fits, so the position stays below the buffer's
    // size and the remaining room can't wrap to a huge number. Further fields have to keep to
    // that.
    int at = std::snprintf(line, sizeof line, "%d %d %d %d %d", state.index, d.kind, t.x, t.y, t.z);
    for (const auto& row : instance.matrix.m)
        for (i16 m : row) at += std::snprintf(line + at, sizeof line - std::size_t(at), " %d", m);
    std::snprintf(line + at, sizeof line - std::size_t(at), " %d %d %d %u\n", instance.scale[0], instance.animFrame,
                  (instance.flags & InstanceFlag::Hidden) != 0, u32(state.clock));
    MoverLog_Append(line);
}
void record(const Instance& instance, const Mover& state) {
    MoverRecord* const r = recordOf(state.index);
    if (!r) return;
    r->place = instance.matrix.t;
    r->pose[0] = i16(Math_Atan2(instance.matrix.m[0][2], instance.matrix.m[2][2]));
    r->pose[1] = (instance.flags & InstanceFlag::Hidden) != 0;
    r->clock = state.clock;
    // Counted in frames, after meetKarts may have filled it again in the same update.
    if (r->hold > 0) --r->hold;
}
bool startsFromRest(u16 kind) {
    // Four of these kinds add an offset with moveBy, and without a return to rest before each move
    // the offsets would pile up. The test of kind below guards the shift, which is undefined from
    // 32 upwards.
    constexpr u32 Kinds = 1u << MoverKind::BackAndForth | 1u << MoverKind::Bob | 1u << MoverKind::Press | 1u << MoverKind::Circle | 1u << MoverKind::Pendulum;
    return kind < 32 && (Kinds >> kind & 1);
}
}  // namespace

void Movers_ResetLevel(const InstanceDef* definitions, i32 count) {
    i32 movers = 0, siblings = 0;
    for (i32 i = 0; i < count; ++i) {
        if (std::memcmp(definitions[i].tag, "CMov", sizeof definitions[i].tag) != 0) continue;
        ++movers;
        siblings += (definitions[i].flags & MoverDefStatic) != 0;
    }
    // Cleared first, so that a level without movers doesn't keep the tables of the level before.
    Globals().moverTables = nullptr;
    if (!movers) return;
    MoverTables* const tables = static_cast<MoverTables*>(AllocMem(i32(sizeof(MoverTables) + std::size_t(siblings) * sizeof(MoverSibling))));
    // Clears only the tables, not the nodes behind them: registerSibling fills a node completely
    // when it takes one.
    std::memset(static_cast<void*>(tables), 0, sizeof *tables);
    tables->freeSiblings = siblings;
    tables->nextSibling = reinterpret_cast<MoverSibling*>(tables + 1);
    Globals().moverTables = tables;
}

void Mover_Birth(Instance* instance) {
    const InstanceDef* const definition = instance->definition;
    if (!definition) return;
    const i32 index = definition->moverIndex;
    if (definition->flags & MoverDefStatic) return registerSibling(instance, index);
    const auto [description, parameters] = partsOf(index);
    if (!description || !parameters || instance->thread || hasThread(instance)) return;
    Thread* const thread = Thread_Birth(ThreadFlags, callback<Movers_Update>, "mover", nullptr);
    if (!thread) {
        char line[32];
        std::snprintf(line, sizeof line, "unborn %d\n", index);
        return MoverLog_Append(line);
    }
    thread->instance = instance;
    // objects that react to touches need `instance->thread` for another thread
    const bool isTouched = instance->model && ModelType_For(instance->model->id).touch;
    if ((description->kind & 7) != MoverKind::Spin && !isTouched) instance->thread = thread;
    Mover& state = *Thread_Object<Mover>(thread);
    state = {};
    state.index = index;
    state.direction = 1;
    const SVec3 &place = definition->position, &offset = description->rest;
    state.rest = {place.x + offset.x, place.y + offset.y, place.z + offset.z};
    // Speeds are stored with 4096 for one unit a second, so 8192 gives 2. Without a backSpeed, the
    // way back is as fast as the way there.
    state.speed[0] = float(parameters->speed) / One;
    state.speed[1] = float(parameters->backSpeed ? parameters->backSpeed : parameters->speed) / One;
    if (description->kind != MoverKind::Hidden13 && description->kind != MoverKind::Hidden15) return;
    instance->flags |= InstanceFlag::Hidden;
    if (MoverTables* const tables = Mover_Tables()) tables->hiddenPresent = 1;
}

void Movers_Update(Thread* thread) {
    Instance& instance = *thread->instance;
    Mover& state = *Thread_Object<Mover>(thread);
    const auto [description, parameters] = partsOf(state.index);
    if (!description || !parameters) return;
    const u16 kind = description->kind;
    const MoverRecord* const kept = recordOf(state.index);
    // A timed path runs on pathTime instead of the clock. A touched StepTurn stops its clock while
    // held, so it later carries on from the same place in its period.
    const bool still = kind == MoverKind::TimedPath || kind == MoverKind::Fixed, held = kind == MoverKind::StepTurn && kept && kept->hold;
    const i32 ticks = MoverSwitch_Rest() ? 0 : Game().frameTicks;
    if (!still && !held) state.clock += ticks;
    // The mover is shown anew here, so whatever hides it has to do so again in this update. A
    // timed path sets and clears the flag itself.
    if (!still && kind < MoverKind::Hidden13) instance.flags &= ~InstanceFlag::Hidden;
    if (startsFromRest(kind)) instance.matrix.t = state.rest;
    MoverEffect* const effect = effectOf(state.index);
    // A reaction writes its rotation before move runs, so a kind that sets a rotation in move
    // overrides it.
    if (!effect || stepEffect(instance, *description, *effect, ticks)) move(instance, state, *description, *parameters, ticks);
    meetKarts(instance, state, *description, *parameters);
    Mover_CopyToSiblings(instance, state, instance.matrix);
    MoverColliders_Follow(state.index);
    if (MoverLog_IsDue()) logPose(instance, state, *description);
    Dev_MoverPoses(state.index, description->kind, instance);
    record(instance, state);
    DevRam_RecordPosition(state.index, instance.matrix.t, parameters->radius);
    if (MoverSwitch_Only()) Game().renderFlags &= ~RenderFlag::Level;
    // Comes after the record, so the switch takes the mover out of view without marking it as
    // hidden there.
    if (MoverSwitch_Hidden()) instance.flags |= InstanceFlag::Hidden;
}

void Mover_CopyToSiblings(const Instance& mover, const Mover& state, const Matrix& matrix) {
    constexpr i32 WheelValue = 2, WheelRate = 5760, MostPlain = 15;
    const MoverRecord* const record = recordOf(state.index);
    for (const MoverSibling* s = record ? record->first.get() : nullptr; s; s = s->next) {
        Instance& sibling = *s->instance;
        const i32 value = sibling.definition ? sibling.definition->kind : 0;
        if (value == WheelValue || value > MostPlain || value < -MostPlain) {
            // The sum suits both sorts of mover: the clock stands still on a timed path, and
            // pathTime advances only on one. A value of 100 turns at 400 units a second, so 2560
            // ms give 1024, a quarter turn. A negative value turns the other way.
            const i64 rate = value == WheelValue ? WheelRate : 4 * value, elapsedMs = i64(state.clock) * 1000 / TicksPerSecond + state.pathTime;
            Matrix_AxisRotation(sibling.matrix, 0, i32(elapsedMs * rate / 1000 & 4095));
        } else {
            std::memcpy(sibling.matrix.m, matrix.m, sizeof matrix.m);
        }
        sibling.matrix.t = mover.matrix.t;
        sibling.flags = (sibling.flags & ~InstanceFlag::Hidden) | (mover.flags & InstanceFlag::Hidden);
        // an object with a thread has its own scale, for example 0 for a broken crate
        if (!sibling.thread) std::memcpy(sibling.scale, mover.scale, sizeof mover.scale);
    }
}

void Mover_LogEvent(const Mover& mover, const MoverDescription& description, i32 slot, const Instance& instance, const char* label) {
    char line[128];
    const LVec3& t = instance.matrix.t;
    std::snprintf(line, sizeof line, "%s %d %d %d %d %d %d\n", label, description.kind, mover.index, slot, t.x, t.y, t.z);
    MoverLog_Append(line);
}
