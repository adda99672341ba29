/*
 * Checks the tree of threads, their pools and their instances through callbacks that write to one
 * shared string. Helpers clear this string, then run the level objects or destroy the dead, so
 * that it spells the order in which the callbacks came. The tests build small trees, change flags,
 * sleep counts or updates, and compare the string, the links and the pool counts with fixed
 * results. Distance searches, plain lists and animation frame counts are checked in the same way,
 * by small cases with known numbers.
 */
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/engine/fixed_math.h"
#include "tests/support/fresh_game.h"
#include "tests/support/thread_name.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <random>
#include <set>
#include <string>

using namespace ids;

namespace {
std::string s_trace;  // names of the threads that `trace` was called for, and characters that the functions below add

// Serves as update and as destroy callback, so the same letters tell who ran or who died,
// depending on whether `run` or `reap` was called.
void trace(Thread* thread) { s_trace += ThreadName_Of(*thread); }
void nothing(Thread*) {}
void releaseInstance(Thread* thread) { Instance_Release(thread->instance); }

constexpr u32 Plain = ThreadFlag::SmallStack | Bucket::LevelObject;

Thread* birth(const char* name, Thread* parent = nullptr, u32 flags = 0) {
    Thread* const thread = Thread_Birth(Plain | flags, callback<trace>, name, parent);
    thread->destroy = callback<trace>;
    return thread;
}
// A plain birth goes to the front of the bucket, so this is the newest thread without a parent,
// and the result changes with such births.
Thread* root() { return Game().threadBuckets[Bucket::LevelObject].first; }
std::string run() {
    s_trace.clear();
    Thread_RunTree(root());
    return s_trace;
}
std::string reap() {
    s_trace.clear();
    Thread_DestroyDeadInBuckets();
    return s_trace;
}

// Each call clears and reuses the same record, so a test can have only one model at a time. A
// second call with another id would leave two table entries that point to one record.
ModelRecord& someModel(i32 id = 7) {
    auto* const model = reinterpret_cast<ModelRecord*>(g_console + 0xF00000);  // this part of the console's memory is unused
    *model = {};
    model->id = i16(id);
    Game().modelTable[id] = model;
    return *model;
}

struct Threads : testing::Test, FreshLevel {};
}  // namespace

TEST_F(Threads, RunAThreadThenItsSubtreeThenItsSibling) {
    Thread* const a = birth("a");
    birth("b");
    Thread* const c = birth("c", a);
    birth("d", a);
    birth("e", c);
    // Newest siblings come first: b before a, then a's children d and c, then c's child e.
    EXPECT_EQ(run(), "badce");
    birth("f", a, ThreadFlag::AsSibling);
    EXPECT_EQ(run(), "badcef");
    // The new thread goes between a and a's children: g becomes the only child of a and takes over
    // d and c, while f stays a sibling of a.
    Thread* const g = birth("g", a, ThreadFlag::AsParent);
    EXPECT_EQ(run(), "bagdcef");
    EXPECT_EQ(c->parent.get(), g);
    EXPECT_EQ(g->parent.get(), a);
}

TEST_F(Threads, KeepNothingOfTheLastThreadInTheSameRecord) {
    Thread* const old = birth("old");
    // Fills the thread's own words with ones, so that anything a birth fails to clear shows up in
    // the next thread.
    std::fill(std::begin(old->own), std::end(old->own), 1u);
    old->modelIndex = Model::PlayerKart;
    old->flags |= ThreadFlag::Dead;
    reap();
    const Thread* const next = birth("next");
    // The record released last is handed out first. Without this the checks below would look at a
    // record that was never dirty.
    ASSERT_EQ(next, old);
    EXPECT_EQ(next->own[0] | next->own[1] | next->own[2], 0u);
    EXPECT_EQ(next->modelIndex, 0);
}

TEST_F(Threads, SleepAndFreeze) {
    Thread* const a = birth("a");
    birth("b", a);
    // A count of 3 skips three runs, and the fourth run calls the update again. The child b is
    // awake, but it is skipped along with its parent.
    a->sleepCount = 3;
    EXPECT_EQ(run() + run() + run(), "");
    EXPECT_EQ(run(), "ab");
    // A negative count does not run out: the thread and its subtree stay frozen.
    a->sleepCount = -1;
    EXPECT_EQ(run() + run(), "");
}

TEST_F(Threads, OnlyRunAsDeepAsTheStack) {
    Thread* parent = birth("1");
    for (int level = 2; level <= 130; ++level) {
        // Each level gets a leaf and then a "1", which runs first as the newer one. The walk must
        // therefore remember a waiting sibling on each level while it goes down.
        birth(level == 130 ? "x" : ".", parent);
        parent = birth("1", parent);
    }
    const std::string order = run();
    // There are 130 threads named "1", one on each level. The deepest is left out together with
    // its sibling x, so the walk ends after 129 levels.
    EXPECT_EQ(std::count(order.begin(), order.end(), '1'), 129);
    EXPECT_EQ(order.find('x'), std::string::npos);
}

TEST_F(Threads, DeadOnesGoWithTheirSubtrees) {
    Thread* const a = birth("a");
    Thread* const b = birth("b");
    birth("c");
    Thread* const d = birth("d", b);
    birth("e", d);
    birth("f", b);
    Thread* const g = birth("g", a);
    // Only b and g are marked. The threads d, e and f die because they are below b, although their
    // own flags are clear.
    b->flags |= ThreadFlag::Dead;
    g->flags |= ThreadFlag::Dead;
    const i32 serial = b->serial;
    EXPECT_EQ(reap(), "fedbg") << "children before parents";
    // The serial changes with the death, so the same record can be told apart from the thread that
    // used it before.
    EXPECT_EQ(b->serial, serial + 1);
    EXPECT_EQ(run(), "ca");
}

static void leaveHeir(Thread* thread) { birth("h", nullptr, thread->flags & ThreadFlag::BucketMask); }
TEST_F(Threads, ABirthInADestroyCallbackIsKept) {
    Thread* const a = birth("a");
    birth("b");
    // The root is b, the newest. Its callback puts h into the same bucket while b is being
    // removed, so the removal must neither lose h nor leave b between h and a.
    root()->flags |= ThreadFlag::Dead;
    root()->destroy = callback<leaveHeir>;
    reap();
    EXPECT_EQ(run(), "ha");
    EXPECT_EQ(root()->sibling.get(), a);
}

TEST_F(Threads, RefuseObjectsAndBucketsThatDoNotExist) {
    // The upper 16 bits of the flags hold the object's size, and the low bits hold the bucket. The
    // largest accepted size depends on the stack: 63, 127 or 1639.
    const auto born = [](u32 flags) { return Thread_Birth(flags, callback<nothing>, "", nullptr) != nullptr; };
    EXPECT_TRUE(born(63u << 16 | ThreadFlag::SmallStack));
    EXPECT_FALSE(born(64u << 16 | ThreadFlag::SmallStack));
    EXPECT_TRUE(born(127u << 16 | ThreadFlag::MediumStack));
    EXPECT_FALSE(born(128u << 16 | ThreadFlag::MediumStack));
    EXPECT_TRUE(born(1639u << 16 | ThreadFlag::LargeStack));
    EXPECT_FALSE(born(1640u << 16 | ThreadFlag::LargeStack));
    // Buckets 0 to 17 exist. No stack is named here, and the thread gets a small one, which
    // explains the two small stacks taken below.
    EXPECT_TRUE(born(17));
    EXPECT_FALSE(born(18));
    EXPECT_EQ(Pool_Of(PoolId::Thread).freeList.count, 384 - 4) << "a refusal takes nothing";
    EXPECT_EQ(Pool_Of(PoolId::SmallStack).freeList.count, 400 - 2);
}

namespace {
struct Leaving {  // adds ")" when a function call ends, also if `Thread_SwitchUpdate` abandons the call
    ~Leaving() { s_trace += ')'; }
};
void afterSwitch(Thread*) { s_trace += '!'; }
// Only the innermost call switches. The brackets show how deep the calls went, and a question mark
// shows each call that was continued after the switch.
void deeper(Thread* thread, int calls) {
    const Leaving leaving;
    s_trace += '(';
    if (calls > 1)
        deeper(thread, calls - 1);
    else
        Thread_SwitchUpdate(thread, callback<afterSwitch>);
    s_trace += '?';  // reached if `Thread_SwitchUpdate` returns, as outside of a thread's run
}
void switchDeepDown(Thread* thread) { deeper(thread, 6); }
void runNested(Thread* thread) {
    s_trace += '<';
    // The thread's object holds a pointer to the root of another tree, which is run from inside
    // this update.
    Thread_RunTree(thread->object.as<Ptr<Thread>>()->get());
    s_trace += '>';
    Thread_SwitchUpdate(thread, callback<afterSwitch>);
    s_trace += '?';
}
}  // namespace

TEST_F(Threads, SwitchAbandonsTheOldUpdate) {
    birth("z");
    Thread* const a = birth("a");
    a->update = callback<switchDeepDown>;
    // The new update is called first, and the six old calls end only afterwards, without a
    // question mark. The switch lasts, so the second run starts with the new update.
    EXPECT_EQ(run(), "((((((!))))))z");
    EXPECT_EQ(run(), "!z");
    s_trace.clear();
    switchDeepDown(a);
    EXPECT_EQ(s_trace, "((((((!?)?)?)?)?)?)") << "outside a run the caller goes on";
}

TEST_F(Threads, RunsNest) {
    birth("z");
    Thread* const outer = birth("o");
    // The inner tree is in the next bucket, so `run` reaches it only through the outer thread's
    // update.
    Thread* const inner = Thread_Birth(Plain + 1, callback<switchDeepDown>, "i", nullptr);
    Thread_Birth(Plain + 1, callback<trace>, "j", inner);
    *outer->object.as<Ptr<Thread>>() = inner;
    outer->update = callback<runNested>;
    // The inner switch abandons only the inner update: the nested run goes on with j and returns
    // to the outer update, which then switches itself.
    EXPECT_EQ(run(), "<((((((!))))))j>!z");
    EXPECT_EQ(run(), "!z");
}

TEST_F(Threads, BirthGivesThreadAndInstance) {
    EXPECT_EQ(BirthWithThread(7, "crate", Plain, 0, callback<trace>, 8, nullptr), nullptr) << "no such model";
    ModelRecord& model = someModel();
    Instance* const instance = BirthWithThread_Args({7, "a name that is too long", Plain, 0, callback<trace>, 7, nullptr});
    ASSERT_NE(instance, nullptr);
    // The name is cut to 15 characters, the last of which is a space.
    EXPECT_STREQ(instance->name, "a name that is ");
    EXPECT_EQ(instance->model.get(), &model);
    EXPECT_EQ(instance->thread->instance.get(), instance);
    EXPECT_EQ(instance->thread->modelIndex, 7);
    // An object of 7 bytes was asked for, and the thread records 8.
    EXPECT_EQ(instance->thread->flags >> 16, 8u);
    EXPECT_EQ(instance->flags, 15u);
    EXPECT_EQ(instance->views()[0].view.get(), &Game().viewRecords[0]);
}

TEST_F(Threads, FullPoolsLeaveEverythingAsItWas) {
    ModelRecord& model = someModel();
    Thread* const parent = birth("p");
    Thread* const child = birth("c", parent);
    while (Pool_Of(PoolId::Instance).freeList.count) Birth3D(&model, "", nullptr);
    // A copy of the whole state, compared byte by byte after each failed birth. As `fails` also
    // runs the threads, such a run must leave the state unchanged too.
    const GameState before = Game();
    const auto fails = [&](u32 flags, Thread* given) {
        EXPECT_EQ(BirthWithThread(7, "late", Plain, flags, callback<trace>, 8, given), nullptr);
        EXPECT_EQ(std::memcmp(&before, &Game(), sizeof before), 0);
        EXPECT_EQ(run(), "pc");
        EXPECT_EQ(child->parent.get(), parent);
    };
    testing::internal::CaptureStderr();
    fails(0, nullptr);
    fails(0, parent);
    fails(ThreadFlag::AsSibling, parent);
    // This kind would move c below the new thread, so the check of c's parent matters most here.
    fails(ThreadFlag::AsParent, parent);
    // A size of 0x10000 does not fit into the 16 bits that the flags have for it: shifted there,
    // it would become 0.
    EXPECT_EQ(BirthWithThread(7, "big", Plain, 0, callback<trace>, 0x10000, nullptr), nullptr);
    EXPECT_EQ(Instance_BirthFirstView(&model, "quiet", nullptr), nullptr);
    // Takes the remaining threads, so that the next birth fails for want of a thread and not only
    // of an instance. Its null name appears as a question mark in the log.
    while (Thread_Birth(Plain, callback<nothing>, "", nullptr)) {}
    EXPECT_EQ(BirthWithThread(7, nullptr, Plain, 0, callback<trace>, 8, nullptr), nullptr);
    const std::string log = testing::internal::GetCapturedStderr();
    EXPECT_NE(log.find("[AP POOL] Birth3D NULL pool=512/512 name=late\n"), std::string::npos) << log;
    EXPECT_NE(log.find("[AP POOL] BirthWithThread thread NULL name=?\n"), std::string::npos) << log;
    const std::size_t warning = log.find("WARNING");
    if (warning != std::string::npos) {  // the warning appears only once, maybe in an earlier test
        EXPECT_EQ(log.find("WARNING spawn pool full, effect skipped (first this session) name=late free: inst=0/512 thread="), warning) << log;
        EXPECT_EQ(log.find("WARNING", warning + 1), std::string::npos) << "once a session";
    }
    EXPECT_EQ(log.find("quiet"), std::string::npos);
}

TEST_F(Threads, AMillionBirthsAndDeathsLeaveThePoolsAsTheyWere) {
    someModel();
    const auto freeItems = [](PoolId id) {
        // Sets ignore the order, since births and deaths may shuffle a free list but must not lose
        // an item or add one.
        std::set<const void*> items;
        for (const ListNode* node = Pool_Of(id).freeList.first; node; node = node->next) items.insert(node);
        return items;
    };
    constexpr PoolId used[] = {PoolId::Thread, PoolId::Instance, PoolId::SmallStack, PoolId::MediumStack, PoolId::LargeStack};
    std::set<const void*> before[5];
    std::transform(std::begin(used), std::end(used), before, freeItems);

    constexpr u32 kinds[] = {0, 0, ThreadFlag::AsSibling, ThreadFlag::AsParent};
    // The large stack comes last, so that a choice among the first three leaves it out while none
    // is free. The small one is listed twice to be chosen more often.
    constexpr u32 stacks[] = {ThreadFlag::SmallStack, ThreadFlag::SmallStack, ThreadFlag::MediumStack, ThreadFlag::LargeStack};
    std::minstd_rand random(1);
    int births = 0;
    while (births < 1000000) {
        std::vector<Thread*> living;
        // 15625 rounds of 64 births make exactly one million.
        for (int i = 0; i < 64; ++i) {
            Thread* const parent = living.empty() || random() % 4 == 0 ? nullptr : living[random() % living.size()];
            const bool largeAllTaken = Pool_Of(PoolId::LargeStack).freeList.count == 0;
            const u32 stack = stacks[random() % (largeAllTaken ? 3 : 4)];
            Instance* const instance = BirthWithThread(7, "", random() % 18 | stack, kinds[random() % 4], callback<nothing>, 8, parent);
            ASSERT_NE(instance, nullptr);
            ++births;
            living.push_back(instance->thread);
            // The instance goes back to its pool through this callback, without which the
            // instances would run out after a few rounds.
            instance->thread->destroy = callback<releaseInstance>;
        }
        // All flags are set before anything is destroyed, since a thread in the list may go with
        // its parent and its pointer must not be used afterwards.
        for (Thread* thread : living) thread->flags |= random() % 2 ? ThreadFlag::Dead : 0;
        Thread_DestroyDeadInBuckets();
        // The survivors are freed too, and the buckets are emptied by hand, so each round starts
        // without threads.
        for (ThreadBucket& bucket : Game().threadBuckets) {
            Thread_FreeChain(bucket.first);
            bucket.first = nullptr;
        }
    }
    for (int i = 0; i < 5; ++i) EXPECT_EQ(freeItems(used[i]), before[i]) << i;
    EXPECT_EQ(Pool_Of(PoolId::Instance).takenList.count, 0);
}

TEST_F(Threads, SearchesSkipTheDeadTheFarAndTheExcluded) {
    someModel();
    const auto place = [](const char* name, LVec3 at, Thread* parent = nullptr) {
        Instance* const instance = BirthWithThread(7, name, Plain, 0, callback<trace>, 8, parent);
        instance->matrix.t = at;
        return instance->thread.get();
    };
    Thread* const a = place("a", {100, 0, 0});
    Thread* const b = place("b", {0, 50, 0});
    Thread* const c = place("c", {0, 0, 10}, a);
    place("d", {16384, 0, 0});
    Thread* const dead = place("e", {0, 0, 0});
    dead->flags |= ThreadFlag::Dead;

    NearestQuery nearest{{0, 0, 0}, nullptr, 1 << 30, {}};
    Thread_NearestInChain(root(), nearest);
    // The child c is nearer, but only the chain itself is searched, not the subtrees. The dead e
    // at distance 0 is skipped. The offset points from the thread to the query's position, so its
    // y is 0 - 50.
    EXPECT_EQ(nearest.best, b);
    EXPECT_EQ(nearest.bestSquared, 2500);
    EXPECT_EQ(nearest.offset.y, -50);

    s_trace.clear();
    NearQuery near{{0, 0, 0}, 0xFFFFFFFF, {}, [](NearQuery&, Thread* thread) { trace(thread); }, nullptr};
    Thread_ForEachNear(root(), near, nullptr);
    // The thread d is left out although 16384 squared is 2^28, well below the given radius: so far
    // away, a thread does not count at all.
    EXPECT_EQ(s_trace, "bca") << "a subtree before its thread";
    s_trace.clear();
    near.radiusSquared = 2501;
    Thread_ForEachNear(root(), near, b);
    // The excluded b would be within 2501 with its 2500, c has 100, and a is too far with 10000.
    EXPECT_EQ(s_trace, "c");
    // From c to a the squared distance is 100 * 100 + 10 * 10 = 10100, so 8101 is too small and
    // 10101 is enough.
    EXPECT_EQ(Thread_FindInstanceInRange(c->instance, a, 8101), nullptr);
    EXPECT_EQ(Thread_FindInstanceInRange(c->instance, a, 10101), a->instance.get());
}

TEST_F(Threads, AMineCartReachesOverAnyHeightButNotDown) {
    Instance* const cart = Birth3D(&someModel(Model::MineCart), "", nullptr);
    Thread* const thread = birth("a");
    Instance* const other = Birth3D(cart->model, "", thread);
    thread->instance = other;
    other->matrix.t.y = 5000;
    // A squared radius of 1 is enough at a height of 5000, as height does not count upwards.
    // Downwards, 31 is still in reach and 32 is not.
    EXPECT_EQ(Thread_FindInstanceInRange(cart, thread, 1), other);
    other->matrix.t.y = -31;
    EXPECT_EQ(Thread_FindInstanceInRange(cart, thread, 1), other);
    other->matrix.t.y = -32;
    EXPECT_EQ(Thread_FindInstanceInRange(cart, thread, 1), nullptr);
}

TEST(Lists, KeepOrderAndCount) {
    const FreshGame game;
    auto* const items = static_cast<ListNode*>(AllocMem(3 * sizeof(ListNode)));
    ObjectPool pool;
    Pool_SetupAt(pool, 3, sizeof(ListNode), items);
    EXPECT_EQ(pool.freeList.first.get(), items + 2) << "the last item comes first";
    EXPECT_EQ(List_PopBack(pool.freeList), items);
    EXPECT_EQ(List_MoveFrontToOther(pool.freeList, pool.takenList), items + 2);
    // The item joins the free list, and the count of the taken list stays at 1, as the item was
    // not in it.
    Pool_Release(pool, items);  // items[0] is in neither list, since `List_PopBack` has taken it
    EXPECT_EQ(pool.takenList.count, 1);
    Pool_Release(pool, items + 2);
    EXPECT_EQ(pool.freeList.count, 3);
    EXPECT_EQ(pool.takenList.last.get(), nullptr);
    Pool_Release(pool, nullptr);
    GameList list{};
    EXPECT_EQ(List_PopBack(list), nullptr);
    // This links the pool's items anew, so the pool's lists must not be used from here on.
    List_PushItems(list, items, sizeof(ListNode), 3);
    EXPECT_EQ(list.last.get(), items + 2);
    List_Unlink(list, items + 1);
    EXPECT_EQ(items[0].next.get(), items + 2);
    EXPECT_EQ(list.count, 2);
}

TEST_F(Threads, AnimationsHaveFramesBetweenAt60Fps) {
    ModelRecord& model = someModel();
    // The level of detail, the table of two pointers and the animations follow the model directly
    // in the same unused memory. Only the record itself was cleared by `someModel`.
    auto* const lod = reinterpret_cast<ModelLod*>(&model + 1);
    auto* const table = reinterpret_cast<ConsolePtr<ModelAnimation>*>(lod + 1);
    auto* const animations = reinterpret_cast<ModelAnimation*>(table + 2);
    *lod = {};
    animations[0] = {"run", 10, 0, nullptr};
    // The bit 0x8000 shares the field with the frame count and is not part of the number returned.
    animations[1] = {"fall", 0x8000 | 10, 0, nullptr};
    table[0] = animations, table[1] = animations + 1;
    lod->animations = table, lod->animationCount = 2;
    model.lods = lod;
    Instance* const instance = Birth3D(&model, "", nullptr);
    const auto counts = [&] {
        return std::array{Instance_GetAnimFrameCount(instance, 0), Instance_GetAnimFrameCount(instance, 1), Instance_GetAnimFrameCount(instance, 2)};
    };
    EXPECT_EQ(counts(), (std::array{10, 10, 0}));
    fps60Mode = 1;
    // Ten frames have nine gaps, and one frame in each gap makes 19. The second animation gets
    // none, and index 2 is past the end and gives 0.
    EXPECT_EQ(counts(), (std::array{19, 10, 0}));
    // The name alone decides here: with nothing else changed, the count goes back to 10.
    std::strcpy(animations[0].name, "big1");
    EXPECT_EQ(counts(), (std::array{10, 10, 0}));
    // The mode is a global variable, so it is put back for the tests that follow.
    fps60Mode = 0;
}
