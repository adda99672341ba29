// Adds the contents of the hubs' pads to a test's seed: tracks, cups and arenas, with their races.
#include "tests/ap/contract/seed_draft.h"
#include <algorithm>

namespace seed {
using namespace ids;

namespace {
struct PadRow {
    int physical, hub, keys;
};
// The order matters: `freePad` takes the first free row when nothing better is left. The pads that
// need no Keys are 3, 6, 8, 9 and 21, all in hub 26.
constexpr std::array<PadRow, 27> PadRows{{{0, 27, 1},  {1, 28, 2},   {2, 28, 2},   {3, 26, 0},   {4, 27, 1},   {5, 27, 1},  {6, 26, 0},
                                          {7, 29, 3},  {8, 26, 0},   {9, 26, 0},   {10, 29, 3},  {11, 29, 3},  {12, 28, 2}, {13, 29, 3},
                                          {14, 27, 1}, {15, 28, 2},  {16, 25, 1},  {17, 25, 1},  {18, 29, 3},  {19, 27, 1}, {21, 26, 0},
                                          {23, 28, 2}, {100, 25, 2}, {101, 25, 2}, {102, 25, 2}, {103, 25, 2}, {104, 25, 2}}};
// The names and the ticks have the order of `Loc::Arenas`, since `addArena` reads all three with
// the same number.
constexpr std::array ArenaNames{"Blast Yard", "Havoc Rubble", "Garage Deck", "Bone Crag", "The Frost Basin", "Pebble Lane", "Cellar Works"};
constexpr std::array ArenaTicks{115200, 81600, 62400, 79680, 86400, 76800, 48000};
constexpr std::array GemNames{"Red", "Green", "Blue", "Yellow", "Purple"};
// The index is the number of the mode's bit: `addTrackEntry` tests `1u << mode` and takes the name
// at `mode`.
constexpr std::array ModeNames{"trophy", "vek", "relic"};
}  // namespace

// Checks name a race by the index returned here, so races that were added before must keep their
// places.
int Draft::addRace(Race race) {
    made.races.push_back(std::move(race));
    return int(made.races.size()) - 1;
}

// Returns a free pad: a wanted one, else a track pad of the first hub, so that a game can begin there, else any. Null: none is free.
Pad* Draft::freePad(std::initializer_list<int> wanted) {
    // The number must occur in `PadRows`. `addPads` also passes level numbers, since a track's own
    // pad has the number of its level.
    const auto find = [&](int physical) { return &*std::ranges::find(m_pads, physical, &Pad::physical); };
    for (const int physical : wanted)
        if (Pad* const pad = find(physical); pad->entry.is_null()) return pad;
    for (const int first : {3, 6, 8, 9})
        if (find(first)->entry.is_null()) return find(first);
    for (Pad& pad : m_pads)
        if (pad.entry.is_null()) return &pad;
    return nullptr;
}

// The order of the loops decides who gets a pad. Custom tracks and pool cups come last and are
// left out when no pad is free. `m_pads` is filled before the first `freePad`, because the
// pointers would not survive its growth.
void Draft::addPads() {
    for (const PadRow& row : PadRows)
        m_pads.push_back({.physical = row.physical, .hub = row.hub, .keys = row.keys, .id = "pad:" + std::to_string(row.physical)});
    // The shift moves the tracks round among their own pads, so no two want the same one. With 4
    // tracks and a shift of 1, track 0 wants the pad of track 1, and track 3 that of track 0.
    for (int i = 0; i < s.tracks; ++i) {
        // Vanilla seeds leave tracks on their own pads; others may move them.
        const int level = LevelOfApTrack[std::size_t(i)], shift = s.padRules == PadRules::Vanilla ? 0 : int(s.random % 4);
        addTrackEntry(addRetail(level), freePad({LevelOfApTrack[std::size_t((i + shift) % s.tracks)]}));
    }
    if (s.vortex) addTrackEntry(addVortex(), freePad({}));
    for (int i = 0; i < s.arenas; ++i) addArena(i, freePad({21, 19, 23, 18}));
    // In a seed with neither tracks nor arenas, the first Gem Cup goes to pad 3, which needs no
    // Keys; pad 100 needs two.
    const bool first = m_entries.empty();
    for (int i = 0; i < s.gemCups; ++i) addCup(true, i, i == 0 && first ? freePad({3}) : freePad({100 + i}));
    for (int i = 0; i < s.customTracks; ++i)
        if (Pad* const pad = freePad({})) addTrackEntry(addCustom(i), pad);
    // 7 and 44 have no common factor, so the numbers repeat only after 44 cups. If `s.random` is
    // 40, the cups are 40, 3 and 10.
    for (int i = 0; i < s.poolCups; ++i)
        if (Pad* const pad = freePad({})) addCup(false, (i * 7 + int(s.random)) % 44, pad);
}

void Draft::addTrackEntry(int number, Pad* pad) {
    Track& track = m_tracks[std::size_t(number)];
    u32 modes = s.modes & track.offers;
    if (!modes) modes = Trophy;
    // This keeps the Trophy bit even if `vekFirst` removes it from the pad's races below: with all
    // three modes, the track lists three, but the pad has only vek and relic.
    track.modes = modes;
    track.onPad = true;
    track.trophyRace = modes & Trophy;
    track.vekFirst = s.vekFirst && (modes & Trophy) && (modes & Vek);
    if (track.vekFirst) modes &= ~u32(Trophy);  // here the VEK Challenge also counts as the Trophy Race, so the pad has no separate one
    if (track.id == "malgrim_vortex") {
        track.record["standalone_laps"] = 2;
        if (modes & Relic) track.record["relic_laps"] = 3;
    }
    // The id has the number of the pad, not of the track's level, so a moved track is found under
    // its new pad.
    const std::string id = "entry/track:" + std::to_string(pad->physical);
    json names = json::array();
    for (int mode = 0; mode < 3; ++mode)
        if (modes & (1u << mode)) {
            names.push_back(ModeNames[std::size_t(mode)]);
            addRace({.entry = id,
                     .mode = ModeNames[std::size_t(mode)],
                     .leg = {},
                     .encounter = {},
                     .pad = pad->id,
                     .track = number,
                     .fruit = track.fruit && mode < 2});
        }
    pad->modes = names.get<std::vector<std::string>>();
    pad->entry = id;
    pad->track = number;
    m_entries.push_back({{"id", id}, {"kind", "track"}, {"track_id", track.id}, {"modes", names}, {"merged", false}});
}

void Draft::addArena(int number, Pad* pad) {
    const Loc::Arena& arena = Loc::Arenas[std::size_t(number)];
    const std::string owner = "arena:" + std::to_string(arena.level), id = "entry/" + owner, name = ArenaNames[std::size_t(number)];
    m_entries.push_back({{"id", id}, {"kind", "crystal"}, {"arena_id", arena.level}, {"target", 20}, {"time_limit_ticks", ArenaTicks[std::size_t(number)]}});
    pad->entry = id;
    pad->modes = {"crystal"};
    // The race comes before the checks, because they need its index.
    const int race = addRace({.entry = id, .mode = "crystal", .leg = {}, .encounter = {}, .pad = pad->id});
    check(arena.win, owner, "crystal", name + ": Crystal Challenge", {{race, "complete"}});
    // Without `crystalPickups`, the loop ends before its first turn. Crystal 5 has the text "05"
    // and the location `crystal0 + 4`.
    for (int k = 1; s.crystalPickups && k <= 20; ++k) {
        const std::string text = (k < 10 ? "0" : "") + std::to_string(k);
        check(arena.crystal0 + k - 1, owner, "crystal_pickup", name + ": Crystal " + text, {{race, "crystal:" + text}});
    }
}

// Returns the track for the next leg of a cup. Where possible, tracks with a pad of their own and tracks without one take turns.
int Draft::legTrack() {
    // The count runs on from cup to cup. With 4 tracks, all on pads, turn 0 takes entry 4 of
    // `LevelOfApTrack`, turn 1 the first track on a pad, turn 2 entry 5 and turn 3 the second
    // track on a pad.
    const int turn = m_legs++;
    std::vector<int> pads;
    for (std::size_t i = 0; i < m_tracks.size(); ++i)
        if (m_tracks[i].onPad) pads.push_back(int(i));
    if (!pads.empty() && (turn % 2 || s.tracks >= 16)) return pads[std::size_t(turn / 2) % pads.size()];
    const int free = std::max(16 - s.tracks, 1);
    return addRetail(LevelOfApTrack[std::size_t(std::min(s.tracks, 15) + turn / 2 % free)]);
}

int Draft::legLaps(int track) const {
    const int laps = m_tracks[std::size_t(track)].record["laps"];
    // Short cups turn 7 laps into 3 and 5 into 2; up to 3 laps become 1.
    return !s.shortCups ? laps : laps > 3 ? laps / 2 : 1;
}

void Draft::addCup(bool gem, int number, Pad* pad) {
    const std::string owner = (gem ? "gem_cup:" : "cup:") + std::to_string(number), id = "entry/" + owner;
    const std::string name = gem ? GemNames[std::size_t(number)] + std::string(" Gem Cup") : "Wanderers' Cup No. " + std::to_string(number);
    json legs = json::array();
    for (int leg = 0; leg < 4; ++leg) {
        const int track = legTrack();
        const std::string legId = id + "/leg:" + std::to_string(leg);
        legs.push_back({{"id", legId}, {"track_id", m_tracks[std::size_t(track)].id}, {"laps", legLaps(track)}});
        addRace({.entry = id, .mode = "cup", .leg = legId, .encounter = {}, .pad = pad->id, .track = track, .fruit = m_tracks[std::size_t(track)].fruit});
    }
    m_entries.push_back(
        {{"id", id}, {"kind", "cup"}, {"display_name", name}, {"legs", legs}, {"roster", {{{"role", "player"}, {"slot", 0}}}}, {"field_size", 8}});
    pad->entry = id;
    pad->modes = {"cup"};
    // Besides the four races of its legs, the cup gets one without a leg, which stands for the
    // whole cup and earns its win.
    const int whole = addRace({.entry = id, .mode = "cup", .leg = {}, .encounter = {}, .pad = pad->id});
    check(gem ? Loc::gemCup(number) : Loc::cupWin(number), owner, "cup", name + (gem ? ": Gem" : ": Win"), {{whole, "win"}});
    // This must directly follow the check for the Gem: after the next line, `back()` could be the
    // check for the sweep.
    if (gem && s.fixedGems) made.checks.back().fixedItem = Items::id(FirstGem + number);
    if (s.cupSweeps) check(gem ? Loc::gemCupSweep(number) : Loc::cupSweep(number), owner, "cup_sweep", name + ": Win All Legs", {{whole, "win_all_legs"}});
}
}  // namespace seed
