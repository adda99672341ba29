/*
 * Draws single models by filling in the data for each view directly, from the instance and the
 * camera. `add` and `addKart` create instances from the pack that the constructor loads. Within a
 * frame, `begin` resets the draw list, `prepare` computes matrices and depth entries and appends
 * to the list through `m_next`, and `endModels` closes it and makes the packets. `prepare` reads
 * the camera matrices, so the cameras must be placed before it.
 */
#include "tests/support/model_scene.h"
#include "game/engine/view/frame_submit.h"

#include "core/ids/archive.h"
#include "core/ids/icon.h"
#include "core/ids/object.h"
#include "game/draw/model/models.h"
#include "game/engine/view/swapchain.h"
#include "psx/gpu/draw_env_packet.h"
#include "psx/gpu/draw_library.h"
#include "psx/gpu/link_bridge.h"
#include "psx/gte/pgeo.h"
#include "tests/support/test_level.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace {
// Holds 1.0 where the game's matrices hold 4096, so that a chain of products is rounded only once,
// in `store`.
struct Rotation {
    double m[3][3];
};
Rotation of(const Matrix& matrix) {
    Rotation out;
    for (int i = 0; i < 9; ++i) out.m[i / 3][i % 3] = matrix.m[i / 3][i % 3] / 4096.0;
    return out;
}
// The product applies `b` first, then `a`.
Rotation operator*(const Rotation& a, const Rotation& b) {
    Rotation out{};
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j)
            for (int k = 0; k < 3; ++k) out.m[i][j] += a.m[i][k] * b.m[k][j];
    return out;
}
// Nine 16-bit entries and a zero fill the five words. Entries are clamped, since 8.0 would be
// 32768 and wrap to a negative number.
void store(const Rotation& r, u32 (&words)[5]) {
    i16 entries[10] = {};
    for (int i = 0; i < 9; ++i) entries[i] = i16(std::lround(std::clamp(r.m[i / 3][i % 3] * 4096, -32768.0, 32767.0)));
    std::memcpy(words, entries, sizeof words);
}

constexpr i32 NearDepth = 4096;
}  // namespace

ModelScene::ModelScene(int number, u8 players) : LevelScene(number, players) {
    const std::span<const u8> file = TestLevel_File(ids::Archive::PackOnePlayer0);
    m_pack = reinterpret_cast<u8*>(TestLevel_Place(file, static_cast<u8*>(AllocMem(i32(file.size())))));
    // Each model takes one entry per view, and the end mark takes one more. With four views, that
    // leaves room for 255 models.
    game.instanceListArea = static_cast<InstanceDrawEntry*>(AllocMem(1024 * sizeof(InstanceDrawEntry)));
}

template <class Is> static ModelRecord* find(const u8* pack, Is&& isWanted) {  // a pack lists pointers: first to its icons, then to its models, then null
    for (auto* entry = reinterpret_cast<const ConsolePtr<ModelRecord>*>(pack) + 1; *entry; ++entry)
        if (isWanted(**entry)) return *entry;
    throw std::runtime_error("the pack lacks a model");
}
ModelRecord* ModelScene::model(std::string_view name) const {
    // `strnlen` stops at the end of the field, because a name that fills it has no final zero.
    return find(m_pack, [&](const ModelRecord& model) { return name == std::string_view(model.name, strnlen(model.name, sizeof model.name)); });
}
ModelRecord* ModelScene::model(i32 id) const {
    return find(m_pack, [&](const ModelRecord& model) { return model.id == id; });
}

Instance* ModelScene::add(ModelRecord* model, const LVec3& position, i32 yaw, i32 scale) {
    Instance* const instance = Birth3D(model, "test", nullptr);
    // A full turn is 4096. With a yaw of 1024, the model's +z axis points along the world's +x.
    const double angle = yaw * M_PI / 2048, s = std::sin(angle), c = std::cos(angle);
    const double rows[9] = {c, 0, s, 0, 1, 0, -s, 0, c};
    for (int i = 0; i < 9; ++i) instance->matrix.m[i / 3][i % 3] = i16(std::lround(rows[i] * 4096));
    instance->matrix.t = position;
    for (i16& part : instance->scale) part = i16(scale);
    instance->renderMode = ModelMode::Standard;
    instance->textureMode = ModelMode::DarkBelow;
    instance->splitColourMode = ModelMode::Blended;
    return instance;
}

// Karts are allocated separately, because the level's pool has space for only eight drivers.
Driver& ModelScene::addKart(ids::CharacterId character, const LVec3& position, i32 yaw) {
    struct Kart {
        Thread thread;
        Driver driver;
    };
    // The braces initialize the whole object, so fields that aren't set below don't keep old
    // memory contents.
    Kart& kart = *new (AllocMem(sizeof(Kart))) Kart{};
    kart.thread.instance = kart.driver.kartInstance = add(model(ids::info(character).model), position, yaw);
    kart.thread.instance->thread = &kart.thread;
    kart.thread.object = &kart.driver;
    // Puts the kart at the front of the players' threads. The old first thread must be saved as
    // the sibling before `first` changes, or the rest of the list would be lost.
    kart.thread.sibling = game.threadBuckets[ids::Bucket::Player].first;
    game.threadBuckets[ids::Bucket::Player].first = &kart.thread;
    kart.driver.tireColour = 0x2E808080;
    kart.driver.tireSize = 3276;
    kart.driver.fxCounter = -2;
    kart.driver.tireSprites = level.icons->groups[ids::IconGroup::Tires]->icons;
    return kart.driver;
}

void ModelScene::begin() {
    Pgeo_BeginFrame();
    Ot_SwapBuffers(game);
    // The same list is filled from its start again in each frame.
    game.instanceDrawList = m_next = game.instanceListArea;
}

void ModelScene::prepare(Instance* instance) {
    for (int i = 0; i < game.playerCount; ++i) prepare(*instance, i);
}

void ModelScene::prepare(Instance& instance, int number) {
    using namespace ids;
    CameraView& camera = game.viewRecords[number];
    InstanceView& view = instance.views()[number];
    view.view = &camera;
    view.flags = instance.flags | ViewFlag::Visible;
    view.haze = instance.fade;
    const LVec3& p = instance.matrix.t;
    const double away[3] = {double(p.x - camera.position.x), double(p.y - camera.position.y), double(p.z - camera.position.z)};
    const Rotation toView = of(camera.matrix);
    double place[3];
    for (int i = 0; i < 3; ++i) place[i] = toView.m[i][0] * away[0] + toView.m[i][1] * away[1] + toView.m[i][2] * away[2];
    const bool mover = instance.definition && !std::memcmp(instance.definition->tag, "CMov", 4);
    // Near models are computed at four times their size for more precision. Position and rotation
    // both grow by `factor`, so the projected picture stays the same: a depth of 1000 becomes
    // 4000.
    view.nearShift = place[2] < NearDepth && !mover ? 2 : 0;
    const i32 factor = 1 << view.nearShift;
    view.translation = {i32(place[0] * factor), i32(place[1] * factor), i32(place[2] * factor)};

    ModelLod& lod = instance.model->lods[0];
    Rotation scale{};
    // Both scales have 4096 for 1.0. If both are 1.0, the result is 0.25 for a far model and 1.0
    // for a near one, where the factor of 4 cancels the division.
    for (int i = 0; i < 3; ++i) scale.m[i][i] = lod.scale[i] / 4096.0 * instance.scale[i] / 4096.0 * factor / 4;
    const Rotation upright = of(instance.matrix) * scale;
    const bool cut = instance.flags & (InstanceFlag::WaterSplit | InstanceFlag::Reflection);
    store(upright, view.rotation);
    // A cut model is turned upright first and put into the view in a second step, so that its
    // vertices can be compared with the height of the cut. Other models need just one combined
    // matrix.
    store(cut ? toView : toView * upright, view.viewRotation);
    // The height counts from the model's origin and in the enlarged units, like the vertices.
    view.spriteHeight = i16((instance.splitHeight - p.y) * factor);

    view.lodHeader = &lod;
    view.commandList = lod.commands;
    view.textureLayouts = lod.textures;
    view.colours = lod.colours;
    view.nextFrame = nullptr;
    if (lod.animationCount) {
        ModelAnimation& animation = *lod.animations[instance.animIndex];
        // The frames follow the animation's header, `frameSize` bytes each: frame 3 of 100-byte
        // frames starts 300 bytes after the header. Both indexes must be in range.
        view.frame = reinterpret_cast<ModelFrame*>(reinterpret_cast<u8*>(&animation + 1) + animation.frameSize * instance.animFrame);
    } else {
        view.frame = lod.frame;
    }
    // Reflection goes first, so an instance with both flags is drawn as reflected.
    view.renderFunction = instance.flags & InstanceFlag::Reflection ? ModelMode::Reflected : cut ? ModelMode::CutAtWater : ModelMode::Plain;
    view.vertexMode = cut ? ModelMode::UprightFrame : ModelMode::Frame;

    constexpr i32 Radius = 200;
    // The entries cover 200 units in front of and behind the model's origin. At depth 5000 they
    // run from 4800 >> 5 = 150 to (5200 >> 5) + 1 = 163. A near model at depth 1000 is enlarged by
    // 4 and gets 100 to 151.
    const i32 depth = i32(place[2]), first = std::max((depth - Radius) * factor >> 5, 0), last = ((depth + Radius) * factor >> 5) + 1;
    view.slotNear = i16(first);
    view.slotFar = i16(last);
    view.otBase = takeEntries(camera, first, last, depth);
    // The view's table has a slot per 64 units of depth, so the reflection goes 16 slots farther
    // back and is drawn before the model. A model that isn't cut uses one run for both.
    view.otBaseReflected = cut ? takeEntries(camera, first, last, depth + 16 * 64) : view.otBase;
    m_next->instance = &instance;
    m_next++->view = &view;
}

// Gives a single model entries of its own, numbered from `first` to `last`, and links them into the view's ordering table. Returns the address that entry 0
// would have.
u32 ModelScene::takeEntries(CameraView& view, i32 first, i32 last, i32 depth) {
    OrderingBuffer& buffer = game.drawBuffer->ordering;
    u32* const run = buffer.cursor.as<u32>();
    u32* const slot = view.ot + std::clamp(depth >> 6, 0, 1023);
    const i32 count = last - first + 1;
    // The slot's old contents must be saved here before the slot is overwritten, or everything
    // already linked there would vanish from the picture.
    run[0] = *slot;
    // Each entry points to the one before it and the slot to the last one, so drawing goes from
    // far to near and then on to the older contents.
    for (i32 i = 1; i < count; ++i) run[i] = PsxBridge_TokenForHostPointer(run + i - 1);
    *slot = PsxBridge_TokenForHostPointer(run + count - 1);
    buffer.cursor = run + count;
    // With `first` = 150 the result lies 600 bytes before the run. Only the entries from `first`
    // to `last` may be used through it.
    return Ptr<u32>(run).raw - 4 * u32(first);
}

void ModelScene::endModels() {
    // The null instance marks the end of the list, so this must come after the last `prepare`.
    m_next->instance = nullptr;
    Models_DrawInstanceList(game);
}

void ModelScene::show() {
    Gpu_AddDrawEnvPackets(game);
    Gpu_AddDrawEnvPacketMain(game);
    Gpu_DrawGameFrame(game);
}

ModelRecord* ModelScene_MakeBall(const TextureLayout& texture) {
    constexpr int Rings = 8, Sides = 12, Points = (Rings + 1) * Sides;
    constexpr int Radius = 127;
    // One allocation holds all parts, which point to each other, so the ball must not be copied or
    // moved. `vertices` must directly follow `frame`, because the frame gives its own size as the
    // offset of the vertices.
    struct Ball {
        ModelRecord model;
        ModelLod lod;
        ConsolePtr<TextureLayout> textures[1];
        TextureLayout texture;
        // There is one unused word in front, then 8 * 12 * 6 = 576 corners and the end mark.
        u32 commands[2 + Rings * Sides * 6];
        u32 normals[128];
        ModelFrame frame;
        u8 vertices[Points * 6][3];
    };
    Ball& ball = *static_cast<Ball*>(AllocMem(sizeof(Ball)));
    // Zero also leaves the ball without animations, so `prepare` takes `lod.frame`.
    std::memset(static_cast<void*>(&ball), 0, sizeof ball);
    ball.texture = texture;
    ball.textures[0] = &ball.texture;
    ball.frame = {{-Radius, -Radius, -Radius}, {}, sizeof(ModelFrame)};
    auto put = [&, word = 1, vertex = 0](int ring, int side, u32 bits) mutable {
        const double up = M_PI * ring / Rings, around = 2 * M_PI * side / Sides;
        const double n[3] = {std::sin(up) * std::sin(around), std::cos(up), std::sin(up) * std::cos(around)};
        // The modulo closes the ball: side 12 uses the normal of side 0. The highest index is 7 *
        // 12 + 11 = 95.
        const u32 colour = u32(std::min(ring, Rings - 1) * Sides + side % Sides);
        u32 normal = 0;
        for (int i = 0; i < 3; ++i) {
            // Shifts -127..127 to 0..254, which fits in a byte. The frame's offset of -127 shifts
            // it back.
            ball.vertices[vertex][i] = u8(std::lround(n[i] * Radius) + Radius);
            // The cast to `u8` stops a negative part from spreading its sign bits over the other
            // bytes: -1 becomes 0xFF.
            normal |= u32(u8(i8(std::lround(n[i] * 127)))) << 8 * i;
        }
        ball.normals[colour] = normal;
        ball.commands[word++] = ModelCommand::make(bits | ModelCommand::TestBackface, 1, colour, 1);
        // Each call ends the list here and the next one overwrites that mark, so it's closed after
        // any corner.
        ball.commands[word] = ModelCommand::End;
        ++vertex;
    };
    for (int ring = 0; ring < Rings; ++ring)
        for (int side = 0; side < Sides; ++side) {
            // Each cell between two rings is two separate triangles, and each of them starts a new
            // strip.
            put(ring, side, ModelCommand::NewStrip), put(ring + 1, side, 0), put(ring, side + 1, 0);
            put(ring, side + 1, ModelCommand::NewStrip), put(ring + 1, side, 0), put(ring + 1, side + 1, 0);
        }
    ball.lod.maxDistance = 0x7FFF;
    // Gives 1612, which brings the radius of 127 to just under 50 before the instance's own scale.
    std::fill_n(ball.lod.scale, 3, i16(4096 * 50 / Radius));
    ball.lod.commands = ball.commands;
    ball.lod.frame = &ball.frame;
    ball.lod.textures = ball.textures;
    ball.lod.colours = ball.normals;
    ball.model.id = -1;
    ball.model.lodCount = 1;
    ball.model.lods = &ball.lod;
    return &ball.model;
}
