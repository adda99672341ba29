/*
 * Creates, updates, searches and ends the game's threads, which are nodes of trees that start in
 * buckets. A thread takes its node and its object from fixed pools, is linked to a parent or
 * bucket, and is updated by `Thread_RunTree`. An ended thread is only marked `Dead` at first;
 * `Thread_DestroyDeadInBuckets` later unlinks it and gives it back to the pools with its whole
 * subtree. The serial number in a node survives reuse.
 */
#include "game/engine/thread.h"

#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/log.h"
#include "game/engine/game_globals.h"

#include <array>
#include <utility>

using namespace ids;

namespace {
struct StackPool {
    PoolId id;
    u32 itemSize;
};

StackPool stackPoolFor(u32 flags) {
    // The mask covers the bits of all stack sizes. Birth and release both choose the pool from the
    // thread's flags, so these bits must not change during its life.
    switch (flags & ThreadFlag::SmallStack) {
    case ThreadFlag::LargeStack: return {PoolId::LargeStack, LargeStackItem};
    case ThreadFlag::MediumStack: return {PoolId::MediumStack, MediumStackItem};
    default: return {PoolId::SmallStack, SmallStackItem};
    }
}

// The field of the parent or of the bucket that will point to the new thread.
Ptr<Thread>& linkOfNewborn(u32 flags, Thread* parent) {
    if (!parent) return Game().threadBuckets[flags & ThreadFlag::BucketMask].first;
    return flags & ThreadFlag::AsSibling ? parent->sibling : parent->child;
}

void setParent(Thread* first, Thread* parent) {
    for (Thread* thread = first; thread; thread = thread->sibling) thread->parent = parent;
}

// Puts the thread in one of three places. By default it becomes the parent's first child, or the
// first of the bucket. With `AsSibling` it follows the parent and shares its parent. With
// `AsParent` it goes between the parent and its children: P with children A and B becomes P with
// child N, which has A and B.
void linkNewborn(Thread* thread, Thread* parent) {
    Ptr<Thread>& link = linkOfNewborn(thread->flags, parent);
    const bool asSibling = thread->flags & ThreadFlag::AsSibling, asParent = thread->flags & ThreadFlag::AsParent;
    thread->parent = parent && asSibling ? parent->parent : Ptr<Thread>(parent);
    thread->child = thread->sibling = nullptr;
    if (parent && asParent && !asSibling) {
        thread->child = link;
        setParent(thread->child, thread);
    } else {
        thread->sibling = link;
    }
    link = thread;
}

// Undoes `linkNewborn`, and works only while the thread is still the one at its link. It can only
// have children that it took over through `AsParent`, and these go back to the parent.
void unlinkNewborn(Thread* thread, Thread* parent) {
    Ptr<Thread>& link = linkOfNewborn(thread->flags, parent);
    if (thread->child) {
        setParent(thread->child, parent);
        link = thread->child;
    } else {
        link = thread->sibling;
    }
}
}  // namespace

Thread* Thread_Birth(u32 flags, Fn<ThreadUpdate> update, const char* name, Thread* parent) {
    const u32 bucket = (parent ? parent->flags : flags) & ThreadFlag::BucketMask;
    const StackPool stack = stackPoolFor(flags);
    // Each item begins with the `ListNode` that chains it in its pool, so the object has only the
    // remaining bytes. The upper bits of the flags hold its size.
    if (bucket >= u32(BucketCount) || (flags >> ThreadFlag::ObjectSizeShift) >= stack.itemSize - sizeof(ListNode)) return nullptr;

    ObjectPool& objects = Pool_Of(stack.id);
    ObjectPool& threads = Pool_Of(PoolId::Thread);
    // Both pools are tested before anything is taken, so a failure here leaves nothing to give
    // back.
    if (!objects.freeList.first || !threads.freeList.first) return nullptr;
    auto* const object = static_cast<ListNode*>(Pool_Take(objects));
    auto* const thread = static_cast<Thread*>(Pool_Take(threads));

    const i32 serial = thread->serial;  // kept, so that code which remembers an ended thread doesn't mistake the new thread for the old one
    *thread = {};
    thread->serial = serial;
    thread->flags = flags;
    thread->object = object + 1;
    thread->update = update;
    thread->nameKey = console_ptr::key(name);
    linkNewborn(thread, parent);
    return thread;
}

static void logFailedBirth(const char* name) {
    ApLog_Print("[AP POOL] BirthWithThread thread NULL name=%s\n", name ? name : "?");
    ApPool_WarnFull(name);
}

Instance* BirthWithThread(i32 modelIndex, const char* name, u32 flagsA, u32 flagsB, Fn<ThreadUpdate> update, u32 objectSize, Thread* parent) {
    const auto& models = Game().modelTable;
    if (modelIndex < 0 || modelIndex >= i32(std::size(models)) || !models[modelIndex]) return nullptr;
    // The size is rounded up to a multiple of 4, for example 10 to 12.
    const u32 size = std::min((objectSize + 3) & ~3u, 0xFFFCu);  // has to fit 16 bits; an object of this size gets no thread
    Thread* const thread = Thread_Birth(flagsA | flagsB | size << ThreadFlag::ObjectSizeShift, update, name, parent);
    if (!thread) {
        logFailedBirth(name);
        return nullptr;
    }
    thread->modelIndex = i16(modelIndex);
    thread->instance = Birth3D(models[modelIndex], name, thread);
    if (!thread->instance) {
        // The thread has to leave the tree before its node returns to the pool, or the tree would
        // lead to a node that the next birth uses again. Its `destroy` hasn't been set yet, so
        // `Thread_Free` isn't needed.
        unlinkNewborn(thread, parent);
        Thread_ReleaseObject(thread->object, thread->flags);
        List_PushFront(Pool_Of(PoolId::Thread).freeList, thread);
        return nullptr;
    }
    return thread->instance;
}

Instance* BirthWithThread_Args(const BirthArgs& args) {
    return BirthWithThread(args.modelIndex, args.name, args.flagsA, args.flagsB, args.update, args.objectSize, args.parent);
}

// Steps back from the object to the list node in front of it, the reverse of `object + 1` in
// `Thread_Birth`.
void Thread_ReleaseObject(void* object, u32 flags) { List_PushFront(Pool_Of(stackPoolFor(flags).id).freeList, static_cast<ListNode*>(object) - 1); }

void Thread_Free(Thread* thread) {
    // The callback comes first, while the object still belongs to the thread. The new serial then
    // tells holders of an old pointer that this thread has ended.
    if (thread->destroy) thread->destroy(thread);
    ++thread->serial;
    Thread_ReleaseObject(thread->object, thread->flags);
    List_PushFront(Pool_Of(PoolId::Thread).freeList, thread);
}

void Thread_FreeChain(Thread* first) {
    for (Thread *thread = first, *next; thread; thread = next) {
        // The sibling is read early because `Thread_Free` puts the node into the free list. The
        // chain isn't unlinked here; the caller has to have done that.
        next = thread->sibling;
        Thread_FreeChain(thread->child);
        Thread_Free(thread);
    }
}

void Thread_DestroyDeadTree(Ptr<Thread>* link, Thread* first) {
    *link = first;
    while (Thread* const thread = *link) {
        if (thread->flags & ThreadFlag::Dead) {
            *link = thread->sibling;  // has to come before the callbacks, which may put new threads at `link`
            // Children of a dead thread end with it, whether they are marked or not. `*link` is
            // read again afterwards, so threads that a callback put there are examined too.
            Thread_FreeChain(thread->child);
            Thread_Free(thread);
        } else {
            Thread_DestroyDeadTree(&thread->child, thread->child);
            link = &thread->sibling;
        }
    }
}

void Thread_DestroyDeadInBuckets() {
    for (ThreadBucket& bucket : Game().threadBuckets) Thread_DestroyDeadTree(&bucket.first, bucket.first);
}

namespace {
struct ThreadSwitched {};  // thrown to leave the update that called `Thread_SwitchUpdate`

struct RunContext {
    Thread* thread = nullptr;  // the last thread whose update was called, null before the first
    RunContext* outer;

    RunContext();
    ~RunContext();
    RunContext(const RunContext&) = delete;
};
RunContext* s_run;  // null except during `Thread_RunTree`; states are never saved or loaded during a run
// Runs may be nested: each context remembers the outer one, and its destructor brings that back
// even when an exception leaves the run.
RunContext::RunContext() : outer(std::exchange(s_run, this)) {}
RunContext::~RunContext() { s_run = outer; }

void callUpdate(RunContext& run, Thread* thread) {
    run.thread = thread;
    try {
        thread->update(thread);
    } catch (const ThreadSwitched&) {}
}
}  // namespace

void Thread_RunTree(Thread* root) {
    RunContext run;
    std::array<Thread*, 128> stack;  // the next thread to run on each level of the tree; when all entries are taken, children of further threads aren't updated
    std::size_t height = 0;
    if (root) stack[height++] = root;
    while (height) {
        Thread* const thread = stack[height - 1];
        // The sibling is noted before the update. A thread born as sibling of the running one
        // therefore waits for the next run, and an update must not free that noted thread; it
        // should mark it `Dead`.
        if (thread->sibling)
            stack[height - 1] = thread->sibling;
        else
            --height;

        // A count of 2 skips two runs and updates in the third. A sleeping thread's children rest
        // with it, and a negative count keeps them all asleep until someone changes it.
        if (thread->sleepCount > 0)
            --thread->sleepCount;
        else if (thread->sleepCount == 0) {
            if (thread->update) callUpdate(run, thread);
            // Read after the update, so a child born in it still runs in this pass, before the
            // next sibling.
            if (thread->child && height < stack.size()) stack[height++] = thread->child;
        }
    }
}

void Thread_SetUpdate(Thread* thread, Fn<ThreadUpdate> update) { thread->update = update; }

void Thread_SwitchUpdate(Thread* thread, Fn<ThreadUpdate> update) {
    thread->update = update;
    update(thread);
    // The new update has already run for this frame, so the throw leaves the old one and its
    // remaining lines are skipped. Outside a run nobody would catch it, and the function returns
    // normally.
    if (s_run && s_run->thread) throw ThreadSwitched{};
}

static u64 square(i32 value) { return u64(i64(value) * value); }

// Returns the first match in the chain, not the nearest, and doesn't look at children. A mine cart
// ignores height, except that it skips instances whose y is more than 31 below its own. The
// searching instance isn't excluded, so it would find itself if its thread were in the chain.
Instance* Thread_FindInstanceInRange(const Instance* instance, Thread* first, u32 radiusSquared) {
    constexpr i32 deepestBelow = -31;
    const bool isCart = instance->model && instance->model->id == Model::MineCart;
    const LVec3 centre = instance->matrix.t;
    for (Thread* thread = first; thread; thread = thread->sibling) {
        Instance* const other = thread->instance;
        if (!other || (thread->flags & ThreadFlag::NoContact)) continue;
        const LVec3 at = other->matrix.t;
        if (isCart && at.y - centre.y < deepestBelow) continue;
        const u64 height = isCart ? 0 : square(at.y - centre.y);
        if (square(at.x - centre.x) + height + square(at.z - centre.z) < radiusSquared) return other;
    }
    return nullptr;
}

namespace {
struct Offset {
    SVec3 axes;
    i32 squared;  // square of the distance; below 0: the thread is out of reach, or can't be touched
};

Offset offsetFrom(const SVec3& point, const Thread* thread) {
    constexpr i32 reach = 16384;
    constexpr Offset tooFar{{}, -1};
    if ((thread->flags & (ThreadFlag::Dead | ThreadFlag::NoContact)) || !thread->instance) return tooFar;
    const LVec3 at = thread->instance->matrix.t;
    const i32 x = point.x - at.x, y = point.y - at.y, z = point.z - at.z;
    for (const i32 axis : {x, y, z})
        if (axis <= -reach || axis >= reach) return tooFar;
    return {{i16(x), i16(y), i16(z)}, x * x + y * y + z * z};
}
}  // namespace

void Thread_NearestTest(Thread* thread, NearestQuery& query) {
    const Offset offset = offsetFrom(query.point, thread);
    // `bestSquared` has to start as the square of the search radius. The comparison is strict, so
    // of two equally near threads the earlier one stays.
    if (offset.squared < 0 || offset.squared >= query.bestSquared) return;
    query.best = thread;
    query.bestSquared = offset.squared;
    query.offset = offset.axes;
}

void Thread_NearestInChain(Thread* first, NearestQuery& query) {
    for (Thread* thread = first; thread; thread = thread->sibling) Thread_NearestTest(thread, query);
}

// Children are visited before their parent, even those of `excluded`. The sibling is read after
// the callback, so `found` must not free or unlink the thread that it gets.
void Thread_ForEachNear(Thread* first, NearQuery& query, Thread* excluded) {
    for (Thread* thread = first; thread; thread = thread->sibling) {
        Thread_ForEachNear(thread->child, query, excluded);
        if (thread == excluded) continue;
        const Offset offset = offsetFrom(query.point, thread);
        if (offset.squared < 0 || u32(offset.squared) >= query.radiusSquared) continue;
        query.offset = offset.axes;
        query.found(query, thread);
    }
}
