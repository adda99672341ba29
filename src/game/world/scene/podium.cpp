/*
 * Seats the winners of a race and stages their podium in the hub. Podium_LevelAfterWin stores the
 * prize's model in sceneWord and the models of winners and host in podiumPlaces;
 * Cutscene_StartPodium reads both once the hub has begun, and creates the racers, the stand, the
 * prize, the camera and the music. Podium_End clears sceneWord and sends the prize off, or frees
 * the hub itself if there is no prize. A sceneWord of HudSize marks the last boss's podium, which
 * has no prize and leads to an ending.
 */
#include "game/world/scene/podium.h"

#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/progress.h"
#include "core/ids/sound.h"
#include "core/settings.h"
#include "core/table.h"
#include "game/asks/checks.h"
#include "game/engine/cards/progress.h"
#include "game/engine/driver.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/game_globals.h"
#include "game/engine/overlay.h"
#include "game/engine/sound/xa.h"
#include "game/engine/transform.h"
#include "game/world/hub/reward_models.h"
#include "game/world/kart/kart_states.h"
#include "game/world/race/race_kind.h"
#include "game/world/race/race_result.h"
#include "game/world/scene/prize.h"
#include "game/world/scene/scene.h"
#include "game/world/weapons/weapon_birth.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr i32 StepHeight = 128;  // world units from the foot of the podium to the winner's step

struct PodiumPlace {
    const char* name;
    SVec3 offset;
    i32 yaw;
    SceneScript script;
};
// In the order of GameState::podiumPlaces, with the host last. Offsets count from the winner's
// step, so negative heights are lower steps, and the host's -128 is the ground, StepHeight below.
// In `yaw` 4096 is a full turn: 512 is 45 degrees.
constexpr PodiumPlace Places[] = {{"first", {0, 0, 0}, 0, SceneScript::Joy},
                                  {"second", {-299, -42, 0}, 512, SceneScript::Applause},
                                  {"third", {299, -85, 0}, 1536, SceneScript::Applause},
                                  {"lirra", {424, -128, 320}, -682, SceneScript::Applause}};
static_assert(std::size(Places) == sizeof GameState::podiumPlaces);

struct PrizeLook {
    i32 model;
    i16 x, y, depth, scale;  // x, y, depth: place on the screen to which the prize flies; scale: size of the prize while it hovers over the winner
    u32 award;
};
constexpr PrizeLook Prizes[] = {{Model::Relic, 50, 24, 512, 8192, GameMode2::AwardRelic},
                                {Model::Key, 256, 24, 512, 8192, GameMode2::AwardKey},
                                {Model::Trophy, 406, 24, 512, 16384, GameMode2::AwardTrophy}};
// 256 and 108 are the numbers that Prize_UpdateFinish subtracts from the target, so such a prize
// shrinks in place and doesn't fly to a counter.
constexpr PrizeLook OtherPrize = {Model::None, 256, 108, 512, 8192, 0};

const PrizeLook& lookOf(i32 model) {
    const auto* const found = std::find_if(std::begin(Prizes), std::end(Prizes), [model](const PrizeLook& p) { return p.model == model; });
    return found == std::end(Prizes) ? OtherPrize : *found;
}

StartPosition placeOf(const GameState& game) {
    const LevelHeader& level = *game.level;
    const auto* const place = level.podiumPlace.as<StartPosition>();
    return place ? *place : level.start[0];
}

// An empty first place gives a negative number, and characters from Zyrox on have no entry that
// may be used here; both get OtherTrack.
void playMusic(const GameState& game) {
    constexpr i32 OtherTrack = 12;
    const i32 winner = game.podiumPlaces[0] - Model::Podium0;
    const bool known = winner >= 0 && winner < num(CharacterId::Zyrox);
    Xa_PlayTrack(XaCategory::Music, known ? CharacterTable[std::size_t(winner)].podiumMusic : OtherTrack);
}

void updateStand(Thread* thread) {
    if (Scene_State().over)
        thread->flags |= ThreadFlag::Dead;
    else if (!Globals().xaState)  // if the tune ends before the scene, the tune begins anew
        playMusic(Game());
}

void Podium_Birth(const StartPosition& place) {
    constexpr i8 Farther = 2;
    Instance* const stand = BirthWithThread(Model::PodiumStand, "podium", ThreadFlag::SmallStack, Bucket::Other, callback<updateStand>, 0, nullptr);
    if (!stand) return;
    stand->thread->destroy = callback<Instance_ReleaseWithThread>;
    // Sorts the stand farther back, behind the racers on its steps.
    stand->otBiasNear = i8(stand->otBiasNear + Farther);
    stand->otBiasFar = i8(stand->otBiasFar + Farther);
    Matrix_FromAngles(stand->matrix, place.angles);
    stand->matrix.t = {place.position.x, place.position.y, place.position.z};
}

// Gems take their colour from the cup, tokens from the track just raced, relics from the best tier
// won there. The unsigned casts also turn away negative ids, which get the usual colour.
u32 colourOf(const GameState& game, u32 usual) {
    static constexpr auto Relics = Table_Of<u32>({0x020A5FF0, 0x0D8D2090, 0x0FFEDE90});
    constexpr i32 Tracks = 18;
    if (game.sceneWord == Model::Gem) return u32(game.cupId) < std::size(RewardColours) ? RewardColours[game.cupId] : usual;
    if (game.sceneWord == Model::Token) return Token_ColourOf(game.previousLevelId);
    if (game.sceneWord != Model::Relic || u32(game.previousLevelId) >= Tracks) return usual;
    // Looks from the highest tier down. Tier 0 needs no test, since it is what remains.
    for (i32 tier = 2; tier > 0; --tier)
        if (WordBits_Has(Progress_Adventure().rewardBits, RewardBit::relic(tier, game.previousLevelId))) return Relics[tier];
    return Relics[0];
}

void Cutscene_BirthPrize(GameState& game) {
    constexpr i16 OverWinner = 330, Falls = 512, Circle = 90;
    Instance* const instance =
        BirthWithThread(game.sceneWord, "prize", ThreadFlag::MediumStack, Bucket::Other, callback<Prize_UpdateHover>, sizeof(Prize), nullptr);
    if (!instance) return;
    instance->thread->destroy = callback<Instance_ReleaseWithThread>;
    // Prize_UpdateHover shows the prize in its first step, after giving it a place. It falls from
    // 512 above its base by 20 a step, so it arrives after 26 steps.
    instance->flags |= InstanceFlag::Hidden;
    Reward_SetLook(*instance, game.sceneWord);
    instance->colour = colourOf(game, instance->colour);
    const PrizeLook& look = lookOf(game.sceneWord);
    Instance_SetScale(*instance, look.scale);
    Prize& prize = *Thread_Object<Prize>(instance->thread);
    prize = {};
    const SVec3& stage = Scene_State().stage;
    prize.base = {stage.x, i16(stage.y + OverWinner), stage.z};
    prize.targetX = look.x;
    prize.targetY = look.y;
    prize.depth = look.depth;
    constexpr i16 Highlight[2][2] = {{0x5D3, 0x718}, {0x590, 0x609}};
    std::copy(&Highlight[0][0], &Highlight[0][0] + 4, &prize.wobble[0][0]);
    prize.lift = Falls;
    prize.bob = Circle;
    prize.started = 1;
    game.gameMode2 |= look.award;  // the counter leaves the prize out until the prize has arrived
    // Podium_End finds the prize through this pointer; null there means that no prize has to leave
    // first.
    Scene_State().prize = instance->thread;
}

// Chooses the winners and their host. The points decide a cup, not the last race.
void seatWinners(GameState& game) {
    // Indexed by the winner's character; 0 keeps the usual host, Lirra0. Characters 0 and 3 thus
    // get Lirra0 + 1, while 2 and 5 get Lirra0.
    static constexpr auto Hosts =
        Table_Of<u8>({Model::Lirra0 + 1, Model::Lirra3, 0, Model::Lirra0 + 1, Model::Lirra3, 0, Model::Lirra0 + 2, Model::Lirra0 + 2});
    constexpr u8 Nobody[] = {0, 0, 0, Model::Lirra0};
    std::copy(std::begin(Nobody), std::end(Nobody), game.podiumPlaces);
    for (const Driver* driver : game.drivers) {
        if (!driver) continue;
        // The seat serves both for the cup's points and for the character. Places beyond the third
        // are skipped, so a place that nobody takes stays 0.
        const i32 seat = driver->driverId & 7, place = Race_IsGemCup(game) ? Race_CupPlace(game, seat) : driver->rank;
        if (place < 0 || place > 2) continue;
        const i32 character = Globals().characterIds[seat];
        game.podiumPlaces[place] = u8(Model::Podium0 + character);
        if (place == 0 && u32(character) < std::size(Hosts) && Hosts[character]) game.podiumPlaces[3] = Hosts[character];
    }
}

void throwPaper(GameState& game) {
    constexpr i32 Pieces = 200, Step = 10;
    game.renderFlags |= RenderFlag::Confetti;
    game.ringEffect = {Pieces, Pieces, Step, {}};
}
}  // namespace

void Cutscene_StartPodium() {
    constexpr i32 Zyrox = Model::Podium0 + num(CharacterId::Zyrox);  // Zyrox applauds, also as the winner
    GameState& game = Game();
    if (!game.level) return;
    const StartPosition place = placeOf(game);
    const bool hasSteps = game.modelTable[Model::PodiumStand];  // without them, all stand on the ground
    SVec3 stage = place.position;
    // Raises the origin to the winner's step: the second place, at -42, then stands 86 above the
    // foot of the podium. The stand itself is born at the unraised place.
    if (hasSteps) stage.y = i16(stage.y + StepHeight);
    // Must come before Cutscene_BirthPrize, which reads the stage from Scene_State().
    Scene_Begin(stage, place.angles);
    game.stateFlags &= u8(~StateFlag::HudShown);
    game.gameMode2 |= GameMode2::FreezePodium;
    throwPaper(game);
    for (std::size_t i = 0; i < std::size(Places); ++i) {
        const SVec3& offset = Places[i].offset;
        // An empty place must be skipped, because Cutscene_BirthObject takes model 0 as an object
        // without a picture.
        if (const i32 model = game.podiumPlaces[i])
            Cutscene_BirthObject(model, Places[i].name, {stage, place.angles, {offset.x, hasSteps ? offset.y : i16(0), offset.z}}, Places[i].yaw,
                                 model == Zyrox ? SceneScript::Applause : Places[i].script);
    }
    Podium_Birth(place);
    if (game.sceneWord != Model::HudSize && !ApCheck_GaveLastReward()) Cutscene_BirthPrize(game);
    SceneCamera_Birth();
    playMusic(game);
}

// sceneWord is cleared here, so Podium_Ending() has to be asked before this call.
void Podium_End() {
    GameState& game = Game();
    game.sceneWord = 0;
    Xa_FadeOut();
    Overlay_Select(Overlay::Hub);
    game.stateFlags |= StateFlag::HudShown;
    game.ringEffect.target = 0;
    if (Thread* const prize = Scene_State().prize)
        Thread_Object<Prize>(prize)->taken = 1;  // the prize leaves the podium; doors, pads and the pause menu work again when the prize has vanished
    else
        Prize_FreeHub();
    Globals().lastAudioEvent = -1;
    Xa_HandleEvent(AudioEvent::HubLayers);
}

i32 Podium_Ending() {
    if (Game().sceneWord != Model::HudSize) return -1;
    const bool twice = WordBits_Has(Progress_Adventure().rewardBits, RewardBit::FinalChallenge);
    return twice ? Level::Ending43 : Level::Ending42;
}

// Without skipPodium, sceneWord stays set and the hub will begin with the podium. With it, the
// ending is looked up first, because Podium_Ending() reads sceneWord, and then the word is cleared
// so that no podium starts.
i32 Podium_LevelAfterWin(i32 prizeModel, i32 hub) {
    GameState& game = Game();
    game.sceneWord = i16(prizeModel);
    seatWinners(game);
    if (!g_settings.skipPodium) return hub;
    const i32 ending = Podium_Ending();
    game.sceneWord = 0;
    return ending < 0 ? hub : ending;
}
