/*
 * Holds the scripts of scene objects and unpacks their commands one at a time. At compile time
 * `pack` turns each list of SceneCommand values into bytes that contain only the operands named in
 * `Layouts`, and `CutsceneScript_Decode` reads them back by the same table. A cursor names its
 * place by script number and byte offset. Decoding fills in the present command and the place of
 * the following one but does not move the cursor, so whoever runs the script decides when to go
 * on.
 */
#include "game/world/scene/scene_script.h"

#include "core/ids/level.h"
#include "core/ids/sound.h"
#include "game/world/scene/scene_lines.h"

#include <array>
#include <cstring>
#include <span>

namespace {
using namespace SceneOp;

// `Layouts` says which operands each command has. A script has them in the order of `Operand`.

enum Operand : u8 { A = 1, B = 2, C = 4, D = 8, E = 16, F = 64, G = 128 };

// Commands not listed here have no operands and take a single byte, as EndScene does. Operands
// given to such a command would be dropped by `pack` without an error.
constexpr std::array<u8, SceneOp::Count> Layouts = [] {
    std::array<u8, SceneOp::Count> out{};
    for (const auto op : {SetLooping, WaitFrames, CameraSpeed, SetFlags, ClearFlags, ChangeLevel, WaitForFlag, SetCounter, SetEndLevel, CameraPoint,
                          WaitForTimer, SpawnDancer, SetAnimation, SceneOp::Sound, StopSound, PlaySong})
        out[op] = A;
    for (const auto op : {SongVolume, PlayTrack, Fade, SetField, Scale}) out[op] = A | B;
    for (const auto op : {Animate, SetVolumes}) out[op] = A | B | C;
    for (const auto op : {Jump, CountDown, JumpOnSpeaker}) out[op] = D;
    for (const auto op : {RandomJump, JumpOnLevel, JumpOnFlag, JumpOnCharacter}) out[op] = A | D;
    out[SetModes] = A | D | E;
    out[Spawn] = A | B | C | D | F | G;
    return out;
}();

// Even a command with all operands needs only 1 + 3 * 2 + 2 * 4 + 2 * 2 = 19 bytes, so the array
// is large enough for every script; the unused rest stays 0.
constexpr std::size_t LargestCommand = 21;
template <std::size_t N> consteval auto pack(const SceneCommand (&commands)[N]) {
    std::array<u8, N * LargestCommand> out{};
    std::size_t at = 0;
    const auto add = [&](u32 value, int bytes) {
        // The low byte goes first: `WaitFrames` with 30 becomes the bytes 11, 30, 0. `take` copies
        // them straight into a number, so it relies on the same byte order.
        for (int i = 0; i < bytes; ++i) out[at++] = u8(value >> 8 * i);
    };
    for (const SceneCommand& c : commands) {
        const u8 layout = Layouts[c.op];
        out[at++] = c.op;
        if (layout & A) add(u16(c.a), 2);
        if (layout & B) add(u16(c.b), 2);
        if (layout & C) add(u16(c.c), 2);
        if (layout & D) add(u32(c.d), 4);
        if (layout & E) add(u32(c.e), 4);
        if (layout & F) add(u16(c.f), 2);
        if (layout & G) add(u16(c.g), 2);
    }
    return out;
}

constexpr SceneCommand op(SceneOp::Type type, int a = 0, int b = 0, int c = 0) { return {type, 0, i16(a), i16(b), i16(c), 0, 0, 0, 0}; }
constexpr SceneCommand jump(SceneScript to) { return {Jump, 0, 0, 0, 0, i32(to), 0, 0, 0}; }
constexpr SceneCommand say(int line) { return op(SetField, SceneField::Line, line); }
constexpr int Once = 1, ToEnd = -1, Silent = -1;

// Every script ends with a jump or with EndScene. The zeros behind it would otherwise be read as
// Animate with operands of 0.
constexpr auto Still = pack({op(SceneOp::WaitFrames, 30), jump(SceneScript::Still)});
constexpr auto Animated = pack({op(Animate, 0, ToEnd, Once), jump(SceneScript::Animated)});
constexpr auto Joy = pack({op(SetAnimation, 0), op(Animate, 0, ToEnd, Once), jump(SceneScript::Joy)});
constexpr auto Applause = pack({op(SetAnimation, 1), op(Animate, 0, ToEnd, Once), jump(SceneScript::Applause)});
constexpr SceneCommand jumpOnSpeaker(SceneScript to) { return {JumpOnSpeaker, 0, 0, 0, 0, i32(to), 0, 0, 0}; }
// `Cast` asks this once per round: 600 of 4096 is a chance of about 15 in 100.
constexpr SceneCommand jumpOften(int of4096, SceneScript to) { return {RandomJump, 0, i16(of4096), 0, 0, i32(to), 0, 0, 0}; }

// SetAnimation ignores an animation that the model lacks: then 1 (applause) stands in for listening (2), and 0 (joy) for talking (3).
constexpr auto Cast = pack({jumpOnSpeaker(SceneScript::CastSpeaks), jumpOften(600, SceneScript::CastCheers), op(SetAnimation, 1), op(SetAnimation, 2),
                            op(Animate, 0, ToEnd, Once), jump(SceneScript::Cast)});
// Goes back to `Cast`, whose first command returns here as long as the racer is still the speaker.
// A change of speaker thus shows only after the present animation has ended.
constexpr auto CastSpeaks = pack({op(SetAnimation, 0), op(SetAnimation, 3), op(Animate, 0, ToEnd, Once), jump(SceneScript::Cast)});
constexpr auto CastCheers = pack({op(SetAnimation, 1), op(Animate, 0, ToEnd, 2), op(SetAnimation, 0), op(Animate, 0, ToEnd, Once), jump(SceneScript::Cast)});

constexpr int Pause = 15, Reading = 125;
constexpr SceneCommand Song = op(PlaySong, ids::Song::Level);
// A sentence stays for 125 frames, a little over 4 seconds, and is followed by half a second of
// silence.
#define LINE(number) say(number), op(WaitFrames, Reading), say(Silent), op(WaitFrames, Pause)
// The end level comes first, so that it is known even if the scene is skipped right after its
// first step. The whole script waits 30 + 4 * 140 = 590 frames, nearly 20 seconds.
constexpr auto AdventureCamera = pack({op(SetEndLevel, ids::Level::DriftwoodShore), Song, op(WaitFrames, 30), LINE(SceneLine::Adventure0),
                                       LINE(SceneLine::Adventure1), LINE(SceneLine::Adventure2), LINE(SceneLine::Adventure3), op(EndScene)});
constexpr auto EndingCamera = pack({op(SetEndLevel, ids::Level::Credits44), Song, op(WaitFrames, 30), LINE(SceneLine::Ending0), LINE(SceneLine::Ending1),
                                    LINE(SceneLine::Ending2), op(EndScene)});
constexpr auto FinalEndingCamera = pack({op(SetEndLevel, ids::Level::Credits44), Song, op(WaitFrames, 30), LINE(SceneLine::FinalEnding0),
                                         LINE(SceneLine::FinalEnding1), LINE(SceneLine::FinalEnding2), op(EndScene)});
#undef LINE
constexpr auto PlayedOnce = pack({op(Animate, 0, ToEnd, Once), jump(SceneScript::Still)});
constexpr auto OtherCamera = pack({Song, op(SceneOp::WaitForCamera), op(EndScene)});

// The order must follow the enum `SceneScript`, whose values are the indexes; the assertion below
// compares only the number of entries. `PlayedOnce` is the script for `SceneScript::Once`.
constexpr std::span<const u8> Scripts[] = {Still,      Animated,        Joy,          Applause,          Cast,        CastSpeaks,
                                           CastCheers, AdventureCamera, EndingCamera, FinalEndingCamera, OtherCamera, PlayedOnce};
static_assert(std::size(Scripts) == std::size_t(SceneScript::Count));

// Behind the end of a script everything is 0.
template <class T> T take(ScriptPlace& place) {
    const std::span<const u8> script = Scripts[place.script % std::size(Scripts)];
    T value{};
    // A value that would reach beyond the end is not read even in part and stays 0, but the place
    // still moves on.
    if (place.at + sizeof value <= script.size()) std::memcpy(&value, script.data() + place.at, sizeof value);
    place.at = u16(place.at + sizeof value);
    return value;
}
// No script has this number, so a cursor marked with it always counts as not yet decoded.
constexpr u16 Nowhere = 0xFFFF;
}  // namespace

// An unknown number, negative ones included, starts script 0, `Still`.
ScriptPlace SceneScript_Start(SceneScript script) {
    const auto number = std::size_t(script);
    return {u16(number < std::size(Scripts) ? number : 0), 0};
}

void CutsceneScript_Set(ScriptCursor& cursor, SceneScript script) {
    cursor.at = SceneScript_Start(script);
    CutsceneScript_Redecode(cursor);
}

// Forgets what was decoded, so the command is unpacked again even if the cursor has not moved.
void CutsceneScript_Redecode(ScriptCursor& cursor) {
    cursor.decodedAt = {Nowhere, 0};
    CutsceneScript_Decode(cursor);
}

void CutsceneScript_Decode(ScriptCursor& cursor) {
    if (cursor.at == cursor.decodedAt) return;
    ScriptPlace at = cursor.at;
    SceneCommand c{};
    c.op = take<u8>(at);
    // An unknown command is read as one without operands.
    const u8 layout = c.op < Layouts.size() ? Layouts[c.op] : u8(0);
    // The operands must be taken in the order in which `pack` writes them; otherwise every later
    // one comes from the wrong bytes.
    if (layout & A) c.a = take<i16>(at);
    if (layout & B) c.b = take<i16>(at);
    if (layout & C) c.c = take<i16>(at);
    if (layout & D) c.d = take<i32>(at);
    if (layout & E) c.e = take<i32>(at);
    if (layout & F) c.f = take<i16>(at);
    if (layout & G) c.g = take<i16>(at);
    cursor.command = c;
    cursor.decodedAt = cursor.at;
    cursor.next = at;
}
