/*
 * Moves the boss door of the current hub, draws what stands above it and starts the race behind
 * it. The door's thread measures the kart's distance, lets the door rise or fall, draws the
 * prompt, and starts the race once the kart reaches the fully risen door or the tracker calls for
 * it. Whether the door opens comes from a GarageSign if there is one, else from the trophies or
 * keys held. BossDoor keeps the state between updates, while the instance's matrix holds the
 * current height, so restHeight has to be set at birth.
 */
#include "game/world/hub/hub_boss.h"

#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/pad_number.h"
#include "core/ids/progress.h"
#include "core/ids/text.h"
#include "core/table.h"
#include "game/asks/checks.h"
#include "game/asks/hub_doors.h"
#include "game/asks/seed_races.h"
#include "game/engine/cards/progress.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/portrait.h"
#include "game/engine/picture/wrapped_text.h"
#include "game/engine/sound/sound.h"
#include "game/engine/text/game_text.h"
#include "game/engine/view/view_point.h"
#include "game/world/hazards/level_objects.h"
#include "game/world/kart/kart_queries.h"
#include "game/world/kart/kart_states.h"
#include "game/world/race/race_rewards.h"
#include "game/world/scene/mask_hint.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <string_view>

using namespace ids;

namespace {
constexpr std::string_view Name = "garage";
constexpr i32 Risen = 768, OpenTicks = 1920;

struct BossDoor {
    i32 restHeight, holdTicks;
    i16 direction;  // 1 opens, -1 closes, 0 stands still
    i16 entered;
};

struct BossNeed {
    i32 count, held;  // what the door asks for and what the player has: trophies, or keys in Prism Hollow
    // Extra rewards count as nothing missing: 8 asked and 5 held give 3, while 8 asked and 9 held
    // give 0, not -1.
    i32 missing() const { return held < count ? count - held : 0; }
};

i32 hubIndex() { return Game().levelId - Level::PrismHollow; }
const HubInfo& hub() { return Table_At(Hubs, hubIndex()); }

i32 nextBoss() {  // the BossId of this hub's next race; Zyrox has two races, and the second one is the Final Challenge
    const i32 boss = hub().bossIndex;
    const bool again = boss == i32(BossId::Zyrox) && ApRace_IsFinalNext();
    return again ? i32(BossId::ZyroxFinal) : boss;
}

// Hub 0 asks for 4 keys, and hub n asks for 4 * n trophies in total, so hub 3 needs 12.
BossNeed need() {
    constexpr i32 AllKeys = 4, TrophiesOfHub = 4;
    const i32 hub = hubIndex();
    return hub ? BossNeed{TrophiesOfHub * hub, Game().completion.trophies} : BossNeed{AllKeys, Game().completion.keys};
}

// Only sets the direction and plays the sound; the first step of the way follows in the next
// update, through openAndClose.
void begin(BossDoor& door, i32 direction) {
    door.direction = i16(direction);
    Sound_PlayEffectDefault(hubIndex() ? Sound::BossDoor : Sound::FinalDoor, SoundPlain);
}

void move(Instance& instance, BossDoor& door) {
    constexpr i32 Speed = 32;
    i32& height = instance.matrix.t.y;
    height += door.direction * perFrame(Speed);
    // Both ends are set exactly, since `stands` compares heights with ==; a door that went a
    // little past its end would count as neither open nor closed.
    if (height >= door.restHeight + Risen) {
        height = door.restHeight + Risen;
        door.direction = 0;
        door.holdTicks = OpenTicks;
    } else if (height <= door.restHeight) {
        height = door.restHeight;
        door.direction = 0;
    }
}

bool stands(const Instance& instance, const BossDoor& door, i32 height) { return !door.direction && instance.matrix.t.y == door.restHeight + height; }

void openAndClose(Instance& instance, BossDoor& door, bool wanted) {
    // A door on its way finishes it whatever is wanted: if the player comes back while it falls,
    // it closes fully before it rises again.
    if (door.direction) return move(instance, door);
    if (stands(instance, door, 0)) {
        if (wanted) begin(door, 1);
        return;
    }
    // Each update that wants the door open refills the time. With 32 frameTicks per update, for
    // example, the door starts to fall 60 updates after it was last wanted.
    door.holdTicks = wanted ? OpenTicks : door.holdTicks - Game().frameTicks;
    if (door.holdTicks <= 0) begin(door, -1);
}

// Points up to `reach` in front of or behind the door count as the door.
i64 distanceSquared(const Instance& instance, const BossDoor& door, i64 reach = 0) {
    constexpr i64 One = 4096;
    const auto [sine, cosine] = Math_SinCos(instance.definition ? instance.definition->angles.y : 0);
    const LVec3 &at = instance.matrix.t, &kart = Game().drivers[0]->position;
    // The kart's position carries 8 fraction bits, the door's place none. Height is measured from
    // restHeight, as matrix.t.y rises with the door and would push the kart out of range.
    const i64 x = (kart.x >> 8) - at.x, y = (kart.y >> 8) - door.restHeight, z = (kart.z >> 8) - at.z;
    // Removes up to `reach` of the offset along the direction of the door's angle. With sine 0,
    // cosine 4096 and a kart 1000 units ahead, a reach of 640 leaves 360, while a reach of 0
    // leaves the full 1000.
    const i64 along = std::clamp((x * sine + z * cosine) / One, -reach, reach);
    const i64 aside = x - along * sine / One, ahead = z - along * cosine / One;
    return aside * aside + y * y + ahead * ahead;
}

void drawPortrait(i32 character, i32 x, i32 y) {
    constexpr i32 HalfWidth = 22;
    Portrait_Draw(character, x - HalfWidth, y);
}

// The sign is looked up by the hub's bossIndex, not by nextBoss, so both races of Zyrox share one
// sign.
bool isOpen() {
    const GarageSign* const sign = GarageSign_Find(hub().bossIndex);
    return sign ? sign->isOpen : !need().missing();
}

void writeSign(const GarageSign& sign, i32 x, i32 y) {
    constexpr i32 LineHeight = 18, Width = 480, Middle = 256;
    const char* const title = sign.title.empty() ? Text_LookupString(Text::BossRace0 + nextBoss()) : sign.title.c_str();
    Font_DrawString(title, Middle, y, Font::Big, TextColour::AlignCentre | TextColour::Orange);
    const i32 height = Font_DrawWrapped(sign.lines.c_str(), Middle, y + LineHeight, Width, Font::Small, TextColour::AlignCentre | TextColour::White);
    if (sign.isOpen) drawPortrait(sign.character, x, y + LineHeight + height);
}

void writePrompt(const Instance& instance, const BossDoor& door) {
    constexpr i32 Height = 900, LineHeight = 18, BelowCounters = 44;
    const LVec3& at = instance.matrix.t;
    // Anchored to restHeight, so the text stays in place while the door rises.
    const ViewPoint seen = View_LoadAndProject(Game().viewRecords[0], {at.x, door.restHeight + Height, at.z});
    if (!seen.valid || Globals().activeMenu) return;
    const i32 y = std::max<i32>(seen.y(), BelowCounters);
    if (const GarageSign* const sign = GarageSign_Find(hub().bossIndex)) return writeSign(*sign, seen.x(), y);
    const i32 boss = nextBoss();
    Font_DrawString(Text_LookupString(Text::BossRace0 + boss), seen.x(), y, Font::Big, TextColour::AlignCentre | TextColour::Orange);
    const i32 missing = need().missing();
    if (!missing) return drawPortrait(num(CharacterOfBoss[std::size_t(boss)]), seen.x(), y + LineHeight);
    // Enough for any i32: a sign, ten digits and the final zero.
    char text[12];
    std::snprintf(text, sizeof text, "%d", missing);
    Font_DrawString(text, seen.x(), y + LineHeight, Font::Big, TextColour::AlignCentre | TextColour::Red);
}

void startRace(BossDoor& door) {
    GameGlobals& g = Globals();
    GameState& game = Game();
    const i32 boss = nextBoss();
    GarageRace race{LevelOfBoss[std::size_t(boss)], num(CharacterOfBoss[std::size_t(boss)])};
    // Set before the seed is asked, so a refused race isn't asked for again in each update while
    // the player stays near.
    door.entered = 1;
    if (!SeedGarage_StartRace(boss, race)) return;
    game.drivers[0]->steps[DriverSlot::EnterState] = callback<Driver_EnterHeldState>;
    game.bossId = boss;
    g.characterIds[1] = i16(race.character);
    Progress_Adventure().hubLevel = i16(game.levelId);
    if (race.isCup) HubRace_BeginCup(0);
    constexpr u32 Kinds = GameMode::Relic | GameMode::Crystal | GameMode::Cup | GameMode::BossRace;
    const u32 kind = race.isCup ? GameMode::Cup : GameMode::BossRace;  // a seed may have put a cup behind this door
    g.pendingModeSet |= kind;
    // Clears the other three kinds, which may be left from an earlier race, and spares the one
    // just set.
    g.pendingModeClear |= Kinds & ~kind;
    g.pendingMode2Clear |= GameMode2::TokenRace;
    g.pendingMode2Set |= GameMode2::SpawnAtBoss;  // after the race, the player usually returns to this door
    ApLevel_RequestLoad(race.level);
}

// The player has chosen this boss in the tracker: starts the race if the player has everything that the door needs.
void answerCall(BossDoor& door) {
    if (!isOpen()) return (void)ApTracker_AnswerCall(CallAnswer::PadShut);
    // A call needs no risen door: if the requirements are met and the answer is accepted, the race
    // starts from wherever the kart is.
    if (ApTracker_AnswerCall(CallAnswer::Taken)) startRace(door);
}

void update(Thread* thread) {
    // Squares of distances: Near means closer than 1152 units (1152 * 1152 = 1327104), and Entry
    // closer than 512 (512 * 512 = 262144). With Way, a kart straight in front counts up to 640 +
    // 511 = 1151 units away, which is also the edge of Near.
    constexpr i64 Near = 1327103, Entry = 262143;
    // Points up to this far in front of or behind the door count as the door, since a fast kart may be past the door before the door is open.
    constexpr i64 Way = 640;
    const GameState& game = Game();
    Instance& instance = *thread->instance;
    BossDoor& door = *Thread_Object<BossDoor>(thread);
    // The check of the hub's range has to stay ahead of everything that calls hub(), which indexes
    // the table of hubs.
    if ((game.gameMode2 & GameMode2::FreezePodium) || (game.gameMode & GameMode::AnyPause) || !game.drivers[0] || hubIndex() < 0 || hubIndex() > 4) return;
    const bool near = distanceSquared(instance, door) <= Near;
    openAndClose(instance, door, near && isOpen());
    if (near && Globals().loadStep == LoadStep::None) writePrompt(instance, door);
    if (near && !isOpen()) Hint_RequestOnce(hubIndex() ? Hint::BossDoor : Hint::FinalDoor);
    if (!near) door.entered = 0;  // a seed may have refused the race, so a player who comes back can try again
    const bool free = !door.entered && Globals().loadStep == LoadStep::None && !Globals().activeMenu;
    const HubCall call = ApTracker_Call();
    const bool isCalled = call.isReady && call.pad == PadNumber::Garage0 + hub().bossIndex;
    // Returning here keeps one update from starting the race twice, since `free` was worked out
    // before the call is answered.
    if (free && isCalled && Kart_IsFree(*game.drivers[0])) return answerCall(door);
    if (free && stands(instance, door, Risen) && distanceSquared(instance, door, Way) <= Entry) startRace(door);
}
}  // namespace

// A number may follow, as behind the names of doors and pads.
bool BossDoor_IsName(const char (&name)[16]) { return std::string_view(name, sizeof name).starts_with(Name) && !std::isalpha(u8(name[Name.size()])); }

bool BossDoor_Opens() { return isOpen(); }

// Without a sign, the next race counts: once Zyrox's second race is next, that race's own reward
// decides.
bool BossDoor_IsBeaten() {
    if (const GarageSign* const sign = GarageSign_Find(hub().bossIndex)) return sign->isDone;
    return RewardBit_IsDone(RaceReward_OfBoss(nextBoss()));
}

void BossDoor_Birth(Instance* instance) {
    if (Thread* const thread = LevelObject_Birth(instance, "garage", sizeof(BossDoor), callback<update>))
        Thread_Object<BossDoor>(thread)->restHeight = instance->matrix.t.y;
}
