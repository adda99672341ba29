/*
 * Builds the cube for the item boxes in memory and gives it the size of the level's own crates.
 * The first `ApBox_PrepareModel` allocates one `BoxModel`, fills it as an untextured cube and then
 * tries to switch it to the painted picture; if the upload fails, the plain cube remains. Later
 * calls use the same model again and set just its scale. The colours share vertices and drawing
 * commands and differ in their texture layouts.
 */
#include "ap/content/box_model.h"

#include "ap/content/box_art.h"
#include "ap/content/model_reader.h"
#include "core/fatal.h"
#include "core/ids/model.h"
#include "core/log.h"
#include "core/publisher_settings.h"
#include "game/draw/extra_pictures.h"
#include "game/engine/game_state.h"
#include "psx/console_space.h"
#include "psx/gpu/draw_splits.h"

#include <algorithm>
#include <memory>

using namespace ids;

namespace {
constexpr int Sides = 6, PanelsPerSide = 5, Corners = 6;  // panels: the face and four boards; Corners: three for each of a panel's two triangles
constexpr int Vertices = Sides * PanelsPerSide * Corners;
// The cube reaches from 32 to 224, which lies evenly around 128 and fits into a byte.
constexpr int Low = 32, Extent = 192, Middle = 128;  // lowest coordinate, edge length and middle of the cube; the model stores coordinates as bytes
constexpr int Layouts = 6;  // texture layouts: for the two triangles of the face, of the boards above and below the face, and of the boards at its sides

// `vertices` must directly follow `frame`, because the frame finds them at the offset
// `sizeof(ModelFrame)`. The two additional words in each command list are the first word and the
// end mark.
struct BoxModel {
    ModelRecord record[BoxArt::Colours];
    ModelLod lod[BoxArt::Colours];
    ModelFrame frame;
    u8 vertices[3 * Vertices];
    u32 painted[Vertices + 2], bare[Vertices + 2];  // bare: drawing commands without textures, in case the box's picture can't be loaded
    u32 paintedColours[Sides], bareColours[Sides];
    TextureLayout layouts[BoxArt::Colours][Layouts];
    ConsolePtr<TextureLayout> tables[BoxArt::Colours][Layouts];
};
BoxModel* s_model;
bool s_isPainted;

struct Point {
    u8 x, y, z;  // 0: low end of the axis, 1: high end
};
// Corners of each side: upper left, upper right, lower left, lower right, seen from outside. The fifth side is the lid.
constexpr Point SideCorners[Sides][4] = {{{1, 1, 0}, {0, 1, 0}, {1, 0, 0}, {0, 0, 0}}, {{1, 1, 1}, {1, 1, 0}, {1, 0, 1}, {1, 0, 0}},
                                         {{0, 1, 1}, {1, 1, 1}, {0, 0, 1}, {1, 0, 1}}, {{0, 1, 0}, {0, 1, 1}, {0, 0, 0}, {0, 0, 1}},
                                         {{1, 1, 1}, {0, 1, 1}, {1, 1, 0}, {0, 1, 0}}, {{0, 0, 1}, {1, 0, 1}, {0, 0, 0}, {1, 0, 0}}};
// One shade for each side, in the order of `SideCorners`: the lid is the brightest and the
// underside the darkest. They are greys, so they darken the picture without changing its hue.
constexpr u32 PaintedColours[Sides] = {0x787878, 0x686868, 0x606060, 0x686868, 0x888888, 0x404040};
constexpr u32 BareColours[Sides] = {0x4090D0, 0x285888, 0x3878B0, 0x4C9CE0, 0x60B8F0, 0x1C4068};

struct Panel {
    i32 left, top, right, bottom;  // in eighths of the side
    u32 texture;                   // number of the texture layout for the panel's first triangle, from 1; the second triangle has the next one
};
// The face takes the middle six eighths. The boards above and below it have the full width, and
// the side boards fit between them, so no panels overlap.
constexpr Panel Panels[PanelsPerSide] = {{1, 1, 7, 7, 1}, {0, 0, 8, 1, 3}, {0, 7, 8, 8, 3}, {0, 1, 1, 7, 5}, {7, 1, 8, 7, 5}};

// Interpolates one coordinate between the four corners of a side, in eighths. On the first side, 1
// across and 1 down give x = 32 + 192 * 56 / 64 = 200, the same for y, and z = 32.
u8 stepAt(u8 Point::*axis, const Point (&corner)[4], i32 across, i32 down) {
    const i32 top = corner[0].*axis * (8 - across) + corner[1].*axis * across, bottom = corner[2].*axis * (8 - across) + corner[3].*axis * across;
    return u8(Low + Extent * (top * (8 - down) + bottom * down) / 64);
}

void build(BoxModel& m) {
    constexpr u32 FirstWord = 6;
    u8* vertex = m.vertices;
    u32 *painted = m.painted, *bare = m.bare;
    *painted++ = *bare++ = FirstWord;
    for (u32 side = 0; side < Sides; ++side)
        for (const Panel& panel : Panels) {
            const i32 across[] = {panel.left, panel.right, panel.left, panel.right}, down[] = {panel.top, panel.top, panel.bottom, panel.bottom};
            // The two triangles share the edge from upper right to lower left. `paint` lists its
            // texture corners in the same order, so a change here needs one there.
            constexpr int Order[Corners] = {0, 1, 2, 1, 3, 2};
            for (u32 i = 0; i < Corners; ++i) {
                for (u8 Point::*const axis : {&Point::x, &Point::y, &Point::z}) *vertex++ = stepAt(axis, SideCorners[side], across[Order[i]], down[Order[i]]);
                // Corners 0 and 3 start a new strip, which keeps the two triangles of a panel
                // separate.
                const u32 bits = ModelCommand::TestBackface | (i % 3 ? 0 : ModelCommand::NewStrip);
                *painted++ = ModelCommand::make(bits, 1 + i, side, panel.texture + i / 3);
                *bare++ = ModelCommand::make(bits, 1 + i, side, 0);
            }
        }
    *painted = *bare = ModelCommand::End;
    // This origin moves the stored range 32 to 224 to -96 to 96, so the box is centred on its
    // position.
    m.frame = {.origin = {-Middle, -Middle, -Middle}, .spare = {}, .verticesAt = sizeof(ModelFrame)};
    std::ranges::copy(PaintedColours, m.paintedColours);
    std::ranges::copy(BareColours, m.bareColours);
    for (int i = 0; i < BoxArt::Colours; ++i) {
        constexpr u16 Everywhere = 0x7FFF;
        ModelLod& lod = m.lod[i];
        std::copy_n("apbox", 6, lod.name);
        std::copy_n("apbox", 6, m.record[i].name);
        lod.maxDistance = Everywhere;
        // The model starts out without textures, so it can be drawn even if `paint` fails.
        lod.commands = m.bare;
        lod.frame = &m.frame;
        lod.colours = m.bareColours;
        // The boxes of all colours carry the weapon crate's id, so the id doesn't tell them apart.
        m.record[i].id = Model::WeaponCrate;
        m.record[i].lodCount = 1;
        m.record[i].lods = &lod;
    }
}

struct Rect {
    int x, y, width, height;
};
TextureLayout layoutOf(const TextureLayout& page, const Rect& rect, const int (&corner)[3], bool isTurned) {
    TextureLayout out = page;
    u8* const u[] = {&out.u0, &out.u1, &out.u2, &out.u3};
    u8* const v[] = {&out.v0, &out.v1, &out.v2, &out.v3};
    for (int i = 0; i < 4; ++i) {
        // A corner's low bit means right and its high bit means bottom; turning swaps the two,
        // which lets the same board picture run down the sides. Corner 1 of a 16 by 16 board at
        // (0, 0) is (15, 0), or (0, 15) when turned. The fourth pair repeats the third, as the
        // panels are drawn as triangles.
        const int at = corner[std::min(i, 2)], across = isTurned ? at / 2 : at % 2, down = isTurned ? at % 2 : at / 2;
        *u[i] = u8(rect.x + across * (rect.width - 1));
        *v[i] = u8(rect.y + down * (rect.height - 1));
    }
    return out;
}

bool paint(BoxModel& m) {
    constexpr VramRect Place = {0, 256, BoxArt::Width, BoxArt::Height};  // place in the renderer's extra page
    constexpr int First[3] = {0, 1, 2}, Second[3] = {1, 3, 2};
    const auto picture = std::make_unique<BoxPicture>();
    BoxArt_Paint(*picture);
    // Returns before anything in the model was changed, so the colours keep their untextured
    // commands.
    if (!Gpu_LoadExtraPicture(Place, picture->data())) return false;
    const TextureLayout page = ExtraPicture_Icon(Place).layout;
    for (int colour = 0; colour < BoxArt::Colours; ++colour) {
        // Must place the tiles as `paintTile` does. Positions stay below 240 across and 128 down,
        // so they fit into the bytes of a layout.
        const int x = colour % BoxArt::Columns * BoxArt::TileWidth, y = colour / BoxArt::Columns * BoxArt::TileHeight;
        const Rect face = {x + BoxArt::Border, y, BoxArt::Face, BoxArt::Face}, board = {x, y, BoxArt::Border, BoxArt::Border};
        const TextureLayout layouts[Layouts] = {layoutOf(page, face, First, false),   layoutOf(page, face, Second, false), layoutOf(page, board, First, false),
                                                layoutOf(page, board, Second, false), layoutOf(page, board, First, true),  layoutOf(page, board, Second, true)};
        for (int i = 0; i < Layouts; ++i) {
            m.layouts[colour][i] = layouts[i];
            m.tables[colour][i] = &m.layouts[colour][i];
        }
        ModelLod& lod = m.lod[colour];
        lod.commands = m.painted;
        lod.colours = m.paintedColours;
        lod.textures = m.tables[colour];
    }
    return true;
}

struct SizeSource {
    const char* name;
    i32 model;
};
constexpr SizeSource SizeSources[] = {{"item", Model::WeaponCrate}, {"time", Model::TimeCrate1}};

// Takes the first crate in `SizeSources` that the level has and that can be measured. If there is
// none, the box gets a fixed scale.
i16 measureScale(const GameState& game) {
    constexpr i32 Usual = 0x910;
    static bool told[std::size(SizeSources)];
    for (std::size_t i = 0; i < std::size(SizeSources); ++i) {
        const ModelRecord* const crate = game.modelTable[SizeSources[i].model];
        i16 origin[3];
        i32 extent;
        if (!crate || !Model_LargestSpan(*crate, origin, extent) || crate->lods->scale[0] <= 0) continue;
        // The box's edge of 192 units shall become as long as the crate's largest span. A crate
        // with extent 240 and scale 4096 gives 240 * 4096 / 192 = 5120.
        const i32 scale = crate->lods->scale[0], found = extent * scale / Extent;
        ModelHeights heights;
        Model_GroundOffsets(*crate, heights);
        if (!told[i])
            ApLog_Print(
                "[AP BOX] size source %s crate: scale 0x%x, extent %d -> box scale 0x%x; its own local Y is [%d, %d] world units about its origin, height "
                "%d, base lift %d\n",
                SizeSources[i].name, u32(scale), extent, u32(found), -heights.lift, heights.top, heights.height, heights.lift);
        told[i] = true;
        // A scale is stored in 16 bits with a sign, so larger results are capped.
        return i16(std::min(found, 0x7FFF));
    }
    return Usual;
}

void tellSize(const ModelRecord& box) {
    ModelHeights heights{};
    Model_GroundOffsets(box, heights);
    ApLog_Print("[AP BOX] model built, scale 0x%x, local Y [%d, %d] world units about its origin, height %d, spawn lift +%d\n", u32(box.lods->scale[0]),
                -heights.lift, heights.top, heights.height, heights.lift);
}

BoxModel& boxModel() {
    if (s_model) return *s_model;
    s_model = static_cast<BoxModel*>(Arena_Alloc(sizeof(BoxModel)));
    if (!s_model) Native_Fatal((std::string(Publisher::GameName) + " - Archipelago").c_str(), "Could not allocate the Archipelago box model.");
    build(*s_model);
    s_isPainted = paint(*s_model);
    if (!s_isPainted) ApLog_WriteLine("[AP BOX] box atlas upload failed; keeping the fallback cube\n");
    return *s_model;
}
}  // namespace

ModelRecord* ApBox_PrepareModel(const GameState& game, BoxColour colour) {
    // Must be asked before `boxModel`, which sets `s_model`.
    const bool isNew = !s_model;
    BoxModel& model = boxModel();
    // Measured again at each call, because the crates in the model table can differ between
    // levels. The records are shared, so boxes that were prepared earlier get the new scale, too.
    const i16 scale = measureScale(game);
    for (ModelLod& lod : model.lod) std::ranges::fill(lod.scale, scale);
    // Comes after the scale was set, since the reported heights depend on it.
    if (isNew) tellSize(model.record[0]);
    return &model.record[int(colour)];
}

i32 ApBox_CrateBaseLift(const ModelRecord& model) {
    ModelHeights heights;
    // `heights` is read only if the measurement succeeded; otherwise the lift is 0.
    return Model_GroundOffsets(model, heights) ? heights.lift : 0;
}
