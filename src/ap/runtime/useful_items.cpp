// Items that help once, at the start of a race.
#include "ap/runtime/features.h"
#include "ap/runtime/received_items.h"
#include "ap/runtime/room_files.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/item.h"
#include "core/ids/kart.h"
#include "core/ids/location.h"
#include "core/log.h"
#include "game/asks/checks.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/world/weapons/mask.h"
#include "game/world/weapons/weapon_use.h"

#include <algorithm>

using namespace ids;

namespace {
bool useMask(Driver& kart) {
    NavRec_CountPlayerHit(&kart, Weapon::Mask);
    return Kart_BirthMaskWeapon(&kart, true);
}

bool useShield(Driver& kart) {
    Kart_UseWeapon(&kart, Weapon::Shield, 0);
    return bool(kart.shieldInstance);
}

bool useInvisibility(Driver& kart) {
    Kart_UseWeapon(&kart, Weapon::Invisibility, 0);
    return kart.invisibleTicks > 0;
}

enum : int { PassiveShield = 117, InvincibilityMask = 118, Invisibility = 119 };  // offsets for Items::id

struct UsefulItem {
    int item;
    const char* name;
    i32 weapon;
    bool needsWeapon;  // if weapons are items, the player must have received this weapon first
    bool (*use)(Driver& kart);
};
// An item's index in this table is its bit in `ApSession_GetUsedItems`.
constexpr UsefulItem Kinds[] = {
    {PassiveShield, "Passive Shield", Weapon::Shield, true, useShield},
    {InvincibilityMask, "Invincibility Mask", Weapon::Mask, true, useMask},
    {Invisibility, "Invisibility", Weapon::Invisibility, false, useInvisibility},
};

bool s_isArmed;  // true from the countdown until the items are applied

bool isReady(const UsefulItem& kind) {
    if (!ApItems_Count(Items::id(kind.item))) return false;
    const bool isFree = !kind.needsWeapon || !ApSession_IsSlotLocation(Loc::itemsanity(1, false));
    return isFree || ApItems_Count(Items::weapon(kind.weapon)) > 0;
}

void use(Driver& kart) {
    if (!ApSession_GetRoomFeedToken()) return;         // without the token, nobody knows which items were used
    if (std::ranges::none_of(Kinds, isReady)) return;  // avoids reading a file
    u32 used = ApSession_GetUsedItems() | ApUseful_Load();
    for (i32 kind = 0; kind < i32(std::size(Kinds)); ++kind) {
        if ((used >> kind & 1) || !isReady(Kinds[kind]) || !Kinds[kind].use(kart)) continue;
        used |= 1u << kind;
        ApSession_KeepUsedItems(used);
        ApLog_Print("[AP USEFUL] applied %s\n", Kinds[kind].name);
    }
}

void ApUseful_ApplyAtRaceStart(GameState& game) {
    constexpr u32 Stands = GameMode::AnyPause | GameMode::StartIntro | GameMode::MenuScene | GameMode::Cutscene;
    const bool isRace = game.overlayIndex == Overlay::Race && !(game.gameMode & (GameMode::RaceOver | GameMode::Hub));
    if (!isRace || game.startCountdown > 0) {
        s_isArmed = isRace;
    } else if (s_isArmed && !(game.gameMode & Stands) && game.drivers[0]) {
        s_isArmed = false;
        use(*game.drivers[0]);
    }
}
}  // namespace

extern const ApFeature ApUsefulItems{
    .frames = FrameKind::Adventure, .frame = ApUseful_ApplyAtRaceStart, .stateRestored = [](GameState&) { s_isArmed = false; }};
