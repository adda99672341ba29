/*
 * Keeps a list of up to 160 objects that join a level at run time, and offers them to collision
 * searches through a leaf of its own. A birth makes the instance, then fills a definition and a
 * collider in the same slot; the collider points to the definition, and the definition to the
 * instance. Slots are filled and freed at the end of the list, so these pointers stay valid and
 * the colliders have no gaps. AddedObjects_Clear must run before the first birth, because it
 * connects the leaf with the colliders.
 */
#include "game/world/hazards/added_objects.h"

#include "core/ids/object.h"
#include "game/engine/game_globals.h"
#include "game/engine/transform.h"
#include "psx/fixed_blocks.h"

#include <algorithm>
#include <cstring>

namespace {
struct Added {
    i32 count;
    CollNode leaf;                                     // searches test this leaf after those of the level's tree
    InstanceCollider colliders[MostAddedObjects + 1];  // an empty collider ends the list
    InstanceDef definitions[MostAddedObjects];
};

// The added objects lie behind the race display's records, so that saved states contain them.
Added& added() {
    constexpr u32 Offset = 4096;
    struct Block {
        u8 display[Offset];
        Added added;
    };
    return FixedBlock_As<Block, fixed_blocks::Hud>().added;
}

InstanceCollider colliderOf(const AddedObject& object, InstanceDef* owner) {
    constexpr u8 Owned = 0x80;  // bit of `InstanceCollider::flags`: the collider only works while its instance has a bit of `InstanceFlag::VisibleMask`
    constexpr i32 Height = 120;
    const SVec3& at = owner->position;
    const i32 r = object.radius;
    InstanceCollider collider{};
    collider.flags = Owned;
    // The height is limited to 16 bits: for y = 32700 the top would be 32820, which would wrap to
    // -32716 and turn the box upside down.
    collider.boxMin = {i16(at.x - r), i16(std::max(at.y - Height, -32768)), i16(at.z - r)};
    collider.boxMax = {i16(at.x + r), i16(std::min(at.y + Height, 32767)), i16(at.z + r)};
    collider.centre = at;
    collider.radius = object.radius;
    collider.owner = owner;
    return collider;
}

// Reads flags and scale back from the instance, so the caller must add the object's own flags
// first.
InstanceDef definitionOf(const AddedObject& object, const Instance& instance) {
    InstanceDef definition{};
    std::memcpy(definition.name, instance.name, sizeof definition.name);
    definition.model = object.model;
    std::copy(std::begin(instance.scale), std::end(instance.scale), definition.scale);
    definition.flags = instance.flags;
    definition.position = {i16(object.position.x), i16(object.position.y), i16(object.position.z)};
    definition.angles = {0, object.angle, 0};
    return definition;
}
}  // namespace

Instance* AddedObjects_Birth(const AddedObject& object) {
    Added& all = added();
    // Tested before Birth3D, so that a full list doesn't use up an instance.
    if (!object.model || all.count == MostAddedObjects) return nullptr;
    Instance* const instance = Birth3D(object.model, object.name, nullptr);
    if (!instance) return nullptr;
    instance->flags |= object.flags;
    instance->colour = object.colour;
    InstanceDef& definition = all.definitions[all.count];
    definition = definitionOf(object, *instance);
    definition.live = instance;
    instance->definition = &definition;
    Matrix_FromAngles(instance->matrix, definition.angles);
    instance->matrix.t = object.position;
    // The next slot is already empty, since Clear and Drop zero what they free, and so it ends the
    // list.
    all.colliders[all.count++] = colliderOf(object, &definition);
    // Comes last, because a birth function may read the definition and the matrix, as
    // Armadillo_Birth does.
    if (const auto birth = ModelType_For(object.model->id).birth) birth(instance);
    return instance;
}

void AddedObjects_Drop(std::size_t count) {
    Added& all = added();
    while (all.count > i32(count)) {
        // With 5 objects and a `count` of 3, slots 4 and 3 go, in this order. The thread is marked
        // dead as well, since its update would still reach for the released instance.
        Instance* const last = all.definitions[--all.count].live;
        all.colliders[all.count] = {};
        if (last->thread) last->thread->flags |= ids::ThreadFlag::Dead;
        Instance_Release(last);
    }
}

void AddedObjects_Clear() {
    Added& all = added();
    std::memset(&all, 0, sizeof all);
    all.leaf.flags = 1;
    all.leaf.leaf.colliders = all.colliders;
}

std::span<InstanceDef> AddedObjects_All() { return {added().definitions, std::size_t(added().count)}; }

void AddedObjects_Offer(CollLeaf* leafTest, CollQuery& query) {
    if (added().count) leafTest(added().leaf, query);
}

void Instances_ReleaseNamed(GameState& game, const char* name) {
    Ptr<ListNode> next;
    for (Ptr<ListNode> node = game.pools[int(PoolId::Instance)].takenList.first; node; node = next) {
        // Read before the release, which can move the node to another list.
        next = node->next;
        auto* const instance = reinterpret_cast<Instance*>(node.get());
        if (std::strncmp(instance->name, name, sizeof instance->name) == 0) Instance_Release(instance);
    }
}
