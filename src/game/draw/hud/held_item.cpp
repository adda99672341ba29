/*
 * Draws the icon of what a driver holds, and a digit if there are several. The weapon kind is
 * first turned into an icon number, then the icon is placed, perhaps still on its way in. Drawing
 * changes state: it counts down the driver's `itemIconSteps` and draws random numbers for the
 * roulette, so it should run once per frame and driver.
 */
#include "game/draw/hud/held_item.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/random.h"
#include "game/world/kart/custom_racers.h"
#include "game/world/kart/kart_fruit.h"

using namespace ids;

namespace {
i32 rouletteIcon(i32 seat, bool battle) {
    static i32 s_drawn[8];
    i32& drawn = s_drawn[seat & 7];
    // With 60 frames per second, a new number comes only in even frames, so each icon stays for
    // two. The last one is kept per seat.
    if (!fps60Mode || !(Game().frameCount & 1)) drawn = Rand_Next();
    return itemIcon(drawn % (battle ? WeaponKindsBattle : WeaponKindsRace), false);
}

i32 iconOf(const Driver& d) {
    if (d.weaponKind == Weapon::Roulette) return rouletteIcon(d.driverId, Game().gameMode & GameMode::Battle);
    if (d.weaponKind == Weapon::Mask && !Driver_HasHelperMask(d.driverId)) return Icon::ItemVillainMask;
    // Triple weapons use the icon of the single one; the digit beside it tells how many are left.
    const i32 kind = d.weaponKind == Weapon::Bomb3 ? i32(Weapon::Bomb) : d.weaponKind == Weapon::Missile3 ? i32(Weapon::Missile) : i32(d.weaponKind);
    return itemIcon(kind, Kart_IsJuiced(d));
}

// When the roulette begins, the icon slides to its place: from the left, in small views from the right.
i32 slide(Driver& d, i32 x) {
    const i32 step = Game().playerCount > 2 ? -10 : 18;
    // The count falls after use: with 5 steps of 18, the icon is drawn at x - 90, then x - 72, and
    // at x once none are left.
    return d.itemIconSteps > 0 ? x - perFrame(step) * d.itemIconSteps-- : x;
}
}  // namespace

void Hud_DrawItemIcon(i32 x, i32 y, u32 colour, Driver* driver) {
    constexpr i32 FullSize = 4096;
    Driver& d = *driver;
    if (d.weaponKind == Weapon::None) return;
    if (d.itemBlink && (Globals().frameCounter & 1)) return;
    const i32 number = iconOf(d);
    // The cast also turns a negative number into one that is out of range.
    const IconEntry* const icon = u32(number) < IconCount ? Game().iconTable[number].get() : nullptr;
    const i32 left = slide(d, x);
    u32* const entry = Game().textOtEntry;
    if (icon) Prim_AddIconGT4(icon, left, y, Game().drawBuffer->primitives, entry, {{colour, colour, colour, colour}}, 0, FullSize);
    if (d.weaponCount < 2 || d.weaponKind == Weapon::Roulette) return;
    const char count[2] = {char('0' + d.weaponCount % 10), 0};
    Font_DrawString(count, left + 20, y + 16, 1, TextColour::Orange);
}
