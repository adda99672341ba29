/*
 * Lets the player edit a table of box placements from the kart. `ApAuthor_CapturePad` turns
 * buttons and keys into one wish before the game reads the controllers, and hides the buttons it
 * uses. Later in the frame loop `update` runs that wish through `Commands`, which changes the
 * state in `s_author`. Edits go through `apply`, which hands a copy of the table to the placement
 * store and rebuilds the marks on the track, so that drawing, saving and exporting see the same
 * boxes. While the mode is on, a gate keeps rooms from connecting.
 */
#include "ap/runtime/author_mode.h"

#include "ap/asks.h"
#include "ap/content/box_model.h"
#include "ap/contract/location_catalogue.h"
#include "ap/runtime/box_placements.h"
#include "ap/runtime/features.h"
#include "ap/runtime/race_rules.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "core/log.h"
#include "game/draw/hud/banners.h"
#include "game/draw/hud/sanity_numbers.h"
#include "game/engine/controller.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/transform.h"
#include "game/world/hazards/added_objects.h"

#include <SDL3/SDL_keyboard.h>
#include <algorithm>
#include <optional>
#include <string>
#include <utility>

using namespace ids;

namespace {
constexpr const char* MarkName = "ap-author";

enum class Refusal { None, Connected, SoloGame };
enum class Command { None, Drop, Delete, Save, Previous, Next, Move, Export, Nudge };
// What the player asked for in one frame. `ApAuthor_CapturePad` stores it and `update` runs and
// clears it.
struct Wish {
    Command command = Command::None;
    LVec3 way{};  // for Nudge: how far the selected box moves
};

// A mark links a table entry to its instance in the world. Adding or erasing entries can make the
// index outdated, so `apply` must follow such a change.
struct Mark {
    std::size_t placement;  // index in `s_author.all`
    Instance* instance;
};

struct {
    // `isLoaded` is cleared when the mode is turned on, so the table is read again on the first
    // frame of authoring.
    bool isOn = false, isLoaded = false, isExplained = false, isPausedTold = false;
    Refusal refusal = Refusal::None;
    Wish wish;

    std::vector<BoxPlacement> all;
    std::vector<Mark> marks;  // the boxes on the current level
    // Used only to notice that another level is loaded; null makes `update` build the marks anew.
    const void* level = nullptr;
    i32 selected = -1;  // index in `marks`; -1 none
    bool isMoving = false;
    std::optional<SVec3> dropped;  // where the last box was dropped in this race; empty: none yet

    bool isChord = false;
    u32 held = 0;  // buttons held in the last frame, also those hidden from the game
    std::string notice;
    i32 noticeFrames = 0;
    bool hasExported = false;  // true: the notice is about written files, so another line says where they are
} s_author;

const char* reasonToStayAway() { return "Box Author Mode is on. Turn it off in Options > Authoring"; }

// The solo game is tested first, because it holds the connection too and needs another way to end
// it. A failed or abandoned attempt counts as free.
Refusal connection() {
    if (ApSession_IsSoloJobActive()) return Refusal::SoloGame;
    const ApStatus status = ApSession_GetConnectionStatus();
    const bool isFree = status == ApStatus::None || status == ApStatus::Failed || status == ApStatus::GaveUp;
    return isFree ? Refusal::None : Refusal::Connected;
}

// The stored refusal is also a memory: `ApAuthor_SetMode` leaves the room or game only if the same
// refusal was already given. The log gets a line only when the refusal changes.
void refuse(Refusal refusal) {
    if (s_author.refusal != refusal)
        ApLog_WriteLine(refusal == Refusal::SoloGame ? "[AP AUTHOR] refused: a Play Solo game holds the connection\n"
                                                     : "[AP AUTHOR] refused: connected to a room\n");
    s_author.refusal = refusal;
}

// Without a readable file, the author begins with the program's own boxes.
void loadTable() {
    ApBoxPlacements_Load(true);
    s_author.all = BoxPlacements_Get().all;
    // A readable file counts even when it holds no placements; the program's own boxes are then
    // not added.
    if (BoxPlacements_Get().isExternal) return;
    for (i32 level = 0; level < BoxLevels; ++level) {
        const std::vector<BoxPlacement> found = BoxPlacements_Found(level);
        s_author.all.insert(s_author.all.end(), found.begin(), found.end());
    }
    ApLog_Print("[AP AUTHOR] no %s yet -- exported the built-in %d placement(s) into it to author against\n", BoxAuthoringFileName, int(s_author.all.size()));
    // This has to come before the write, because `ApBoxPlacements_WriteAuthoring` writes the
    // store's table and not `s_author.all`.
    BoxPlacements_Set(s_author.all);
    if (ApBoxPlacements_WriteAuthoring()) ApLog_Print("[AP AUTHOR] placements: %s written -- it now overrides the built-in default\n", BoxAuthoringFileName);
}

void turnOn() {
    s_author.isOn = true;
    s_author.refusal = Refusal::None;
    s_author.isExplained = s_author.isPausedTold = s_author.isLoaded = false;
    ApSession_SetConnectGate(reasonToStayAway);
    ApLog_WriteLine("[AP AUTHOR] author mode holds the table: edits go to ap-box-placements-authoring.json, never to ap-box-placements.json\n");
    ApLog_WriteLine("[AP AUTHOR] Box Author Mode on: no room can connect until it is off\n");
}

void removeMarks() {
    for (const Mark& mark : s_author.marks) Instance_Release(mark.instance);
    s_author.marks.clear();
}

// Builds the marks of this level from nothing, in table order. The index of a mark is therefore
// the number the player sees, less one.
void showMarks(const GameState& game) {
    removeMarks();
    for (std::size_t i = 0; i < s_author.all.size(); ++i) {
        const BoxPlacement& placement = s_author.all[i];
        if (placement.level != game.levelId) continue;
        // The size of `marks` is the index that the next mark will get, so it can be compared with
        // `selected` before the mark exists.
        const bool isSelected = s_author.selected == i32(s_author.marks.size());
        ModelRecord* const model = ApBox_PrepareModel(game, isSelected ? BoxColour::Trap : BoxColour::Plain);
        Instance* const instance = Birth3D(model, MarkName, nullptr);
        // Without a further instance the remaining placements stay in the table but have no mark,
        // so they can't be picked or deleted here.
        if (!instance) return;
        Matrix_FromAngles(instance->matrix, {0, placement.angle, 0});
        // The lift belongs to the model only. The table keeps the position without it, so moving a
        // box must start from the placement and not from the matrix.
        instance->matrix.t = {placement.position.x, placement.position.y + ApBox_CrateBaseLift(*model), placement.position.z};
        s_author.marks.push_back({i, instance});
    }
}

// The marks go first, while their instances are still known. Loading with false then puts the
// player's own file, or the built-in boxes, back in place of the author's table.
void turnOff() {
    removeMarks();
    s_author.isOn = s_author.isMoving = false;
    s_author.selected = -1;
    s_author.all.clear();
    ApSession_SetConnectGate(nullptr);
    ApBoxPlacements_Load(false);
    ApLog_WriteLine("[AP AUTHOR] Box Author Mode off: rooms can connect again\n");
}

const char* keyOf(const GameState& game) { return BoxAuthor_LevelKey(game.levelId); }
// The reference points into `s_author.all` and ends with the next insertion or erasure there.
BoxPlacement& placementOf(std::size_t mark) { return s_author.all[s_author.marks[mark].placement]; }

// Shows a message for 300 calls of `update`, which counts them down even when no track is being
// authored. A new message replaces the old one at once.
void say(std::string text, bool hasExported = false) {
    constexpr i32 Frames = 300;
    s_author.notice = std::move(text);
    s_author.noticeFrames = Frames;
    s_author.hasExported = hasExported;
}

// Call after changing `s_author.all`.
void apply(const GameState& game) {
    BoxPlacements_Set(s_author.all);
    showMarks(game);
}

// Placements hold 16-bit coordinates. A value of 40000 becomes 32767 here instead of wrapping to a
// negative one.
i16 clamped(i32 value) { return i16(std::clamp(value, -0x8000, 0x7FFF)); }

// Adds a box where the kart stands, at the end of the table, so that it also becomes the last mark
// of the level.
void drop(const GameState& game, const Driver* kart) {
    if (!kart) return ApLog_WriteLine("[AP AUTHOR] no driver on this screen -- drive a track first\n");
    // The unsigned comparison also turns away negative levels.
    if (u32(game.levelId) >= u32(BoxLevels)) return ApLog_Print("[AP AUTHOR] level %d is not a track or arena, no placement dropped\n", game.levelId);
    if (s_author.all.size() >= MostBoxPlacements) return ApLog_Print("[AP AUTHOR] placement table full (%d), drop refused\n", int(MostBoxPlacements));
    // The kart's position has 8 fractional bits, which the table doesn't keep: 25600 becomes 100.
    const LVec3 at = {kart->position.x / 256, kart->position.y / 256, kart->position.z / 256};
    const SVec3 place = {clamped(at.x), clamped(at.y), clamped(at.z)};
    if (place.x != at.x || place.y != at.y || place.z != at.z) ApLog_WriteLine("[AP AUTHOR] WARNING: kart position did not fit 16 bits and was clamped\n");
    // Keeps the heading within one turn of 4096 steps: -1 becomes 4095.
    const i16 angle = i16(kart->headingYaw & 0xFFF);
    s_author.dropped = place;
    s_author.all.push_back({i16(game.levelId), place, angle});
    ApLog_Print("[AP AUTHOR] %s: placement at %d %d %d rot_y %d\n", keyOf(game), place.x, place.y, place.z, angle);
    apply(game);
}

// Needs at least one mark, which `remove` checks first. The distance is squared in 64 bits, since
// a difference of 50000 already gives 2500000000, too much for an `i32`.
std::size_t nearestMark(const Driver& kart) {
    const auto distance = [&](const Mark& mark) {
        const LVec3& t = mark.instance->matrix.t;
        const i64 x = t.x - (kart.position.x >> 8), y = t.y - (kart.position.y >> 8), z = t.z - (kart.position.z >> 8);
        return x * x + y * y + z * z;
    };
    return std::size_t(std::ranges::min_element(s_author.marks, {}, distance) - s_author.marks.begin());
}

// Deletes the selected box or, with none selected, the one nearest to the kart.
void remove(const GameState& game, const Driver* kart) {
    if (s_author.marks.empty() || !kart) return ApLog_Print("[AP AUTHOR] %s has no placements to delete\n", keyOf(game));
    const std::size_t mark = s_author.selected >= 0 ? std::size_t(s_author.selected) : nearestMark(*kart);
    // Copied for the log, because the erasure below moves or ends the entry it comes from.
    const SVec3 at = placementOf(mark).position;
    // Later entries move down by one, so the marks hold wrong indexes until `apply` rebuilds them.
    s_author.all.erase(s_author.all.begin() + std::ptrdiff_t(s_author.marks[mark].placement));
    s_author.selected = -1;
    s_author.isMoving = false;
    ApLog_Print("[AP AUTHOR] %s: deleted placement at %d %d %d\n", keyOf(game), at.x, at.y, at.z);
    apply(game);
}

// Lists the boxes of this level under the same numbers as their labels on the track, but saves the
// table of all levels.
void listAndSave(const GameState& game, const Driver*) {
    ApLog_Print("[AP AUTHOR] --- %s (level %d) ---\n", keyOf(game), game.levelId);
    for (std::size_t i = 0; i < s_author.marks.size(); ++i) {
        const BoxPlacement& p = placementOf(i);
        ApLog_Print("[AP AUTHOR]   %2d: %d %d %d rot_y %d\n", int(i + 1), p.position.x, p.position.y, p.position.z, p.angle);
    }
    if (!ApBoxPlacements_WriteAuthoring()) return say("NOT SAVED, SEE VEK-AP.LOG");
    ApLog_Print("[AP AUTHOR] --- %d here, %d total, written to %s ---\n", int(s_author.marks.size()), int(s_author.all.size()), BoxAuthoringFileName);
    say("SAVED");
}

template <int step> void pick(const GameState& game, const Driver*) {
    const i32 count = i32(s_author.marks.size());
    if (!count) return;
    // With nothing selected, a step forward begins at the first box and a step back at the last.
    // Adding `count` keeps the sum from being negative: of 5 boxes, going back from index 0 gives
    // (0 + 5 - 1) % 5 = 4.
    s_author.selected = s_author.selected < 0 ? (step > 0 ? 0 : count - 1) : (s_author.selected + count + step) % count;
    const SVec3& at = placementOf(std::size_t(s_author.selected)).position;
    ApLog_Print("[AP AUTHOR] %s: selected box %d of %d at %d %d %d\n", keyOf(game), s_author.selected + 1, count, at.x, at.y, at.z);
    // The marks are rebuilt, because the colour of the selected box is chosen when its model is
    // prepared.
    showMarks(game);
}

// Moving needs a selected box; without one the result is false, whatever it was before.
void toggleMove(const GameState&, const Driver*) { s_author.isMoving = s_author.selected >= 0 && !s_author.isMoving; }

void nudge(const GameState& game, const Driver*) {
    // `forget` clears the selection but leaves `isMoving`, so a nudge can come without a selected
    // box.
    if (s_author.selected < 0) return;
    SVec3& at = placementOf(std::size_t(s_author.selected)).position;
    const LVec3& way = s_author.wish.way;
    // The step follows the axes of the level, not the heading of the kart, and stops at the 16-bit
    // limits.
    at = {clamped(at.x + way.x), clamped(at.y + way.y), clamped(at.z + way.z)};
    apply(game);
}

void exportAll(const GameState&, const Driver*) {
    // The author's file is saved first, but a failure there doesn't stop the export; it only
    // changes the message.
    const bool isWritten = ApBoxPlacements_WriteAuthoring();
    const BoxExport result = ApBoxPlacements_ExportSubmissions();
    if (!result.hasFolder) return say("EXPORT FAILED, SEE VEK-AP.LOG");
    // The file count becomes a flag here: any number above 0 brings up the line that says where
    // the files are.
    if (!isWritten || !result.isWhole) return say("EXPORT INCOMPLETE, SEE VEK-AP.LOG", result.files);
    if (!result.files) return say("NOTHING TO EXPORT YET");
    say("EXPORTED " + std::to_string(result.files) + (result.files == 1 ? " TRACK" : " TRACKS"), true);
}

struct CommandRow {
    Command command;
    void (*run)(const GameState& game, const Driver* kart);
};
// `Command::None` has no row, so `update` runs nothing for it. A new command needs a row here, or
// its wish is dropped silently.
constexpr CommandRow Commands[] = {{Command::Drop, drop},    {Command::Delete, remove},   {Command::Save, listAndSave}, {Command::Previous, pick<-1>},
                                   {Command::Next, pick<1>}, {Command::Move, toggleMove}, {Command::Export, exportAll}, {Command::Nudge, nudge}};

struct Chord {
    u32 button;
    Command command;
};
// If two of these buttons go down in the same frame, the earlier row wins.
constexpr Chord Chords[] = {{PadBit::L1, Command::Delete},   {PadBit::R1, Command::Save},    {PadBit::Square, Command::Previous},
                            {PadBit::Circle, Command::Next}, {PadBit::Cross, Command::Move}, {PadBit::Triangle, Command::Export}};
struct NudgeRow {
    u32 button;
    LVec3 way;
};
// One press is one step: 16 units along the ground, 8 in height. There is no repeat while a button
// is held.
constexpr NudgeRow Nudges[] = {{PadBit::Up, {0, 0, 16}}, {PadBit::Down, {0, 0, -16}}, {PadBit::Left, {16, 0, 0}}, {PadBit::Right, {-16, 0, 0}},
                               {PadBit::L1, {0, -8, 0}}, {PadBit::R1, {0, 8, 0}},     {PadBit::L2, {0, -8, 0}},   {PadBit::R2, {0, 8, 0}}};
constexpr u32 ChordButtons =
    PadBit::Select | PadBit::L1 | PadBit::R1 | PadBit::Square | PadBit::SquareCopy | PadBit::Circle | PadBit::Cross | PadBit::CrossCopy | PadBit::Triangle;
constexpr u32 NudgeButtons = PadBit::Up | PadBit::Down | PadBit::Left | PadBit::Right | PadBit::MenuStats | PadBit::R2 | PadBit::L1 | PadBit::R1;

// Compares the buttons with those of the last frame, so it must run once a frame and before
// `takeAway` clears any of them.
Wish wishOfPad(const ControllerRecord& pad) {
    const u32 before = std::exchange(s_author.held, pad.held), pressed = pad.held & ~before, released = before & ~pad.held;
    if (pad.held & PadBit::Select)
        for (const Chord& chord : Chords)
            if (pressed & chord.button) {
                s_author.isChord = true;
                return {chord.command, {}};
            }
    // SELECT acts on release, because its press may begin a chord. For example, SELECT down does
    // nothing, R1 down saves and sets `isChord`, and SELECT up then only clears that flag. Without
    // a chord the release drops a box or, while moving, ends the move.
    if ((released & PadBit::Select) && !std::exchange(s_author.isChord, false)) return {s_author.isMoving ? Command::Move : Command::Drop, {}};
    if (s_author.isMoving)
        for (const NudgeRow& row : Nudges)
            if (pressed & row.button) return {Command::Nudge, row.way};
    return {};
}

// Each key counts once per press. If several go down in the same frame, the last row wins.
Wish wishOfKeys() {
    struct Key {
        SDL_Scancode key;
        Command command;
    };
    constexpr Key Keys[] = {{SDL_SCANCODE_KP_9, Command::Drop}, {SDL_SCANCODE_KP_0, Command::Delete}, {SDL_SCANCODE_KP_PERIOD, Command::Save}};
    static bool wasHeld[std::size(Keys)];
    const bool* const held = SDL_GetKeyboardState(nullptr);
    Wish wish;
    // The exchange runs whether or not the key is held, so that a release is remembered and the
    // next press counts again.
    for (std::size_t i = 0; i < std::size(Keys); ++i)
        if (const bool isHeld = held[Keys[i].key]; isHeld != std::exchange(wasHeld[i], isHeld) && isHeld) wish.command = Keys[i].command;
    return wish;
}

void takeAway(ControllerRecord& pad, u32 buttons) {
    pad.held &= ~buttons;
    pad.pressed &= ~buttons;
    pad.released &= ~buttons;
}

// True also in a boss race, where the help is still drawn. `isAuthoring` is the stricter test, for
// taking buttons, running wishes and showing labels.
bool isOnTrack(const GameState& game) {  // false on custom tracks: the author's file has no place for them
    constexpr u32 Elsewhere = GameMode::AnyPause | GameMode::RaceOver | GameMode::NoHudMask;
    return s_author.isOn && Globals().loadStep == LoadStep::None && u32(ApRace_ReportedLevel(game)) < u32(BoxLevels) && !(game.gameMode & Elsewhere);
}
bool isAuthoring(const GameState& game) { return isOnTrack(game) && !(game.gameMode & GameMode::BossRace); }

void tellPause(const GameState& game) {
    // The exchange stands last, so the flag is set only when the line is really written.
    if (!s_author.isOn || !(game.gameMode & GameMode::BossRace) || std::exchange(s_author.isPausedTold, true)) return;
    ApLog_WriteLine("[AP AUTHOR] boss race: author mode is paused here (#194); markers and keys return in the normal race on this track\n");
}

void explain() {
    if (std::exchange(s_author.isExplained, true)) return;
    ApLog_WriteLine(
        "[AP AUTHOR] mode ON -- Numpad 9 or Select drop, Numpad 0 or Select+L1 delete, Numpad . or Select+R1 list + save, Select+Square/Circle pick, "
        "Select+Cross move, Select+Triangle export\n");
}

void update(GameState& game) {
    if (s_author.noticeFrames) --s_author.noticeFrames;
    tellPause(game);
    // `isExplained` outlives `turnOff`, and that is how the first frame afterwards knows that the
    // mode was explained and has ended.
    if (!s_author.isOn && std::exchange(s_author.isExplained, false)) ApLog_WriteLine("[AP AUTHOR] mode off\n");
    if (!isAuthoring(game)) return;
    explain();
    if (!std::exchange(s_author.isLoaded, true)) loadTable();
    // Selection and last drop belong to one level, so they are reset before the first wish there
    // can run.
    if (s_author.level != game.level.get()) {
        s_author.level = game.level.get();
        s_author.selected = -1;
        s_author.isMoving = false;
        s_author.dropped.reset();
        showMarks(game);
    }
    const auto row = std::ranges::find(Commands, s_author.wish.command, &CommandRow::command);
    if (row != std::end(Commands)) row->run(game, game.drivers[0]);
    // Cleared after the run, so one press can't act again if no new wish is captured before the
    // next frame.
    s_author.wish = {};
}

void forget(GameState&) {  // the game itself removes the instances of the marks
    s_author.marks.clear();
    s_author.selected = -1;
    s_author.level = nullptr;
}

// Finds the marks by name, because the pointers in `s_author.marks` date from before the state was
// restored. `forget` then makes `update` build new ones.
void forgetRestored(GameState& game) {
    Instances_ReleaseNamed(game, MarkName);
    forget(game);
}

// Shows the position of the selected box or, without one, of the last drop in this race. With
// neither, the position is zero and `hasLast` is false.
void drawHelp(const GameState& game) {
    const bool isSelected = s_author.selected >= 0;
    const SVec3 at = isSelected ? placementOf(std::size_t(s_author.selected)).position : s_author.dropped.value_or(SVec3{});
    BoxAuthor_Draw({.level = game.levelId,
                    .placed = i32(s_author.marks.size()),
                    .mostInSeed = FrozenBoxes,
                    .selected = s_author.selected,
                    .hasLast = s_author.dropped.has_value(),
                    .moving = s_author.isMoving,
                    .place = {at.x, at.y, at.z},
                    .message = s_author.noticeFrames ? s_author.notice.c_str() : nullptr,
                    .messageFrames = s_author.hasExported ? s_author.noticeFrames : 0});
}

void draw(GameState& game) {
    if (isOnTrack(game)) drawHelp(game);
    if (!isAuthoring(game)) return;
    for (std::size_t i = 0; i < s_author.marks.size(); ++i) {
        constexpr i32 Above = 80;
        const LVec3& t = s_author.marks[i].instance->matrix.t;
        World_DrawLabel(game.viewRecords[0], {t.x, t.y + Above, t.z}, u32(i + 1));
    }
}
}  // namespace

// `extern` is needed because a constant at namespace level is otherwise visible only in its own
// source file.
extern const ApFeature ApAuthorMode{.frame = update, .raceLeft = forget, .stateRestored = forgetRestored, .draw = draw};

bool ApAuthor_IsOn() { return s_author.isOn; }

// Turning the mode on while connected takes two calls. The first finds a refusal that isn't stored
// yet, stores it and returns. The second finds the same one and leaves. If the room was replaced
// by a solo game in between, the refusals differ and the player is warned again.
void ApAuthor_SetMode(bool on) {
    if (on == s_author.isOn) return;
    if (!on) return turnOff();
    if (const Refusal found = connection(); found != Refusal::None) {
        if (s_author.refusal != found) return refuse(found);
        ApLog_WriteLine("[AP AUTHOR] leaving the room to author boxes\n");
        found == Refusal::SoloGame ? Solo_StopSession() : ApSession_Teardown();
        // Asked again, because the connection may still be held after leaving; the mode then stays
        // off.
        if (const Refusal still = connection(); still != Refusal::None) return refuse(still);
    }
    turnOn();
}

// Asking for the texts also clears a refusal whose cause has gone, so that joining a room again
// brings a new warning before it is left.
AuthorTexts ApAuthor_MenuTexts() {
    if (!s_author.isOn && connection() != s_author.refusal) s_author.refusal = Refusal::None;  // the room or solo game that prevented this mode was left
    if (s_author.isOn) return {"Race a track: Select drops a box.", "Rooms cannot connect while on."};
    if (s_author.refusal == Refusal::Connected) return {"Connected to a room. Authoring", "needs none: press again to leave."};
    if (s_author.refusal == Refusal::SoloGame) return {"A Play Solo game is running.", "Press again to end it and author."};
    return {"Place AP boxes to share. Off:", "every room plays as before."};
}

void ApAuthor_CapturePad(ControllerBlock& controllers) {
    if (!isAuthoring(Game())) {
        // Keeps the held buttons up to date outside authoring, so that a button held on entry
        // doesn't count as a fresh press.
        s_author.held = controllers.pads[0].held;
        s_author.isChord = s_author.held & PadBit::Select;  // if SELECT is already held when this mode begins, releasing it drops no box
        return;
    }
    ControllerRecord& pad = controllers.pads[0];
    s_author.wish = wishOfPad(pad);
    // The keys are read only when the pad has no wish. A key pressed in the same frame as a pad
    // command is noticed in the next one, if it is still held.
    if (s_author.wish.command == Command::None) s_author.wish = wishOfKeys();
    // SELECT is hidden even when it isn't held, since its release must not reach the game either.
    // The other buttons are taken only during a chord or a move, so driving works as usual the
    // rest of the time.
    const u32 taken = (pad.held & PadBit::Select ? ChordButtons : PadBit::Select) | (s_author.isMoving ? NudgeButtons : 0);
    takeAway(pad, taken);
    // The combined record is cleared too, or the game could still find the same presses there.
    takeAway(controllers.all, taken);
}
