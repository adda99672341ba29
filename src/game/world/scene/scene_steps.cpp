// Runs the commands of scene scripts.
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/sound/music.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/xa.h"
#include "game/world/scene/credits.h"
#include "game/world/scene/scene.h"
#include "game/world/scene/scene_lines.h"

#include <algorithm>
#include <array>

using namespace ids;

namespace {
// The instance may be null, so a step that reads it must check first. The command is a reference
// into the object's script and changes with the next decode.
struct Context {
    SceneObject& object;
    Thread& thread;
    Instance* instance;
    const SceneCommand& c;
};
using Step = SceneStep(const Context&);
// Range of the draw in `randomJump`. It has to be a power of two, since One - 1 serves there as a
// bit mask.
constexpr i32 One = 4096;

SceneState& scene() { return Scene_State(); }
// Turns a condition into a wait. Stay leaves the script on the same command, so the condition is
// tested again at the next SceneScript_Step.
SceneStep when(bool done) { return done ? SceneStep::GoOn : SceneStep::Stay; }

// Sets the script position itself, to the start of the script that operand d names. Jumped tells
// SceneScript_Step not to overwrite that position with the next command's.
SceneStep jump(const Context& x) {
    x.object.script.at = SceneScript_Start(SceneScript(x.c.d));
    return SceneStep::Jumped;
}
SceneStep jumpIf(const Context& x, bool wanted) { return wanted ? jump(x) : SceneStep::GoOn; }

// Closes a loop that a SetCounter command opened before the jump target. With a counter of 3 it
// jumps at 2 and at 1 and falls through at 0, so the loop body runs three times. A counter that is
// already 0 stays 0 and doesn't jump.
SceneStep countDown(const Context& x) {
    if (x.object.counter > 0) --x.object.counter;
    return jumpIf(x, x.object.counter > 0);
}

// Advances the shared 16-bit generator and takes bits 2 to 13 of the new value, a number from 0 to
// 4095. Operand a is thus the chance in 4096: 1024 jumps about one time in four. From a generator
// value of 0 the next is 13849, which gives 3462, so the jump is taken if a is at least 3463.
SceneStep randomJump(const Context& x) {
    const i32 random = i32(Globals().menuRngValue = u16(Globals().menuRngValue * 25173 + 13849)) >> 2 & (One - 1);
    return jumpIf(x, random < x.c.a);
}

// With a = 3 the first two calls stay and the third ends the wait. Rest then stops the script for
// this frame, so the next command starts one call later. Even a = 0 costs the remainder of the
// frame.
SceneStep waitFrames(const Context& x) {
    if (++x.object.waited < x.c.a) return SceneStep::Stay;
    x.object.waited = 0;
    return SceneStep::Rest;
}

// An interpolated animation reports more frames than `animate` should step through, so its count
// is halved, rounding up: 9 gives 5.
i32 frameCount(const Context& x) {
    const i32 shown = Instance_GetAnimFrameCount(x.instance, x.instance->animIndex);
    return Anim_IsInterpolated(x.instance) ? (shown + 1) / 2 : shown;
}

// Plays frames a to b, c times over, moving one frame per call. The first call just sets up the
// repeat count and the start frame, and `started` tells it apart from the later ones. An object
// without an instance skips the command, so its script can't hang here.
SceneStep animate(const Context& x) {
    if (!x.instance) return SceneStep::GoOn;
    SceneObject& o = x.object;
    // A negative b means the last frame of the animation. The inner max keeps the upper bound at 0
    // or more when the animation has no frames, because clamp needs ordered bounds.
    const i32 last = std::clamp(x.c.b < 0 ? frameCount(x) - 1 : i32(x.c.b), 0, std::max(frameCount(x) - 1, 0));
    if (!o.started) {
        o.started = 1;
        o.repeats = x.c.c;
        // A frame that already lies in the range is kept, so the animation goes on from where it
        // stood.
        o.frame = i16(std::clamp<i32>(o.frame, x.c.a, last));
        return SceneStep::Stay;
    }
    if (o.frame < last) {
        ++o.frame;
        return SceneStep::Stay;
    }
    o.frame = x.c.a;
    // While `looping` is set the repeats aren't counted and the command doesn't end. Otherwise c =
    // 2 leaves 1 after the first pass and 0 after the second, which ends it. A c of 0 or 1 plays
    // once.
    return o.looping || --o.repeats > 0 ? SceneStep::Stay : SceneStep::GoOn;
}

// The unsigned comparison also turns away a negative index. Choosing the animation that is already
// set changes nothing, so it isn't restarted. A real change goes back to frame 0, since the old
// frame may not exist in the new animation.
SceneStep setAnimation(const Context& x) {
    const ModelLod* const lod = x.instance && x.instance->model ? x.instance->model->lods.get() : nullptr;
    if (!lod || u32(x.c.a) >= lod->animationCount || x.instance->animIndex == x.c.a) return SceneStep::GoOn;
    x.instance->animIndex = u8(x.c.a);
    x.object.frame = 0;
    return SceneStep::GoOn;
}

SceneStep spawn(const Context& x) {
    const ScenePlace place = {scene().stage, scene().stageAngles, {x.c.b, x.c.c, x.c.f}};
    Cutscene_BirthObject(x.c.a, "spawn", place, x.c.g, SceneScript(x.c.d));
    return SceneStep::GoOn;
}

// Stay keeps the script on this command, so nothing behind it runs before the dead thread is
// removed.
SceneStep leave(const Context& x) {
    x.thread.flags |= ThreadFlag::Dead;
    return SceneStep::Stay;
}

SceneStep show(const Context& x, bool on) {
    if (x.instance) x.instance->flags = on ? x.instance->flags & ~InstanceFlag::Hidden : x.instance->flags | InstanceFlag::Hidden;
    return SceneStep::GoOn;
}

// The speaker is stored plus one, which leaves 0 to mean that nobody has spoken yet. JumpOnSpeaker
// relies on this.
void say(SceneObject& object, i16 line) {
    object.line = line;
    if (line >= 0) scene().speaker = u8(SceneLine_Speaker(line) + 1);  // a pause (-1) doesn't change the speaker
}

// Sets just the goal and the pace and returns at once. A script that needs the fade to be complete
// must follow it with WaitForFade.
SceneStep fade(i32 target, i32 step) {
    CameraView& view = Game().viewRecords[0];
    view.fadeTarget = i16(target);
    view.fadeStep = i16(step);
    return SceneStep::GoOn;
}

// Level, target and step all become 0, so a WaitForFade right after it passes immediately.
SceneStep dark() {
    Game().viewRecords[0].fade = 0;
    return fade(0, 0);
}

bool isFaded() { return Game().viewRecords[0].fade == Game().viewRecords[0].fadeTarget; }

// If a load is already under way the request is dropped, not queued, and the script still moves
// on.
SceneStep changeLevel(i32 level) {
    if (Globals().loadStep == LoadStep::None) ApLevel_RequestLoad(level);
    return SceneStep::Rest;
}

// Operand a picks the word and is clamped to 0..2. Bits of d are set before bits of e are cleared,
// so a bit in both ends up clear: a word of 1 with d = 6 and e = 3 becomes 7, then 4.
SceneStep setModes(const SceneCommand& c) {
    GameState& game = Game();
    u32* const words[] = {&game.gameMode, &game.gameMode2, &game.renderFlags};
    u32& word = *words[std::clamp<i32>(c.a, 0, 2)];
    word = (word | u32(c.d)) & ~u32(c.e);
    return SceneStep::GoOn;
}

SceneStep setVolumes(const SceneCommand& c) {
    const i16 volumes[] = {c.a, c.b, c.c};
    for (int channel = 0; channel < 3; ++channel) Sound_SetChannelVolume(channel, volumes[channel]);
    return SceneStep::GoOn;
}

// DO makes a function from a short statement, for the table of all commands below.
#define DO(statement)                                                                                                                                          \
    [](const Context& x) {                                                                                                                                     \
        (void)x;                                                                                                                                               \
        statement;                                                                                                                                             \
        return SceneStep::GoOn;                                                                                                                                \
    }
// Indexed by the command's op and built at compile time. An op without an entry stays null, which
// SceneScript_StepCommand treats as a command that does nothing.
constexpr std::array<Step*, SceneOp::Count> Steps = [] {
    using namespace SceneOp;
    std::array<Step*, SceneOp::Count> t{};
    t[Animate] = animate;
    t[Jump] = jump;
    t[End] = leave;
    t[Spawn] = spawn;
    t[RandomJump] = randomJump;
    t[SceneOp::Sound] = DO(Sound_PlayEffectDefault(x.c.a, SoundPlain));
    t[StopSound] = DO(Sound_StopById(x.c.a));
    t[PlaySong] = DO(Music_Play(x.c.a, 0, nullptr, 0));
    t[SongVolume] = DO(Music_SetSongVolume(Music_GetCurrent(), x.c.a, x.c.b));
    t[RestartAnimation] = DO(x.object.frame = 0);
    t[SetLooping] = DO(x.object.looping = x.c.a);
    t[WaitFrames] = waitFrames;
    t[CameraSpeed] = DO(scene().cameraSpeed = x.c.a);
    // The cast to u16 stops a negative operand from spreading its sign into the upper bits: -32768
    // sets bit 15 alone. ClearFlags needs it for the same reason.
    t[SetFlags] = DO(scene().flags |= u16(x.c.a));
    t[ClearFlags] = DO(scene().flags &= ~u32(u16(x.c.a)));
    t[JumpOnLevel] = [](const Context& x) { return jumpIf(x, Game().levelId == x.c.a); };
    t[ChangeLevel] = [](const Context& x) { return changeLevel(x.c.a); };
    t[WaitForPack] = [](const Context&) { return when(!Globals().loaderBusy); };
    t[PlayTrack] = DO(Xa_PlayTrack(x.c.a, x.c.b));
    t[WaitForTrack] = [](const Context&) { return when(!Globals().xaState); };
    t[WaitForFlag] = [](const Context& x) { return when(scene().flags & u16(x.c.a)); };
    t[Dark] = [](const Context&) { return dark(); };
    t[WaitForFade] = [](const Context&) { return when(isFaded()); };
    t[Fade] = [](const Context& x) { return fade(x.c.a, x.c.b); };
    t[SetField] = DO(if (x.c.a == SceneField::Line) say(x.object, x.c.b));
    t[Hide] = [](const Context& x) { return show(x, false); };
    t[Show] = [](const Context& x) { return show(x, true); };
    t[SetCounter] = DO(x.object.counter = x.c.a);
    t[CountDown] = countDown;
    t[JumpOnFlag] = [](const Context& x) { return jumpIf(x, scene().flags & u16(x.c.a)); };
    t[Scale] = DO((x.object.scale = x.c.a, x.object.scaleStep = x.c.b));
    t[EndScene] = [](const Context&) { return Scene_End(), SceneStep::Stay; };
    t[SetEndLevel] = DO(scene().endLevel = x.c.a);
    t[CameraPoint] = DO(scene().cameraStep = 32 * x.c.a);
    // Compares with the age of the whole scene, not with the time since this command began, so a
    // moment that has already passed doesn't wait.
    t[WaitForTimer] = [](const Context& x) { return when(scene().age >= x.c.a); };
    t[SpawnDancer] = DO(Credits_SetDancer(x.c.a));
    t[JumpOnCharacter] = [](const Context& x) { return jumpIf(x, Globals().characterIds[0] == x.c.a); };
    t[WaitForCamera] = [](const Context&) { return when(scene().cameraEnd); };
    t[SetAnimation] = setAnimation;
    t[EndCredits] = [](const Context&) { return Credits_End(), SceneStep::Stay; };
    t[SetModes] = [](const Context& x) { return setModes(x.c); };
    t[HoldCamera] = DO(scene().cameraHeld = 1);
    t[ReleaseCamera] = DO(scene().cameraHeld = 0);
    t[WaitForRelease] = [](const Context&) { return when(!scene().cameraHeld); };
    // Speaker 1 belongs to the model Intro0, speaker 2 to the id after it, and so on. The first
    // test keeps speaker 0 from matching the id before Intro0.
    t[JumpOnSpeaker] = [](const Context& x) { return jumpIf(x, scene().speaker && x.thread.modelIndex == Model::Intro0 + scene().speaker - 1); };
    t[SetVolumes] = [](const Context& x) { return setVolumes(x.c); };
    return t;
}();
#undef DO
}  // namespace

SceneStep SceneScript_StepCommand(SceneObject& object, Thread& thread) {
    const SceneCommand& command = object.script.command;
    Step* const step = command.op < Steps.size() ? Steps[command.op] : nullptr;
    return step ? step({object, thread, thread.instance, command}) : SceneStep::GoOn;
}

// Runs commands until one returns Stay or Rest. Stay keeps the position and `started`, so the same
// command continues next time. Rest moves on to the next command but leaves it for the next call,
// while GoOn and Jumped carry on in the same frame.
void SceneScript_Step(SceneObject& object, Thread& thread) {
    constexpr int MostCommands = 64;  // limit for one frame, since a script that never waits would stop the game
    for (int i = 0; i < MostCommands; ++i) {
        CutsceneScript_Decode(object.script);
        const SceneStep then = SceneScript_StepCommand(object, thread);
        if (then == SceneStep::Stay) return;
        // The command is finished, so the next one, even another Animate, must begin with its own
        // setup.
        object.started = 0;
        if (then != SceneStep::Jumped) object.script.at = object.script.next;
        if (then == SceneStep::Rest) return;
    }
}
