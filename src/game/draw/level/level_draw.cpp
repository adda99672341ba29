/*
 * Draws the render lists of one to four views into one shared packet arena, from the highest list
 * number down to list 0. Each step runs for all views before the next step starts. Steps that walk
 * leaves may put blocks near the camera into the view's NearBlocks, which the following near step
 * draws. Records for the near plane pile up in each view's clip buffer, with the write position
 * kept in savedCursor between steps, and a last pass per view cuts and draws them.
 * RenderList_Reset has to prepare the lists before they are filled.
 */
#include "game/draw/level/level_draw.h"
#include "game/engine/view/player_views.h"

#include "core/dev_dump.h"
#include "core/ids/geometry.h"
#include "game/draw/level/block_lists.h"
#include "game/draw/level/near_list.h"
#include "game/draw/level/visibility.h"
#include "game/draw/level_views.h"
#include "game/engine/game_globals.h"
#include "game/engine/view/view_setup.h"
#include "psx/gpu/range_marks.h"

#include <algorithm>
#include <span>

namespace {
// Orders of a quad's corners, for `Quad_CornerOrder`. Each corner has a byte, the first corner the highest one: 8 x an index into the quad's four points, and
// bits of QuadOrder.
constexpr u32 CornerOrders[24] = {0x18100800, 0x80900818, 0x00081018, 0x98881000, 0x98081000, 0x00881018, 0x80100818, 0x18900800,
                                  0x10081898, 0x88881810, 0x18180810, 0x90980888, 0x90180888, 0x18980810, 0x88081810, 0x10881898,
                                  0x08181090, 0x98981008, 0x10101808, 0x88901898, 0x88101898, 0x10901808, 0x98181008, 0x08981090};

enum class Drawer { Far, Blocks, Near, Translucent, TranslucentNear, SecondPass };
struct ListStep {
    u8 list;
    Drawer drawer;
    const SplitFamily* family;
};
using namespace split_families;
// The order matters: a near step comes directly after the step that collects its blocks, and uses
// the same split family. List 7 collects for list 6, for example, both with Halves. A null family
// is allowed only for drawers that don't read it.
constexpr ListStep FewViews[] = {{10, Drawer::Far, nullptr},   {9, Drawer::Translucent, nullptr}, {8, Drawer::TranslucentNear, nullptr},
                                 {7, Drawer::Blocks, &Halves}, {6, Drawer::Near, &Halves},        {5, Drawer::Blocks, &Mixed},
                                 {4, Drawer::Near, &Mixed},    {3, Drawer::Blocks, &Plain},       {2, Drawer::Near, &Plain},
                                 {1, Drawer::Blocks, &Fine},   {0, Drawer::Near, &Fine}};
constexpr ListStep ManyViews[] = {
    {7, Drawer::Blocks, &Fine},       {6, Drawer::Near, &Fine},  {5, Drawer::Translucent, nullptr},    {4, Drawer::TranslucentNear, nullptr},
    {3, Drawer::SecondPass, nullptr}, {2, Drawer::Near, &Plain}, {1, Drawer::Blocks, &MixedManyViews}, {0, Drawer::Near, &MixedManyViews}};

// Packet memory to leave for the other views, in bytes; `lastLists`: while lists 0 and 1 are drawn.
struct Reserve {
    u32 lists, lastLists, nearPass;
};
// Indexed by the number of views minus one; a single view has nobody to leave memory for. The near
// pass leaves 3328 bytes for each other view, so 3 x 3328 = 9984 with four views.
constexpr Reserve Reserves[4] = {{0, 0, 0}, {3328, 3328, 3328}, {4160, 5824, 6656}, {7488, 9152, 9984}};

struct Frame {
    const LevelFrame& level;
    int views;
    std::span<const ListStep> lists;
    const Reserve& reserve;
};

LevelPass passFor(const Frame& frame, int view, u32 reserve) {
    const LevelFrame& level = frame.level;
    return {level.views[view], *level.mesh, *level.arena, level.quadBits[view], reserve, Render_NearBlocks()[view], level.translucentTexture};
}

bool draw(const LevelPass& pass, const ListStep& step, const void* head) {
    // For the near steps, head points to the NearBlocks object instead of leaves, so this pointer
    // must not be followed there. Their drawers don't receive it.
    const LeafLink* const leaves = static_cast<const LeafLink*>(head);
    switch (step.drawer) {
    case Drawer::Far: return LevelList_DrawKind10(pass, leaves);
    case Drawer::Blocks: return LevelMesh_DrawBlockList(pass, leaves, *step.family);
    case Drawer::Translucent: return LevelMesh_DrawTranslucentBlockList(pass, leaves);
    case Drawer::SecondPass: return LevelList_DrawSecondPass(pass, leaves);
    case Drawer::Near: return LevelDraw_DetailBlocks(pass, *step.family);
    case Drawer::TranslucentNear: return LevelDraw_TranslucentBlocks(pass);
    }
    return false;
}

// The base stays at the start of the view's buffer while the cursor resumes where this view
// stopped, so the near pass finds the records of all steps in one run.
void useNearRecords(int view, Ptr<u32> cursor) {
    LevelScratch& scratch = Scratch().level;
    scratch.nearRecordBase = Game().clipBuffer[view];
    scratch.nearRecordCursor = cursor;
}

// Marks the packets that are written while this object exists.
class WrittenRange {
public:
    WrittenRange(const PrimArena& arena, int list) : m_arena(arena), m_first(arena.cursor), m_list(list) {}
    ~WrittenRange() { DevDump_TagRange(m_first, m_arena.cursor, m_list); }
    void markTranslucent() const { RangeMark_AddDepthReadOnly(m_first, m_arena.cursor.get()); }

private:
    const PrimArena& m_arena;
    const u32* m_first;
    int m_list;
};

bool drawList(const Frame& frame, int view, const ListStep& step) {
    const void* const head = frame.level.lists[view].head[step.list];
    NearBlocks& nearBlocks = Render_NearBlocks()[view];
    if (!head) {
        nearBlocks.block[0] = nullptr;  // otherwise the next list would draw the near blocks of an earlier one
        return true;
    }
    // RenderList_Reset gives every near step a head, so an empty first entry is what shows that
    // there is nothing to draw.
    if (head == &nearBlocks && !nearBlocks.block[0]) return true;

    LevelScratch& scratch = Scratch().level;
    // The previous call usually drew another view, so camera and record pointers are loaded anew
    // each time.
    Camera_LoadViewState(frame.level.views[view]);
    useNearRecords(view, scratch.savedCursor[view]);
    const WrittenRange written(*frame.level.arena, step.list);
    const bool hadSpace = draw(passFor(frame, view, step.list < 2 ? frame.reserve.lastLists : frame.reserve.lists), step, head);
    // Has to follow the drawing, because the range ends at the arena's current cursor.
    if (step.drawer == Drawer::Translucent || step.drawer == Drawer::TranslucentNear) written.markTranslucent();
    scratch.savedCursor[view] = scratch.nearRecordCursor;
    return hadSpace;
}

bool drawNearPass(const Frame& frame, int view) {
    constexpr int NearPassList = 11;  // number of this pass in the developers' dump
    useNearRecords(view, Scratch().level.savedCursor[view]);
    const WrittenRange written(*frame.level.arena, NearPassList);
    return NearList_Draw(passFor(frame, view, frame.reserve.nearPass));
}

// Only the views in use need their bits; the other entries of quadBits may be null.
bool isComplete(const Frame& frame) {
    const LevelFrame& level = frame.level;
    return level.mesh && level.mesh->blockCount && std::all_of(level.quadBits, level.quadBits + frame.views, [](const u32* bits) { return bits != nullptr; });
}

// When the packet memory is full, the rest of the level is missing.
void drawFrame(const Frame& frame) {
    if (!isComplete(frame)) return;
    LevelScratch& scratch = Scratch().level;
    std::copy(std::begin(CornerOrders), std::end(CornerOrders), scratch.cornerOrders);
    for (int view = 0; view < frame.views; ++view) scratch.savedCursor[view] = Game().clipBuffer[view];
    // With the views in the inner loop, a full arena costs the later lists in all views, not one
    // view its whole level. The early return also skips the near pass; its leftover records do no
    // harm, as the next frame rewinds the cursors.
    for (const ListStep& step : frame.lists)
        for (int view = 0; view < frame.views; ++view)
            if (!drawList(frame, view, step)) return;
    for (int view = 0; view < frame.views; ++view)
        if (!drawNearPass(frame, view)) return;
}
}  // namespace

// `views` must be at least 1, since it also selects the entry of Reserves.
void LevelDraw_Frame(const LevelFrame& frame, int views) {
    drawFrame({frame, views, views > 2 ? std::span<const ListStep>(ManyViews) : FewViews, Reserves[views - 1]});
}

void RenderList_Reset(RenderListSet* lists, int views) {
    const int lastNearList = views > 2 ? 6 : 8;
    for (int view = 0; view < views; ++view) {
        NearBlocks& nearBlocks = Render_NearBlocks()[view];
        lists[view] = {};
        // The even lists up to lastNearList are the near steps. The odd ones, and list 10 with few
        // views, stay null until leaves are put in.
        for (int list = 0; list <= lastNearList; list += 2) lists[view].head[list] = &nearBlocks;
        nearBlocks.block[0] = nullptr;
    }
}
