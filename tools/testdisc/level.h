// Makes the files of a level from a `LevelPlan`.
#pragma once
#include "arena.h"
#include "icons.h"
#include "line.h"
#include "materials.h"
#include "objects.h"
#include <optional>

struct Sides {          // the parts of a track from its centre line outwards, on both sides
    double road = 640;  // half of the road's width
    double kerb = 150;
    double verge = 700;  // width of the soft ground along the wall
    int vergeBlocks = 1;
    double wall = 420;               // height of the wall
    bool railing = false;            // true: from near, only the wall's lower half is visible, but karts hit the whole wall
    double deck = 0;                 // thickness of a road over the sea; 0: the road reaches down to the water
    double hills = 900, rise = 0.5;  // land behind the wall; `hills`: width, 0: no land; `rise`: rough slope, ignored if the plan has a `sea`
    Material surface = Material::Road, nearHill = Material::Wild, farHill = Material::Rock;
};
struct SceneryRow {
    Scenery kind;
    double from, to;  // places of the first and last object, as shares of a lap
    int count;
    double side;      // distance beyond the wall, above 0 on the left, below 0 on the right; 0: over the road
    double turn = 0;  // relative to the driving direction; 4096 is a full turn
};
struct Ramp {
    double at, length, height;  // `at`: where the ramp begins, as a share of a lap
};

struct ShortcutPlan {  // a narrow road that leaves the track through a gap in the wall, and comes back on the same side
    double from, to;   // places of the two gaps, as shares of a lap
    bool left;
    double bow = 1;  // above 1: the shortcut swings out farther; below 1: less far
    Material surface = Material::Planks;
};

enum class Weather : u8 { Dry, Rain, Snow };

struct LevelPlan {
    std::string_view name;
    const Theme* theme;
    std::vector<Vec> points{};  // at least four points for a smooth centre line; empty if the plan has an `oval`
    std::optional<Oval> oval{};
    std::optional<Material> field{};  // material of a hub's ground or an open field; none: the level has a road
    ArenaMap arena{};                 // ramps and blocks on an open field; empty: none
    Sides sides{};
    std::vector<SceneryRow> scenery{};
    std::vector<double> crates{}, fruit{}, turboPads{}, superPads{};  // shares of a lap
    std::vector<Ramp> ramps{};
    std::optional<ShortcutPlan> shortcut{};
    int crystals = 0;                    // above 0: the field also gets TNT and nitro crates
    int hub = 0;                         // the hub's level; 0: no hub
    std::vector<int> pads{};             // levels to which a hub's pads lead, at most five; the gem cups aren't in this list
    Scenery horizon = Scenery::Tower;    // scenery far behind a hub's fence
    bool cast = false;                   // some racers stand in the level, for the scenes before and after the adventure
    bool race = true;                    // true: the level has letters, ghosts and the flight before a race
    std::optional<Colour> background{};  // colour where no sky is drawn; none: the sky's lowest colour
    bool hazards = false;                // true: the level has every kind of hazard and of mover
    std::optional<double> sea{};         // height of the sea around the track
    bool show = false;                   // true: the level has the scenery behind the title
    bool workshop = false;               // true: garage doors stand ahead of the start, as the background when a player chooses the racer for a new adventure
    Weather weather = Weather::Dry;
    bool skyline = false;  // halls and chimneys on the horizon, in place of a sky
    bool pool = false;     // water covers the road where the road is below height 0
    bool rafts = false;    // the pool has rafts, rams and a crocodile
    bool timeCrates = true;
    bool ground = true;  // false: the level has only objects and a sky
};

struct LevelFiles {
    Blob vram;
    Payload level;
};
LevelFiles Level_Make(const LevelPlan& plan);
