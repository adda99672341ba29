/*
 * Takes each received trap through a small state machine: it waits in a slot, warns, runs and
 * frees the slot again. `step` drives this once a frame, after it has handled keys, a lost
 * connection and the end of a race. Effects come from the functions in the trap's table row or
 * from code that asks ApTrap_Runs, which reads the bits in `running`. These bits are derived from
 * the slots, so findRunning must follow each change to an active slot or to `isSuspended`. While
 * the player can't drive, slots keep their phase and time, but the bits are 0.
 */
#include "ap/runtime/traps.h"

#include "ap/contract/seed.h"
#include "ap/contract/trap_identities.h"
#include "ap/runtime/ap_feed.h"
#include "ap/runtime/client_config.h"
#include "ap/runtime/features.h"
#include "ap/runtime/status_text.h"
#include "ap/runtime/trap_table.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/sound.h"
#include "core/log.h"
#include "core/settings.h"
#include "game/asks/traps.h"
#include "game/engine/driver.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/sound.h"
#include "game/world/hazards/added_objects.h"
#include "game/world/weapons/warp_ball.h"
#include "psx/pad/controls.h"

#include <algorithm>
#include <array>
#include <string>
#include <utility>

using namespace ids;

namespace {
// Negative, because `run` stops its countdown at 0 and so can't reach this value by subtraction.
constexpr i32 WholeRace = -1;
constexpr i32 MostRerolls = 64;  // if the roulette draws the replaced weapon this many times in a row, the kart gets that weapon again

struct Slot {
    enum Phase : u8 { Free, Armed, Warning, Active } phase = Free;
    i32 trap = 0, timeLeft = 0;  // timeLeft: ticks of the warning, then of the trap; WholeRace: no limit
    bool isTold = false;         // true: the message that the trap waits was already passed to the message feed
    TrapRun run;
};

struct {
    std::array<Slot, 32> slots;
    // The 32 bits limit the number of kinds of trap to 32.
    u32 running = 0;  // one bit for each kind of trap that is active; 0 while traps are suspended
    bool isSuspended = false, wasOnline = false, isDebugArmed = false;
    u32 keysHeld = 0;
    i32 rerolls = 0;
} s_traps;

// The product is computed in 64 bits, since 32 bits would overflow above 2236962 ms, about 37
// minutes.
i32 ticksOf(i32 ms) { return i32(i64(ms) * 960 / 1000); }
i32 numberOf(const Slot& slot) { return i32(&slot - s_traps.slots.data()); }

struct Event {
    const char* line;    // format of the log line, with the trap's name and its index in `slots`
    const char* notice;  // text behind the trap's name in the message for the player; null: no message
};
constexpr Event Waits{"[AP TRAP] armed: %s (slot %d)\n", " ARMED"}, Warns{"[AP TRAP] warning: %s (slot %d)\n", " INCOMING"},
    Begins{"[AP TRAP] active: %s (slot %d)\n", nullptr}, Ends{"[AP TRAP] cleared: %s (slot %d)\n", nullptr},
    WaitsAgain{"[AP TRAP] re-armed before it fired: %s (slot %d)\n", nullptr}, Refreshed{"[AP TRAP] refreshed: %s (slot %d)\n", nullptr};

void tell(const Event& event, const Slot& slot) {
    const char* const name = Trap_Row(slot.trap).name;
    ApLog_Print(event.line, name, numberOf(slot));
    if (event.notice) ApFeed_PushTrap(std::string(name) + event.notice);
}

// Rebuilds all bits instead of clearing one, because two slots can run the same kind, and the end
// of one must not switch off the other.
void findRunning() {
    s_traps.running = 0;
    for (const Slot& slot : s_traps.slots)
        if (slot.phase == Slot::Active && !s_traps.isSuspended) s_traps.running |= 1u << slot.trap;
}

i32 durationOf(const TrapRow& row) {
    if (row.time == TrapTime::UntilDone) return WholeRace;
    if (row.time == TrapTime::Own) return ticksOf(row.ownMs);
    // A setting of 0 means no time limit, so the countdown doesn't end the trap.
    const i32 chosen = Settings_TrapDurationMs();
    return chosen ? ticksOf(chosen) : WholeRace;
}

void begin(Slot& slot, const TrapMoment& moment) {
    const TrapRow& row = Trap_Row(slot.trap);
    slot.phase = Slot::Active;
    slot.timeLeft = durationOf(row);
    // The state is reset and the trap's bit is set before the effect's `begin` is called, so that
    // the effect starts from zero and what it writes to `run` survives.
    slot.run = {};
    tell(Begins, slot);
    findRunning();
    if (row.effect.begin) row.effect.begin(slot.run, moment);
}

void end(Slot& slot) {
    tell(Ends, slot);
    slot.phase = Slot::Free;
    findRunning();
}

// Ends running traps. Traps that have only warned go back to waiting, and warn again before they start.
void interrupt() {
    for (Slot& slot : s_traps.slots) {
        if (slot.phase == Slot::Active) end(slot);
        if (slot.phase != Slot::Warning) continue;
        // `isTold` stays as it is, so a trap already announced as waiting isn't announced again.
        slot.phase = Slot::Armed;
        tell(WaitsAgain, slot);
    }
}

bool isDriving(const GameState& game) {
    constexpr u32 Stands = GameMode::AnyPause | GameMode::Freeze | GameMode::TrapBlocked | GameMode::Cutscene;
    const Driver* const kart = game.drivers[0];
    const bool isTrack = game.overlayIndex == Overlay::Race || game.overlayIndex == Overlay::Hub;
    return kart && isTrack && game.playerCount == 1 && !game.demoMode && !(game.gameMode & Stands) && Globals().loadStep == LoadStep::None &&
           game.startCountdown <= 0 && !(kart->kartFlags & (KartFlag::Finished | KartFlag::ComputerDriven));
}

bool hasCrates(const LevelHeader* level) {
    const auto isCrate = [](const InstanceDef& object) {
        return object.model && (object.model->id == Model::WeaponCrate || object.model->id == Model::FruitCrate);
    };
    // Without a level, both ends of the range are null, and only the added objects are searched.
    const InstanceDef* const all = level ? Level_Part(level, level->instances, level->instanceCount) : nullptr;
    return std::any_of(all, all + (all ? level->instanceCount : 0), isCrate) || std::ranges::any_of(AddedObjects_All(), isCrate);
}

bool isOffered(u32 feature, const TrapMoment& moment) {
    const Driver& kart = moment.kart;
    switch (feature) {
    case TrapFeature::Fruit:
    case TrapFeature::FruitLeak: return kart.fruitCount;
    case TrapFeature::HeldWeapon: return kart.weaponKind != Weapon::None && kart.weaponKind != Weapon::Roulette;
    case TrapFeature::Crates: return hasCrates(moment.game.level);
    case TrapFeature::WarpBall: return moment.game.aiCount && WarpBall_CanRun();
    default: return true;
    }
}

// A warning counts too, so two traps of one group can't both warn and then start together.
bool isRunning(const Slot& slot) { return slot.phase == Slot::Warning || slot.phase == Slot::Active; }

// Asked again in each driving frame while the trap waits. While Forced Boost warns or runs, for
// example, Boost Blocker waits, as both are in the group Boost; Icy Road is in group 0 and skips
// that test.
bool isBlocked(const TrapRow& row, const TrapMoment& moment) {
    if (!(row.contexts & TrapContext::of(moment.game.gameMode, moment.game.gameMode2)) || !isOffered(row.needs, moment)) return true;
    return row.group && std::ranges::any_of(s_traps.slots, [&](const Slot& slot) { return isRunning(slot) && Trap_Row(slot.trap).group == row.group; });
}

// True: the trap has only renewed the time of a running trap of its kind.
bool refresh(Slot& slot, const TrapMoment& moment) {
    const TrapRow& row = Trap_Row(slot.trap);
    if (!row.refreshes) return false;
    const auto first = std::ranges::find_if(s_traps.slots, [&](const Slot& other) { return other.phase == Slot::Active && other.trap == slot.trap; });
    if (first == s_traps.slots.end()) return false;
    // The time is set anew, not added: with 5 of 30 seconds left, the trap gets 30 again, not 35.
    // Unlike in `begin`, `run` isn't reset.
    first->timeLeft = durationOf(row);
    if (row.effect.begin) row.effect.begin(first->run, moment);
    tell(Refreshed, *first);
    slot.phase = Slot::Free;
    return true;
}

void await(Slot& slot, const TrapMoment& moment) {
    const TrapRow& row = Trap_Row(slot.trap);
    // Must come before isBlocked: a running trap of the same kind is in the same group and would
    // otherwise block its own renewal, as with a second Mirror Mode.
    if (refresh(slot, moment)) return;
    if (isBlocked(row, moment)) {
        // Tells the player only once, though the trap may wait for many frames.
        if (!std::exchange(slot.isTold, true)) tell(Waits, slot);
        return;
    }
    slot.phase = Slot::Warning;
    slot.timeLeft = ticksOf(row.warningMs);
    Sound_PlayEffectDefault(Sound::ChaseWarning, SoundRetrigger);
    tell(Warns, slot);
}

// The clock moves before the effect is called, so the effect sees the time including this frame
// and may still set it back. An effect can end its trap early through `isDone`, even if there is a
// time limit.
void run(Slot& slot, const TrapMoment& moment) {
    slot.run.clock += moment.game.frameTicks;
    if (const auto frame = Trap_Row(slot.trap).effect.frame) frame(slot.run, moment);
    if (slot.timeLeft != WholeRace) slot.timeLeft = std::max(slot.timeLeft - moment.game.frameTicks, 0);
    if (slot.run.isDone || slot.timeLeft == 0) end(slot);
}

void warn(Slot& slot, const TrapMoment& moment) {
    slot.timeLeft -= moment.game.frameTicks;
    if (slot.timeLeft <= 0) begin(slot, moment);
}

void suspend(bool isSuspended) {
    if (std::exchange(s_traps.isSuspended, isSuspended) == isSuspended) return;
    for (const Slot& slot : s_traps.slots)
        if (slot.phase == Slot::Active) ApLog_Print("[AP TRAP] %s: %s\n", isSuspended ? "suspended" : "resumed", Trap_Row(slot.trap).name);
    findRunning();
}

void pollKeys() {
    struct Key {
        i32 shortcut, trap;
    };
    static constexpr i32 All = -1;
    static constexpr Key Keys[] = {
        {Shortcut::TrapIcy, Trap::IcyRoad},       {Shortcut::TrapLowGravity, Trap::LowGravity},   {Shortcut::TrapNoBrakes, Trap::ForcedUsf},
        {Shortcut::TrapBoost, Trap::ForcedBoost}, {Shortcut::TrapFirstPerson, Trap::FirstPerson}, {Shortcut::TrapAll, All}};
    if (!ClientConfig_Get().devKeys) return;
    u32 held = 0;
    for (const Key& key : Keys) {
        if (!Controls_ShortcutPressed(key.shortcut)) continue;
        held |= 1u << key.shortcut;
        // A key that was already held at the last poll doesn't arm again until it is released.
        if (s_traps.keysHeld >> key.shortcut & 1) continue;
        for (i32 trap = 0; trap < Trap::Count; ++trap)
            if (key.trap == All || key.trap == trap) ApTrap_Arm(trap);
    }
    s_traps.keysHeld = held;
}

void armFromConfig() {  // arms the traps that debug_trap in ap-config.txt names, once, when the player first drives
    if (std::exchange(s_traps.isDebugArmed, true)) return;
    const std::string& word = ClientConfig_Get().debugTrap;
    for (i32 trap = 0; trap < Trap::Count; ++trap)
        if (word == "all" || word == Trap_Row(trap).word) ApTrap_Arm(trap);
}

void watchLine() {
    const bool isOnline = ApSession_IsSlotConnected();
    // The exchange stands first so that it runs in each frame. Only the change from connected to
    // disconnected interrupts, so playing offline doesn't.
    if (std::exchange(s_traps.wasOnline, isOnline) && !isOnline) interrupt();
}

void step(GameState& game) {
    pollKeys();
    watchLine();
    const Driver* const kart = game.drivers[0];
    if ((game.gameMode & GameMode::RaceOver) || (kart && (kart->kartFlags & KartFlag::Finished))) interrupt();
    suspend(!isDriving(game));
    if (s_traps.isSuspended) return;
    armFromConfig();
    // Relies on the return above: isDriving has shown that drivers[0] isn't null.
    const TrapMoment moment{game, *game.drivers[0]};
    // The order of the three tests lets a waiting trap start its warning and count this frame at
    // once, and with a warning time of 0 even begin. A trap that has just begun gets its first
    // `run` in the next frame. If two traps of one group could start, the lower slot goes first.
    for (Slot& slot : s_traps.slots) {
        if (slot.phase == Slot::Active) run(slot, moment);
        if (slot.phase == Slot::Armed) await(slot, moment);
        if (slot.phase == Slot::Warning) warn(slot, moment);
    }
}

void forgetAll() {
    // Comes before the slots are emptied, because `end` also recomputes `running`; emptying alone
    // would leave old bits set.
    interrupt();
    s_traps.slots = {};
    if (ApSession_IsSlotConnected()) ApLog_WriteLine("[AP TRAP] fresh connect: dropped every armed and active trap\n");
}

void takeItem(const ReceivedItem& item) { ApTrap_ReceiveItem(item.item); }
void onAnotherRace(GameState&) { interrupt(); }

void writeStatus(StatusText& text) {
    const TrapCounts counts = ApTrap_Counts();
    text.open("traps");
    text.number("armed", counts.armed);
    text.number("warning", counts.warning);
    text.number("active", counts.active);
    text.number("suspended", counts.suspended);
    text.close();
}
}  // namespace

// Leaving a race or restoring a state keeps the waiting traps; forgetting the items drops these
// too.
extern const ApFeature ApTraps{.frames = FrameKind::Adventure,
                               .frame = step,
                               .raceLeft = onAnotherRace,
                               .stateRestored = onAnotherRace,
                               .status = writeStatus,
                               .itemsForgotten = forgetAll,
                               .itemEffect = takeItem};

// Doesn't ask whether the seed allows the trap, so keys and debug_trap can arm any kind;
// ApTrap_ReceiveItem asks first.
void ApTrap_Arm(i32 trap) {
    // The cast turns negative numbers into large ones, so one comparison checks both ends.
    if (u32(trap) >= u32(Trap::Count)) return ApLog_Print("[AP TRAP] unknown trap effect %d ignored\n", trap);
    const auto slot = std::ranges::find(s_traps.slots, Slot::Free, &Slot::phase);
    if (slot == s_traps.slots.end()) return ApLog_Print("[AP TRAP] registry full, %s dropped\n", Trap_Row(trap).name);
    *slot = {};
    slot->phase = Slot::Armed;
    slot->trap = trap;
}

void ApTrap_ReceiveItem(i64 item) {
    const i32 trap = Trap_OfItem(item);
    if (trap < 0) return;
    if (ContentPlan_Traps().mayFire(trap)) return ApTrap_Arm(trap);
    ApLog_Print("[AP TRAP] refused trap item id %lld: not agreed by this seed's trap_identities\n", static_cast<long long>(item));
}

TrapCounts ApTrap_Counts() {
    const auto count = [](Slot::Phase phase) { return i32(std::ranges::count(s_traps.slots, phase, &Slot::phase)); };
    const i32 active = count(Slot::Active);
    return {count(Slot::Armed), count(Slot::Warning), active, s_traps.isSuspended ? active : 0};
}

// Reads the slot's memory, not `running`, and so must check `isSuspended` itself to let go of the
// steering during a pause.
i32 ApTrap_StuckSide() {
    for (const Slot& slot : s_traps.slots)
        if (slot.phase == Slot::Active && slot.trap == Trap::StuckSteering && !s_traps.isSuspended) return slot.run.memory;
    return 0;
}

// ---- functions that the game calls

bool ApTrap_Runs(Trap::Type trap) { return s_traps.running >> trap & 1; }
bool ApTrap_Bends(const Driver& kart, Trap::Type trap) { return ApTrap_Runs(trap) && kart.driverId == 0; }
bool ApTrap_FlipsView() { return ApTrap_Runs(Trap::MirrorMode) || ApTrap_Runs(Trap::UpsideDown); }

bool ApTrap_RefusesWeapon(const Driver& kart, i32 weapon) {
    if (!ApTrap_Bends(kart, Trap::ItemReroll)) return false;
    const bool isSame = std::ranges::any_of(
        s_traps.slots, [&](const Slot& slot) { return slot.phase == Slot::Active && slot.trap == Trap::ItemReroll && slot.run.memory == weapon + 1; });
    // Equal draws 1 to 63 are refused. The 64th makes 64 < 64 false and is allowed, so a roulette
    // with a single possible weapon doesn't draw forever. A different weapon sets the count back
    // to 0.
    if (isSame && ++s_traps.rerolls < MostRerolls) return true;
    if (isSame) ApLog_WriteLine("[AP TRAP] Item Reroll: only one eligible weapon, repeat allowed\n");
    s_traps.rerolls = 0;
    return false;
}
