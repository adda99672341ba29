/*
 * Fills seats 1 to 7 of characterIds for a level and queues the models that these characters need
 * beyond the shared pack. Field_Draw seats a plain default field, which a chaos field, a cup draw
 * or a level draw may then replace. The two draws pass a Draw to seat, which adds a guest, tops up
 * with standard characters and queues the extras. Seat 0 must hold the player's character
 * beforehand, as the choices depend on it. RaceEntryState receives the model lists and counts.
 */
#include "game/world/race/race_field.h"

#include "core/fatal.h"
#include "core/ids/archive.h"
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/pad_number.h"
#include "core/log.h"
#include "game/asks/boss_rules.h"
#include "game/asks/custom_tracks.h"
#include "game/asks/race_field.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/load_queue.h"
#include "game/engine/race_entry.h"
#include "game/engine/random.h"

#include <algorithm>
#include <string>

using namespace ids;

namespace {
constexpr i32 QueueSize = 8, SideloadSlots = 3, FifthCup = 4, LastStandard = 7, LastTrack = 17;

bool has(const std::vector<i32>& list, i32 character) { return std::find(list.begin(), list.end(), character) != list.end(); }

std::string listOf(const std::vector<i32>& characters, std::size_t size) {
    std::string text = "[";
    for (const i32 character : characters) text += (text.size() > 1 ? "," : "") + std::to_string(character);
    // Keeps size - 1 characters, so a long list can lose its closing bracket.
    return (text + "]").substr(0, size - 1);
}
std::vector<i32> charactersOf(u32 bits, i32 first, i32 without) {
    std::vector<i32> list;
    for (i32 c = first; c < 16; ++c)
        if ((bits >> c & 1) && c != without) list.push_back(c);
    return list;
}

struct Draw {
    std::vector<i32> field;
    i32 limit, key;  // limit: seats for opponents; key: the level, or in a cup the cup's pad number
    bool cup, fresh;
};

void logDraw(const Draw& draw, const std::vector<i32>& extras, i32 player) {
    i32 cursor = -1, draws = 0;
    ApHit_LevelCursor(draw.key, &cursor, &draws);
    char line[400];
    std::snprintf(line, sizeof line,
                  "[AP HIT] roster lvl=%d cup=%d player=%d apply=1 draw=%s n=%u checked=%d eligible=%s unhit=%s seated=%s extras=%s cur=%d,-1,-1\n", draw.key,
                  draw.cup, player, draw.fresh ? "fresh" : "reuse", u32(draws), ApHit_CheckedLocations(),
                  listOf(charactersOf(ApHit_EligibleCharacters(), LastStandard + 1, -1), 64).c_str(),
                  listOf(charactersOf(ApHit_UnhitCharacters(), 0, player), 80).c_str(), listOf(draw.field, 48).c_str(), listOf(extras, 24).c_str(), cursor);
    ApLog_WriteLine(line);
}

void seat(const ArchiveDirectory* archive, Draw& draw) {
    GameGlobals& g = Globals();
    const i32 player = g.characterIds[0];
    // The guest must be in before the field is copied and its extras are listed, or it would get
    // neither a seat nor a model.
    Field_SeatGuest(draw.field, ApRace_CupBoss(), player);
    const i32 count = std::min<i32>(i32(draw.field.size()), 7);
    std::copy_n(draw.field.begin(), count, g.characterIds + 1);
    i32 place = 1 + count;  // the first free seat; the loop fills the free seats with characters that have no seat yet
    // With player 2 and field {9, 4}, seats 1 and 2 have 9 and 4, and seats 3 to 7 get 0, 1, 3, 5
    // and 6. For a player above 7, character 7 is left out, because it would then need a model of
    // its own.
    for (i32 c = 0; c <= LastStandard && place < 8; ++c)
        if (c != player && !Field_IsExtra(c, player) && !has(draw.field, c)) g.characterIds[place++] = i16(c);
    // A field that reaches the limit is stored as -1, a shorter one as its length.
    Race_EntryState().rosterCount = count < draw.limit ? count : -1;

    const std::vector<i32> extras = Field_Extras(draw.field, player);
    logDraw(draw, extras, player);
    const i32 models = i32(extras.size());
    if (models > SideloadSlots) Native_Fatal("VEK Native - Hit Character", "Hit encounter needs more driver models than the loader can sideload.");
    // One place must stay free beyond the models: with 3 models, 4 entries already queued still
    // fit (4 + 3 + 1 = 8), but 5 don't.
    if (LoadQueue_State().count + models + 1 > QueueSize) Native_Fatal("VEK Native - Hit Character", "Hit encounter driver models do not fit the load queue.");
    for (i32 i = 0; i < models; ++i) {
        LoadQueue_Add(archive, LoadKind::Memory, Archive::SingleModel0 + extras[std::size_t(i)], &g.driverModels[i], nullptr);
        Race_EntryState().sideloadList[i] = extras[std::size_t(i)];
    }
    Race_EntryState().sideloadCount = models;
}

void drawForLevel(const ArchiveDirectory* archive, const GameState& game, bool custom) {
    constexpr u32 Others = GameMode::Cup | GameMode::BossRace | GameMode::Arcade | GameMode::Relic | GameMode::Crystal;
    const u32 mode = game.gameMode;
    const auto is = [&](u32 bit) { return int((mode & bit) != 0); };
    // If this fails, the seats stay as Field_Draw filled them, and the rest of the function at
    // most logs the mode.
    if (is(GameMode::Adventure) && ApRace_GetForcedCharacter() && game.levelId <= LastTrack && !(mode & Others) && game.playerCount2 == 1) {
        constexpr i32 Limit = 7;
        i32 list[8] = {}, fresh = 0;
        const i32 count = ApHit_DrawLevelRoster(game.levelId, Globals().characterIds[0], Limit, list, &fresh);
        Draw draw{{list, list + count}, Limit, game.levelId, false, fresh != 0};
        return seat(archive, draw);
    }
    if (!ApHit_IsOn()) return;
    ApLog_Print("[AP HIT] roster lvl=%d apply=0 adv=%d cup=%d boss=%d arcade=%d relic=%d token=%d crystal=%d players=%d custom=%d\n", game.levelId,
                is(GameMode::Adventure), is(GameMode::Cup), is(GameMode::BossRace), is(GameMode::Arcade), is(GameMode::Relic),
                int((game.gameMode2 & GameMode2::TokenRace) != 0), is(GameMode::Crystal), game.playerCount2, int(custom));
}

void drawForCup(const ArchiveDirectory* archive, const GameState& game, bool custom) {
    i32 event = ApRace_CurrentEntryEvent();
    // Must be worked out before the default below replaces a negative event.
    const bool ownEvent = custom && event >= 0;
    const i32 drivers = custom && !ownEvent ? ApRace_DriverCountForLevel() : 0;
    if (event < 0) event = game.cupId + PadNumber::GemCup0;
    if (!ApRace_GetForcedCharacter() && !ApRace_IsFifthCupEntry() && ApRace_CupBoss() < 0) return drawForLevel(archive, game, custom);
    i32 limit = 7;
    // The fifth cup takes 4 opponents, unless a custom track without an event of its own gives a
    // driver count: 6 drivers make 5 opponents, 12 are capped at 8 and make 7, and 0 or 1 fall
    // back to 4.
    if (game.cupId == FifthCup) limit = ownEvent || drivers <= 1 ? 4 : std::min(drivers, 8) - 1;
    i32 list[8] = {};
    const i32 count = ApHit_DrawEventRoster(event, game.cupRaceIndex, Globals().characterIds[0], limit, list);
    Draw draw{{list, list + count}, limit, event, true, true};
    seat(archive, draw);
}

void seatChaos(const ArchiveDirectory* archive) {
    GameGlobals& g = Globals();
    RaceEntryState& entry = Race_EntryState();
    const i32 player = g.characterIds[0];
    i32 field[5];
    ApRace_GetChaosField(field);
    // Must come before the field is copied, or the player's character could race twice.
    const i32 standIn = Field_StandIn(field, player);
    std::copy(std::begin(field), std::end(field), g.characterIds + 1);
    const std::vector<i32> extras = Field_Extras({std::begin(field), std::end(field)}, player);
    const i32 models = i32(extras.size());
    if (models + LoadQueue_State().count + 1 > QueueSize) Native_Fatal("VEK Native - Chaos Final", "Chaos rival models do not fit the load queue.");
    for (i32 i = 0; i < models; ++i) {
        // With five extras, i = 0 to 2 give late = -3 to -1 and use driverModels; i = 3 and 4 give
        // late = 0 and 1 and use chaosModelSlots.
        const i32 character = extras[std::size_t(i)], late = i - SideloadSlots;
        Ptr<ModelRecord>& slot = late < 0 ? g.driverModels[i] : entry.chaosModelSlots[late];
        LoadQueue_Add(archive, LoadKind::Memory, Archive::MediumModel0 + character, &slot, nullptr);
        (late < 0 ? entry.sideloadList[i] : entry.chaosExtraList[late]) = character;
    }
    entry.sideloadCount = std::min(models, SideloadSlots);
    entry.chaosExtraCount = std::max(models - SideloadSlots, 0);
    ApLog_Print("[AP CHAOS] field %d,%d,%d,%d,%d player=%d extras=%d stand_in=%d\n", field[0], field[1], field[2], field[3], field[4], player, models, standIn);
}
}  // namespace

// Player 2 gives 0, 1, 3, 4, 5, 6, 7; a player above 7 gives 0 to 6. Neither holds an extra in the
// sense of Field_IsExtra, so this field needs no queued model.
void Field_SeatEverybodyElse(i16 (&seats)[8]) {
    i16 character = 0;
    for (i32 seat = 1; seat < 8; ++seat, ++character) {
        if (character == seats[0]) ++character;
        seats[seat] = character;
    }
}

void Field_Shuffle(i16 (&seats)[8], u32 (&rng)[2]) {
    u32 words[6];
    for (u32& word : words) word = GameRng_Step(rng);
    // A Fisher-Yates shuffle: seat 1 + k swaps with itself or a later seat, so seat 0 stays. For k
    // = 0, a word of 0x1005 is masked to 5, 5 % 7 is 5, and seats 1 and 6 swap. Six draws suffice,
    // as the seventh character has no choice left.
    for (u32 k = 0; k < 6; ++k) std::swap(seats[1 + k], seats[1 + k + (words[k] & 0xFFF) % (7 - k)]);
}

// Character 7 depends on the player: with player 3 it isn't an extra, with player 9 it is.
bool Field_IsExtra(i32 character, i32 player) { return character > LastStandard || (character == LastStandard && player > LastStandard); }

std::vector<i32> Field_Extras(const std::vector<i32>& field, i32 player) {
    std::vector<i32> extras;
    for (const i32 character : field)
        if (character != player && Field_IsExtra(character, player)) extras.push_back(character);
    return extras;
}

void Field_SeatGuest(std::vector<i32>& field, i32 guest, i32 player) {
    constexpr auto MostExtras = 2;
    if (guest < 0 || guest == player || field.empty() || has(field, guest)) return;
    const auto isExtra = [&](i32 character) { return character == player || Field_IsExtra(character, player); };
    auto place = field.rbegin();
    if (Field_IsExtra(guest, player)) {
        // Keeps a field of up to three extras within the three sideload slots. With player 2 and
        // guest 12, {9, 10, 3, 11} has three, so the last extra goes: {9, 10, 3, 12}. {9, 3, 4}
        // has one, so the last standard racer goes: {9, 3, 12}.
        const bool many = std::count_if(field.begin(), field.end(), isExtra) > MostExtras;
        place = std::find_if(field.rbegin(), field.rend(), [&](i32 character) { return isExtra(character) == many; });
        if (place == field.rend()) place = field.rbegin();
    }
    *place = guest;
}

// With player 2, {9, 2, 0, 1, 11} becomes {9, 3, 0, 1, 11} and 1 is returned, since 3 is the first
// standard character not yet in the field.
i32 Field_StandIn(i32 (&field)[5], i32 player) {
    i32 slot = 4;
    while (slot >= 0 && field[slot] != player) --slot;
    if (slot < 0) return -1;
    for (i32 c = 0; c <= LastStandard; ++c) {
        if (c == player || Field_IsExtra(c, player) || std::find(std::begin(field), std::end(field), c) != std::end(field)) continue;
        field[slot] = c;
        return slot;
    }
    return -1;
}

void Field_Draw(const ArchiveDirectory* archive) {
    GameGlobals& g = Globals();
    const GameState& game = Game();
    const bool cup = game.gameMode & GameMode::Cup, custom = CustomTrack_AppliesToLevel(game.levelId);
    // Comes first so that paths that draw nothing still leave seven opponents.
    Field_SeatEverybodyElse(g.characterIds);
    if (custom) {
        // This order lasts where seat isn't called, since that function rewrites all seven seats;
        // seatChaos keeps it in seats 6 and 7.
        Field_Shuffle(g.characterIds, g.menuRngState);
        const i16* const s = g.characterIds;
        NativeLog_Print("[CustomTracks] event race field: %d %d %d %d (of %d candidates)\n", s[1], s[2], s[3], s[4], 7);
    }
    if (ApRace_IsRosterOverrideLive()) return seatChaos(archive);
    if (cup)
        drawForCup(archive, game, custom);
    else
        drawForLevel(archive, game, custom);
}
