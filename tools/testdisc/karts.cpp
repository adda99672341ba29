/*
 * Builds karts from tables of boxes, tubes and balls and packs them into driver files. Kart_Frames
 * puts a shared chassis, one of four bodies and the driver into a mesh for each steering position.
 * packOf turns those frames into model records, lets Objects_Add bring in the other models, and
 * links everything from a list of pointers at the start of the file. The race, duel and scene
 * packs differ only in the karts they pass and in the scenes flag, while Kart_Single writes one
 * model record without icons or a list.
 */
#include "karts.h"
#include "characters.h"
#include "core/ids/model.h"
#include "icons.h"
#include "objects.h"

namespace {
using enum Part::Shape;

// The models have no wheels. The game draws these itself: at x 36 and -36, the rear wheels at z -24, the front wheels at z 50.
// clang-format off
constexpr Part Chassis[]{{Box, Tint::Dark, {-28, 7, -34}, {28, 12, 60}}, {Box, Tint::Dark, {-16, 12, -30}, {16, 44, -23}, 3}, {Tube, Tint::Metal, {28, 16, -24}, {8, 16, -24}, 4, 4, 4, true}};
constexpr Part Racer[]{
    {Box, Tint::Paint, {-22, 10, 8}, {22, 28, 64}, 5, 6},                {Tube, Tint::Paint, {0, 18, 58}, {0, 13, 96}, 15, 7, 8},  {Box, Tint::Trim, {-38, 8, 84}, {38, 12, 96}, 3},
    {Box, Tint::Paint, {20, 9, -4}, {42, 25, 30}, 5, 5, 6, true},        {Box, Tint::Metal, {-17, 12, -54}, {17, 32, -31}, 4, 2},
    {Tube, Tint::Metal, {10, 24, -50}, {13, 27, -68}, 5, 6, 5, true},     {Tube, Tint::Dark, {13, 27, -68}, {13, 27.2, -69}, 4, 0, 5, true},
    {Box, Tint::Paint, {-31, 38, -66}, {31, 42, -52}},                   {Box, Tint::Trim, {31, 30, -69}, {35, 48, -50}, 0, 0, 6, true}, {Box, Tint::Dark, {17, 28, -60}, {20, 38, -55}, 0, 0, 6, true}};
constexpr Part Buggy[]{
    {Ball, Tint::Paint, {0, 18, 48}, {27, 17, 42}, 0, 0, 7},             {Tube, Tint::White, {15, 24, 78}, {17, 25, 86}, 6, 7, 5, true}, {Tube, Tint::Metal, {0, 12, 92}, {34, 12, 84}, 3, 0, 4, true},
    {Tube, Tint::Trim, {36, 14, -4}, {36, 14, 30}, 7, 7, 5, true},       {Ball, Tint::Paint, {0, 20, -40}, {25, 17, 22}, 0, 0, 7},
    {Tube, Tint::Trim, {22, 16, -30}, {15, 61, -32}, 3, 3, 4, true},     {Box, Tint::Trim, {-17, 58, -35}, {17, 63, -30}},
    {Tube, Tint::Dark, {0, 22, -56}, {0, 22, -68}, 14, 14, 7},           {Tube, Tint::Metal, {0, 22, -68}, {0, 22, -70}, 7, 0, 6}};
constexpr Part Wedge[]{
    {Box, Tint::Paint, {-25, 9, 6}, {25, 27, 98}, 7, 22},                {Box, Tint::Trim, {-6, 12, 8}, {6, 30, 90}, 2, 22}, {Box, Tint::Paint, {24, 9, -6}, {44, 20, 32}, 6, 8, 6, true},
    {Box, Tint::Paint, {-24, 10, -66}, {24, 32, -30}, 4, 3},             {Box, Tint::Trim, {26, 16, -74}, {30, 60, -44}, 0, 11, 6, true}, {Box, Tint::Trim, {-28, 30, -66}, {28, 34, -52}},
    {Tube, Tint::Metal, {0, 21, -62}, {0, 21, -76}, 11, 13, 8},          {Tube, Tint::Lamp, {0, 21, -76}, {0, 21, -77}, 9, 0, 8}};
constexpr Part Truck[]{
    {Box, Tint::Paint, {-26, 10, 10}, {26, 36, 76}, 3, 3},               {Box, Tint::Metal, {-40, 10, 78}, {40, 22, 88}, 2, 2}, {Box, Tint::Trim, {-18, 14, 74}, {18, 32, 80}},
    {Box, Tint::Trim, {27, 10, -4}, {43, 17, 30}, 0, 0, 6, true},        {Box, Tint::Paint, {-27, 12, -62}, {27, 34, -31}}, {Box, Tint::Trim, {-22, 17, -65}, {22, 29, -60}},
    {Box, Tint::Metal, {-40, 8, -72}, {40, 16, -62}, 2, 2},              {Tube, Tint::Metal, {25, 30, -36}, {27, 66, -42}, 4, 5, 5, true}, {Tube, Tint::Dark, {27, 66, -42}, {27, 67, -42}, 4, 0, 5, true}};
// Kart_Frames uses the body value of a character's look as the index here, so the order must
// follow that type's values: 0 gives Racer, 3 gives Truck.
constexpr std::span<const Part> Bodies[]{Racer, Buggy, Wedge, Truck};
// clang-format on
}  // namespace

std::vector<Mesh> Kart_Frames(ids::CharacterId character) {
    std::vector<Mesh> frames(SteeringFrames);
    Tints tints;
    Character_SetTints(Character_Look(character), tints);
    for (int i = 0; i < SteeringFrames; ++i) {
        Mesh& kart = frames[std::size_t(i)];
        Parts_Add(kart, Chassis, tints);
        Parts_Add(kart, Bodies[int(Character_Look(character).body)], tints);
        // Only the driver differs between the frames. SteeringFrames / 2 is an integer division, 5
        // / 2 = 2, so the frames get 1, 0.5, 0, -0.5 and -1. The number of frames has to stay odd:
        // with 4 the last value would be -0.5 and the full turn to the right would be missing.
        Character_AddDriver(kart, character, 1 - double(i) / (SteeringFrames / 2));
    }
    return frames;
}

static Blob packOf(std::span<const ids::CharacterId> karts, bool scenes) {
    Payload payload;
    const std::size_t most = karts.size() + ids::ModelRowCount + 2;  // the list begins with the icons and ends with a zero
    // Reserved before anything else is added, so that the list stands at the start of the file;
    // its entries are linked as the things they point to come into being.
    const At<ConsolePtr<ModelRecord>> list = payload.reserve<ConsolePtr<ModelRecord>>(most);
    payload.link(payload[list.as<ConsolePtr<IconHeader>>()], Icons_Add(payload));
    std::vector<At<ModelRecord>> models;
    for (const ids::CharacterId kart : karts)
        models.push_back(Model_Add(payload, ids::info(kart).model, ids::Model::None, Model_AddShape(payload, Kart_Frames(kart))));
    Objects_Add(payload, models, scenes);
    // Slot 0 holds the icons, so models[i] goes to slot 1 + i. This runs after Objects_Add so that
    // the list takes in all that models holds by then. More than karts.size() + ids::ModelRowCount
    // models would leave no slot for the closing zero.
    for (std::size_t i = 0; i < models.size(); ++i) payload.link(payload[list + (1 + i)], models[i]);
    return payload.file();
}

Blob Kart_RacePack() {
    std::vector<ids::CharacterId> all;
    for (int i = 0; i < ids::CharacterCount; ++i) all.push_back(ids::CharacterId(i));
    return packOf(all, false);
}
// The remaining karts close up over the two left out, so behind a gap a kart's slot is no longer
// its id plus one, as it is in the race pack.
Blob Kart_DuelPack() {
    std::vector<ids::CharacterId> others;
    for (int i = 0; i < ids::CharacterCount; ++i)
        if (const auto one = ids::CharacterId(i); one != ids::CharacterId::Tickard && one != ids::CharacterId::Zyrox) others.push_back(one);
    return packOf(others, false);
}
// The span covers the parameter itself, which lives until packOf has returned.
Blob Kart_ScenePack(ids::CharacterId character) { return packOf({&character, 1}, true); }

Blob Kart_Single(ids::CharacterId character) {
    Payload payload;
    const At<ModelRecord> record = payload.reserve<ModelRecord>();  // the game expects the record at the start of the file
    Model_Fill(payload, record, ids::info(character).model, ids::Model::None, Model_AddShape(payload, Kart_Frames(character)));
    return payload.file();
}
