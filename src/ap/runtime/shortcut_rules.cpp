/*
 * Stops a kart from gaining by shortcuts in adventure races. On each frame it looks at the block
 * under the first kart and remembers the last ordinary ground; if the checkpoint number then jumps
 * too far from that ground, the mask carries the kart back. The rules come from configuration
 * lines, read once on the first frame, and players may switch the main rule with a key if allowed.
 * The rules outlast a race, but the remembered blocks are dropped when a race is left or a state
 * is restored.
 */
#include "ap/runtime/shortcut_rules.h"

#include "ap/runtime/client_config.h"
#include "ap/runtime/features.h"
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/log.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/driver.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/game_globals.h"
#include "game/world/weapons/mask.h"
#include "psx/pad/controls.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <utility>
#include <vector>

using namespace ids;

namespace {
constexpr i32 NoPoint = 255;
constexpr std::size_t MostMarked = 64;

struct {
    // maySwitch: players can switch `isShortcutless` with a key; isCaptured: the blocks under the kart are logged
    bool isShortcutless = false, maySwitch = false, isCaptured = false;
    std::vector<std::pair<i32, i32>> marked;  // level and block number of shortcuts that a tester has marked
} s_rules;

// Both point into the mesh of the loaded level, so `forget` must clear them before another level
// is raced.
struct {
    // last: ground near which the kart is put back after a skip; touched: the block under the kart
    const LevelBlock *last = nullptr, *touched = nullptr;
    bool isToggleHeld = false, isMarkHeld = false;
} s_track;

// The number is the block's index in the current level's mesh, found by subtracting pointers, so
// the block must belong to that mesh. Gives -1 if no mesh is loaded.
i32 numberOf(const LevelBlock& block) {
    const LevelHeader* const level = Game().level;
    const LevelMesh* const mesh = level ? Level_Part(level, level->mesh) : nullptr;
    return mesh && mesh->blocks ? i32(&block - mesh->blocks.get()) : -1;
}

bool isMarked(const LevelBlock& block) {
    return std::ranges::find(s_rules.marked, std::pair(CustomTrack_LevelIdOrCustom(), numberOf(block))) != s_rules.marked.end();
}

void logBlock(const char* format, const LevelBlock& block) { ApLog_Print(format, numberOf(block), block.terrain, block.checkpoint, block.quadFlags); }

bool isShortcut(const LevelBlock& block) {
    constexpr i32 Kinds[] = {Terrain::SoftGround1, Terrain::SoftGround2, Terrain::Marker9, Terrain::Shortcut19, Terrain::Shortcut20};
    // This flag wins over everything below, including a tester's mark.
    if (block.quadFlags & QuadFlag::NoShortcut) return false;
    // Void ground counts as a shortcut on level 1 only.
    const bool isVoid = block.terrain == Terrain::Void4 && Game().levelId == 1;
    return isVoid || std::ranges::find(Kinds, block.terrain) != std::end(Kinds) || isMarked(block);
}

void ApShortcut_OnTouch(const LevelBlock& block) {
    // The exchange stands first so that `touched` is updated even while nothing is logged. A block
    // is logged once when the kart comes onto it, not on every frame.
    if (std::exchange(s_track.touched, &block) != &block && s_rules.isCaptured)
        logBlock("[AP SHORTCUT] touch blockID=%d terrain=%d checkpoint=%d flags=0x%04x\n", block);
}

bool putBack(Driver& kart) {
    Thread* const thread = kart.kartInstance ? kart.kartInstance->thread.get() : nullptr;
    if (!thread || kart.kartState == KartState::MaskGrabbed) return false;
    // Must be set before the mask is called, so that the kart is no longer tied to the block that
    // it reached by the skip.
    kart.quadUnder = const_cast<LevelBlock*>(s_track.last);
    Kart_UseMask(thread, &kart);
    ApLog_WriteLine("[AP SHORTCUT] SKIP blocked -> mask grab\n");
    return true;
}

void ApShortcut_CheckSkip(const GameState& game, Driver& kart, const LevelBlock& block) {
    const i32 points = game.level ? i32(game.level->checkpointCount) : 0;
    if (!s_track.last || !ApShortcut_IsSkip(game.levelId, points, s_track.last->checkpoint, block.checkpoint)) {
        // Shortcut ground does not replace `last`, so the distance is measured from where the kart
        // left the road. The first block of a race is accepted whatever it is, because there is
        // nothing to compare with.
        if (!s_track.last || !isShortcut(block)) s_track.last = &block;
    } else {
        putBack(kart);
    }
}

void markBlock(const LevelBlock* block) {
    if (!block) return ApLog_WriteLine("[AP SHORTCUT] mark: no current quad\n");
    ApLog_Print("[AP SHORTCUT] quad blockID=%d terrain=%d checkpoint=%d (table=%d)\n", numberOf(*block), block->terrain, block->checkpoint, 0);
    if (isMarked(*block)) return;
    if (s_rules.marked.size() >= MostMarked) return ApLog_WriteLine("[AP SHORTCUT] capture set full\n");
    s_rules.marked.emplace_back(CustomTrack_LevelIdOrCustom(), numberOf(*block));
}

void ApShortcut_PollKeys(const LevelBlock* block) {
    const bool isTester = ClientConfig_Get().devKeys;
    if (!isTester && !s_rules.maySwitch) return;
    const auto isTapped = [](i32 shortcut, bool& wasHeld) {
        const bool isHeld = Controls_ShortcutPressed(shortcut);
        // True only on the frame where the key goes down. The exchange is on the left of && so
        // that the state is stored on every poll.
        return !std::exchange(wasHeld, isHeld) && isHeld;
    };
    if (isTapped(Shortcut::Shortcutless, s_track.isToggleHeld)) ApShortcut_SetShortcutless(!s_rules.isShortcutless);
    if (isTester && isTapped(Shortcut::MarkQuad, s_track.isMarkHeld)) markBlock(block);
}

void readRules() {
    static bool isRead = false;
    // Later calls return at once, so a value changed by the key is not overwritten by the
    // configuration.
    if (std::exchange(isRead, true)) return;
    for (const std::string& line : ClientConfig_Get().shortcutRules) ApShortcut_ConfigLine(line);
}

void watch(GameState& game) {
    constexpr u32 Stands = GameMode::AnyPause | GameMode::StartIntro | GameMode::MenuScene | GameMode::RaceOver | GameMode::Cutscene;
    readRules();
    Driver* const kart = game.drivers[0];
    const LevelBlock* const block = kart ? kart->quadUnder.get() : nullptr;
    // Comes before the tests for a running race, so the keys also work during a pause or the
    // countdown.
    ApShortcut_PollKeys(block);
    // The cast turns a negative level into a huge number, so one comparison rejects both ends of
    // the range.
    const bool isTrack = u32(CustomTrack_LevelIdOrCustom()) <= u32(Level::AfterburnOval);
    // A block exists only if there is a kart, so `kart` can be used after the test of `block`.
    if (!isTrack || !block || (game.gameMode & Stands) || game.startCountdown > 0 || (kart->kartFlags & KartFlag::Finished)) return;
    ApShortcut_OnTouch(*block);
    if (s_rules.isShortcutless && kart->kartState != KartState::MaskGrabbed) ApShortcut_CheckSkip(game, *kart, *block);
}

void forget(GameState&) { s_track.last = s_track.touched = nullptr; }
}  // namespace

extern const ApFeature ApShortcutRules{.frames = FrameKind::Adventure, .frame = watch, .raceLeft = forget, .stateRestored = forget};

void ApShortcut_SetShortcutless(bool isOn) {
    if (std::exchange(s_rules.isShortcutless, isOn) != isOn) ApLog_Print("[AP SHORTCUT] Shortcutless %s\n", isOn ? "ON" : "OFF");
}

// Returns false for a line with an unknown key. For the switches, a value that starts with 1 means
// on and anything else off.
bool ApShortcut_ConfigLine(std::string_view line) {
    const auto valueOf = [&](std::string_view key) { return line.starts_with(key) ? std::optional(line.substr(key.size())) : std::nullopt; };
    const auto isOne = [](std::string_view value) { return value.starts_with('1'); };
    if (const auto value = valueOf("shortcuts="))
        ApShortcut_SetShortcutless(*value == "forbidden" || *value == "unlockable");
    else if (const auto isOn = valueOf("shortcutless="))
        ApShortcut_SetShortcutless(isOne(*isOn));
    else if (const auto captures = valueOf("shortcut_capture="))
        s_rules.isCaptured = isOne(*captures);
    else if (const auto switches = valueOf("allow_shortcut_switching="))
        s_rules.maySwitch = isOne(*switches);
    else
        return false;
    return true;
}

// Largest difference between two checkpoint numbers that usually counts as no skip.
static i32 allowance(i32 level, i32 last, i32 from) {
    struct Share {
        i32 level, after, percent;
    };
    // The first matching row wins, so for one level the rows with a higher `after` must come
    // first. On level 12 checkpoint 140 gives 6 percent, 100 gives 4 and 50 gives 17.
    static constexpr Share Shares[] = {{5, -1, 7}, {13, -1, 7}, {7, 145, 3}, {7, -1, 9}, {8, -1, 25}, {12, 130, 6}, {12, 86, 4}, {12, -1, 17}};
    constexpr i32 Usual = 13;
    const auto* const found = std::ranges::find_if(Shares, [&](const Share& s) { return s.level == level && from > s.after; });
    // Rounds down: with `last` 150 the usual 13 percent allows a difference of 19.
    return last * (found == std::end(Shares) ? Usual : found->percent) / 100;
}

bool ApShortcut_IsSkip(i32 level, i32 points, i32 from, i32 to) {
    constexpr i32 Beginning = 5, FarFromEnd = 15, TwistedLevel = 15, TwistedPoint = 141;
    const i32 last = points - 1, distance = std::abs(from - to);
    if (last <= 0 || from == to) return false;
    const bool isKnown = from != NoPoint && to != NoPoint;
    // The first and last few checkpoints are left out as starting points, because the numbers wrap
    // at the finish line and an ordinary lap would look like a jump there.
    const bool isFar = isKnown && from < points - 2 && from > Beginning && distance > allowance(level, last, from);
    // Needs its own test, since starting from the last two checkpoints makes `isFar` false.
    if (level == TwistedLevel && to == TwistedPoint && (from == last || from == points - 2)) return true;
    // Reaching the last checkpoint has a fixed limit besides the allowance. On level 8 with 101
    // points, going from 80 to 100 is a skip, because 20 exceeds 15, although the allowance is 25.
    if (to == last && from > Beginning) return distance > FarFromEnd || isFar;
    // Arriving at checkpoint 0 is not a skip, however large the difference, since that is how a
    // lap ends.
    return to != 0 && isFar;
}
