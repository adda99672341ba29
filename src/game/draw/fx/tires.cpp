#include "game/draw/fx/tires.h"

#include "core/ids/game_mode.h"
#include "core/ids/object.h"
#include "game/draw/average_depth.h"
#include "game/draw/leaf_maths.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/geom_lib.h"
#include "game/engine/loading/model_table.h"
#include "game/engine/picture/packet.h"
#include "game/engine/view/view_setup.h"
#include "psx/gte/facing_quads.h"
#include "psx/gte/pgeo.h"
#include "psx/gte/precise_camera.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace {

constexpr int Directions = 129;  // number of values for the direction in which a wheel is seen, from its tread to its full disc
constexpr std::array<u8, Directions> makeFrames() {
    constexpr u8 Last[17] = {0, 12, 24, 36, 48, 59, 70, 80, 89, 98, 105, 112, 117, 121, 124, 126, 128};
    std::array<u8, Directions> frames{};
    for (u8 direction = 0, frame = 0; direction < Directions; ++direction) frames[direction] = frame += direction > Last[frame];
    return frames;
}
constexpr std::array<u8, Directions> FrameTable = makeFrames();  // picture for each direction; 0 shows the tread, 16 the full disc

// Order in which the picture's four corners take the projected points. Index: 2 * `Picture::farSide`, plus 1 for the right wheels.
constexpr u8 CornerOrders[4][4] = {{3, 1, 2, 0}, {2, 0, 3, 1}, {1, 3, 0, 2}, {0, 2, 1, 3}};

enum Wheel { FrontLeft, FrontRight, RearLeft, RearRight, WheelCount };
constexpr int NearerEntries = 2;  // ordering-table entries by which a wheel moves forward; `entriesNearer` decides when

struct TireWork {
    FacingQuads quads;
    i32 reflectRel;  // height of the reflecting surface relative to the camera, in quarters of a world unit
    SVec3 centre[WheelCount], axle[WheelCount], sight[WheelCount];
    i16 across[WheelCount][3], along[WheelCount][3];  // vectors from the middle of a wheel's picture to two of its edges
    u32 screen[4];
    int nearer[2];  // ordering-table entries by which wheels are moved forward; 0: left wheels, 1: right wheels
};
TireWork work;  // not a local variable: precise copies of the screen positions are found by their addresses

enum class Image { Upright, Mirrored };

struct Tyres {
    const ConsolePtr<IconEntry>* pictures;
    i32 size, steer, sway;
    u32 colour;
};
constexpr u32 OwnColours = 0x2E808080;  // command and colour for the pictures as they are

void placeWheels(const Instance& kart, const Tyres& tyres) {
    // positions of the wheels relative to the kart's position, in quarters of a world unit, for a kart with scale 4096
    constexpr i32 Side = 144, Height = 64, Front = 199, Rear = -96;
    const auto scaled = [&kart](i32 distance, int axis) { return distance * kart.scale[axis] >> 12; };
    const i32 side = scaled(Side, 0), height = scaled(Height, 1), front = scaled(Front, 2), rear = scaled(Rear, 2);
    const SinCos steer = Math_SinCos(4 * tyres.steer);
    const bool odd = tyres.sway & 1;
    const i32 wobble = tyres.sway * (odd ? 64 : 32), shift = odd ? 6 : 9;
    const auto sway = [&](i32 quarter) {
        const SinCos at = Math_SinCos(wobble + 1024 * quarter);
        return SinCos{at.sine >> shift, at.cosine >> shift};
    };
    const auto place = [&](Wheel wheel, const LVec3& centre, i32 axleX, i32 axleZ, const SinCos& s) {
        work.centre[wheel] = {i16(centre.x), i16(centre.y), i16(centre.z)};
        work.axle[wheel] = {i16(axleX), i16(s.cosine), i16(axleZ + s.sine)};
    };
    place(FrontLeft, {side, height, front}, side - steer.cosine, front + steer.sine, sway(0));
    place(FrontRight, {-side, height, front}, steer.cosine - side, front - steer.sine, sway(2));
    place(RearLeft, {side, height, rear}, side - 4096, rear, sway(1));
    place(RearRight, {-side, height, rear}, 4096 - side, rear, sway(3));
}

u32 lengthOfIr() {  // also squares the values of `ir`
    Gte_Execute(GteCommand::SQR);
    return Math_SquareRoot(u32(gte.mac[1]) + u32(gte.mac[2]) + u32(gte.mac[3]));
}
void crossWithSight() { Gte_Execute(GteCommand::OP); }

// Finds `across` and `along` of a wheel. The direction of its axle must be in `ir`.
void findAxes(int wheel, const SVec3& sight, i32 size) {
    gte.rt = {{{sight.x, 0, 0}, {0, sight.y, 0}, {0, 0, sight.z}}, 0};
    crossWithSight();
    const i32 first[3] = {gte.mac[1], gte.mac[2], gte.mac[3]};
    const i32 length = i32(std::max(lengthOfIr(), 1u));
    for (int i = 0; i < 3; ++i) {
        const i32 unit = (first[i] * (65536 / length)) >> 4;
        gte.ir[i + 1] = i16(unit);
        work.across[wheel][i] = i16((unit * size) >> 18);
    }
    crossWithSight();
    const i32 second[3] = {gte.mac[1], gte.mac[2], gte.mac[3]};
    const i32 factor = (size * (-65536 / i32(std::max(lengthOfIr(), 1u)))) >> 12;
    for (int i = 0; i < 3; ++i) work.along[wheel][i] = i16((second[i] * factor) >> 10);
}

SVec3 sightTo(int wheel, i32 distance) {
    SVec3 sight{};
    const SVec3& centre = work.centre[wheel];
    const i32 factor = -65536 / distance;
    const auto part = [&](i16 component) { return i16((component * factor) >> 4); };
    const i32(&wide)[3] = work.quads.centre[wheel];
    if (work.quads.wideCentres >> wheel & 1)
        Vec3_NormalizedNegated({wide[0], wide[1], wide[2]}, sight);
    else
        sight = {part(centre.x), part(centre.y), part(centre.z)};
    return sight;
}

void transformWheel(int wheel, Image image) {
    GeomLib_LoadVertex(0, work.centre[wheel]);
    GeomLib_LoadVertex(1, work.axle[wheel]);
    Gte_Execute(GteCommand::mvmva(2, 0, 0));
    const bool mirrored = image == Image::Mirrored;
    const auto mirror = [&](i32 y) { return mirrored ? 2 * work.reflectRel - y : y; };
    i32(&wide)[3] = work.quads.centre[wheel];
    for (int i = 0; i < 3; ++i) wide[i] = gte.mac[i + 1];
    wide[1] = mirror(wide[1]);
    if ((gte.flag & (GteFlag::Ir1 | GteFlag::Ir2 | GteFlag::Ir3)) || wide[1] != i16(wide[1])) work.quads.wideCentres |= 1u << wheel;
    work.centre[wheel] = {gte.ir[1], i16(mirror(gte.ir[2])), gte.ir[3]};
    const i32 distance = i32(std::max(lengthOfIr(), 1u));

    Gte_Execute(GteCommand::mvmva(2, 1, 3));
    const i16 axleY = gte.ir[2];
    work.axle[wheel] = {gte.ir[1], i16(mirrored ? -axleY : axleY), gte.ir[3]};
    work.sight[wheel] = sightTo(wheel, distance);
    findAxes(wheel, work.sight[wheel], work.quads.size);
    const SVec3& a = work.axle[wheel];
    const i16 up[4] = {a.x, a.y, a.z, 0};
    std::copy_n(up, 4, work.quads.up[wheel]);
}

struct Picture {
    int frame;
    bool farSide;  // true: the camera sees the wheel's outer side
};
Picture pictureOf(int wheel) {
    const SVec3 &sight = work.sight[wheel], &axle = work.axle[wheel];
    GeomLib_LoadVertex(0, sight);
    gte.llm.m[0][0] = axle.x;
    gte.llm.m[0][1] = axle.y;
    gte.llm.m[0][2] = axle.z;
    Gte_Execute(GteCommand::LightV0);
    const i32 direction = gte.ir[1] >> 5;
    return {FrameTable[std::size_t(std::min(std::abs(direction), Directions - 1))], gte.ir[1] < 0};
}

// A wheel whose outer side is seen is drawn slightly nearer than its depth. The rear wheel decides for both wheels of its side.
int entriesNearer(int wheel, bool farSide) {
    int& nearer = work.nearer[wheel & 1];
    if (wheel >= RearLeft) nearer = farSide ? NearerEntries : 0;
    return nearer;
}

void addPicture(PrimArena& arena, u32* entry, u32 colour, TextureLayout icon, const u8 (&order)[4], bool fades) {
    constexpr int Words = 9;
    constexpr u32 Translucent = 0x02000000;
    u32* const packet = arena.cursor;
    if (fades) icon.page &= u16(~TexturePageOpaque);  // half of the background shines through
    u32 texture[3];
    std::memcpy(texture, &icon, sizeof texture);
    const u32 uv[4] = {texture[0], texture[1], texture[2] & 0xFFFF, texture[2] >> 16};
    packet[1] = (icon.page & TexturePageOpaque) == TexturePageOpaque ? colour & ~Translucent : colour;
    for (int i = 0; i < 4; ++i) {
        const u32 xy = work.screen[order[i]];
        packet[2 + 2 * i] = xy;
        packet[3 + 2 * i] = uv[i];
        if (Pgeo_On()) PrecisionCache_CopyXY(&packet[2 + 2 * i], &work.screen[order[i]], xy);
    }
    Packet_Link(arena, entry, Words);
    ++arena.count;
}

enum class Drawn { Yes, StopView };

Drawn drawWheel(int wheel, const Tyres& tyres, const InstanceView& view, Image image, PrimArena& arena) {
    constexpr int Words = 10;  // length of a packet, with its tag
    constexpr u8 Corners[2][4] = {{0, 1, 2, 3}, {1, 0, 3, 2}};
    if (arena.end - arena.cursor <= Words) return Drawn::StopView;
    const bool mirrored = image == Image::Mirrored;
    Gte_ProjectQuadCorners(work.quads, wheel, work.across[wheel], work.along[wheel], Corners[mirrored], work.screen);
    Gte_Execute(GteCommand::AVSZ4);
    const i32 depth = i32(u32(gte.mac[0]) >> 17) >> (2 - std::clamp<int>(view.nearShift, 0, 2));  // as an index into the instance's own ordering table

    const i32 overWater = work.quads.centre[wheel][1] - work.reflectRel;
    const bool inReflection = mirrored || overWater <= 0;
    const Picture picture = pictureOf(wheel);
    const IconEntry* const icon = tyres.pictures[picture.frame];
    if (!icon) return Drawn::Yes;
    const i32 slot = depth - entriesNearer(wheel, picture.farSide);
    if (mirrored && overWater > 0) return Drawn::Yes;
    if (!mirrored && inReflection && (view.flags & ids::ViewFlag::Reflected)) return Drawn::StopView;

    const u32 base = inReflection ? view.otBaseReflected : view.otBase;
    const u32 place = u32(std::clamp<i32>(slot, view.slotNear, std::max(view.slotNear, view.slotFar)));
    const u32 colour = view.flags & ids::ViewFlag::OwnBox ? OwnColours : tyres.colour;
    addPicture(arena, static_cast<u32*>(console_ptr::decode(base + 4 * place)), colour, icon->layout, CornerOrders[picture.farSide * 2 + (wheel & 1)],
               view.nearFade > 0);
    return Drawn::Yes;
}

// The model of a ViewRelative kart is turned by `hudView`, but its position isn't: so the position is turned back here, before that view turns it.
void loadFixedPlace(const CameraView& camera) {
    for (int axis = 0; axis < 3; ++axis) gte.tr[axis] = gte.tr[axis] * 4096 / camera.matrix.m[axis][axis];
}

void drawKart(const Instance& kart, const Tyres& tyres, const InstanceView& view, Image image, PrimArena& arena) {
    const bool isFixed = kart.flags & ids::InstanceFlag::ViewRelative;
    CameraView camera = *view.view;
    if (isFixed) camera.matrix = Game().hudView.matrix, camera.position = {};
    placeWheels(kart, tyres);
    work.quads.size = tyres.size;
    work.quads.wideCentres = 0;
    work.reflectRel = Gte_LoadInstanceLighting(kart, view, camera.position);
    if (isFixed) loadFixedPlace(camera);
    for (int wheel = WheelCount - 1; wheel >= 0; --wheel) transformWheel(wheel, image);

    const bool withHeight = image == Image::Upright;
    Gte_LoadViewRotation(camera);
    PreciseContext_Set(2, &kart, withHeight);
    const i16 position[3] = {camera.position.x, camera.position.y, camera.position.z};
    Pgeo_PrepareQuadAxes(work.quads, camera.number, position, &kart, withHeight);
    for (int wheel = WheelCount - 1; wheel >= 0; --wheel)
        if (drawWheel(wheel, tyres, view, image, arena) == Drawn::StopView) break;
    PreciseContext_Clear();
}

bool showsWheels(const InstanceView& view, int views, Image image) {
    using namespace ids::ViewFlag;
    const bool wanted = image == Image::Upright ? (view.flags & (Visible | Hidden)) == Visible : (view.flags & (Visible | Reflected)) == (Visible | Reflected);
    constexpr i32 Faint = 3072;
    return wanted && view.nearFade < Faint && view.lodIndex <= (views <= 2 ? 2 : 0) && view.view && view.otBase && view.otBaseReflected;
}

void drawAll(Thread* first, PrimArena* arena, int views, Image image) {
    if (!first || !arena) return;
    const AverageDepth depth;
    work = {};
    for (Thread* thread = first; thread; thread = thread->sibling) {
        const Driver* const driver = thread->object.as<Driver>();
        Instance* const kart = thread->instance;
        if (!driver || !kart || !driver->tireSprites) continue;
        const Tyres tyres = {driver->tireSprites, driver->tireSize, driver->tireSteer, driver->fxCounter, driver->tireColour};
        for (int i = 0; i < views; ++i)
            if (showsWheels(kart->views()[i], views, image)) drawKart(*kart, tyres, kart->views()[i], image, *arena);
    }
}
}  // namespace

void Kart_DrawTires(Thread* first, PrimArena* arena, int views) { drawAll(first, arena, views, Image::Upright); }
void Kart_DrawTireReflections(Thread* first, PrimArena* arena, int views) { drawAll(first, arena, views, Image::Mirrored); }

void Kart_DrawShownTires(GameState& game) {
    const AverageDepth depth;
    work = {};
    for (const InstanceDrawEntry* shown = game.instanceDrawList; shown && shown->instance; ++shown)
        if (const Instance& kart = *shown->instance; (kart.flags & ids::InstanceFlag::WithTyres) && !kart.definition)
            drawKart(kart, {IconGroup_Tyres(), kart.scale[0], 0, 0, OwnColours}, *shown->view, Image::Upright, game.drawBuffer->primitives);
}

void Kart_DrawTiresPass(GameState& game) {
    if (!(game.renderFlags & ids::RenderFlag::Tires)) return;
    for (int bucket : {ids::Bucket::Player, ids::Bucket::Robot, ids::Bucket::Ghost}) {
        if (bucket == ids::Bucket::Robot && !game.aiCount) continue;
        Thread* const first = game.threadBuckets[bucket].first;
        Kart_DrawTires(first, &game.drawBuffer->primitives, game.playerCount);
        Kart_DrawTireReflections(first, &game.drawBuffer->primitives, game.playerCount);
    }
}
