// The motors that are heard in the garage.
#include "core/ids/sound.h"
#include "game/engine/frame_rate.h"
#include "game/engine/random.h"
#include "game/engine/sound/kart_sound.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_voice.h"

// Has to be a power of two, since `stateOf` wraps around with a mask.
static constexpr i32 Slots = 8;
enum PanState : u8 { Centre, Left, Right, Off };
// In the order of `PanState`, which is the index: the chosen motor is loud and central, its
// neighbours are quieter at the sides, and the rest are silent.
static constexpr struct { i16 volume, balance; } Targets[] = {{255, 128}, {100, 60}, {100, 195}, {0, 128}};
static constexpr u8 LoopSounds[Slots] = {248, 249, 250, 251, 252, 253, 254, 255};

// The slots form a ring. With slot 0 chosen, slot 7 is 7 steps on and therefore left; with slot 7
// chosen, slot 0 is -7 & 7 = 1 step on and therefore right.
static PanState stateOf(i32 slot, i32 chosen) {
    const i32 steps = (slot - chosen) & (Slots - 1);
    return steps == 0 ? Centre : steps == Slots - 1 ? Left : steps == 1 ? Right : Off;
}
static bool isSlot(i32 index) { return index >= 0 && index < Slots; }
static u32 wordOf(const PanSlot& slot) { return Sound_Word(slot.volume, 128, slot.balance); }

void PanSlot_Reset() {
    for (PanSlot& slot : Sound_State().panSlots) {
        // The loop has to end before the slot is overwritten, or its handle would be lost.
        Sound_StopHandleSlot(&slot.handle);
        slot = {Off, Off, 0, 0, 0};
    }
}

// Starts afresh: the loops begin at volume 0 but already in their final balance, and
// `PanSlot_Update` then fades them in.
void PanSlot_Select(i32 index) {
    if (!isSlot(index)) return;
    for (i32 i = 0; i < Slots; ++i) {
        PanSlot& slot = Sound_State().panSlots[i];
        Sound_StopHandleSlot(&slot.handle);
        const PanState state = stateOf(i, index);
        slot = {state, Off, 0, Targets[state].balance, 0};
        if (state != Off && LoopSounds[i]) Sound_UpdateLoop(&slot.handle, LoopSounds[i], wordOf(slot));
    }
}

// Unlike `PanSlot_Select`, keeps the loops running and changes only goals, so the motors glide to
// their new places.
void PanSlot_Reselect(i32 index) {
    if (!isSlot(index)) return;
    for (i32 i = 0; i < Slots; ++i) {
        PanSlot& slot = Sound_State().panSlots[i];
        const PanState state = stateOf(i, index);
        // A slot that was off joins directly at its side instead of drifting there from an old
        // balance.
        if (slot.state == Off && (state == Left || state == Right)) slot.balance = Targets[state].balance;
        slot.state = state;
    }
}

// The loops go on for now; `PanSlot_Update` fades them out and then stops them.
void PanSlot_AllOff() {
    for (PanSlot& slot : Sound_State().panSlots) slot.state = Off;
}

static bool glide(i16& value, i32 target, i32 step) {
    if (value == target) return false;
    value = i16(value < target ? std::min(value + step, target) : std::max(value - step, target));
    return true;
}

static void updateSlot(PanSlot& slot, u8 loop) {
    static constexpr i32 VolumeStep = 8, BalanceStep = 2;
    const auto& target = Targets[slot.state & 3];
    // Balance and volume move in the same frame, so both are worked out before the test. A slot
    // that is off keeps its balance while it fades.
    const bool turns = slot.state != Off && glide(slot.balance, target.balance, perFrame(BalanceStep));
    const bool fades = glide(slot.volume, target.volume, perFrame(VolumeStep));
    if (turns || fades) {
        if (loop) Sound_UpdateLoop(&slot.handle, loop, wordOf(slot));
    } else if (slot.settledState != slot.state) {
        slot.settledState = slot.state;
        if (slot.state == Off) Sound_StopHandleSlot(&slot.handle);
    }
}
void PanSlot_Update() {
    for (i32 i = 0; i < Slots; ++i) updateSlot(Sound_State().panSlots[i], LoopSounds[i]);
}

// Uses the slot's present volume and balance, even in the middle of a glide. The random id becomes
// one of three consecutive sounds.
u32 PanSlot_PlayEffect(i32 id, i32 index) {
    if (!isSlot(index)) return 0;
    if (id == ids::Sound::RandomAny) id = ids::Sound::Random0 + i32(SoundRng_Next() % 3);
    return Sound_PlayEffect(id, SoundRetrigger, wordOf(Sound_State().panSlots[index]));
}
