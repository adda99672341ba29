/*
 * Keeps a camera with fractions for each view and derives precise transforms from it.
 * `PreciseCamera_Update` or `PreciseCamera_Set` records a pose, and `PreciseCamera_BuildMatrix`
 * then makes its matrix, which the queries and registrations need in the same frame.
 * `PreciseCamera_Transform` answers matrix lookups with it, corrected for the object in `context`,
 * while objects with a rotation of their own are put into the matrix table. Precise values are
 * compared with the game's integers, and where they differ too much the integers stay in use.
 */
#include "psx/gte/precise_camera.h"
#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

namespace {

// A precise pose or matrix that differs more than this from the game's integers isn't used.
constexpr double MostPositionError = 4, MostAngleError = 16, MostMatrixError = 24;
constexpr double MostGroundCorrection = 3, LeastGroundSlope = 0.1;
constexpr double MostSmoothing = 2;

struct PreciseCamera {
    bool valid, hasPrevious;
    i16 angles[3], position[3];  // integer pose to which the precise pose belongs
    Vec3d precisePosition, preciseAngles, previousPosition;
    const void* offsetKey;
    Vec3d offset;  // added to the camera's position while `offsetKey` is drawn, so that this object doesn't tremble on the screen

    u32 stamp;         // frame in which `matrix` was built; in other frames `matrix` isn't used
    GteTransform key;  // the game's integer transform to which `matrix` belongs
    Mat3d matrix;      // 4096 = 1.0
};
PreciseCamera cameras[PreciseViews];

// The object being drawn, as `PreciseCamera_Transform` needs it. `scale` is an exponent: 2 means
// that translations are 4 times as large as world units.
struct {
    int scale;
    const void* object;
    bool withHeight;
} context;

struct MovingObject {
    const void *object, *carrier;  // carrier: the object that this one follows; null: none
    Vec3d fraction;
};
constexpr int MostMovingObjects = 128;
MovingObject moving[MostMovingObjects];
int movingCount = 0;

MovingObject* findMoving(const void* object) {
    MovingObject* const end = moving + movingCount;
    MovingObject* const found = std::find_if(moving, end, [object](const MovingObject& one) { return one.object == object; });
    return found == end ? nullptr : found;
}
MovingObject* addMoving(const void* object) {
    if (MovingObject* const known = findMoving(object)) return known;
    // A new entry still holds old contents but already counts, so the caller must overwrite all of
    // it. Null if the table is full; the object then goes without fractions.
    return movingCount < MostMovingObjects ? &moving[movingCount++] : nullptr;
}

PreciseCamera* cameraOf(int view) { return view >= 0 && view < PreciseViews ? &cameras[view] : nullptr; }
PreciseCamera* builtCamera(int view) {
    PreciseCamera* camera = cameraOf(view);
    return camera && camera->stamp == PrecisionCache_MatrixStamp ? camera : nullptr;
}

bool isNear(const Vec3d& a, const Vec3d& b, double most) {
    const Vec3d d = a - b;
    return std::abs(d.x) <= most && std::abs(d.y) <= most && std::abs(d.z) <= most;  // false for NaN, too
}

// Takes the short way round the circle: 4090 and 6 are 12 apart, not 4084.
double angleDistance(double a, double b) { return std::abs(std::remainder(a - b, 4096)); }
bool anglesAreNear(const Vec3d& a, const i16 b[3]) {
    return angleDistance(a.x, b[0]) <= MostAngleError && angleDistance(a.y, b[1]) <= MostAngleError && angleDistance(a.z, b[2]) <= MostAngleError;
}

// Angles as in the game's cameras, with the pitch counted down from 2048.
Vec3d aimAngles(const Vec3d& from, const Vec3d& to, i16 roll) {
    constexpr double Units = 4096 / (2 * std::numbers::pi);
    const Vec3d d = from - to;
    // A level view gives a pitch of 2048, and a camera 100 units along x from its target a yaw of
    // 1024. Two points don't determine the roll, so it comes from the integers.
    return {2048 - std::atan2(d.y, std::hypot(d.x, d.z)) * Units, std::atan2(d.x, d.z) * Units, double(roll)};
}

void restOnGround(Vec3d& position, const PreciseGround* ground) {
    if (!ground) return;
    const Vec3d& n = ground->normal;
    // The height is divided by `n.y`, so a nearly vertical plane would give a wild result. The
    // negation also rejects a zero normal and NaN.
    if (!(std::abs(n.y) > LeastGroundSlope * std::sqrt(Vec3d_Dot(n, n)))) return;
    const Vec3d d = position - ground->point;
    // Solves the plane for y: with normal (1, 4, 0) and 8 units along x from `point`, the height
    // is 2 below `point.y`. A larger step than `MostGroundCorrection` isn't taken, so a camera
    // away from the ground keeps its height.
    const double height = ground->point.y - (n.x * d.x + n.z * d.z) / n.y;
    if (std::abs(height - position.y) <= MostGroundCorrection) position.y = height;
}

// Goes halfway back to the earlier value, but by 2 at most: 11 after 10 gives 10.5, and 20 after 0
// gives 18.
double smooth(double now, double before) { return now + std::clamp((before - now) / 2, -MostSmoothing, MostSmoothing); }
Vec3d smooth(const Vec3d& now, const Vec3d& before) { return {smooth(now.x, before.x), smooth(now.y, before.y), smooth(now.z, before.z)}; }

void setIntegers(PreciseCamera& camera, const i16 angles[3], const i16 position[3]) {
    std::copy_n(angles, 3, camera.angles);
    std::copy_n(position, 3, camera.position);
}

Vec3d positionFor(const PreciseCamera& camera, const void* object, bool withHeight) {
    if (!object) return camera.precisePosition;
    const MovingObject* place = findMoving(object);
    // Follows one carrier only, not a chain. From here on the object counts as its carrier, so it
    // gets the same offset and doesn't shift against it.
    if (place && place->carrier) object = place->carrier, place = findMoving(object);
    // Moving the camera back by the fraction has the same effect on the relative position as
    // moving the object forward by it.
    const Vec3d offset = object == camera.offsetKey ? camera.offset : place ? place->fraction * -1 : Vec3d{};
    return camera.precisePosition + Vec3d{offset.x, withHeight ? offset.y : 0, offset.z};
}

}  // namespace

bool PreciseCamera_Update(int view, const PreciseCameraPose& pose, const i16 angles[3], const i16 position[3]) {
    PreciseCamera* camera = cameraOf(view);
    if (!camera) return false;
    // Cleared first, so that each early return below leaves the pose unusable.
    camera->valid = false;
    if (!Pgeo_Vertices()) return false;

    Vec3d place = pose.position;
    // Comes before the aim, since the pitch depends on the corrected height.
    restOnGround(place, pose.ground);
    const Vec3d aim = aimAngles(place, pose.target, angles[2]);
    if (!isNear(place, Vec3d_From(position), MostPositionError) || !isNear(pose.target, Vec3d_From(pose.integerTarget), MostPositionError)) return false;
    if (!anglesAreNear(aim, angles)) return false;

    const Vec3d smoothed = camera->hasPrevious ? smooth(place, camera->previousPosition) : place;
    // Must precede the assignments to `offsetKey` and `offset`, because `PreciseCamera_Set` resets
    // the key. The aim still belongs to the position before smoothing.
    PreciseCamera_Set(view, aim, smoothed, angles, position);
    camera->previousPosition = smoothed;
    camera->hasPrevious = true;
    camera->offsetKey = pose.followed;
    // Undoes the smoothing for the followed object: added to `smoothed`, this gives `place -
    // pose.followedOffset`. With `place` at 100.5 and an earlier 100, `smoothed` is 100.25 and the
    // offset 0.25 before `followedOffset` is subtracted.
    camera->offset = place - smoothed - pose.followedOffset;
    return true;
}

void PreciseCamera_Set(int view, const Vec3d& preciseAngles, const Vec3d& precisePosition, const i16 angles[3], const i16 position[3]) {
    PreciseCamera* camera = cameraOf(view);
    if (!camera) return;
    // The integers identify the pose: `PreciseCamera_BuildMatrix` accepts it only for exactly
    // these.
    setIntegers(*camera, angles, position);
    camera->preciseAngles = preciseAngles;
    camera->precisePosition = precisePosition;
    camera->offsetKey = nullptr;
    camera->valid = true;
}

void PreciseCamera_Clear(int view) {
    // Also drops the previous position, so the next pose isn't smoothed towards the old place.
    if (PreciseCamera* camera = cameraOf(view)) *camera = {};
}

// The game stretches its matrix to the shape of the screen, so the precise matrix is stretched, too. False: the precise matrix can't be used.
static bool fitRows(Mat3d& matrix, const Mat3d& integer) {
    for (int i = 0; i < 3; i++) {
        Vec3d& row = matrix.row[i];
        // Scales the row to the length that the integer row has along it: (1, 0, 0) against (5120,
        // 3, 0) becomes (5120, 0, 0). This also brings the unit rows to the scale of 4096, and a
        // mirrored row gets a negative factor.
        row = row * (Vec3d_Dot(row, integer.row[i]) / Vec3d_Dot(row, row));
        if (!isNear(row, integer.row[i], MostMatrixError)) return false;
    }
    // An integer row of zeros passes the comparison above but leaves a flat matrix, which is
    // refused here.
    return std::abs(Mat3d_Determinant(matrix)) >= 1e-9;
}

void PreciseCamera_BuildMatrix(int view, const i16 angles[3], const i16 position[3], const GteTransform& matrix) {
    PreciseCamera* camera = cameraOf(view);
    if (!camera || !Pgeo_Vertices() || !camera->valid) return;
    if (!std::equal(angles, angles + 3, camera->angles) || !std::equal(position, position + 3, camera->position)) return;
    // The transpose of a rotation is its inverse, so this turns world directions into the
    // camera's.
    Mat3d precise = Mat3d_Transpose(Mat3d_FromEulerAngles(camera->preciseAngles));
    if (!fitRows(precise, Mat3d_From(matrix.matrix))) return;
    camera->matrix = precise;
    camera->key = matrix;
    camera->stamp = PrecisionCache_MatrixStamp;
    // The same key may have been looked up earlier in this frame, before this matrix existed.
    Pgeo_ForgetLookup();
}

bool PreciseCamera_Position(int view, const void* object, bool withHeight, Vec3d& out) {
    const PreciseCamera* camera = builtCamera(view);
    if (camera) out = positionFor(*camera, object, withHeight);
    return camera != nullptr;
}

bool PreciseCamera_Angles(int view, Vec3d& out) {
    const PreciseCamera* camera = builtCamera(view);
    if (camera) out = camera->preciseAngles;
    return camera != nullptr;
}

// The game's translations are relative to the camera's integer position, so the difference to the precise position is added.
bool PreciseCamera_Transform(const GteTransform& key, PreciseTransform& out) {
    for (int view = 0; view < PreciseViews; view++) {
        const PreciseCamera* camera = builtCamera(view);
        // Compares the nine entries only, as the half-word behind them may differ. The first view
        // that fits wins.
        if (!camera || std::memcmp(camera->key.matrix.m, key.matrix.m, sizeof key.matrix.m) != 0) continue;
        out.matrix = camera->matrix;
        // An equal vector means the camera's own transform, whose translation can be calculated
        // afresh from the precise position. Otherwise an object has added its place, and only the
        // camera's missing fraction is put in.
        if (std::equal(key.vector, key.vector + 3, camera->key.vector)) {
            out.translation = Mat3d_MulVec(camera->matrix, camera->precisePosition) * (-1.0 / 4096);
        } else {
            const Vec3d missing = Vec3d_From(camera->position) - positionFor(*camera, context.object, context.withHeight);
            // With the camera at 100 in integers and 100.25 precisely, `missing` is -0.25; at
            // scale 2 and without rotation, the translation changes by -1.
            out.translation = Vec3d_From(key.vector) + Mat3d_MulVec(camera->matrix, missing) * (std::ldexp(1.0, context.scale) / 4096);
        }
        return true;
    }
    return false;
}

void PreciseObject_SetFraction(const void* object, const Vec3d& fraction) {
    if (MovingObject* const place = addMoving(object)) *place = {object, nullptr, fraction};
}
void PreciseObject_Follow(const void* object, const void* carrier) {
    if (MovingObject* const place = addMoving(object)) *place = {object, carrier, {}};
}
void PreciseObject_Forget(const void* object) {
    // The last entry fills the gap, so the order changes and pointers into the table don't stay
    // good.
    if (MovingObject* const place = findMoving(object)) *place = moving[--movingCount];
}
void PreciseObject_ForgetAll() { movingCount = 0; }

void PreciseContext_Set(int scale, const void* object, bool withHeight) {
    context = {scale, object, withHeight};
    // The context isn't part of the lookup's key, so an equal matrix would otherwise bring back
    // the previous object's translation.
    Pgeo_ForgetLookup();
}
void PreciseContext_Clear() { PreciseContext_Set(0, nullptr, false); }

namespace {

bool objectTranslation(const PreciseCamera& camera, const GteTransform& matrix, const i32 position[3], const void* object, int scale, Vec3d& out) {
    const double factor = std::ldexp(1.0, scale);
    out = Mat3d_MulVec(camera.matrix, Vec3d_From(position) - positionFor(camera, object, true)) * (factor / 4096);
    // The tolerance grows with scale and depth: at scale 0 and a depth of 1000 it is 8 + 2 + 20 =
    // 30 on each axis.
    return isNear(out, Vec3d_From(matrix.vector), 8 * factor + 2 + 0.02 * std::abs(out.z));
}

struct Facing {
    double cosine, sine;
};
bool facingOf(double x, double z, bool mirrored, Facing& out) {
    const double distance = std::hypot(x, z);
    // Closer than one unit, the direction is too uncertain to turn anything by it.
    if (!(distance >= 1)) return false;
    out = {z / distance, mirrored ? -x / distance : x / distance};
    return true;
}

}  // namespace

void PreciseObject_RegisterMatrix(int view, const GteTransform& matrix, const GteMatrix& rotation, const i32 position[3], const void* object, int scale) {
    const PreciseCamera* camera = builtCamera(view);
    PreciseTransform precise;
    if (!camera || !objectTranslation(*camera, matrix, position, object, scale, precise.translation)) return;
    precise.matrix = Mat3d_MulMat(camera->matrix, Mat3d_From(rotation));
    // Both factors have 4096 as 1.0, so one 4096 is taken out again.
    for (Vec3d& row : precise.matrix.row) row = row * (1.0 / 4096);
    PrimKeyCache_Store(matrix, precise);
}

void PreciseObject_RegisterFacingMatrix(int view, const GteTransform& matrix, const i32 position[3], const void* object, int scale, bool mirrored) {
    const PreciseCamera* camera = builtCamera(view);
    PreciseTransform precise;
    if (!camera || !objectTranslation(*camera, matrix, position, object, scale, precise.translation)) return;
    Facing is, was;  // `was`: where the game has already turned the matrix; `is`: the precise direction
    if (!facingOf(precise.translation.x, precise.translation.z, mirrored, is)) return;
    if (!facingOf(matrix.vector[0], matrix.vector[2], mirrored, was)) return;
    // Cosine and sine of the angle from `was` to `is`, by the subtraction formulas. Equal
    // directions give 1 and 0, which leaves the matrix as it is.
    const double cosine = is.cosine * was.cosine + is.sine * was.sine, sine = is.sine * was.cosine - is.cosine * was.sine;
    // The game's matrix already contains the turn to `was`, so only the difference is applied,
    // about the vertical axis.
    precise.matrix = Mat3d_MulMat({{{cosine, 0, sine}, {0, 1, 0}, {-sine, 0, cosine}}}, Mat3d_From(matrix.matrix));
    PrimKeyCache_Store(matrix, precise);
}
