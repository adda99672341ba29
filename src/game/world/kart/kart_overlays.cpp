/*
 * Draws what belongs to a kart but isn't part of its model: the item icon with its count, arrows
 * over distant rivals, and a stack of light bands around the kart. The icon and the arrows go into
 * the primitive arena of the current draw buffer, which has limited room. Drawing the icon also
 * advances its slide, so Hud_DrawItemIcon should run once a frame for each driver.
 */
#include "game/world/kart/kart_overlays.h"
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/random.h"
#include "game/engine/view/view_point.h"
#include "game/engine/view/view_setup.h"
#include "game/world/kart/custom_racers.h"
#include "game/world/kart/kart_fruit.h"
#include "game/world/light_band.h"
#include <cstdlib>

namespace {
using namespace ids;

constexpr i32 One = 4096, LastEntry = 1023;
PrimArena& arena() { return Game().drawBuffer->primitives; }
bool hasRoom(u32 words) { return arena().cursor + words < arena().limit.get(); }

i32 rouletteIcon(i32 seat, bool battle) {
    // One picture for each seat is remembered between frames. At 60 frames a second a new one is
    // drawn only on even frames, so that the roulette doesn't flicker twice as fast.
    static i32 s_drawn[8];
    i32& drawn = s_drawn[seat & 7];
    if (!fps60Mode || !(Game().frameCount & 1)) drawn = Rand_Next();
    return itemIcon(drawn % (battle ? WeaponKindsBattle : WeaponKindsRace), false);
}

i32 iconOf(const Driver& d) {
    if (d.weaponKind == Weapon::Roulette) return rouletteIcon(d.driverId, Game().gameMode & GameMode::Battle);
    if (d.weaponKind == Weapon::Mask && !Driver_HasHelperMask(d.driverId)) return Icon::ItemVillainMask;
    // The triple weapons share the icon of the single one; the number beside it tells the
    // difference.
    const i32 kind = d.weaponKind == Weapon::Bomb3 ? i32(Weapon::Bomb) : d.weaponKind == Weapon::Missile3 ? i32(Weapon::Missile) : i32(d.weaponKind);
    return itemIcon(kind, Kart_IsJuiced(d));
}

// The icon slides to its place when the roulette begins: from the side where nothing stands in its way, in small views the right one.
i32 slide(Driver& d, i32 x) {
    const i32 step = Game().playerCount > 2 ? -10 : 18;
    // The countdown uses the old value first. A positive step starts left of x, a negative one
    // right of it, and at 0 steps the icon rests at x.
    return d.itemIconSteps > 0 ? x - perFrame(step) * d.itemIconSteps-- : x;
}

// x is in the low half and y in the high half. Each sum is cut to 16 bits before they are joined,
// so a negative x such as 5 - 8 doesn't spill into y.
u32 moved(u32 xy, i32 x, i32 y) { return u16(i16(xy) + x) | u32(u16(i16(xy >> 16) + y)) << 16; }
}  // namespace

void Hud_DrawItemIcon(i32 x, i32 y, u32 colour, Driver* driver) {
    Driver& d = *driver;
    if (d.weaponKind == Weapon::None) return;
    // Returns before slide(), so hidden frames don't use up its steps.
    if (d.itemBlink && (Globals().frameCounter & 1)) return;
    const i32 number = iconOf(d);
    // The unsigned comparison rejects negative numbers too.
    const IconEntry* const icon = u32(number) < IconCount ? Game().iconTable[number].get() : nullptr;
    const i32 left = slide(d, x);
    u32* const entry = Game().textOtEntry;
    if (icon) Prim_AddIconGT4(icon, left, y, arena(), entry, {{colour, colour, colour, colour}}, 0, One);
    if (d.weaponCount < 2 || d.weaponKind == Weapon::Roulette) return;
    const char count[2] = {char('0' + d.weaponCount % 10), 0};
    Font_DrawString(count, left + 20, y + 16, 1, TextColour::Orange);
}

void Hud_DrawPlayerArrows(const Driver& driver) {
    // The square of 768 world units; nearer karts get no arrow. Height isn't counted.
    constexpr i64 Near = 0x90000;
    constexpr i32 Words = 8, OverKart = 90;
    if (driver.driverId >= std::size(Game().viewRecords)) return;
    const CameraView& view = Game().viewRecords[driver.driverId];
    const i32 largest = Game().playerCount < 3 ? 3 : 5;
    Gte_LoadViewRotation(view);
    for (int i = 0; i < Game().playerCount; ++i) {
        const Driver* const other = Game().drivers[i];
        if (!other || other == &driver || other->invisibleTicks || (other->kartFlags & KartFlag::Finished) || !hasRoom(Words)) continue;
        const i64 x = (other->position.x - driver.position.x) >> 8, z = (other->position.z - driver.position.z) >> 8, distance = x * x + z * z;
        if (distance <= Near) continue;
        const ViewPoint seen = View_ProjectPoint(view, {other->position.x >> 8, (other->position.y >> 8) + OverKart, other->position.z >> 8});
        // Shrinks with the squared distance down to 3. With one or two players, 4000 units give
        // 4096 - 325 = 3771, times 6 / 4096 = 5, and 10000 units give 3. Small views begin at 9.
        const i32 size = std::max(i32(One - std::min<i64>(distance / 0xC000, One * 3 / 4)) * 2 * largest / One, 3);
        if (!seen.valid) continue;
        const IconColours& colour = Text_Colours(u32(TextColour::Character0 + Globals().characterIds[i]));
        constexpr u32 Translucent = 2u << 24;
        // The tip is at the projected point above the kart, and the other corners lie 2 * size
        // higher. The top byte of the table's colours is cleared, so that only Translucent sets
        // bits there.
        Prim_AddPolyG3(arena(), view.ot, (colour.corner[0] & 0xFFFFFF) | Translucent, moved(seen.screen, -size, -2 * size), colour.corner[1] & 0xFFFFFF,
                       moved(seen.screen, size, -2 * size), colour.corner[2] & 0xFFFFFF, seen.screen);
    }
}

void Kart_DrawWarpRing(const Driver& d) {
    constexpr i32 Bands = 6, Radius = 90, Height = 14, Between = 22;
    constexpr u32 Colour = 0x7F1F3F, Dark = 0;
    // Each band is turned a sixth of a circle further than the one below: 0, 682, 1365 and so on
    // up to 3413 of 4096.
    for (i32 band = 0; band < Bands; ++band)
        LightBand_DrawInAllViews({{d.position.x >> 8, (d.position.y >> 8) + d.ringHeight + band * Between, d.position.z >> 8},
                                  Radius,
                                  Height,
                                  d.ringAngle + band * One / Bands,
                                  40,
                                  16,
                                  Colour,
                                  Dark});
}
