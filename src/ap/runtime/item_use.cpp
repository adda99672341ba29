// Checks for the first use of a received weapon, and for the first hit on a character.
#include "ap/contract/hit_character.h"
#include "ap/contract/seed.h"
#include "ap/runtime/checks.h"
#include "ap/runtime/received_items.h"
#include "ap/session/ap_session.h"
#include "core/ids/item.h"
#include "core/ids/kart.h"
#include "core/ids/location.h"
#include "core/log.h"
#include "game/asks/checks.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/kart_fruit.h"

using namespace ids;

static void reportUse(i32 weapon, bool juiced) {
    const i64 location = Loc::itemsanity(itemsanityFlag(weapon), juiced);
    ApCheck_ReportLocation(location, "[AP CHECK] itemsanity use: weapon=%d juiced=%d location %ld\n", weapon, juiced, long(location));
}

// A weapon has one check for plain use and one for juiced use; a juiced use reports both. Only
// driver 0, the player, counts. The location of flag 1 serves as a probe for whether the seed has
// these checks at all.
void ItemSanity_NoteWeaponUse(const Driver& driver, i32 weapon) {
    const bool hasChecks = weapon != Weapon::Spring && itemsanityFlag(weapon);
    if (driver.driverId || !hasChecks || !ApSession_IsSlotLocation(Loc::itemsanity(1, false))) return;
    // A weapon that hasn't been received as an item earns no check, even if the player got to use
    // it.
    if (!ApItems_Count(Items::weapon(weapon))) return ApLog_Print("[AP ITEMSANITY] use of unreceived weapon %d minted no check\n", weapon);
    reportUse(weapon, false);
    if (Kart_IsJuiced(driver)) reportUse(weapon, true);
}

void ApHit_OnWeaponHit(const Driver& victim, const Driver& attacker, i32 kind) {
    // Hits count from SpinOut up to, but not including, Removed, and not while the attacker has a
    // Mask on.
    const bool counts = kind >= HitKind::SpinOut && kind < HitKind::Removed && !(attacker.kartFlags & KartFlag::MaskOn);
    if (!counts || attacker.driverId || !victim.driverId || !ContentPlan_GetHitCharacterOptions()) return;
    // The mask keeps the index between 0 and 7.
    const i32 character = Globals().characterIds[victim.driverId & 7];
    if (character < 0 || character >= CharacterCount) return;
    const i64 location = Loc::hitCharacter(CharacterId(character));
    if (ApSession_IsSlotLocation(location)) ApCheck_ReportLocation(location, "[AP CHECK] hit character location %ld\n", long(location));
}
