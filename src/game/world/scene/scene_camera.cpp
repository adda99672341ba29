// Begins and ends scenes, and flies their camera.
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "core/ids/text.h"
#include "core/log.h"
#include "core/settings.h"
#include "game/asks/menus.h"
#include "game/asks/seed_scenes.h"
#include "game/engine/controller.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/flight_path.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/sound/sound.h"
#include "game/engine/text/game_text.h"
#include "game/engine/view/camera_view.h"
#include "game/engine/whole_frame.h"
#include "game/world/camera/camera_place.h"
#include "game/world/kart/kart_states.h"
#include "game/world/scene/credits.h"
#include "game/world/scene/podium.h"
#include "game/world/scene/scene.h"
#include "psx/gte/precise_camera.h"

#include <algorithm>
#include <string>

using namespace ids;

namespace {
// 4096 is 1.0 in the fixed-point values. The camera's place on its path counts in steps, 32 from
// one point to the next.
constexpr i32 One = 4096, StepsAPoint = 32;
constexpr i32 ArcPoints = 260;  // for the arc that replaces a missing camera path

// One eased share, `way`, drives the whole flight: as it goes from 0 to 4096, the camera swings
// from yaw -700 to 90 relative to the stage, comes nearer from 1300 to 700 and sinks from 480 to
// 170. With `way` at 2048 the distance is 1300 - 600 * 2048 / 4096 = 1000.
PathPose poseOnArc(i32 point) {
    constexpr i32 FirstYaw = -700, LastYaw = 90, Far = 1300, Near = 700, High = 480, Low = 170, LooksAt = 60;
    const SceneState& s = Scene_State();
    const i32 way = Math_EaseHalfSine(point, ArcPoints);
    const auto between = [way](i32 from, i32 to) { return from + (to - from) * way / One; };
    const auto [sine, cosine] = Math_SinCos(s.stageAngles.y + between(FirstYaw, LastYaw));
    const i32 distance = between(Far, Near), height = between(High, Low);
    PathPose pose{};
    pose.position = {i16(s.stage.x + sine * distance / One), i16(s.stage.y + height), i16(s.stage.z + cosine * distance / One)};
    // The line runs between the camera and a point 60 above the stage, so the view is not aimed at
    // the ground.
    pose.angles = Camera_AnglesAlong({sine * distance / One, height - LooksAt, cosine * distance / One});
    return pose;
}

// Without a place for the podium, the level's path would lead past it.
bool hasPath() {
    const GameState& game = Game();
    // A single point is no path, because `look` needs a second one to move towards.
    return Level_CountPathPoints() > 1 && (!(game.gameMode & GameMode::Hub) || game.level->podiumPlace);
}
// `look` chooses between path and arc by the same test, so the count always belongs to the poses
// it shows.
i32 pointCount() { return hasPath() ? Level_CountPathPoints() : ArcPoints; }

// Splits a step into a point and the fixed-point share of the way to the next: step 80 gives point
// 2 and `t` 16 * 4096 / 32 = 2048, halfway to point 3. If the path cannot give the first point,
// the view stays as it was.
void look(i32 step) {
    CameraView& view = Game().viewRecords[0];
    const i32 point = step / StepsAPoint, t = step % StepsAPoint * One / StepsAPoint;
    PathPose from{}, to{};
    if (hasPath()) {
        if (!Level_GetPathPoint(point, 0, from)) return;
        // The last point has no successor, so the camera rests there.
        if (!Level_GetPathPoint(point + 1, 0, to)) to = from;
    } else {
        from = poseOnArc(point);
        to = poseOnArc(point + 1);
    }
    Pose_Lerp(view.position, view.angles, from.position, from.angles, to.position, to.angles, t);
    PreciseCamera_Clear(0);
}

// Scripted scenes can be left after 30 whole frames. Others can be left once at most 4799 steps
// remain, which is just under 150 points: the arc ends at step 259 * 32 = 8288, so there it is
// possible from step 3489.
bool maySkip(const SceneState& s, i32 steps) {
    constexpr i32 LastSteps = 4799, Settling = 30;
    return s.scripted ? s.age > Settling : steps - s.cameraStep <= LastSteps;
}

// Undoes for the cameras and for driver 0 what `Scene_Begin` did. It is needed only where play
// goes on in the same level, which is the case after a podium in a hub.
void freeKarts(GameState& game) {
    for (RaceCamera& camera : game.cameras) camera.flags = (camera.flags & ~CameraFlag::Frozen) | CameraFlag::Reset;
    Driver* const driver = game.drivers[0];
    if (!driver) return;
    if (driver->kartInstance) driver->kartInstance->flags &= ~InstanceFlag::Hidden;
    driver->steps[DriverSlot::EnterState] = callback<Driver_EnterDrivingState>;
}

// The level a script has chosen counts only in an adventure; any other mode returns to the main
// menu. An `endLevel` below 0 means that none was chosen.
i32 levelAfter(const SceneState& s) {
    const GameState& game = Game();
    if (!(game.gameMode & GameMode::Adventure)) return Level::MainMenu;
    return s.endLevel >= 0 ? s.endLevel : i32(Level::DriftwoodShore);
}
}  // namespace

void Scene_Begin(const SVec3& stage, const SVec3& angles) {
    GameState& game = Game();
    SceneState& s = Scene_State();
    NativeLog_Print("[VEK] Scene begins on level %d, prize %d\n", game.levelId, game.sceneWord);
    // This wipes everything from the scene before, including `over`. Whatever a caller wants to
    // add, such as `scripted`, must therefore be set after this call.
    s = {};
    s.endLevel = -1;
    s.cameraSpeed = One;
    s.stage = stage;
    s.stageAngles = angles;
    // Scripts can change the volumes during the scene; `Scene_End` puts these back.
    Sound_SaveVolumes();
    for (RaceCamera& camera : game.cameras) camera.flags |= CameraFlag::Frozen;
    for (Driver* const driver : game.drivers) {
        // Places for drivers may be empty, and a driver may lack a kart instance.
        if (!driver) continue;
        driver->steps[DriverSlot::EnterState] = callback<Driver_EnterHeldState>;
        if (driver->kartInstance) driver->kartInstance->flags |= InstanceFlag::Hidden;
    }
}

// Draws the prompt as well as reading the pad, so it has to be called in every frame in which the
// scene may be left.
bool Scene_IsLeft() {
    constexpr u32 Buttons = PadBit::Cross | PadBit::Circle | PadBit::Start;
    constexpr i32 Right = 500, Line = 6, Margin = 12;
    const std::string prompt = UiText_MapPadGlyphs("*: ") + Text_LookupString(ClientText::Continue);
    const i32 width = Font_MeasureAll(prompt.c_str(), Font::Small) + Margin;
    // The box is centred on its text, so half the width is taken off to keep the right edge at 500
    // in every language: a width of 100 gives the centre 450.
    Menu_DrawTextBox(prompt.c_str(), Right - width / 2, Line, width, Font::Small, TextColour::AlignCentre | TextColour::White, BoxStyle::NoShadow);
    return Pad_Controllers().pads[0].pressed & Buttons;
}

void Scene_End() {
    GameState& game = Game();
    SceneState& s = Scene_State();
    // The camera, the player and a skipped cutscene can all end the scene; only the first call may
    // restore the volumes and request a level.
    if (s.over) return;
    NativeLog_Print("[VEK] Scene on level %d is over after %d frames\n", game.levelId, s.age);
    // The threads of the camera and of the objects look at this flag in their next update and end
    // themselves.
    s.over = 1;
    Sound_RestoreVolumes();
    if (!(game.gameMode & GameMode::Hub)) return ApLevel_RequestLoad(levelAfter(s));
    const i32 ending = Podium_Ending();
    // A negative number means that no ending follows and play goes on in the hub. Otherwise
    // another level replaces this one, so the karts are not freed.
    if (ending >= 0) {
        game.sceneWord = 0;
        return ApLevel_RequestLoad(ending);
    }
    ApScene_OnSeen(game.levelId, game.sceneWord);
    freeKarts(game);
    Podium_End();
}

void SceneCamera_Birth() {
    // Puts the view in its first place at once, without waiting for the thread to run.
    look(0);
    Thread_Birth(ThreadFlag::SmallStack | Bucket::Camera, callback<SceneCamera_Update>, "victorycam", nullptr);
}

void SceneCamera_Update(Thread* thread) {
    SceneState& s = Scene_State();
    if (s.over) {
        thread->flags |= ThreadFlag::Dead;
        return;
    }
    // The last step lies exactly on the last point, so a path of 2 points ends at step 32.
    const i32 last = (pointCount() - 1) * StepsAPoint;
    // Age counts whole frames, while the camera below moves by `frameTicks`, so its speed does not
    // depend on the frame rate.
    if (isWholeFrame()) ++s.age;
    // At speed 4096 the camera goes one step per tick, at 2048 half as far. While it is held the
    // step stays, but `look` still sets the view.
    if (!s.cameraHeld) s.cameraStep = std::min(s.cameraStep + Game().frameTicks * s.cameraSpeed / One, last);
    look(s.cameraStep);
    s.cameraEnd = s.cameraStep >= last;
    // The end of the path ends only unscripted scenes; a script decides for itself, for example
    // with WaitForCamera and EndScene. `maySkip` must be asked first, since `Scene_IsLeft` already
    // shows the prompt.
    if ((s.cameraEnd && !s.scripted) || (maySkip(s, last) && Scene_IsLeft())) Scene_End();
}

namespace {
constexpr struct {
    i32 model;
    const char* name;
} BoxObjects[] = {{Model::Box01, "BOX_01"},
                  {Model::Box02, "BOX_02"},
                  {Model::Box02Bottom, "BOX_02_BOTTOM"},
                  {Model::Box02Front, "BOX_02_FRONT"},
                  {Model::Box02A, "BOX_02A"},
                  {Model::Box03, "BOX_03"},
                  {Model::BoxCode, "CODE"},
                  {Model::BoxGlow, "GLOW"},
                  {Model::BoxLid, "LID"},
                  {Model::BoxLidB, "LIDB"},
                  {Model::BoxLidC, "LIDC"},
                  {Model::BoxLidD, "LIDD"},
                  {Model::BoxLid2, "LID2"},
                  {Model::SceneKart0, "KART0"},
                  {Model::SceneKart0 + 1, "KART1"},
                  {Model::SceneKart0 + 2, "KART2"},
                  {Model::SceneKart3, "KART3"},
                  {Model::SceneKart6, "KART6"},
                  {Model::SceneKart7, "KART7"}};

// Looks in the level's own file, since other files may use the same number for a different model.
bool hasBox(const LevelHeader& level) {
    const ConsolePtr<ModelRecord>* const models = Level_Part(&level, level.models, std::size_t(level.modelCount) + 1);
    // Entries of the table may be empty, so each is tested before its id is read. Box01 stands for
    // the whole box.
    return models && std::any_of(models, models + level.modelCount, [](const ConsolePtr<ModelRecord>& model) { return model && model->id == Model::Box01; });
}

void birthBox() {  // the parts of the box move together, so all begin at frame 0
    // `begin` has given each part a random start frame, which is replaced here. Parts that cannot
    // be created are left out.
    for (const auto& object : BoxObjects)
        if (Thread* const thread = Cutscene_BirthObject(object.model, object.name, {}, 0, SceneScript::Once)) Thread_Object<SceneObject>(thread)->frame = 0;
}

// Middle of the cast, for the camera that circles it.
StartPosition stageOf(const LevelHeader& level) {
    const InstanceDef* const all = Level_Part(&level, level.instances, level.instanceCount);
    i32 count = 0, x = 0, y = 0, z = 0, sine = 0, cosine = 0;
    for (u32 i = 0; all && i < level.instanceCount; ++i) {
        const ModelRecord* const model = Level_Part(&level, all[i].model);
        if (!model || model->id < Model::Intro0 || model->id >= Model::Intro0 + CharacterCount) continue;
        // Angles wrap at 4096, so they are averaged as directions: the plain mean of 4090 and 6
        // would be 2048, the opposite way, while the summed sines and cosines point to 0.
        const SinCos way = Math_SinCos(all[i].angles.y);
        const SVec3& at = all[i].position;
        x += at.x, y += at.y, z += at.z, sine += way.sine, cosine += way.cosine, ++count;
    }
    // Without a cast the scene takes the level's first start position; this also avoids a division
    // by 0.
    if (!count) return level.start[0];
    return {{i16(x / count), i16(y / count), i16(z / count)}, {0, i16(Math_Atan2(sine, cosine)), 0}};
}
}  // namespace

bool BoxIntro_IsRunning() { return Game().levelId == Level::Logo && Scene_State().scripted && !Scene_State().over; }

void Cutscene_StartIntroCamera() {
    const GameState& game = Game();
    const bool isLogo = game.levelId == Level::Logo;
    // The logo level gets no scene at all if its file lacks the box.
    if (!game.level || (isLogo && !hasBox(*game.level))) return;
    const StartPosition stage = stageOf(*game.level);
    Scene_Begin(stage.position, stage.angles);
    // Credits leave before `scripted` is set, and neither the script's object nor the camera
    // thread is created here.
    if (game.gameMode2 & GameMode2::CreditsScene) return ApCredits_Start();
    // Must follow `Scene_Begin`, which clears the state.
    Scene_State().scripted = 1;
    const SceneScript script = game.levelId == Level::Intro30    ? SceneScript::AdventureCamera
                               : game.levelId == Level::Ending42 ? SceneScript::EndingCamera
                               : game.levelId == Level::Ending43 ? SceneScript::FinalEndingCamera
                                                                 : SceneScript::OtherCamera;
    if (isLogo) birthBox();
    Thread* const camera = Cutscene_BirthObject(0, "introcam", {}, 0, script);
    // the first commands may choose the next level, which `Scene_End` needs if cutscenes are skipped
    if (camera) SceneScript_Step(*Thread_Object<SceneObject>(camera), *camera);
    SceneCamera_Birth();
    // Without its object no script would run to end the scene, so it ends at once.
    if (g_settings.skipCutscenes || !camera) Scene_End();
}
