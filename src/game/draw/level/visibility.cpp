/*
 * Walks the level's tree of bounding boxes and links the leaves in sight into the view's render
 * lists. A stack of node numbers drives the walk: a node whose box fails the frustum test is
 * dropped with everything below it, an inner node pushes its children, and a leaf goes to the head
 * of the list for its class. The frustum is the one the geometry unit holds, so the view's camera
 * state must be loaded first, and the lists must have been reset.
 */
#include "game/draw/level/visibility.h"
#include "game/engine/view/player_views.h"

#include "core/ids/geometry.h"
#include "game/draw/leaf_maths.h"
#include "game/draw/level/ground_detail.h"
#include "game/draw/level/view_box.h"
#include "game/draw/level_views.h"
#include "game/engine/game_globals.h"

#include <bitset>

namespace {
constexpr int FarList = 10;

bool isInSight(const CollNode& node) {
    ProjVertex corners[8];
    const ProjVertex* points[8];
    for (int i = 0; i < 8; ++i) {
        corners[i].position = Box_Corner(node.boxMin, node.boxMax, u8(i));
        points[i] = &corners[i];
    }
    return Gte_FrustumCullTest(points, 8).visible();
}

// With three or four views, the leaf's flags choose the render list, whatever the distance.
int classOfKind(const CollNode& leaf) {
    if (leaf.flags & 0x02) return 2;
    if (leaf.flags & 0x20) return 3;
    return leaf.flags & 0x80 ? 0 : 1;
}

class Walk {
public:
    Walk(const LevelMesh& mesh, const ViewLists& visible, int views, RenderListSet& lists)
        : m_mesh(mesh), m_visible(visible), m_lists(lists), m_farDistance(GroundDetail_FarDepth(views)), m_byKind(views > 2) {}

    i32 run() {
        push(0);
        while (m_depth) {
            const u32 number = m_stack[--m_depth];
            // Marking a node before its box is tested means that a second path to it costs
            // nothing. It also keeps a leaf from being linked twice, which could make its link
            // point to itself.
            if (m_seen[number]) continue;
            m_seen[number] = true;
            const CollNode& node = m_mesh.nodes[number];
            if (!isInSight(node)) continue;
            if (node.flags & 1) {
                link(number, node);
                continue;
            }
            for (u16 child : node.inner.child) push(child);
        }
        return m_leaves;
    }

private:
    static constexpr u32 StackSize = 51;
    static constexpr u16 None = 0x8000, Number = 0x3FFF;  // bits of a child word. None: there is no child; Number: the child's index

    void push(u16 child) {
        // The mask keeps the index below 0x4000, the size of m_seen. A child that finds the stack
        // full is left out together with its subtree.
        if (!(child & None) && u32(child & Number) < m_mesh.nodeCount && m_depth < StackSize) m_stack[m_depth++] = child & Number;
    }

    bool isVisible(u32 number) const {  // the top bit of a word belongs to the word's first node
        const u32* const bits = m_visible.nodeBits;
        // Node 33, for example, is read from word 1 with a shift of 30. Without a bit array, every
        // node counts as visible.
        return !bits || bits[number / 32] >> (31 - number % 32) & 1;
    }

    void link(u32 number, const CollNode& leaf) {
        if (!isVisible(number)) return;
        const int kind = m_byKind ? classOfKind(leaf) : LevelNode_Classify(leaf, m_farDistance);
        // Classes map to the odd lists, so class 0 uses list 1 and class 3 uses list 7; the far
        // class has list 10.
        Ptr<void>& head = m_lists.head[kind == FarNodeClass ? FarList : 2 * kind + 1];
        LeafLink& link = m_visible.leafLinks[number];
        link.next.raw = head.raw;
        link.blocks = const_cast<BlockSpan*>(&leaf.leaf.blocks);
        head = &link;
        ++m_leaves;
    }

    const LevelMesh& m_mesh;
    const ViewLists& m_visible;
    RenderListSet& m_lists;
    const i32 m_farDistance;
    const bool m_byKind;
    u32 m_stack[StackSize], m_depth = 0;
    // Two nodes may share a leaf, and a damaged tree may lead back to itself.
    std::bitset<Number + 1> m_seen;
    i32 m_leaves = 0;
};
}  // namespace

i32 Level_WalkVisibility(const LevelMesh& mesh, const ViewLists& visible, int views, RenderListSet& lists) {
    if (!mesh.nodeCount || !visible.leafLinks) return 0;
    return Walk(mesh, visible, views, lists).run();
}
