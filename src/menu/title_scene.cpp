// The moving figures of the title.
#include "game/asks/menus.h"

#include "core/ids/character.h"
#include "core/ids/level.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "core/ids/sound.h"
#include "core/log.h"
#include "game/draw/model_stand.h"
#include "game/engine/fixed_math.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/model_table.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/xa.h"
#include "game/engine/transform.h"
#include "game/engine/view/player_views.h"
#include "game/engine/view/view_point.h"
#include "game/world/weapons/weapon_birth.h"
#include "menu/menu.h"
#include "menu/title_podium.h"
#include "menu/title_scene.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr u32 LeastObjects = 3;                    // a menu level with fewer objects has no show
constexpr i32 ShowFrames = 230, ReadyFrame = 246;  // in 1/30 s: the figures turn until ShowFrames, and a menu opens at ReadyFrame at the latest
// In units of which 4096 make a full turn, so a turn takes about 171 frames, or 5.7 s. The first
// figure turns from frame 10 to 230, which is 220 * 24 = 5280 units: one turn and 104 degrees.
constexpr i32 TurnPerFrame = 24;

struct Figure {
    i16 character, startFrame;
    SVec3 place;  // position in the view
};
// The index is also the index in `titleInstances`. The figures come in pairs, left and right, and
// start 25 frames apart, so each has its own moment for the sound in `update`.
constexpr Figure Figures[] = {{0, 10, {-270, 40, 600}}, {1, 35, {270, 40, 600}},    {2, 60, {-410, 90, 520}},
                              {3, 85, {410, 90, 520}},  {4, 110, {-300, 130, 430}}, {5, 135, {300, 130, 430}}};
static_assert(sizeof Figures / sizeof *Figures == sizeof(GameGlobals::titleInstances) / sizeof(Ptr<Instance>));

constexpr std::size_t PodiumFigure = 2;
// 4.5 times 4096, the unit that `isBehindMenu` divides a scale by.
constexpr i32 PodiumScale = 0x4800;

// Lives in the thread's own object. `frame` counts updates, so limits in 1/30 s go through
// `frames` before they are compared with it.
struct TitleShow {
    i32 frame;
};

// The data of an animation's first frame lies right behind its header, hence `first + 1`. A model
// without a first animation gives its still frame, which may be null.
const ModelFrame* firstFrame(const ModelLod& lod) {
    const ModelAnimation* const first = lod.animationCount ? lod.animations[0].get() : nullptr;  // a disc may leave out any animation
    return first ? reinterpret_cast<const ModelFrame*>(first + 1) : lod.frame.get();
}

// True: the object stands in the middle of the picture, where menus open, such as the title's letters. The ground and what is far away reach beyond the picture.
bool isBehindMenu(const Instance& object) {
    constexpr i32 Steps = 255, One = 4096;
    const CameraView& view = Game().viewRecords[0];
    const ModelLod* const lod = object.model && object.model->lodCount > 0 ? object.model->lods.get() : nullptr;
    const ModelFrame* const frame = lod ? firstFrame(*lod) : nullptr;
    if (!frame) return false;
    i32 left = view.width, right = 0;
    // Bits 0, 1 and 2 of `corner` choose the near or far side on each axis: corner 5 is far on the
    // first and third. With an origin of -100 and both scales at 4096, the sides lie at -100 and
    // 155.
    for (int corner = 0; corner < 8; ++corner) {
        i32 from[3];  // the object's middle, in world units
        for (int axis = 0; axis < 3; ++axis)
            from[axis] = (frame->origin[axis] + (corner >> axis & 1) * Steps) * lod->scale[axis] / One * object.scale[axis] / One;
        LVec3 at = object.matrix.t;
        i32* const parts[] = {&at.x, &at.y, &at.z};
        for (int row = 0; row < 3; ++row)
            for (int axis = 0; axis < 3; ++axis) *parts[row] += object.matrix.m[row][axis] * from[axis] / One;
        const ViewPoint seen = View_LoadAndProject(view, at);
        // A corner that can't be projected gives no usable bounds, so the object stays visible.
        if (!seen.valid) return false;
        left = std::min(left, seen.x()), right = std::max(right, seen.x());
    }
    // In a view 512 wide, an object from 100 to 400 counts. One from -20 to 400 reaches beyond the
    // picture, and one from 300 to 400 misses the middle.
    return left > 0 && right < view.width && left < view.width / 2 && right > view.width / 2;
}

// Writes the flag both ways for each live object, so scenery comes back once the menu closes. This
// overwrites a Hidden flag set elsewhere.
void showScenery(const GameState& game) {
    for (u32 i = 0; game.level && i < game.level->instanceCount; ++i) {
        const InstanceDef& def = game.level->instances[i];
        Instance* const instance = def.live;
        if (!instance) continue;
        const bool hidden = Menu_FillsScreen() || (Globals().activeMenu && isBehindMenu(*instance));
        instance->flags = hidden ? instance->flags | InstanceFlag::Hidden : instance->flags & ~InstanceFlag::Hidden;
    }
}

void showFigure(Instance* instance, const Figure& figure, i32 shown) {
    const i32 start = frames(figure.startFrame);
    if (shown < start || Menu_FillsScreen()) {
        instance->flags |= InstanceFlag::Hidden;
        return;
    }
    instance->flags &= ~InstanceFlag::Hidden;
    Matrix_FromAngles(instance->matrix, {0, i16(perFrame((shown - start) * TurnPerFrame) & 4095), 0});
}

// Each view fills the screen here, so only the first view shows the level's objects.
void keepToFirstView(const GameState& game) {
    for (u32 i = 0; i < game.level->instanceCount; ++i)
        if (Instance* const instance = game.level->instances[i].live)
            for (i32 view = 1; view < game.playerCount; ++view) instance->views()[view].view = nullptr;
}

// The figure on the podium greets the player, once in a run of the program. An ordinary kart in its place says nothing.
void greet(const Instance& figure) {
    static bool done = false;
    // `done` is set after this test, so a greeting held back by `xaState` is tried again at the
    // next update.
    if (done || figure.model == Model_FindKart(Figures[PodiumFigure].character) || Globals().xaState) return;
    done = true;
    // Bit 1 of the vsync counter picks one of two voices: a count of 6 gives the second, 8 the
    // first.
    Xa_PlayTrack(XaCategory::Voice, XaVoice::Ambient0 + (Game().vsyncCount >> 1 & 1));
}

void update(Thread* thread) {
    i32& frame = Thread_Object<TitleShow>(thread)->frame;
    // Past ShowFrames the figures keep their last angle, while `frame` runs on to ReadyFrame.
    const i32 shown = std::min(++frame, frames(ShowFrames));
    GameGlobals& g = Globals();
    showScenery(Game());
    for (std::size_t i = 0; i < std::size(Figures); ++i) {
        if (!g.titleInstances[i]) continue;
        showFigure(g.titleInstances[i], Figures[i], shown);
        // The test for equality plays the sound in just the one update where the figure is due.
        if (frame == frames(Figures[i].startFrame)) Sound_PlayEffectDefault(Sound::MenuMove, SoundPlain);
    }
    if (const Instance* const figure = g.titleInstances[PodiumFigure]; figure && frame >= frames(Figures[PodiumFigure].startFrame)) greet(*figure);
    if (frame == frames(ReadyFrame)) g.titleReady = 1;
}
}  // namespace

void TitleScene_HideCovered() {
    auto& figures = Globals().titleInstances;
    // Without figures no title is running, and `showScenery` would clear the Hidden flags of
    // another level's objects.
    if (std::none_of(std::begin(figures), std::end(figures), [](const Ptr<Instance>& figure) { return bool(figure); })) return;
    showScenery(Game());
    for (const Ptr<Instance>& figure : figures)
        if (figure && Menu_FillsScreen()) figure->flags |= InstanceFlag::Hidden;
}

void TitleScene_Birth(GameState& game) {
    GameGlobals& g = Globals();
    // Comes before the early returns, so that `TitleScene_HideCovered` finds no pointers left from
    // an earlier title.
    std::fill(std::begin(g.titleInstances), std::end(g.titleInstances), nullptr);
    g.titleReady = 0;
    if (game.levelId == Level::MainMenu) Views_ResetSinglePlayer();
    if (game.levelId != Level::MainMenu || !game.level || game.level->instanceCount < LeastObjects) return;
    keepToFirstView(game);
    Thread* const thread =
        Thread_Birth(u32(sizeof(TitleShow)) << ThreadFlag::ObjectSizeShift | ThreadFlag::SmallStack | Bucket::Other, callback<update>, "title", nullptr);
    if (!thread) return;
    *Thread_Object<TitleShow>(thread) = {};
    ModelRecord* const podium = TitlePodium_Load();
    for (std::size_t i = 0; i < std::size(Figures); ++i) {
        const bool isPodium = i == PodiumFigure && podium;
        ModelRecord* const model = isPodium ? podium : Model_FindKart(Figures[i].character);
        Instance* const instance = model ? Instance_BirthFirstView(model, "title", thread) : nullptr;
        if (model && !instance) ApLog_Print("[AP POOL] Title instance birth NULL (crash averted)\n");
        // The slot stays null, which `update` and `TitleScene_HideCovered` skip.
        if (!instance) continue;
        const SVec3& place = Figures[i].place;
        instance->matrix.t = {place.x, place.y, place.z};
        if (isPodium) {
            instance->flags |= InstanceFlag::AnimateLoop;
            Instance_SetScale(*instance, PodiumScale);
        } else {
            ModelStand_ShowKart(*instance, true);
        }
        // Frame 0 lies before the earliest start, so each figure begins hidden.
        showFigure(instance, Figures[i], 0);
        g.titleInstances[i] = instance;
    }
}
