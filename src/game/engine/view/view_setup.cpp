/*
 * Copies views and instances into the registers of the geometry unit and into the scratchpad, and
 * decodes packed words of models and level blocks. Gte_LoadViewRotation suits positions that are
 * already relative to the camera, while Camera_LoadViewState also loads the translation and keeps
 * a copy of the view in `viewStore`. The registers are shared, so each load replaces what an
 * earlier one left there.
 */
#include "game/engine/view/view_setup.h"
#include "core/ids/geometry.h"
#include "game/engine/game_globals.h"
#include "game/engine/view/player_views.h"
#include <cstring>

namespace {

// LitColours: number of the scratchpad's word where a table of lit colours would begin; nothing writes such a table
constexpr int LitColours = 80, LitColourMask = 127;

u32 colourAt(const u32* colours, bool lit, u32 index) {
    index &= LitColourMask;
    return lit ? Scratch().words[LitColours + index] : colours[index];
}

}  // namespace

void Gte_SetMatrix(GteMatrix& registers, const Matrix& matrix) {
    std::memcpy(registers.m, matrix.m, sizeof registers.m);
    // The last element is a signed 16-bit value in a 32-bit register, so the upper half has to
    // repeat its sign: -5 needs 0xFFFF there.
    registers.upper = matrix.m[2][2] < 0 ? 0xFFFF : 0;
}

void Gte_SetLightMatrix(const Matrix& matrix) { Gte_SetMatrix(gte.llm, matrix); }

void Gte_LoadViewRotation(const CameraView& view) {
    Gte_SetMatrix(gte.rt, view.matrix);
    for (i32& part : gte.tr) part = 0;
    Gte_SetScreenFromView(view);
}

void Camera_LoadViewState(const CameraView& view) {
    // The unit's division overflows once the projection distance reaches twice the depth. For a
    // distance of 320, a depth of 160 overflows and 161 is the first that doesn't.
    const i32 nearDepth = (view.projectionDistance >> 1) + 1;
    viewStore = {view.matrix, view.projectionDistance, view.width / 2 + 8, view.height / 2 + 8, nearDepth};
    Gte_SetMatrix(gte.rt, view.matrix);
    gte.tr[0] = view.matrix.t.x;
    gte.tr[1] = view.matrix.t.y;
    gte.tr[2] = view.matrix.t.z;
    Gte_SetScreenFromView(view);

    LevelScratch& scratch = Scratch().level;
    // The casts to 16 bits keep a negative x from overwriting the y in the upper half.
    scratch.fadeCentreX = i32(u16(view.fadeCentre.x) | u32(u16(view.fadeCentre.y)) << 16);
    scratch.fadeCentreZ = view.fadeCentre.z;
    scratch.nearFlagDepth = nearDepth;
    scratch.screenLimit = u16(view.width) | u32(u16(view.height)) << 16;
}

i32 Gte_LoadInstanceLighting(const Instance& instance, const InstanceView& view, const SVec3& camera) {
    Gte_SetMatrix(gte.lcm, instance.matrix);
    std::memcpy(&gte.llm, view.rotation, sizeof gte.llm);
    gte.tr[0] = (instance.matrix.t.x - camera.x) * 4;
    gte.tr[1] = (instance.matrix.t.y - camera.y) * 4;
    gte.tr[2] = (instance.matrix.t.z - camera.z) * 4;
    return (instance.splitHeight - camera.y) * 4;
}

u32 Model_ColourWord(const u32* colours, u32 command) { return colourAt(colours, command & ModelCommand::LitColours, command >> 9); }

// Bits 9 to 15 number the colour of the first two corners, bits 2 to 8 that of the third. 0x0A0C
// thus gives colour 5 twice and then colour 3.
void Model_LoadColourPair(u32 corners[3], const u32* colours, u32 command) {
    corners[0] = corners[1] = colourAt(colours, command & 1, command >> 9);
    corners[2] = colourAt(colours, command & 2, command >> 2);
}

u32 Quad_CornerOrder(VertexBlock& block, int quad, u8 points[4]) {
    // Vertex numbers of each quad. A byte of `order` is 8 x an index into the quad's row.
    static constexpr u8 Points[4][4] = {{6, 5, 4, 0}, {7, 6, 1, 4}, {8, 2, 6, 5}, {3, 8, 7, 6}};
    LevelScratch& scratch = Scratch().level;
    // Each quad has 5 bits of the flags, beginning at bit 8; quad 2 uses bits 18 to 22.
    const u32 order = scratch.cornerOrders[scratch.blockFlags >> (8 + 5 * quad) & 31];
    block.quarterWord = u32(quad) * 4;
    scratch.quadOrient = order;
    // The highest byte belongs to the first point. A byte of 16 is index 2, which for quad 0 means
    // vertex 4.
    for (int i = 0; i < 4; i++) points[i] = Points[quad][(order >> (24 - 8 * i) & 31) / 8];
    return order;
}
