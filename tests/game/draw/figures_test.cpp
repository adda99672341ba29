/*
 * Loads levels in a running game and checks which models stand in the model table afterwards. The
 * podium test sets the mode, the scene word and the places before it calls go, so that loading the
 * level finds them.
 */
#include "game/draw/figures.h"

#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/model.h"
#include "game/draw/extra_pictures.h"
#include "tests/support/running_game.h"

using namespace ids;

// An empty slot counts as None, so the tests can compare slots without a check for null.
static i32 idOf(i32 model) { return Game().modelTable[model] ? Game().modelTable[model]->id : i32(Model::None); }

TEST_F(RunningGame, WinnersOnThePodiumComeFromFilesOfTheirOwn) {
    constexpr u8 Places[] = {Model::Podium0 + 3, Model::Podium0 + 15, Model::Podium0, Model::Lirra0 + 2};
    GameState& game = Game();
    game.gameMode = GameMode::Adventure;
    game.sceneWord = Model::Trophy;
    std::ranges::copy(Places, game.podiumPlaces);
    go(Level::DriftwoodShore);
    for (const u8 model : Places) EXPECT_EQ(idOf(model), model);
    EXPECT_EQ(idOf(Model::Podium0 + 1), Model::None) << "nobody needs this racer";
    ASSERT_EQ(idOf(Model::PodiumStand), Model::PodiumStand);
    EXPECT_TRUE(ExtraPicture_IsPage(game.modelTable[Model::PodiumStand]->lods[0].textures[0]->page)) << "the video memory is the hub's";
}

TEST_F(RunningGame, AllRacersDanceInTheCredits) {
    go(Level::Credits44);
    for (i32 racer = 0; racer < CharacterCount; ++racer) EXPECT_EQ(idOf(Model::Podium0 + racer), Model::Podium0 + racer);
}
