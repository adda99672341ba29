#include "game/engine/view/player_views.h"

#include "core/ids/object.h"
#include "game/asks/traps.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/geom_lib.h"
#include "game/engine/transform.h"
#include "game/engine/view/view_setup.h"
#include "psx/gpu/widescreen.h"
#include "psx/gte/precise_camera.h"

#include <algorithm>
#include <bit>
#include <cstring>

LevelOptions g_levelOptions;

namespace {
// The picture has 512 x 216 points and is shown 4:3 wide: a point is 9/16 as wide as it is high.
constexpr i32 PointShape = 9, PointShapeOf = 16;
constexpr i32 One = 4096;

struct ScreenPlace {
    i16 x, y, width, height;
};
constexpr ScreenPlace Full{0, 0, 512, 216};
constexpr ScreenPlace Halves[] = {{0, 0, 512, 106}, {0, 110, 512, 106}};
constexpr ScreenPlace Quarters[] = {{0, 0, 253, 106}, {259, 0, 253, 106}, {0, 110, 253, 106}, {259, 110, 253, 106}};
constexpr i32 NearProjection = 256, FarProjection = 128;
constexpr u32 ViewMode = 0x30004, HalfViewMode = 0x30008;

const ScreenPlace* placeOf(i32 player, i32 playerCount) {
    if (player < 0) return nullptr;
    if (playerCount <= 1) return player == 0 ? &Full : nullptr;
    if (playerCount == 2) return player < 2 ? &Halves[player] : nullptr;
    return player < 4 ? &Quarters[player] : nullptr;
}

void scaleRow(GteMatrix& matrix, int row, i32 factor, i32 of) {
    for (i16& entry : matrix.m[row]) entry = i16(entry * factor / of);
}

void shapeRows(GteMatrix& matrix) {
    scaleRow(matrix, 0, Widescreen_Factor2048(), 2048);
    scaleRow(matrix, 1, PointShape, PointShapeOf);
}

i32 dot(const i16 (&normal)[3], const SVec3& v) { return normal[0] * v.x + normal[1] * v.y + normal[2] * v.z; }
i16 toCoordinate(i32 value) { return i16(std::clamp(value, -32768, 32767)); }
u32 signsOf(const i16 (&normal)[3]) { return u32(normal[0] < 0) | u32(normal[1] < 0) << 1 | u32(normal[2] < 0) << 2; }
SVec3 cornerOf(const SVec3& low, const SVec3& high, u32 corner) {
    return {corner & 1 ? high.x : low.x, corner & 2 ? high.y : low.y, corner & 4 ? high.z : low.z};
}
}  // namespace

void View_SetupForPlayer(CameraView& view, i32 player, i32 playerCount) {
    view.depthScale[0] = 7281;
    view.depthScale[1] = One;
    view.fade = view.fadeTarget = One;
    view.fadeStep = 136;
    view.number = u8(player);
    const ScreenPlace* const place = placeOf(player, playerCount);
    if (!place) return;
    view.x = place->x;
    view.y = place->y;
    view.width = place->width;
    view.height = place->height;
    view.projectionDistance = view.projectionDistanceCopy = playerCount > 2 ? FarProjection : NearProjection;
    view.modeWord = playerCount == 2 ? HalfViewMode : ViewMode;
}

void Views_ResetSinglePlayer() {
    for (CameraView& view : Game().viewRecords) {
        const u8 number = view.number;
        View_SetupForPlayer(view, 0, 1);
        view.number = number;
    }
    for (const Ptr<Driver>& driver : Game().drivers)
        if (driver && driver->kartInstance) driver->kartInstance->flags |= ids::InstanceFlag::Hidden;
}

void Gte_SetScreenFromView(const CameraView& view) {
    gte.ofx = view.width * 32768 + view.shakeX * 65536;
    gte.ofy = view.height * 32768 + view.shakeY * 65536;
    gte.h = u16(view.projectionDistance);
}

void Camera_BuildView(CameraView& view) {
    Matrix rotation;
    Matrix_FromAngles(rotation, view.angles);
    view.fadeCentre = view.position;
    view.worldPosition = {view.position.x, view.position.y, view.position.z};

    Matrix plain{};
    plain.t = view.worldPosition;
    std::memcpy(plain.m, rotation.m, sizeof plain.m);
    Matrix_InvertRigid(view.cameraMatrix, plain);

    GteTransform drawn{};
    std::memcpy(drawn.matrix.m, view.cameraMatrix.m, sizeof drawn.matrix.m);
    shapeRows(drawn.matrix);
    const bool isFirst = &view == &Game().viewRecords[0];  // only its picture is turned over; what can be seen stays
    const i32 side = isFirst && ApTrap_Runs(ids::Trap::MirrorMode) ? -1 : 1, height = isFirst && ApTrap_Runs(ids::Trap::UpsideDown) ? -1 : 1;
    scaleRow(drawn.matrix, 0, side, 1);
    scaleRow(drawn.matrix, 1, height, 1);
    const LVec3& t = view.cameraMatrix.t;
    view.matrix.t = {t.x * Widescreen_Factor2048() / 2048 * side, t.y * PointShape / PointShapeOf * height, t.z};
    std::memcpy(view.matrix.m, drawn.matrix.m, sizeof view.matrix.m);
    std::memcpy(drawn.vector, &view.matrix.t, sizeof drawn.vector);
    PreciseCamera_BuildMatrix(view.number, &view.angles.x, &view.position.x, drawn);
}

u32 Plane_FromPoints(ViewPlane& out, const SVec3& a, const SVec3& apex, const SVec3& b) {
    const i64 u[3] = {b.x - apex.x, b.y - apex.y, b.z - apex.z}, v[3] = {a.x - apex.x, a.y - apex.y, a.z - apex.z};
    i64 normal[3];
    u64 most = 0;
    for (int i = 0; i < 3; ++i) {
        const int j = (i + 1) % 3, k = (i + 2) % 3;
        normal[i] = u[j] * v[k] - u[k] * v[j];
        most = std::max(most, u64(normal[i] < 0 ? -normal[i] : normal[i]));
    }
    const int shift = std::max(0, int(std::bit_width(most)) - 15);
    SVec3 direction{i16(normal[0] >> shift), i16(normal[1] >> shift), i16(normal[2] >> shift)};
    Vec_Normalize(direction);
    out = {{direction.x, direction.y, direction.z}, 0};
    out.distance = i16(dot(out.normal, apex) / 8192);
    return signsOf(out.normal);
}

void Camera_BuildFrustum(CameraView& view) {
    Camera_BuildView(view);
    // The edges of the picture at the depth of half the projection distance. At that depth a point is half as wide as on the screen.
    const i32 depth = view.projectionDistance / 2;
    const i32 halfWidth = depth * 2048 / Widescreen_Factor2048(), halfHeight = view.height / 2 * 1536 / 1728;
    const i32 reach = g_levelOptions.increaseDrawDistance ? 1024 : 256;
    static constexpr i8 Corners[4][2] = {{-1, 1}, {1, 1}, {1, -1}, {-1, -1}};  // around the picture, y up

    SVec3 near[4];
    view.boxMin = view.boxMax = view.position;
    for (int i = 0; i < 4; ++i) {
        const i32 x = Corners[i][0] * halfWidth, y = Corners[i][1] * halfHeight;
        i32 way[3];
        for (int axis = 0; axis < 3; ++axis) {
            const auto& m = view.cameraMatrix.m;  // its transpose leads back into the world
            way[axis] = (m[0][axis] * x + m[1][axis] * y + m[2][axis] * depth) / One;
        }
        near[i] = {toCoordinate(view.position.x + way[0]), toCoordinate(view.position.y + way[1]), toCoordinate(view.position.z + way[2])};
        const SVec3 far = {toCoordinate(view.position.x + way[0] * reach), toCoordinate(view.position.y + way[1] * reach),
                           toCoordinate(view.position.z + way[2] * reach)};
        view.boxMin = {std::min(view.boxMin.x, far.x), std::min(view.boxMin.y, far.y), std::min(view.boxMin.z, far.z)};
        view.boxMax = {std::max(view.boxMax.x, far.x), std::max(view.boxMax.y, far.y), std::max(view.boxMax.z, far.z)};
    }
    for (int i = 0; i < 4; ++i) view.corners[i] = u8(Plane_FromPoints(view.planes[i], near[i], view.position, near[(i + 1) % 4]) ^ 7);

    const auto& ahead = view.cameraMatrix.m[2];
    ViewPlane& plane = view.nearPlane;
    for (int axis = 0; axis < 3; ++axis) plane.normal[axis] = i16(-ahead[axis]);
    plane.distance = i16(dot(plane.normal, view.position) / 8192 - view.projectionDistance / 4);
    view.nearCorner = u8(signsOf(plane.normal));
    view.farCorner = view.nearCorner ^ 7;
    const auto middle = [&](i32 from, int axis) { return toCoordinate(from + ahead[axis] * (view.projectionDistance / 2) / One); };
    view.centre = {middle(view.position.x, 0), middle(view.position.y, 1), middle(view.position.z, 2)};
}

bool View_SeesBox(const CameraView& view, const SVec3& low, const SVec3& high) {
    if (high.x < view.boxMin.x || high.y < view.boxMin.y || high.z < view.boxMin.z) return false;
    if (low.x > view.boxMax.x || low.y > view.boxMax.y || low.z > view.boxMax.z) return false;
    if (dot(view.nearPlane.normal, cornerOf(low, high, view.nearCorner)) / 8192 > view.nearPlane.distance) return false;
    for (int i = 0; i < 4; ++i)
        if (dot(view.planes[i].normal, cornerOf(low, high, view.corners[i])) / 8192 < view.planes[i].distance) return false;
    return true;
}

void Camera_UpdateViews(GameState& game) {
    for (i32 i = 0; i < game.playerCount; ++i) {
        CameraView& view = game.viewRecords[i];
        Camera_BuildFrustum(view);
        if (const Driver* const driver = i < i32(std::size(game.drivers)) ? game.drivers[i].get() : nullptr) {
            view.shakeX = i16(driver->viewShake[0] * 4 / game.playerCount);
            view.shakeY = i16(driver->viewShake[1] * 4 / game.playerCount);
        }
    }
    NclipMirrorTest = ApTrap_FlipsView;  // the other views' matrices are not mirrored, and their triangles stay as they are
    NclipWinding = ApTrap_FlipsView() ? -1 : 0;
}

GteMatrix Camera_ComposeView(const CameraView& view, const GteMatrix& rotation) {
    u32 words[5];
    static_assert(sizeof words == sizeof rotation);
    std::memcpy(words, &rotation, sizeof words);
    Gte_SetMatrix(gte.rt, view.matrix);
    Matrix_MultiplyStaged(words);
    return gte.rt;
}

GteMatrix Camera_ViewFromDirection(const LVec3& place, bool mirrored, const GteMatrix& rotation) {
    const i64 x = mirrored ? -i64(place.x) : place.x, z = place.z;
    const i32 shift = std::max(0, int(std::bit_width(u64(std::max(std::abs(x), std::abs(z))))) - 14);
    const i32 across = i32(x >> shift), along = i32(z >> shift);
    const i32 distance = Math_LengthFixed(across, 0, along);
    if (!distance) return rotation;
    const i16 sine = i16(across * One / distance), cosine = i16(along * One / distance);
    GteMatrix facing{{{cosine, 0, sine}, {0, One, 0}, {i16(-sine), 0, cosine}}, 0};
    shapeRows(facing);
    u32 words[5];
    std::memcpy(words, &rotation, sizeof words);
    gte.rt = facing;
    Matrix_MultiplyStaged(words);
    return gte.rt;
}
