/*
 * Gives each player's view its place on the screen and turns camera positions and angles into
 * matrices. View_SetupForPlayer chooses the place, and Camera_UpdateViews then builds the matrices
 * and the shake. Camera_BuildView keeps two results: cameraMatrix, a plain turn and move, and
 * matrix, which is also fitted to the shape of the screen. Camera_ComposeView reads the latter, so
 * the view must have been built before. The composing functions leave their product in gte.rt.
 */
#include "game/engine/view/player_views.h"

#include "core/ids/object.h"
#include "core/table.h"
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
#include <cstring>

LevelOptions g_levelOptions;

namespace {
// In a 4:3 picture of 512 x 216 points, a point is 9/16 as wide as it is high.
constexpr i32 PointShape = 9, PointShapeOf = 16;
constexpr i32 One = 4096;

struct ScreenPlace {
    i16 x, y, width, height;
};
constexpr ScreenPlace Full{0, 0, 512, 216};
// Four rows stay free between the halves: 106 + 4 + 106 = 216. The quarters below also leave six
// columns: 253 + 6 + 253 = 512.
constexpr auto Halves = Table_Of<ScreenPlace>({{0, 0, 512, 106}, {0, 110, 512, 106}});
constexpr auto Quarters = Table_Of<ScreenPlace>({{0, 0, 253, 106}, {259, 0, 253, 106}, {0, 110, 253, 106}, {259, 110, 253, 106}});
constexpr i32 NearProjection = 256, FarProjection = 128;
constexpr u32 ViewMode = 0x30004, HalfViewMode = 0x30008;

// Three players use the quarters too. Null means that the player has no place in this layout.
const ScreenPlace* placeOf(i32 player, i32 playerCount) {
    if (player < 0) return nullptr;
    if (playerCount <= 1) return player == 0 ? &Full : nullptr;
    if (playerCount == 2) return player < 2 ? &Halves[player] : nullptr;
    return player < 4 ? &Quarters[player] : nullptr;
}

// A row yields one axis of the picture, so scaling it stretches the picture along that axis only.
void scaleRow(GteMatrix& matrix, int row, i32 factor, i32 of) {
    for (i16& entry : matrix.m[row]) entry = i16(entry * factor / of);
}

void shapeRows(GteMatrix& matrix) {
    // A factor of 2048 keeps the width. The next line turns an entry of 4096 in the height row
    // into 2304.
    scaleRow(matrix, 0, Widescreen_Factor2048(), 2048);
    scaleRow(matrix, 1, PointShape, PointShapeOf);
}

}  // namespace

void View_SetupForPlayer(CameraView& view, i32 player, i32 playerCount) {
    view.depthScale[0] = 7281;
    view.depthScale[1] = One;
    view.fade = view.fadeTarget = One;
    view.fadeStep = 136;
    view.number = u8(player);
    const ScreenPlace* const place = placeOf(player, playerCount);
    // Fades, depth scale and number are already set; a view without a place keeps its old area,
    // projection and mode.
    if (!place) return;
    view.x = place->x;
    view.y = place->y;
    view.width = place->width;
    view.height = place->height;
    // A quarter is about half as wide as the screen, so half the distance keeps nearly the same
    // angle of view: 512 / 256 is 2, and 253 / 128 is about 1.98. Two players have full-width
    // views and keep 256.
    view.projectionDistance = view.projectionDistanceCopy = playerCount > 2 ? FarProjection : NearProjection;
    view.modeWord = playerCount == 2 ? HalfViewMode : ViewMode;
}

void Views_ResetSinglePlayer() {
    for (CameraView& view : Game().viewRecords) {
        // The setup for player 0 would number all views 0, so the old number is put back.
        const u8 number = view.number;
        View_SetupForPlayer(view, 0, 1);
        view.number = number;
    }
    for (const Ptr<Driver>& driver : Game().drivers)
        if (driver && driver->kartInstance) driver->kartInstance->flags |= ids::InstanceFlag::Hidden;
}

void Gte_SetScreenFromView(const CameraView& view) {
    // The centre is in 16.16 fixed point: a width of 512 gives 256 * 65536. The shake moves it by
    // whole points.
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
    // `plain` places the camera in the world; its inverse takes world points into the view. This
    // must come before any scaling, since Matrix_InvertRigid needs a pure rotation.
    Matrix_InvertRigid(view.cameraMatrix, plain);

    // Shape and mirroring go into a separate matrix, so that view.cameraMatrix stays free of them.
    GteTransform drawn{};
    std::memcpy(drawn.matrix.m, view.cameraMatrix.m, sizeof drawn.matrix.m);
    shapeRows(drawn.matrix);
    const bool isFirst = &view == &Game().viewRecords[0];  // the traps mirror only the first view's picture
    const i32 side = isFirst && ApTrap_Runs(ids::Trap::MirrorMode) ? -1 : 1, height = isFirst && ApTrap_Runs(ids::Trap::UpsideDown) ? -1 : 1;
    scaleRow(drawn.matrix, 0, side, 1);
    scaleRow(drawn.matrix, 1, height, 1);
    const LVec3& t = view.cameraMatrix.t;
    // The move needs the same factors as the rows, or objects would shift against their own shape.
    // A t.y of 1600 becomes 900, or -900 when upside down.
    view.matrix.t = {t.x * Widescreen_Factor2048() / 2048 * side, t.y * PointShape / PointShapeOf * height, t.z};
    std::memcpy(view.matrix.m, drawn.matrix.m, sizeof view.matrix.m);
    std::memcpy(drawn.vector, &view.matrix.t, sizeof drawn.vector);
    PreciseCamera_BuildMatrix(view.number, &view.angles.x, &view.position.x, drawn);
}

void Camera_UpdateViews(GameState& game) {
    for (i32 i = 0; i < game.playerCount; ++i) {
        CameraView& view = game.viewRecords[i];
        Camera_BuildView(view);
        // A view without a driver keeps its last shake.
        if (const Driver* const driver = i < i32(std::size(game.drivers)) ? game.drivers[i].get() : nullptr) {
            // Smaller views shake less: a driver's shake of 3 moves the picture by 12 points for
            // one player, 6 for two and 3 for four.
            view.shakeX = i16(driver->viewShake[0] * 4 / game.playerCount);
            view.shakeY = i16(driver->viewShake[1] * 4 / game.playerCount);
        }
    }
    // traps mirror only the first view, so during these traps the geometry unit checks whether the matrix in use is mirrored
    NclipMirrorTest = ApTrap_FlipsView;
    NclipWinding = ApTrap_FlipsView() ? -1 : 0;
}

// Applies `rotation` first and the view second. Whatever was staged in gte.rt is lost.
GteMatrix Camera_ComposeView(const CameraView& view, const GteMatrix& rotation) {
    u32 words[5];
    static_assert(sizeof words == sizeof rotation);
    std::memcpy(words, &rotation, sizeof words);
    Gte_SetMatrix(gte.rt, view.matrix);
    Matrix_MultiplyStaged(words);
    return gte.rt;
}

// Turns an object about the upright axis so that its z axis points from `place` back to the
// origin. The height of `place` doesn't count, and `rotation` is applied before this turn.
GteMatrix Camera_ViewFromDirection(const LVec3& place, bool mirrored, const GteMatrix& rotation) {
    const i64 x = mirrored ? -i64(place.x) : place.x, z = place.z;
    // Brings the larger part down to 14 bits, so that the products below fit into 32 bits while
    // the direction stays nearly the same: 100000 has 17 bits, and a shift by 3 makes it 12500.
    const i32 shift = std::max(0, int(std::bit_width(u64(std::max(std::abs(x), std::abs(z))))) - 14);
    const i32 across = i32(x >> shift), along = i32(z >> shift);
    const i32 distance = Math_LengthFixed(across, 0, along);
    // Straight above or below, or at the origin, there is no direction to face; gte.rt isn't
    // touched then.
    if (!distance) return rotation;
    // For across = 3000 and along = 4000 the distance is 5000, which gives a sine of 2457 and a
    // cosine of 3276.
    const i16 sine = i16(across * One / distance), cosine = i16(along * One / distance);
    GteMatrix facing{{{cosine, 0, i16(-sine)}, {0, -One, 0}, {i16(-sine), 0, i16(-cosine)}}, 0};  // upright: in a view, y points down
    shapeRows(facing);
    u32 words[5];
    std::memcpy(words, &rotation, sizeof words);
    gte.rt = facing;
    Matrix_MultiplyStaged(words);
    return gte.rt;
}
