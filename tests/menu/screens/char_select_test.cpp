/*
 * Enters the garage with a single racer's kart loaded and asks for each character's model in turn.
 * The others must be loaded on demand, and asking twice must give the same record.
 */
#include "menu/screens/char_select.h"

#include "core/ids/character.h"
#include "game/engine/loading/model_table.h"
#include "tests/support/running_game.h"

using namespace ids;

class CharSelect : public RunningGame {};

TEST_F(CharSelect, GarageShowsRacersThatItsPackLacks) {
    Globals().characterIds[0] = i16(num(CharacterId::Throk));
    go(Level::Garage);
    for (i32 i = 0; i < CharacterCount; ++i) {
        // Checked before the load, or it would find the model that the next line brings in.
        EXPECT_EQ(bool(Model_FindKart(i)), i == num(CharacterId::Throk)) << i;
        const ModelRecord* const model = CharSelect_LoadModel(i);
        ASSERT_TRUE(model) << i;
        EXPECT_EQ(CharacterTable[std::size_t(i)].model, model->name);
        EXPECT_EQ(model, CharSelect_LoadModel(i)) << "it is loaded once";
    }
}
