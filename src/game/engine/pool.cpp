/*
 * Keeps doubly linked lists whose links lie inside the items, and pools that cut one block of
 * memory into items of equal size. A pool starts with its items in the free list. Pool_Take
 * removes an item from there but doesn't enter it in the taken list; that is left to the caller.
 * Pool_Release takes the item out of the taken list, if it is there, and makes it free again.
 */
#include "game/engine/pool.h"

#include "core/log.h"
#include "game/engine/game_globals.h"
#include "game/engine/mempack.h"

// An item must begin with its ListNode, and can be in only one list at a time.
static ListNode* asNode(void* item) { return static_cast<ListNode*>(item); }

// Forgets the items without touching their own links.
void List_Clear(GameList& list) { list = {}; }

void List_PushFront(GameList& list, void* item) {
    if (!item) return;
    ListNode* const node = asNode(item);
    const Ptr<ListNode> link = node;
    *node = {list.first, nullptr};
    if (list.first)
        list.first->prev = link;
    else
        list.last = link;
    list.first = link;
    ++list.count;
}

void List_PushBack(GameList& list, void* item) {
    if (!item) return;
    ListNode* const node = asNode(item);
    const Ptr<ListNode> link = node;
    *node = {nullptr, list.last};
    if (list.last)
        list.last->next = link;
    else
        list.first = link;
    list.last = link;
    ++list.count;
}

void List_PushItems(GameList& list, void* first, u32 stride, u32 count) {
    if (!first) return;
    for (u32 i = 0; i < count; ++i) List_PushBack(list, static_cast<char*>(first) + std::size_t(i) * stride);
}

void List_Unlink(GameList& list, void* item) {
    if (!item) return;
    ListNode* const node = asNode(item);
    // A node without a predecessor is either the first of this list or in no list. The second case
    // returns here, so unlinking twice doesn't lower the count twice. A node with a predecessor
    // isn't checked, so the caller must pass the list that holds it.
    if (!node->prev.raw && list.first != node) return;
    (node->prev ? node->prev->next : list.first) = node->next;
    (node->next ? node->next->prev : list.last) = node->prev;
    *node = {};
    --list.count;
}

void* List_PopFront(GameList& list) {
    // For an empty list the item is null, which List_Unlink ignores and the caller receives.
    void* const item = list.first;
    List_Unlink(list, item);
    return item;
}

void* List_PopBack(GameList& list) {
    void* const item = list.last;
    List_Unlink(list, item);
    return item;
}

void* List_MoveFrontToOther(GameList& from, GameList& to) {
    void* const item = List_PopFront(from);
    List_PushFront(to, item);
    return item;
}

void Pool_SetupAt(ObjectPool& pool, u32 itemCount, u32 itemSize, void* block) {
    pool = {{}, {}, itemCount, itemSize, itemCount * itemSize, block};
    Pool_Reset(pool);
}

void Pool_Setup(ObjectPool& pool, u32 itemCount, u32 itemSize) { Pool_SetupAt(pool, itemCount, itemSize, AllocMem(i32(itemCount * itemSize))); }

void Pool_Reset(ObjectPool& pool) {
    List_Clear(pool.freeList);
    List_Clear(pool.takenList);
    char* item = pool.block.as<char>();
    // Items are pushed to the front, so the last one in the block is taken first. The step is
    // itemSize rounded down to a multiple of 4, so itemSize should be such a multiple.
    for (u32 i = 0; i < pool.itemCount; ++i, item += pool.itemSize & ~3u) List_PushFront(pool.freeList, item);
}

void* Pool_Take(ObjectPool& pool) { return List_PopFront(pool.freeList); }

void Pool_Release(ObjectPool& pool, void* item) {
    List_Unlink(pool.takenList, item);
    List_PushFront(pool.freeList, item);
}

ObjectPool& Pool_Of(PoolId id) { return Game().pools[int(id)]; }

void ApPool_WarnFull(const char* name) {
    // One flag serves all names: after the first warning, later ones are dropped whatever effect
    // they concern.
    static bool s_warned = false;
    if (s_warned) return;
    s_warned = true;
    const ObjectPool &instances = Pool_Of(PoolId::Instance), &threads = Pool_Of(PoolId::Thread);
    const ObjectPool &small = Pool_Of(PoolId::SmallStack), &medium = Pool_Of(PoolId::MediumStack);
    ApLog_Print("[AP POOL] WARNING spawn pool full, effect skipped (first this session) name=%s free: inst=%d/%d thread=%d/%d small=%d/%d medium=%d/%d\n",
                name ? name : "?", instances.freeList.count, i32(instances.itemCount), threads.freeList.count, i32(threads.itemCount), small.freeList.count,
                i32(small.itemCount), medium.freeList.count, i32(medium.itemCount));
}
