#include "karts.h"
#include "characters.h"
#include "core/ids/model.h"
#include "figures.h"
#include "icons.h"
#include "objects.h"

namespace {
constexpr int SteeringFrames = 9;  // all sixteen karts share one pack, and the game keeps 308 KB for it
const Colour Metal = rgb(0x70747C), Dark = rgb(0x202024);

// Tyres are no part of the model: the game draws them.
void addBody(Mesh& m, const CharacterLook& look) {
    const Colour &paint = look.paint, &trim = look.trim;
    m.block({-38, 8, -62}, {38, 22, 58}, paint, 6, 6);
    switch (look.body) {
    case Body::Racer:
        m.block({-16, 12, 40}, {16, 28, 78}, trim, 7, 10);
        m.block({-30, 22, -66}, {30, 40, -34}, Metal, 6, 4);
        m.block({-42, 52, -72}, {42, 57, -56}, trim);
        m.block({-34, 36, -68}, {-29, 53, -60}, Dark);
        m.block({29, 36, -68}, {34, 53, -60}, Dark);
        break;
    case Body::Buggy:
        m.block({-26, 18, 22}, {26, 34, 70}, paint, 8, 12);
        m.ball({-20, 34, 56}, {7, 7, 5}, rgb(0xF8F0C0), 6);
        m.ball({20, 34, 56}, {7, 7, 5}, rgb(0xF8F0C0), 6);
        m.block({-32, 22, -64}, {32, 36, -40}, trim, 4, 4);
        break;
    case Body::Wedge:
        m.block({-40, 10, 20}, {40, 24, 82}, trim, 18, 26);
        m.block({-36, 20, -68}, {36, 46, -36}, paint, 10, 8);
        m.column({-18, 38, -62}, 6, 4, 22, 6, Metal);
        m.column({18, 38, -62}, 6, 4, 22, 6, Metal);
        break;
    case Body::Truck:
        m.block({-40, 14, 18}, {40, 40, 64}, paint, 4, 4);
        m.block({-44, 14, 62}, {44, 26, 72}, Metal);
        m.block({-42, 20, -70}, {-34, 40, -24}, trim);
        m.block({34, 20, -70}, {42, 40, -24}, trim);
        break;
    }
}

void addDriver(Mesh& m, const CharacterLook& look, double steer) {
    constexpr double Reach = 300;  // how far a driver turns his head
    const Vec neck{0, 56, -14};
    const std::size_t body = m.mark();
    m.block({-17, 20, -28}, {17, 56, -4}, look.trim, 4, 4);
    m.block({-14, 36, 10}, {14, 41, 15}, Dark);  // the wheel
    m.turn(body, neck, steer * Reach / 3);
    const std::size_t head = m.mark();
    Figure_AddHead(m, look, neck);
    m.turn(head, neck, steer * Reach);
}
}  // namespace

std::vector<Mesh> Kart_Frames(ids::CharacterId character) {
    std::vector<Mesh> frames(SteeringFrames);
    for (int i = 0; i < SteeringFrames; ++i) {
        addBody(frames[std::size_t(i)], Character_Look(character));
        addDriver(frames[std::size_t(i)], Character_Look(character), double(i) / (SteeringFrames / 2) - 1);
        frames[std::size_t(i)].move({0, 0, 14});  // the game puts the rear wheels close behind the middle
    }
    return frames;
}

Blob Kart_Pack(PackFor use) {
    Payload payload;
    const std::size_t most = ids::CharacterCount + ids::ModelRowCount + 2;  // the icons first, a zero last
    const At<ConsolePtr<ModelRecord>> list = payload.reserve<ConsolePtr<ModelRecord>>(most);
    payload.link(payload[list.as<ConsolePtr<IconHeader>>()], Icons_Add(payload));
    std::vector<At<ModelRecord>> models;
    for (int i = 0; i < ids::CharacterCount; ++i)
        models.push_back(
            Model_Add(payload, ids::CharacterTable[std::size_t(i)].model, ids::Model::None, Model_AddShape(payload, Kart_Frames(ids::CharacterId(i)))));
    Objects_Add(payload, models, use == PackFor::Scenes);
    for (std::size_t i = 0; i < models.size(); ++i) payload.link(payload[list + (1 + i)], models[i]);
    return payload.file();
}

Blob Kart_Single(ids::CharacterId character) {
    Payload payload;
    const At<ModelRecord> record = payload.reserve<ModelRecord>();  // the first thing in the file
    Model_Fill(payload, record, ids::info(character).model, ids::Model::None, Model_AddShape(payload, Kart_Frames(character)));
    return payload.file();
}
