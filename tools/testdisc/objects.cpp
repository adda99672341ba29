#include "objects.h"
#include "effects_art.h"
#include "figures.h"
#include "font.h"
#include "icons.h"
#include "skins.h"
#include <algorithm>
#include <cmath>
#include <map>

namespace {
using namespace ids::Model;
const Colour Wood = rgb(0x9A6A38), Steel = rgb(0xA0A8B4), White = rgb(0xF4F4F4), Dark = rgb(0x282830), Red = rgb(0xD83028), Leaf = rgb(0x3C8C34);

Mesh crate(Skin sides) {
    Mesh m;
    m.crate({-38, 0, -38}, {38, 76, 38}, Skin_Layout(sides), Skin_Layout(sides));
    return m;
}
Mesh flask(const Colour& colour) {
    Mesh m;
    m.ball({0, 34, 0}, {34, 34, 34}, colour);
    m.column({0, 60, 0}, 12, 12, 26, 6, Steel);
    return m;
}
Mesh missile() {  // height 0 is the missile's middle
    Mesh m;
    m.tube({0, 0, -40}, {0, 0, 28}, 11, 11, 6, White);
    m.tube({0, 0, 28}, {0, 0, 54}, 11, 2, 6, Red);
    m.tube({0, 0, -40}, {0, 0, -46}, 11, 7, 6, Dark);
    for (int i = 0; i < 4; ++i) {
        const std::size_t fin = m.mark();
        m.block({-2, 9, -46}, {2, 25, -20}, Red, 0, 8);
        m.roll(fin, {0, 0, 0}, FullTurn / 4 * i + FullTurn / 8);
    }
    return m;
}
Mesh fruit(double height) {
    Mesh m;
    m.ball({0, height, 0}, {26, 28, 26}, rgb(0xF08030));
    m.column({0, height + 24, 0}, 5, 0, 18, 4, Leaf);
    return m;
}
Mesh coin() {
    Mesh m;
    m.ball({0, 0, 0}, {34, 34, 8}, rgb(0xF8D040), 8);
    return m;
}
Mesh key() {
    Mesh m;
    m.ball({0, 30, 0}, {18, 18, 6}, rgb(0xE8B830), 6);
    m.block({-4, -44, -4}, {4, 18, 4}, rgb(0xF8D040));
    for (int tooth : {-40, -26}) m.block({4, double(tooth), -4}, {18, tooth + 8., 4}, rgb(0xF8D040));
    return m;
}
Mesh crystal(const Colour& colour, double middle = 0) {  // `middle`: height of the crystal's middle; 0 for crystals that turn about their middle
    Mesh m;
    m.ball({0, middle, 0}, {28, 56, 28}, colour, 6);
    return m;
}
Mesh ball(const Colour& colour, double radius) {
    Mesh m;
    m.ball({0, radius, 0}, {radius, radius, radius}, colour);
    return m;
}
Mesh bomb() {  // height 0 is the bomb's middle, about which it rolls
    constexpr double Radius = 38;
    Mesh m;
    m.ball({0, 0, 0}, {Radius, Radius, Radius}, rgb(0x303848));
    for (const double up : {1., -1.}) {  // caps, which show that it rolls
        m.tube({0, up * (Radius - 6), 0}, {0, up * (Radius + 5), 0}, 15, 12, 6, rgb(0xC8A030));
        m.tube({0, up * (Radius + 5), 0}, {0, up * (Radius + 14), 0}, 4, 3, 4, up > 0 ? Red : Dark);
    }
    return m;
}
Mesh maskMesh(const Colour& wood, const Colour& feathers, double mouth) {  // `mouth`: 0 closed, 1 wide open
    Mesh m;
    m.block({-26, 0, -18}, {26, 64, -10}, wood, 6, 2);
    for (int i = -2; i <= 2; ++i) m.column({i * 11., 60, -14}, 6, 0, 34, 4, feathers);
    for (double side : {-1., 1.}) {
        m.block({side * 12 - 7, 36, -4}, {side * 12 + 7, 48, 4}, White, 2, 1);
        m.block({side * 12 - 3, 38, 4}, {side * 12 + 3, 45, 16}, Dark);
        m.block({side * 12 - 9, 50, -4}, {side * 12 + 9, 55, 8}, feathers);
    }
    m.block({-5, 24, -4}, {5, 36, 14}, wood * 1.2f, 2, 3);
    m.block({-15, 14 - 8 * mouth, -4}, {15, 19 + 2 * mouth, 4}, Dark);
    m.block({-13, 15 + 2 * mouth, 4}, {13, 19 + 2 * mouth, 16}, White);
    return m;
}
Mesh maskMesh(int modelId, double mouth) { return modelId == HelperMask ? maskMesh(rgb(0xB07038), rgb(0x40B060), mouth) : maskMesh(rgb(0x7048A0), Red, mouth); }
Mesh cup() {
    Mesh m;
    m.column({0, -14, 0}, 9, 6, 5, 6, Dark);  // height 0 is the cup's middle, about which the cup turns
    m.column({0, -9, 0}, 3, 3, 8, 6, rgb(0xE8B830));
    m.column({0, -1, 0}, 5, 12, 14, 8, rgb(0xF8D040));
    m.tube({0, -14, 0}, {0, -15, 0}, 9, 0, 6, Dark);  // undersides of the foot and the bowl, which are visible, too
    m.tube({0, -1, 0}, {0, -2, 0}, 5, 0, 8, rgb(0xF8D040));
    return m;
}

Mesh doorWing() {  // the hinge is at x 0
    Mesh m;
    m.wall({0, 0, -30}, {768, 700, 30}, Skin_Layout(Skin::Gate), 3, 3, Wood);
    m.block({660, 310, -64}, {720, 370, 64}, rgb(0xF0C030));
    return m;
}

using Blocks = std::vector<std::pair<Vec, Vec>>;  // low and high corner of each block
// One block for every run of dots in a row; the letter stands on height 0. `deep`: half of the letter's depth
Blocks blocksOf(char letter, double dot, double deep) {
    Blocks blocks;
    for (int y = 0; y < FontHeight; ++y)
        for (int x = 0, end; x < FontWidth; x = end + 1) {
            for (end = x; end < FontWidth && Font_Dot(letter, end, y); ++end) {}
            const double low = (FontHeight - 1 - y) * dot;
            if (end != x) blocks.push_back({{(x - FontWidth / 2.) * dot, low, -deep}, {(end - FontWidth / 2.) * dot, low + dot, deep}});
        }
    return blocks;
}
Mesh meshOf(const Blocks& blocks, const Colour& colour) {
    Mesh m;
    for (const auto& [low, high] : blocks) m.block(low, high, colour);
    return m;
}
Mesh letter(char which) { return meshOf(blocksOf(which, 16, 12), rgb(0xF0B020)); }

std::vector<Mesh> placeDigits() {
    constexpr double Dot = 5;
    // A digit with fewer blocks repeats its last block, since all frames of an animation need the same number of faces.
    constexpr std::size_t MostBlocks = 14;
    std::vector<Mesh> frames;
    for (char which = '1'; which <= '8'; ++which) {
        Blocks blocks = blocksOf(which, Dot, 0);
        blocks.resize(MostBlocks, blocks.back());
        Mesh& digit = frames.emplace_back();
        for (const auto& [low, high] : blocks)
            digit.panel({{low.x, high.y, 0}, {high.x, high.y, 0}, {low.x, low.y, 0}, {high.x, low.y, 0}}, rgb(0xF8C838) * 1.4f);
    }
    return frames;
}

Mesh plainBox() {
    Mesh m;
    m.block({-48, 0, -48}, {48, 96, 48}, rgb(0xFFFFFF));
    return m;
}
ModelShape tinted(ModelShape shape, u32 seed) {
    const u32 hash = Noise_Hash(seed, 0, 77);
    for (u32& colour : shape.colours) {
        u32 word = 0;
        for (int shift = 0; shift < 24; shift += 8) word |= (colour >> shift & 255) * (80 + (hash >> shift & 127)) / 255 << shift;
        colour = word;
    }
    return shape;
}
ModelShape coloured(ModelShape shape, const Colour& colour) {
    const float parts[3] = {colour.r, colour.g, colour.b};
    for (u32& word : shape.colours) {
        u32 made = 0;
        for (int i = 0; i < 3; ++i) made |= std::min(u32(std::lround(float(word >> 8 * i & 255) * 2 * parts[i])), 255u) << 8 * i;
        word = made;
    }
    return shape;
}
}  // namespace

static Mesh savePoint() {
    Mesh m;
    m.block({-150, 0, -90}, {150, 60, 90}, Steel, 20, 40);
    for (const auto& [low, high] : {std::pair<Vec, Vec>{{-150, 60, -24}, {-126, 330, 24}},  // the four bars of the frame around the screen
                                    {{126, 60, -24}, {150, 330, 24}},
                                    {{-126, 60, -24}, {126, 84, 24}},
                                    {{-126, 306, -24}, {126, 330, 24}}})
        m.block(low, high, Dark);
    m.block({-126, 84, -20}, {126, 306, 20}, rgb(0x40B0F0));
    return m;
}

std::optional<Mesh> Object_Mesh(int modelId) {
    switch (modelId) {
    case WeaponCrate: return crate(Skin::WeaponCrate);
    case FruitCrate: return crate(Skin::FruitCrate);
    case TntCrate: return crate(Skin::TntCrate);
    case NitroCrate: return crate(Skin::NitroCrate);
    case TimeCrate1: return crate(Skin::TimeCrate1);
    case TimeCrate2: return crate(Skin::TimeCrate2);
    case TimeCrate3: return crate(Skin::TimeCrate3);
    case PotionRed: return flask(Red);
    case PotionGreen:
    case PotionObject: return flask(rgb(0x40C858));
    case Missile: return missile();
    case Bomb: return bomb();
    case Snowball: return ball(White, 90);
    case QuennaFruit: return fruit(40);
    case HudFruit: return fruit(0);                   // the fruit's middle is at height 0, because the game turns the fruit about that point
    case Crystal: return crystal(rgb(0xB060F0), 56);  // 56 is half of the crystal's height, so the crystal stands on the ground
    case Gem: return crystal(rgb(0x40D070));
    case Relic: return crystal(rgb(0x4080F0));
    case Trophy: return cup();
    case Key: return key();
    case Token: return coin();
    case SaveObject: return plainBox();  // invisible: the game draws the model `Scan` in its place
    case Scan: return savePoint();
    case Door:
    case Door2:
    case Door3: return doorWing();
    case HelperMask:
    case VillainMask: return maskMesh(modelId, 0);
    case LetterV: return letter('V');
    case LetterE: return letter('E');
    case LetterK: return letter('K');
    default: return {};
    }
}

std::vector<Mesh> Object_Frames(int modelId) {
    constexpr int TalkingFrames = 8;
    constexpr int StillFrames = 2;   // two equal frames, because the game plays an animation on objects, and a model with one frame has none
    constexpr int SweepFrames = 60;  // the save point plays its sound each time its animation ends, so this sets the pause between sounds
    if (modelId == HelperMask || modelId == VillainMask) {
        std::vector<Mesh> frames;
        for (int i = 0; i < TalkingFrames; ++i) frames.push_back(maskMesh(modelId, double(i) / (TalkingFrames - 1)));
        return frames;
    }
    if (modelId == HudSize) return placeDigits();
    if (const std::optional<Mesh> still = Object_Mesh(modelId)) return std::vector<Mesh>(modelId == Scan ? SweepFrames : StillFrames, *still);
    if (modelId >= Intro0 && modelId < Intro0 + ids::CharacterCount) return Cast_Frames(ids::CharacterId(modelId - Intro0));
    return Effects_Frames(modelId);
}

static bool isHazard(int id) {
    constexpr int Hazards[] = {FlameJet, Plant, Snowball, MineCart, Armadillo, Seal, Orca,  Barrel,
                               Biplane,  Skunk, Turtle,   Spider,   Fireball,  Drum, Blade, CastleTeeth};
    return std::find(std::begin(Hazards), std::end(Hazards), id) != std::end(Hazards);
}

u32 Object_ShinyColour(int modelId) {
    switch (modelId) {
    case Gem: return 0x06C08080;
    case Crystal: return 0x0D22FFF0;
    case Relic: return 0x060A5FF0;
    case FlameJet:
    case Key: return 0x0DCA6000;
    case Token:
    case LetterV:
    case LetterE:
    case LetterK: return 0x0FFC8000;
    default: return 0;
    }
}
ModelShape Object_AddShape(Payload& payload, int modelId, const std::vector<Mesh>& frames) {
    if (frames.size() == 2 * FigureDance) return Model_AddDances(payload, frames, FigureDance);
    if (frames.size() == CastMoves * CastMove) return Model_AddDances(payload, frames, CastMove);
    if (Object_ShinyColour(modelId)) return Model_AddShinyShape(payload, frames, Icon_Layout("gloss"));
    return Model_AddShape(payload, frames, modelId == HudSize ? "big1" : "drive");
}

static bool isFigure(int id) {
    return (id >= Podium0 && id < Podium0 + ids::CharacterCount) || (id >= Intro0 && id < Intro0 + ids::CharacterCount) || (id >= Lirra0 && id <= Lirra3) ||
           id == PodiumStand;
}

static bool isGuessed(int id) {  // a part of an effect; the game guesses its number, so a disc may have anything there
    constexpr int Parts[] = {ShockwaveTnt, ShockwaveNitro, ShockwaveBurst, BurstExplosion2, MaskBeam, ShieldPlain, ShieldJuiced, ShieldHighlight};
    return std::ranges::find(Parts, id) != std::end(Parts);
}

void Objects_Add(Payload& payload, std::vector<At<ModelRecord>>& models, bool scenes) {
    constexpr int PlainFrames = 2;
    const ModelShape plain = Model_AddShape(payload, std::vector<Mesh>(PlainFrames, plainBox()));
    std::map<int, ModelShape> effects;
    for (int id = 1; id < ids::ModelRowCount; ++id) {
        if (id == PlayerKart || id == RobotKart || id == GhostKart || isFigure(id)) continue;
        if (g_iconStyle.otherNumbers && isGuessed(id)) {
            models.push_back(Model_Add(payload, "obj" + std::to_string(id), id, Model_AddShape(payload, {crate(Skin::TntCrate)})));
            continue;
        }
        if (const auto effect = Effects_ColourOf(id)) {
            const auto [shape, isNew] = effects.try_emplace(effect->shape);
            if (isNew) shape->second = Model_AddShape(payload, Effects_Frames(effect->shape));
            models.push_back(Model_Add(payload, "obj" + std::to_string(id), id, coloured(shape->second, effect->colour)));
            continue;
        }
        std::vector<Mesh> frames = Object_Frames(id);
        const bool silentMask = !scenes && (id == HelperMask || id == VillainMask);
        if (isHazard(id) || Object_ShinyColour(id) || silentMask)
            frames.resize(1);  // shiny objects and silent masks have no animation; hazards need none here, because levels have their own models of them
        const ModelShape shape = frames.empty() ? tinted(plain, u32(id)) : Object_AddShape(payload, id, frames);
        models.push_back(Model_Add(payload, "obj" + std::to_string(id), id, shape));
    }
}
