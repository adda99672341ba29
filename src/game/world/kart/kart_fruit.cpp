/*
 * Changes a kart's fruit, through the bank where that applies, and gives a notice when a human's
 * kart becomes full. Losses reach the same code as negative counts.
 */
#include "game/world/kart/kart_fruit.h"

#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/sound.h"
#include "game/asks/fruit_bank.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/race/cheats.h"

using namespace ids;

bool Kart_IsJuiced(const Driver& d) { return d.fruitCount >= JuicedFruit; }

void Kart_AddFruit(Driver& d, i32 count) {
    // The cheat blocks gains as well as losses, the mask only losses.
    const bool isKept = Cheats_IsOn(GameMode2::CheatMaxQuenna) || (count < 0 && (d.kartFlags & KartFlag::MaskOn));
    if (!count || isKept) return;
    // Read before the change, so that only the step to full, such as 9 to 10, sounds the notice.
    const bool wasFull = Kart_IsJuiced(d);
    if (ApQuenna_BankAppliesToDriver(d))
        ApQuenna_SetKartFruit(d, count);
    else
        d.fruitCount = u8(Math_Clamp(d.fruitCount + count, 0, JuicedFruit));
    if (wasFull || !Kart_IsJuiced(d) || !Kart_IsHuman(d)) return;
    Kart_PlaySound(d, Sound::Notice);
    ApQuenna_TenFruitCheck(d);
}

void Kart_LoseFruit(Driver& d, i32 count) {
    if (!(Game().gameMode & (GameMode::Hub | GameMode::RaceOver))) Kart_AddFruit(d, -count);
}
