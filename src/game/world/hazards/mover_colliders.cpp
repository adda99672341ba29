/*
 * Makes the colliders of moving objects follow their owners. `MoverColliders_Gather` copies them
 * once from the leaves of the level's collision tree into a leaf of its own, together with ground
 * for the platforms. `MoverColliders_Follow` then moves the copies of one mover to its current
 * matrix and carries or pushes karts, and `MoverColliders_Offer` lets a collision search test the
 * leaf. The other functions tell from an address whether a collider or a piece of ground belongs
 * to these copies.
 */
#include "game/world/hazards/mover_colliders.h"
#include "core/ids/object.h"
#include "game/engine/game_globals.h"
#include "game/engine/geom_lib.h"
#include "game/engine/mempack.h"
#include "game/engine/transform.h"
#include "game/world/hazards/mover_effects.h"
#include "game/world/hazards/platforms.h"
#include "game/world/kart/kart_move.h"

#include <algorithm>
#include <cstring>
#include <span>
#include <utility>
#include <vector>

struct MoverPart {
    i16 index;     // InstanceDef::moverIndex
    SVec3 centre;  // centre of the collider in the axes of the object that owns the collider
    i32 deck;      // index in MoverColliders::decks, -1: no ground on top
};
struct MoverColliders {
    i32 count;
    Ptr<MoverPart> parts;  // sorted by MoverPart::index; each part belongs to the collider at the same position in `leaf`
    CollNode leaf;         // the movers' colliders, and the ground on top; `Coll_SearchBspTree` tests this leaf after those of the level's tree
    LevelMesh decks;       // ground on top of the platforms; searches in `leaf` use this mesh instead of the level's
};

namespace {
using namespace ids;

constexpr u16 LeafFlag = 1;
constexpr std::size_t MostParts = 2048;  // limited, since every search looks at all parts

// Null until `MoverColliders_Gather` has found a collider, so the functions below must allow for
// null.
MoverColliders* colliders() {
    MoverTables* const tables = Mover_Tables();
    return tables ? tables->colliders.get() : nullptr;
}
// The tag comes first, since `moverIndex` is used for owners with this tag alone. The cast to u32
// refuses negative indexes as well.
bool isMover(const InstanceDef* owner) { return owner && std::memcmp(owner->tag, "CMov", sizeof owner->tag) == 0 && u32(owner->moverIndex) < u32(MoverCount); }

// Keeps a collider and its part together while sorting; afterwards they go into two separate lists
// at the same position.
struct Found {
    InstanceCollider collider;
    MoverPart part;
};
bool isSame(const InstanceCollider& a, const InstanceCollider& b) { return std::memcmp(&a, &b, sizeof a) == 0; }

// Takes the owner's position away and undoes its rotation. For an owner at x 1000 without
// rotation, a centre at 1100 becomes 100; when the owner is at 1500, `MoverColliders_Follow` puts
// the centre at 1600.
SVec3 seenFrom(const Instance& owner, const SVec3& centre) {
    Matrix inverse;
    Matrix_InvertRigid(inverse, owner.matrix);
    const LVec3& t = owner.matrix.t;
    const LVec3 at = GeomLib_ApplyMatrixToLong(inverse, {centre.x - t.x, centre.y - t.y, centre.z - t.z});
    return {i16(at.x), i16(at.y), i16(at.z)};
}

// A collider on the border of two leaves is in both. left: colliders that may still be read, since a damaged level's list may have no end.
void gatherFrom(const CollNode& leaf, std::vector<Found>& found, int& left) {
    const LevelHeader* const level = Game().level;
    ConsolePtr<InstanceCollider> at = leaf.leaf.colliders;
    for (; left > 0 && found.size() < MostParts; --left, at.raw += sizeof(InstanceCollider)) {
        const InstanceCollider* const collider = Level_Part(level, at);
        // An entry with zeros in these three fields ends the list.
        if (!collider || !(collider->flags | collider->kind | collider->band)) return;
        const InstanceDef* const owner = collider->owner;
        // Without a live instance there is no matrix to measure the centre from.
        if (!isMover(owner) || !owner->live) continue;
        // Without this test a collider that lies in two leaves would be copied twice, and would
        // push a kart twice.
        if (std::any_of(found.begin(), found.end(), [&](const Found& f) { return isSame(f.collider, *collider); })) continue;
        found.push_back({*collider, {owner->moverIndex, seenFrom(*owner->live, collider->centre), -1}});
    }
}

// Shifts the box and the centre by the same amount. The box keeps its size and isn't turned with
// the owner.
LVec3 moveTo(InstanceCollider& collider, const LVec3& centre) {  // returns the movement
    const i32 x = centre.x - collider.centre.x, y = centre.y - collider.centre.y, z = centre.z - collider.centre.z;
    for (SVec3* const corner : {&collider.boxMin, &collider.boxMax, &collider.centre}) *corner = {i16(corner->x + x), i16(corner->y + y), i16(corner->z + z)};
    return {x, y, z};
}

// Reads the live owner without a test, so the caller has to check it first. Models with a touch
// function deal with karts themselves and don't push them out here.
bool isSolid(const InstanceCollider& collider) {
    constexpr u8 OnlyNotices = 4;
    const Instance* const owner = collider.owner->live;
    return collider.kind != OnlyNotices && (owner->flags & InstanceFlag::VisibleMask) && !(owner->model && ModelType_For(owner->model->id).touch);
}
// `Mover_PushKartOut` needs a box, so a box that faces the kart stands for the round collider.
void pushOut(Driver& kart, const InstanceCollider& collider) {
    const i32 reach = collider.radius + KartSphereRadius, x = (kart.position.x >> 8) - collider.centre.x, z = (kart.position.z >> 8) - collider.centre.z;
    const i32 y = kart.position.y >> 8, distance = Math_LengthFixed(x, 0, z);
    // At distance 0 there is no direction to push in, and the divisions below would fail. Height
    // is compared here because the box passed on has an extent of 0 in that direction.
    if (!distance || distance >= reach || y + KartSphereRadius < collider.boxMin.y || y > collider.boxMax.y) return;
    // The direction to the kart with 4096 as 1.0: x 30 and z 40 are 50 away and give 2457 and
    // 3276.
    const i32 sine = x * 4096 / distance, cosine = z * 4096 / distance;
    // The first axis of the box points straight at the kart. With a reach of 60 and a distance of
    // 50, the kart is thus 10 inside the face in front of it.
    const i32 axes[9] = {sine, 0, -cosine, 0, 4096, 0, cosine, 0, sine}, inside[3] = {distance, 0, 0}, extent[3] = {reach, 0, reach};
    Mover_PushKartOut(kart, axes, inside, extent);
}

void layDecks(MoverColliders& all, InstanceCollider* colliders) {
    i32 count = 0;
    // Numbers the platforms from 0 in the order of the parts; other parts keep -1.
    for (i32 i = 0; i < all.count; ++i)
        if (Platform_Is(colliders[i])) all.parts.get()[i].deck = count++;
    if (!count) return;
    constexpr std::size_t Corners = 9;
    const std::size_t blockBytes = std::size_t(count) * sizeof(LevelBlock), bytes = blockBytes + std::size_t(count) * Corners * sizeof(LevelVertex);
    u8* const memory = static_cast<u8*>(AllocMem(i32(bytes)));
    // The zeros also leave `quadFlags` at 0, which marks ground that hasn't been placed yet.
    std::memset(memory, 0, bytes);
    LevelBlock* const blocks = reinterpret_cast<LevelBlock*>(memory);
    // Each block has nine vertices of its own, so moving one deck can't bend another. Block 2 uses
    // 18 to 26. Even 2048 platforms need just 18432 vertices, which fits in a u16.
    for (std::size_t i = 0; i < std::size_t(count) * Corners; ++i) blocks[i / Corners].vertex[i % Corners] = u16(i);
    // 255: no checkpoint
    for (LevelBlock& block : std::span(blocks, std::size_t(count))) block.checkpoint = 255;
    all.decks.blocks = blocks, all.decks.blockCount = u32(count);
    all.decks.vertices = reinterpret_cast<LevelVertex*>(memory + blockBytes), all.decks.vertexCount = u32(std::size_t(count) * Corners);
    all.leaf.leaf.blocks = {u32(count), blocks};
}
void takeAlong(const LevelMesh& decks, i32 deck, const InstanceCollider& platform, const LVec3& way) {
    LevelBlock& block = decks.blocks.get()[deck];
    // The ground is laid at the new place before karts are carried and pushed. The nine vertices
    // of a block follow one another, so the address of the first is enough.
    Platform_LayDeck(block, decks.vertices.get() + block.vertex[0], platform, platform.owner->live->matrix);
    constexpr i32 MostWay = 512;  // after a larger movement the platform has jumped or was hidden, and carries no karts
    if (std::max({std::abs(way.x), std::abs(way.y), std::abs(way.z)}) <= MostWay) Platform_CarryKarts(block, way);
    Platform_PushKarts(platform);
}
}  // namespace

void MoverColliders_Gather() {
    MoverTables* const tables = Mover_Tables();
    const LevelHeader* const level = Game().level;
    const LevelMesh* const mesh = tables && level ? Level_Part(level, level->mesh) : nullptr;
    const CollNode* const nodes = mesh ? Level_Part(level, mesh->nodes, mesh->nodeCount) : nullptr;
    if (!nodes) return;
    std::vector<Found> found;
    // One allowance of 16384 reads for all leaves together, not for each leaf.
    int left = 0x4000;
    for (u32 i = 0; i < mesh->nodeCount; ++i)
        if (nodes[i].flags & LeafFlag) gatherFrom(nodes[i], found, left);
    if (found.empty()) return;
    // `MoverColliders_Follow` finds a mover's parts by binary search and needs this order. Parts
    // of the same mover keep the order in which they were found.
    std::stable_sort(found.begin(), found.end(), [](const Found& a, const Found& b) { return a.part.index < b.part.index; });

    const std::size_t count = found.size(), list = (count + 1) * sizeof(InstanceCollider);
    // One block holds the head, then the list with an extra entry for its end, then the parts:
    // three colliders take four entries and three parts. The parts aren't cleared below, since the
    // loop fills all of them.
    u8* const memory = static_cast<u8*>(AllocMem(i32(sizeof(MoverColliders) + list + count * sizeof(MoverPart))));
    std::memset(memory, 0, sizeof(MoverColliders) + list);  // an empty collider ends the list
    MoverColliders& all = *reinterpret_cast<MoverColliders*>(memory);
    InstanceCollider* const own = reinterpret_cast<InstanceCollider*>(memory + sizeof all);
    MoverPart* const parts = reinterpret_cast<MoverPart*>(memory + sizeof all + list);
    for (std::size_t i = 0; i < count; ++i) own[i] = found[i].collider, parts[i] = found[i].part;
    all.count = i32(count);
    all.parts = parts;
    all.leaf.flags = LeafFlag;
    all.leaf.leaf.colliders = own;
    // Needs `count` and `parts`, and writes the deck numbers into the parts, so it comes after
    // both are set.
    layDecks(all, own);
    tables->colliders = &all;
}

// Reads the owner's matrix, so the mover must have been moved before this call.
void MoverColliders_Follow(i32 index) {
    // Leaves 768 units below the centre before an i16 ends. The jump is also far more than
    // `MostWay`, so a platform that hides doesn't drag karts down.
    constexpr i32 Buried = -32000;  // hidden parts are moved down, where no kart touches them
    MoverColliders* const all = colliders();
    if (!all) return;
    const MoverPart *const first = all->parts, *const end = first + all->count;
    // Finds the first part of this mover. With the indexes 1, 4, 4, 7, index 4 gives positions 1
    // and 2, while for index 5 the search stops at 7 and the loop doesn't run.
    const MoverPart* part = std::lower_bound(first, end, index, [](const MoverPart& p, i32 i) { return p.index < i; });
    for (; part != end && part->index == index; ++part) {
        InstanceCollider& collider = all->leaf.leaf.colliders.get()[part - first];
        const Instance* const owner = collider.owner->live;
        if (!owner) continue;
        // Turns the centre from the owner's axes back into those of the level, the reverse of
        // `seenFrom`.
        const LVec3 offset = GeomLib_ApplyMatrixToLong(owner->matrix, {part->centre.x, part->centre.y, part->centre.z});
        const LVec3& t = owner->matrix.t;
        const LVec3 way = moveTo(collider, {t.x + offset.x, owner->flags & InstanceFlag::Hidden ? Buried : t.y + offset.y, t.z + offset.z});
        if (part->deck >= 0) {
            takeAlong(all->decks, part->deck, collider, way);
        } else if (isSolid(collider)) {
            for (const Ptr<Driver> driver : Game().drivers)
                if (driver) pushOut(*driver, collider);
        }
    }
}

// True for a mover's collider that isn't one of the copies. The level's own collider stays where
// it was when the copies were made, while the copy moves.
bool MoverColliders_Has(const InstanceCollider& collider) {
    const MoverColliders* const all = colliders();
    if (!all || !isMover(collider.owner)) return false;
    const InstanceCollider* const own = all->leaf.leaf.colliders;
    return &collider < own || &collider >= own + all->count;
}

void MoverColliders_Offer(CollLeaf* leafTest, CollQuery& query) {
    MoverColliders* const all = colliders();
    if (!all) return;
    // The blocks in this leaf hold indexes into the decks' vertices; with the level's mesh they
    // would pick unrelated ones. The old mesh is put back afterwards, because the rest of the
    // search needs it.
    const ConsolePtr<LevelMesh> ground = std::exchange(query.mesh, ConsolePtr<LevelMesh>(&all->decks));
    leafTest(all->leaf, query);
    query.mesh = ground;
}

bool MoverColliders_HasDeck(const InstanceCollider& collider) {
    const MoverColliders* const all = colliders();
    const InstanceCollider* const own = all ? all->leaf.leaf.colliders.get() : nullptr;
    // A collider outside the list has no part, and the subtraction below would give a meaningless
    // index.
    if (!own || &collider < own || &collider >= own + all->count) return false;
    const i32 deck = all->parts.get()[&collider - own].deck;
    return deck >= 0 && all->decks.blocks.get()[deck].quadFlags;  // quadFlags is 0 until `Platform_LayDeck` has placed the ground
}

// Goes from a piece of ground back to its platform: the third block is deck 2, and the part with
// that number has the same position as its collider. Ground of the level itself gives null.
InstanceCollider* MoverColliders_PlatformOf(const LevelBlock* ground) {
    const MoverColliders* const all = colliders();
    if (!all || !all->decks.blocks) return nullptr;
    const LevelBlock* const first = all->decks.blocks;
    if (ground < first || ground >= first + all->decks.blockCount) return nullptr;
    const MoverPart* const parts = all->parts;
    const MoverPart* const part = std::find_if(parts, parts + all->count, [&](const MoverPart& p) { return p.deck == ground - first; });
    return part == parts + all->count ? nullptr : all->leaf.leaf.colliders.get() + (part - parts);
}
