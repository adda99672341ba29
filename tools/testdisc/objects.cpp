#include "objects.h"
#include "effects_art.h"
#include "figures.h"
#include "font.h"
#include "icons.h"

namespace {
using namespace ids::Model;
const Colour Wood = rgb(0x9A6A38), Steel = rgb(0xA0A8B4), White = rgb(0xF4F4F4), Dark = rgb(0x282830), Red = rgb(0xD83028), Leaf = rgb(0x3C8C34);

Mesh box(const Colour& colour, const Colour& band) {
    Mesh m;
    m.walls({-48, 0, -48}, {48, 34, 48}, colour);
    m.walls({-48, 34, -48}, {48, 62, 48}, band);
    m.walls({-48, 62, -48}, {48, 96, 48}, colour, true);
    return m;
}
Mesh flask(const Colour& colour) {
    Mesh m;
    m.ball({0, 34, 0}, {34, 34, 34}, colour);
    m.column({0, 60, 0}, 12, 12, 26, 6, Steel);
    return m;
}
Mesh missile() {
    Mesh m;
    m.block({-10, 20, -40}, {10, 40, 30}, Steel);
    m.block({-7, 23, 30}, {7, 37, 52}, Red, 2, 6);
    m.block({-26, 28, -44}, {26, 32, -24}, Red);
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
Mesh crystal(const Colour& colour) {
    Mesh m;
    m.ball({0, 56, 0}, {28, 56, 28}, colour, 6);
    return m;
}
Mesh ball(const Colour& colour, double radius) {
    Mesh m;
    m.ball({0, radius, 0}, {radius, radius, radius}, colour);
    return m;
}
Mesh maskMesh(const Colour& wood, const Colour& feathers, double mouth) {  // mouth: 0 closed, 1 wide open
    Mesh m;
    m.block({-26, 0, -18}, {26, 64, -10}, wood, 6, 2);
    for (int i = -2; i <= 2; ++i) m.column({i * 11., 60, -14}, 6, 0, 34, 4, feathers);
    for (double side : {-1., 1.}) {  // well before the wood: what lies close together is not told apart
        m.block({side * 12 - 7, 36, 2}, {side * 12 + 7, 48, 6}, White, 2, 1);
        m.block({side * 12 - 3, 38, 16}, {side * 12 + 3, 45, 20}, Dark);
        m.block({side * 12 - 9, 50, 2}, {side * 12 + 9, 55, 8}, feathers);
    }
    m.block({-5, 24, 2}, {5, 36, 14}, wood * 1.2f, 2, 3);
    m.block({-15, 14 - 8 * mouth, 2}, {15, 19 + 2 * mouth, 6}, Dark);
    m.block({-13, 15 + 2 * mouth, 16}, {13, 19 + 2 * mouth, 20}, White);
    return m;
}
Mesh maskMesh(int modelId, double mouth) { return modelId == HelperMask ? maskMesh(rgb(0xB07038), rgb(0x40B060), mouth) : maskMesh(rgb(0x7048A0), Red, mouth); }
Mesh cup() {
    Mesh m;
    m.column({0, -14, 0}, 9, 6, 5, 6, Dark);  // about its middle: it turns beside a counter
    m.column({0, -9, 0}, 3, 3, 8, 6, rgb(0xE8B830));
    m.column({0, -1, 0}, 5, 12, 14, 8, rgb(0xF8D040));
    return m;
}

Mesh doorWing() {  // hinged at its left side
    Mesh m;
    m.block({0, 0, -30}, {768, 700, 30}, Wood);
    for (double y : {90., 560.}) m.block({20, y, -42}, {750, y + 70, 42}, Steel);
    m.block({660, 310, -64}, {720, 370, 64}, rgb(0xF0C030));
    return m;
}

Mesh letter(char which) {  // a block for every run of dots
    constexpr double Dot = 16, Deep = 12;
    Mesh m;
    for (int y = 0; y < FontHeight; ++y)
        for (int x = 0, end; x < FontWidth; x = end + 1) {
            for (end = x; end < FontWidth && Font_Dot(which, end, y); ++end) {}
            if (end == x) continue;
            const double left = (x - FontWidth / 2.) * Dot, right = (end - FontWidth / 2.) * Dot, low = (FontHeight - 1 - y) * Dot;
            m.block({left, low, -Deep}, {right, low + Dot, Deep}, rgb(0xF0B020));
        }
    return m;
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
}  // namespace

static Mesh savePoint() {
    Mesh m;
    m.block({-150, 0, -90}, {150, 60, 90}, Steel, 20, 40);
    m.block({-150, 60, -20}, {150, 330, 20}, Dark);
    m.block({-126, 84, -28}, {126, 306, 28}, rgb(0x40B0F0));
    return m;
}

std::optional<Mesh> Object_Mesh(int modelId) {
    switch (modelId) {
    case WeaponCrate: return box(Wood, rgb(0xF0C040));
    case FruitCrate: return box(Wood, rgb(0xF08030));
    case TntCrate: return box(Red, White);
    case NitroCrate: return box(rgb(0x30B850), White);
    case TimeCrate1:
    case TimeCrate2:
    case TimeCrate3: return box(rgb(0xE8C030), modelId == TimeCrate1 ? White : modelId == TimeCrate2 ? rgb(0x60A0F0) : Red);
    case PotionRed: return flask(Red);
    case PotionGreen:
    case PotionObject: return flask(rgb(0x40C858));
    case Missile: return missile();
    case Bomb: return ball(rgb(0x303848), 36);
    case Snowball: return ball(White, 90);
    case WarpBall: return ball(rgb(0xFF9020), 40);
    case QuennaFruit: return fruit(40);
    case HudFruit: return fruit(0);  // turns about its middle
    case Crystal: return crystal(rgb(0xB060F0));
    case Gem: return crystal(rgb(0x40D070));
    case Relic: return crystal(rgb(0x4080F0));
    case Trophy: return cup();
    case Key: return key();
    case Token: return coin();
    case SaveObject: return plainBox();  // never seen: the scan stands in its place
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
    constexpr int StillFrames = 11;                         // the game's objects play animations
    if (modelId == HelperMask || modelId == VillainMask) {  // the further on, the wider open is the mouth
        std::vector<Mesh> frames;
        for (int i = 0; i < TalkingFrames; ++i) frames.push_back(maskMesh(modelId, double(i) / (TalkingFrames - 1)));
        return frames;
    }
    if (const std::optional<Mesh> still = Object_Mesh(modelId)) return std::vector<Mesh>(StillFrames, *still);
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
    case Key: return 0x0DCA6000;
    case Token:
    case LetterV:
    case LetterE:
    case LetterK: return 0x0FFC8000;
    default: return 0;
    }
}
ModelShape Object_AddShape(Payload& payload, int modelId, const std::vector<Mesh>& frames) {
    return Object_ShinyColour(modelId) ? Model_AddShinyShape(payload, frames, Icon_Layout("gloss")) : Model_AddShape(payload, frames);
}

static std::vector<Mesh> figureFrames(int id) {
    if (id >= Podium0 && id < Podium0 + ids::CharacterCount) return Figure_Frames(ids::CharacterId(id - Podium0));
    if (id >= Lirra0 && id <= Lirra3) return Host_Frames(id - Lirra0);
    if (id == PodiumStand) return {Podium_Mesh()};
    return {};
}

void Objects_Add(Payload& payload, std::vector<At<ModelRecord>>& models, bool scenes) {
    constexpr int PlainFrames = 11;
    const ModelShape plain = Model_AddShape(payload, std::vector<Mesh>(PlainFrames, plainBox()));
    std::vector<ModelShape> figures;
    for (int id = 1; id < ids::ModelRowCount; ++id) {
        if (id == PlayerKart || id == RobotKart || id == GhostKart) continue;
        std::vector<Mesh> frames = scenes ? figureFrames(id) : std::vector<Mesh>();
        if (frames.empty()) frames = Object_Frames(id);
        const bool mask = id == HelperMask || id == VillainMask;
        if (isHazard(id) || Object_ShinyColour(id) || (mask && !scenes)) frames.resize(1);  // hazards that move stand in their level's file
        if (id >= Intro0 && id < Intro0 + ids::CharacterCount && scenes) {                  // they look the same in the scenes before the game
            models.push_back(Model_Add(payload, "obj" + std::to_string(id), id, figures[std::size_t(id - Intro0)]));
            continue;
        }
        const ModelShape shape = frames.empty() ? tinted(plain, u32(id)) : Object_AddShape(payload, id, frames);
        if (id >= Podium0 && id < Podium0 + ids::CharacterCount) figures.push_back(shape);
        models.push_back(Model_Add(payload, "obj" + std::to_string(id), id, shape));
    }
}

const char* Scenery_Name(Scenery kind) {
    constexpr const char* Names[] = {"tree", "pine", "palm", "rock", "post", "lamp", "stand", "gate", "sign", "column", "tent", "pad", "garage"};
    static_assert(std::size(Names) == std::size_t(Scenery::Count));
    return Names[int(kind)];
}

Mesh Scenery_Mesh(Scenery kind) {
    Mesh m;
    switch (kind) {
    case Scenery::Tree:
        m.column({0, 0, 0}, 34, 26, 260, 6, Wood);
        m.ball({0, 380, 0}, {190, 170, 190}, Leaf);
        m.ball({70, 480, 40}, {120, 110, 120}, Leaf * 1.15f, 6);
        break;
    case Scenery::Pine:
        m.column({0, 0, 0}, 30, 26, 120, 6, Wood * 0.8f);
        for (int i = 0; i < 3; ++i) m.column({0, 100. + 150 * i, 0}, 190 - 45. * i, 0, 260, 7, mix(rgb(0x28683C), White, 0.12f * float(i)));
        break;
    case Scenery::Palm:
        m.column({0, 0, 0}, 30, 20, 520, 6, rgb(0xB08850));
        for (int i = 0; i < 6; ++i) {
            const std::size_t leaf = m.mark();
            m.block({-26, 505, 10}, {26, 530, 240}, rgb(0x48A040), 18, 20);
            m.turn(leaf, {0, 0, 0}, FullTurn / 6 * i);
        }
        break;
    case Scenery::Rock:
        m.ball({0, 60, 0}, {170, 130, 140}, rgb(0x908478), 6);
        m.ball({110, 40, 60}, {100, 80, 90}, rgb(0x7C7068), 5);
        break;
    case Scenery::Post:
        m.column({0, 0, 0}, 22, 22, 110, 6, Red);
        m.column({0, 110, 0}, 22, 18, 40, 6, White);
        break;
    case Scenery::Lamp:
        m.column({0, 0, 0}, 16, 10, 560, 5, Steel);
        m.block({-70, 550, -22}, {70, 580, 22}, rgb(0xFFF4B0));
        break;
    case Scenery::Stand:
        for (int i = 0; i < 4; ++i) m.block({-500, 0, -120. * i - 120}, {500, 120. + 90 * i, -120. * i}, i % 2 ? rgb(0x3060C0) : rgb(0xC8CCD4));
        m.block({-520, 560, -520}, {520, 590, 40}, Red);
        for (double x : {-500., 500.}) m.column({x, 0, -480}, 18, 18, 560, 4, Steel);
        break;
    case Scenery::Gate:  // over the finish line
        for (double x : {-1000., 1000.}) m.block({x - 40, 0, -40}, {x + 40, 620, 40}, Steel);
        m.block({-1040, 560, -50}, {1040, 760, 50}, Dark);
        for (int i = 0; i < 10; ++i) m.block({-1000 + 200. * i, 600 + 60. * (i % 2), -56}, {-800 + 200. * i, 660 + 60. * (i % 2), 56}, White);
        break;
    case Scenery::Sign:  // an arrow to the left
        m.column({0, 0, 0}, 14, 14, 150, 4, Steel);
        m.block({-150, 150, -10}, {150, 290, 10}, rgb(0xF0C020));
        m.block({-110, 205, -16}, {110, 235, 16}, Dark);
        m.block({40, 175, -16}, {110, 265, 16}, Dark, 30, 0);
        break;
    case Scenery::Column:
        m.block({-90, 0, -90}, {90, 50, 90}, rgb(0xB8A078));
        m.column({0, 50, 0}, 64, 54, 460, 8, rgb(0xD0BC90));
        m.block({-80, 510, -80}, {80, 560, 80}, rgb(0xB8A078));
        break;
    case Scenery::Tent:
        m.block({-160, 0, -160}, {160, 170, 160}, White);
        m.column({0, 170, 0}, 240, 0, 170, 8, Red);
        break;
    case Scenery::Pad:  // of plain grey: its state colours it
        m.column({0, 0, 0}, 300, 270, 26, 12, rgb(0xB0B0B8));
        for (int i = 0; i < 4; ++i) {
            const std::size_t post = m.mark();
            m.block({-34, 20, 210}, {34, 150, 270}, rgb(0xE0E0E8), 16, 10);
            m.turn(post, {0, 0, 0}, FullTurn / 4 * i);
        }
        break;
    case Scenery::Garage:  // the door of a boss
        m.block({-420, 0, -40}, {420, 700, 40}, rgb(0x504868));
        for (double y : {80., 240., 400., 560.}) m.block({-400, y, -54}, {400, y + 60, 54}, Red);
        break;
    case Scenery::Count: break;
    }
    return m;
}
