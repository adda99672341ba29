/*
 * Starts a hint: marks it in the reward bits, fills in the hint sequence, changes the first
 * driver's state, saves the volumes and starts the speech.
 */
#include "game/world/mask_hint.h"
#include "core/ids/kart.h"
#include "core/ids/progress.h"
#include "core/ids/sound.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound.h"
#include "game/engine/xa.h"
#include "game/world/kart_states.h"
#include "game/world/racers.h"

void MaskHint_Start(i32 number, i32 quick) {
    constexpr i32 Frames = 90, QuickFrames = 20;
    constexpr u32 Quick = 1;
    GameGlobals& g = Globals();
    HintSequence& hint = Hint_Sequence();
    // Read before the flag is set below; otherwise the speech would never start. A hint that comes
    // while another is active gets no speech.
    const bool talks = g.maskHintActive;
    const u32 bit = u32(ids::RewardBit::Hint0 + number);
    g.adventure.rewardBits[bit / 32] |= 1u << bit % 32;
    g.maskHintActive = 1;
    hint.number = i16(number);
    hint.flags = quick ? Quick : 0;
    // With `fps60Mode` at 1 the frames double, 90 to 180, so the time stays the same.
    hint.duration = (quick ? QuickFrames : Frames) << fps60Mode;
    if (Driver* const driver = Game().drivers[0]) driver->steps[ids::DriverSlot::EnterState] = Driver_EnterHeldState;
    for (int channel = 0; channel < 3; ++channel) hint.savedVolumes[channel] = u8(Sound_GetChannelVolume(channel));
    Sound_SaveVolumes();
    if (!talks) Xa_PlayTrack(ids::XaCategory::Extra, number + (Driver_HasHelperMask(0) ? ids::XaExtra::Hint0 : ids::XaExtra::HintVillain));
}
