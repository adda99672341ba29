// Chooses the bosses and rivals of a seed's races.
#include "ap/contract/content_plan.h"
#include "ap/contract/hit_character.h"
#include "ap/contract/seed.h"
#include "ap/runtime/features.h"
#include "ap/runtime/race_entry.h"
#include "ap/runtime/received_items.h"
#include "ap/session/ap_session.h"
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/location.h"
#include "core/ids/pad_number.h"
#include "core/settings.h"
#include "game/asks/boss_rules.h"
#include "game/asks/race_field.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/world/race/race_field.h"

#include <algorithm>
#include <map>
#include <optional>
#include <utility>
#include <vector>

using namespace ids;

namespace {
constexpr i32 HubBosses = 4;

const PlanEncounter& encounter(i32 boss) { return ContentPlan_Get().encounters[std::size_t(boss)]; }
i32 seatOf(i32 boss) { return encounter(boss).present ? encounter(boss).seat : num(CharacterOfBoss[std::size_t(boss)]); }

bool hasOtherBosses() {
    if (!ContentPlan_IsBound()) return false;
    for (i32 boss = 0; boss < PlanEncounter::Count; ++boss)
        if (seatOf(boss) != num(CharacterOfBoss[std::size_t(boss)])) return true;
    return false;
}

// A seed can give a track or cup an order of racers, which continues from race to race.
struct Rotation {
    i32 next = 0, draws = 0;  // next: index in the order of racers where the next draw begins; draws: number of draws so far
};
struct LastDraw {
    i32 key = -1, player = -1;
    std::vector<i32> field;
};
struct {
    std::map<i32, Rotation> rotations;
    LastDraw last;
    bool isDrawn = false;  // opponents were chosen for the level that is being loaded
} s_hits;

bool isUnlocked(const HitCharacterOptions& options, i32 character) {
    if (character < HitCharacterOptions::FirstGuest) return true;
    const HitCharacterOptions::Unlock& unlock = options.unlocks[std::size_t(character - HitCharacterOptions::FirstGuest)];
    return unlock.isFromStart() || std::ranges::any_of(unlock.wins, ApSession_IsLocationChecked) ||
           (unlock.fallbackKeys && ApItems_CountKeys() >= unlock.fallbackKeys);
}

u32 charactersWhere(bool (*holds)(const HitCharacterOptions&, i32)) {
    const HitCharacterOptions* const options = ContentPlan_GetHitCharacterOptions();
    u32 bits = 0;
    for (i32 character = 0; options && character < CharacterCount; ++character) bits |= u32(holds(*options, character)) << character;
    return bits;
}

const HitCharacterOptions::Order* orderOf(const HitCharacterOptions& options, i32 key) {
    if (key >= 0 && key < HitCharacterOptions::Tracks) return &options.tracks[std::size_t(key)];
    const i32 cup = key - PadNumber::GemCup0;
    if (cup >= 0 && cup < HitCharacterOptions::GemCups) return &options.cups[std::size_t(cup)];
    const auto found = options.poolCups.find(key - PadNumber::PoolCup0);
    return found == options.poolCups.end() ? nullptr : &found->second;
}

std::vector<i32> everybodyElse(i32 player, i32 limit) {
    std::vector<i32> field;
    for (i32 character = 0; i32(field.size()) < limit && character <= num(CharacterId::Mewla); ++character)
        if (character != player) field.push_back(character);
    return field;
}

// Characters whose check is still open come first. At most `MostGuests` of the rivals need a model file of their own (`Field_IsExtra`), because a race has no
// memory for more such models.
std::vector<i32> drawFrom(const HitCharacterOptions::Order& order, Rotation& rotation, i32 player, i32 limit) {
    const u32 eligible = ApHit_EligibleCharacters(), open = ApHit_UnhitCharacters();
    std::vector<i32> field;
    i32 extras = 0, last = rotation.next - 1;
    const auto take = [&](u32 wanted) {
        for (i32 i = 0; i < CharacterCount && i32(field.size()) < limit; ++i) {
            const i32 place = (rotation.next + i) % CharacterCount, character = order[std::size_t(place)];
            const bool isExtra = Field_IsExtra(character, player);
            if (character == player || !(wanted >> character & 1) || (isExtra && extras == HitCharacterOptions::MostGuests)) continue;
            field.push_back(character);
            extras += isExtra;
            if (isExtra) last = place;
        }
    };
    take(open);
    take(eligible & ~open);
    rotation.next = (last + 1) % CharacterCount;
    ++rotation.draws;
    return field;
}

i32 draw(i32 key, i32 player, i32 limit, i32* list, std::vector<i32> otherwise) {
    const HitCharacterOptions* const options = ContentPlan_GetHitCharacterOptions();
    const HitCharacterOptions::Order* const order = options ? orderOf(*options, key) : nullptr;
    s_hits.isDrawn = true;
    s_hits.last = {key, player, order ? drawFrom(*order, s_hits.rotations[key], player, limit) : std::move(otherwise)};
    std::ranges::copy(s_hits.last.field, list);
    return i32(s_hits.last.field.size());
}

// Copies the opponents of the previous level, and returns their number. 0: that level was no race on this track or in this cup, or the player has changed
// racers since.
i32 repeat(i32 key, i32 player, i32* list) {
    if (s_hits.last.key != key || s_hits.last.player != player) return 0;
    s_hits.isDrawn = true;
    std::ranges::copy(s_hits.last.field, list);
    return i32(s_hits.last.field.size());
}

// The usual opponents of the fifth Gem Cup: up to three bosses of the seed, then other racers.
std::vector<i32> bossesBut(i32 player, i32 limit) {
    std::vector<i32> field;
    for (i32 boss = 0; boss < HubBosses && i32(field.size()) < HitCharacterOptions::MostGuests; ++boss)
        if (seatOf(boss) != player) field.push_back(seatOf(boss));
    for (const i32 character : everybodyElse(player, limit))
        if (i32(field.size()) < limit && std::ranges::find(field, character) == field.end()) field.push_back(character);
    return field;
}

// A race can repeat the opponents of the race directly before, but not those of an earlier one.
void forgetLeftRace(GameState&) {
    if (!std::exchange(s_hits.isDrawn, false)) s_hits.last = {};
}

}  // namespace

extern const ApFeature ApRivals{.levelLoaded = forgetLeftRace, .otherRoom = [] { s_hits.rotations.clear(); }};

bool ApRace_IsRosterOverrideLive() {
    const GameState& game = Game();
    return ContentPlan_IsBound() && ContentPlan_Get().bosses.finalChaos && (game.gameMode & GameMode::BossRace) && !(game.gameMode & GameMode::Cup) &&
           game.bossId == i32(BossId::ZyroxFinal);
}

void ApRace_GetChaosField(i32 (&field)[5]) {
    for (i32 boss = 0; boss < HubBosses; ++boss) field[boss] = seatOf(boss);
    field[HubBosses] = seatOf(PlanEncounter::ZyroxFinal);
}

i32 ApBoss_OpponentCharacter(i32 player, i32* replacement) {
    const GameState& game = Game();
    *replacement = -1;
    if (!ContentPlan_IsBound() || !(game.gameMode & GameMode::BossRace) || (game.gameMode & GameMode::Cup) || u32(game.bossId) >= u32(HubBosses)) return -1;
    const i32 own = num(CharacterOfBoss[std::size_t(game.bossId)]), seat = seatOf(game.bossId);
    if (seat != own && seat != player) *replacement = seat;
    return own;
}

i32 ApRace_CupBoss() {
    const PlanPad* const pad = RaceEntry_Pad();
    if (pad && pad->physical >= PadNumber::Garage0) return seatOf(pad->physical - PadNumber::Garage0);
    const bool isGauntlet = pad && pad->gemPad == PadNumber::FifthGemCup && ContentPlan_Get().bosses.gauntlet;
    return isGauntlet ? seatOf(RaceEntry_Current()->leg) : -1;  // the leg's number is also the boss's BossId
}

i32 ApRace_WantedDifficulty() {
    const std::optional<i32> stored = ContentPlan_IsSeedLoaded() ? ApSession_GetStoredDifficulty() : std::nullopt;
    return stored.value_or(g_settings.aiDifficulty);
}
bool ApRace_HasOwnDifficulty() { return RaceEntry_Pad(); }

i32 ApCup_CurrentIndex() {
    const GameState& game = Game();
    const bool isHubBoss = (game.gameMode & GameMode::BossRace) && !(game.gameMode & GameMode::Cup) && u32(game.bossId) < u32(HubBosses);
    return isHubBoss && ContentPlan_IsBound() && encounter(game.bossId).present ? game.bossId : -1;
}

Driver* ApRace_BossTargetPlayer(const Driver* boss) {
    const bool isBossRace = ContentPlan_IsBound() && ((Game().gameMode & GameMode::BossRace) || ApRace_CupBoss() >= 0);
    Driver* const player = Game().drivers[0];
    return isBossRace && player && player != boss && !player->invisibleTicks && player->kartState != KartState::MaskGrabbed ? player : nullptr;
}

bool ApRace_GetForcedCharacter() { return ApHit_IsOn() || hasOtherBosses(); }

i32 ApRace_CurrentEntryEvent() {
    const PlanPad* const pad = RaceEntry_Pad();
    if (!pad || pad->physical >= PadNumber::Garage0) return -1;
    return !pad->isCup ? pad->retailId : pad->gemPad ? pad->gemPad : PadNumber::PoolCup0 + pad->cupIndex;
}
bool ApRace_IsFifthCupEntry() {  // true: the current race is a leg of the fifth Gem Cup, and this leg is on a custom track
    const PlanCupLeg* const leg = RaceEntry_Leg();
    return leg && leg->packageIndex >= 0 && ApRace_CurrentEntryEvent() == PadNumber::FifthGemCup;
}

i32 ApRace_DriverCountForLevel() {
    constexpr i32 Whole = 8;
    const PlanCupLeg* const leg = RaceEntry_Leg();
    return leg && leg->packageIndex >= 0 ? Whole : 0;
}

bool ApHit_IsOn() { return ContentPlan_GetHitCharacterOptions(); }
u32 ApHit_EligibleCharacters() { return charactersWhere(isUnlocked); }
u32 ApHit_UnhitCharacters() {
    return charactersWhere([](const HitCharacterOptions& options, i32 character) {
        return isUnlocked(options, character) && !ApSession_IsLocationChecked(Loc::hitCharacter(CharacterId(character)));
    });
}
i32 ApHit_CheckedLocations() { return ApSession_GetCheckedLocationCount(); }

i32 ApHit_DrawLevelRoster(i32 level, i32 player, i32 limit, i32* list, i32* fresh) {
    const i32 again = repeat(level, player, list);
    *fresh = !again;
    return again ? again : draw(level, player, limit, list, everybodyElse(player, limit));
}

i32 ApHit_DrawEventRoster(i32 event, i32 leg, i32 player, i32 limit, i32* list) {
    const i32 again = leg > 0 ? repeat(event, player, list) : 0;  // the rivals stay the same through the whole cup
    return again ? again : draw(event, player, limit, list, event == PadNumber::FifthGemCup ? bossesBut(player, limit) : everybodyElse(player, limit));
}

void ApHit_LevelCursor(i32 key, i32* cursor, i32* draws) {
    const auto found = s_hits.rotations.find(key);
    if (found == s_hits.rotations.end()) return;
    *cursor = found->second.next;
    *draws = found->second.draws;
}
