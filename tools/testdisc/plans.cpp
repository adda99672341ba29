/*
 * Holds the table of level plans and decides which plan a level number gets. `plans` builds the
 * table at its first use, and everything else hands out references or a span into it.
 * `Plan_ForLevel` turns a number into a name, through fixed cases first and then through `Roads`,
 * `MeasuredRoads` or `Fields`, and leaves the lookup to `Plan_Named`. Names are therefore the only
 * link between the level lists and the table, and a misspelt one shows up at run time, not in the
 * build. `g_measured` is the one piece of state that changes the answer.
 */
#include "plans.h"
#include "core/ids/level.h"

namespace {
// Turns for the last value of a scenery entry, which most entries leave out. The sign goes with
// the sign of the value before it: stands with 420 use `-Quarter` and those with -420 use
// `Quarter`, while lamps do the reverse, 60 with `Quarter` and -60 with `-Quarter`. An entry whose
// fifth value changes sign needs its turn changed too, to keep to this pattern.
constexpr double Half = FullTurn / 2, Quarter = FullTurn / 4;
// Shared by `oval`, `gauntlet` and the eleven plans with `.race = false`; the other 22 plans list
// `.points` instead. A change made here for one arena or hub therefore also alters the flat track
// on which driving is measured. A plan that needs another size should get an `Oval` of its own.
constexpr Oval PlainOval{2048, 2560, 4096, 1024};
// clang-format off
constexpr std::string_view Yard[] = {
    "............",
    ".avb........",
    ".>H<.....#..",
    ".c^d........",
    "........avb.",
    "..#.....>H<.",
    "........c^d.",
    "............"};
// Like `Yard`, eight rows of twelve characters, and each row must keep that length to stay in line
// with the others. A block is an `H` area with arrows pointing at it from four sides and the
// letters `a` to `d` at its corners. `Yard` has blocks with a single `H`; here `v`, `H` and `^`
// are repeated four times to make them wider. Both maps keep their shape when turned by half a
// turn, which gives the two halves equal cover: the `#` in row 3, column 2 answers the one in row
// 4, column 9, counted from 0.
constexpr std::string_view Basin[] = {
    "...avvvvb...",
    "...>HHHH<...",
    "...c^^^^d...",
    "..#.........",
    ".........#..",
    "...avvvvb...",
    "...>HHHH<...",
    "...c^^^^d..."};

// The table is a local static, so it is built once, at the first call, and stays unchanged until
// the program ends. References to its plans may therefore be kept. Building it on demand also
// means that code which runs before `main` can ask for a plan without meeting an empty table.
const std::vector<LevelPlan>& plans() {
    // Fields must be named in the order in which `LevelPlan` declares them, and those left out
    // keep their defaults. Places for crates, fruit, pads and ramps are fractions from 0 to 1. No
    // list of points repeats its first point at the end. Each plan that keeps the default for
    // `race` begins its scenery with a gate at 0. Where `sea` is set, it lies below the second
    // coordinate of every point: in `highway` it is 200 and the lowest point has 480. Each plan
    // with `pool` has points below 0 there, such as -60 in `temple`.
    static const std::vector<LevelPlan> all{
        // A flat and regular track, for tests that measure how karts drive.
        {.name = "oval", .theme = &Meadow, .oval = PlainOval,
         .sides = {.vergeBlocks = 3, .wall = 512, .hills = 0},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Stand, 0.05, 0.05, 1, 150, -Quarter}, {Scenery::Tree, 0.12, 0.38, 9, 500},
                     {Scenery::Lamp, 0.46, 0.56, 4, 80}, {Scenery::Tree, 0.62, 0.9, 10, 420}},
         .crates = {0.125, 0.375, 0.625, 0.875}, .fruit = {0.25, 0.75}},

        {.name = "hills", .theme = &Meadow,
         .points = {{0, 0, -7000}, {4500, 100, -7400}, {8800, 700, -5600}, {9600, 1100, -1400}, {6200, 900, 1600}, {3400, 500, 4600}, {-200, 200, 7200},
                    {-4800, 0, 7000}, {-7200, 300, 3600}, {-6800, 700, -300}, {-8400, 500, -3800}, {-4800, 100, -6600}},
         .sides = {.verge = 460},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Stand, 0.03, 0.03, 1, 300, -Quarter}, {Scenery::Tree, 0.08, 0.5, 12, 350}, {Scenery::Tree, 0.3, 0.9, 9, -380},
                     {Scenery::Bush, 0.06, 0.97, 18, 90}, {Scenery::Tree, 0.55, 0.9, 8, 420}, {Scenery::Tent, 0.93, 0.97, 3, -350}, {Scenery::Balloon, 0.2, 0.75, 3, 900}},
         .crates = {0.1, 0.36, 0.62, 0.88}, .fruit = {0.22, 0.7}, .turboPads = {0.47, 0.76}, .ramps = {{0.5, 1400, 260}}},

        {.name = "canyon", .theme = &Desert,
         .points = {{0, 0, -6000}, {4200, 0, -6400}, {7800, -300, -4200}, {7600, -600, -200}, {4000, -500, 1000}, {1200, -200, -1600}, {-2400, 300, -1400},
                    {-3200, 800, 2400}, {300, 900, 4600}, {-1600, 800, 8000}, {-6400, 600, 7400}, {-8200, 400, 3000}, {-7600, 200, -1800}, {-4600, 0, -5200}},
         .sides = {.verge = 300, .wall = 300, .hills = 1000, .rise = 1.3, .nearHill = Material::Rock},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Rock, 0.05, 0.95, 13, 250}, {Scenery::Cactus, 0.08, 0.97, 20, 130}, {Scenery::Cactus, 0.3, 0.6, 7, -150},
                     {Scenery::Tent, 0.02, 0.04, 2, -260}, {Scenery::Balloon, 0.4, 0.8, 2, 900}},
         .crates = {0.12, 0.4, 0.68, 0.9}, .fruit = {0.25, 0.56}, .turboPads = {0.05, 0.62}},

        {.name = "ridge", .theme = &Snow,
         .points = {{0, 0, -7200}, {4600, 400, -7000}, {8000, 1200, -4000}, {7800, 2000, 400}, {8600, 2500, 4600}, {5000, 2700, 7400}, {900, 2400, 5600},
                    {-2000, 1900, 2400}, {-5800, 1500, 3200}, {-9000, 1000, 600}, {-8400, 500, -3800}, {-4600, 100, -6800}},
         .sides = {.verge = 420, .rise = 0.8},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Pine, 0.06, 0.5, 18, 350}, {Scenery::Pine, 0.5, 0.95, 16, -350}, {Scenery::Rock, 0.3, 0.6, 6, 280}, {Scenery::Snowman, 0.02, 0.93, 9, 110}},
         .crates = {0.14, 0.38, 0.64, 0.86}, .fruit = {0.26, 0.74}, .turboPads = {0.3}, .ramps = {{0.58, 1400, 300}}, .weather = Weather::Snow},

        {.name = "harbour", .theme = &Harbour,
         .points = {{0, 0, -5600}, {4400, 0, -5800}, {8000, 0, -3800}, {7600, 0, 0}, {8000, 100, 4000}, {4400, 250, 6200}, {800, 250, 4400}, {-2600, 100, 2200},
                    {-5400, 0, 4400}, {-9000, 0, 2800}, {-9000, 0, -2000}, {-5000, 0, -4600}},
         .sides = {.verge = 300, .wall = 130, .railing = true, .hills = 0, .surface = Material::Planks},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Boat, 0.03, 0.97, 16, 700}, {Scenery::Boat, 0.1, 0.8, 6, -900}, {Scenery::Lamp, 0.02, 0.96, 24, 50, Quarter}},
         .crates = {0.1, 0.35, 0.6, 0.85}, .fruit = {0.22, 0.72}, .turboPads = {0.42, 0.8}, .sea = -110},

        // Only for a custom track, not for a level of the test disc.
        {.name = "lagoon", .theme = &Harbour,
         .points = {{0, 60, -6600}, {5000, 60, -6800}, {9000, 200, -5200}, {9400, 500, -800}, {7200, 800, 2600}, {7600, 700, 6400}, {3600, 400, 7800},
                    {-400, 150, 6000}, {-2400, 60, 2600}, {-5800, 60, 3600}, {-8800, 60, 1200}, {-8600, 60, -3400}, {-5000, 60, -6200}},
         .sides = {.verge = 420, .wall = 240, .hills = 0, .surface = Material::Tiles},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Palm, 0.03, 0.97, 26, -240}, {Scenery::Boat, 0.1, 0.9, 9, 800}, {Scenery::Tent, 0.04, 0.08, 3, -200}},
         .crates = {0.12, 0.37, 0.61, 0.86}, .fruit = {0.24, 0.72}, .turboPads = {0.3, 0.78}, .ramps = {{0.48, 1200, 240}}, .sea = -110, .timeCrates = false},

        {.name = "temple", .theme = &Temple,
         .points = {{0, 60, -6200}, {4800, 60, -6200}, {8200, 260, -4000}, {8200, 560, 400}, {5200, 860, 3000}, {1400, 960, 1600}, {-2200, 960, 3200},
                    {-2400, 760, 7000}, {-6600, 460, 7600}, {-9200, 260, 4200}, {-8200, 200, 0}, {-8000, -60, -4000}, {-4600, 200, -6200}},
         .sides = {.verge = 380, .wall = 520, .hills = 700, .surface = Material::Tiles},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Column, 0.04, 0.96, 20, 150}, {Scenery::Torch, 0.02, 0.98, 20, -70}, {Scenery::Palm, 0.06, 0.9, 14, 420}},
         .crates = {0.1, 0.38, 0.63, 0.87}, .fruit = {0.25, 0.75}, .turboPads = {0.54}, .ramps = {{0.3, 700, 180}}, .weather = Weather::Rain,
         .pool = true, .rafts = true},

        {.name = "night", .theme = &Night,
         .points = {{0, 0, -7000}, {5200, 0, -7000}, {8600, 0, -5000}, {8800, 300, -800}, {5400, 700, 900}, {5200, 700, 4600}, {1600, 400, 6800}, {-2000, 100, 4400},
                    {-2600, 0, 400}, {-6000, 0, -800}, {-9000, 0, -3600}, {-6400, 0, -7000}},
         .sides = {.verge = 320, .wall = 480, .hills = 0},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Lamp, 0.03, 0.97, 24, 60, Quarter}, {Scenery::Tower, 0.03, 0.98, 20, 620}, {Scenery::Tower, 0.62, 0.95, 6, -700}, {Scenery::Stand, 0.05, 0.05, 1, 200, -Quarter}, {Scenery::Sign, 0.12, 0.14, 2, 50, Half}},
         .crates = {0.09, 0.34, 0.58, 0.84}, .fruit = {0.2, 0.7}, .turboPads = {0.02, 0.9}, .superPads = {0.46}, .shortcut = ShortcutPlan{0.39, 0.55, false}},

        {.name = "grotto", .theme = &Grotto,
         .points = {{0, 0, -6400}, {4600, -100, -6900}, {8600, -300, -4900}, {8900, -500, -700}, {5600, -700, 1500}, {6200, -600, 5400}, {2600, -300, 7700},
                    {-1400, 0, 6300}, {-2200, 300, 2500}, {-5400, 400, 700}, {-8800, 300, 1900}, {-10600, 200, -1200}, {-8600, 100, -4600}, {-4600, 0, -6200}},
         .sides = {.verge = 320, .wall = 300, .hills = 900, .rise = 1.6, .nearHill = Material::Rock},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Spires, 0.05, 0.97, 12, 420}, {Scenery::Spires, 0.1, 0.9, 9, -420}, {Scenery::Torch, 0.02, 0.98, 22, -70}, {Scenery::Rock, 0.08, 0.9, 9, 200}},
         .crates = {0.11, 0.37, 0.6, 0.88}, .fruit = {0.24, 0.72}, .turboPads = {0.3, 0.66}, .ramps = {{0.43, 1200, 240}}},

        {.name = "drains", .theme = &Works,
         .points = {{0, 60, -6000}, {4800, 60, -5800}, {8200, 60, -3000}, {8800, -36, 1400}, {6400, -36, 5200}, {2200, 60, 6000}, {-200, 400, 2600}, {-3800, 700, 1600},
                    {-6200, 700, 5000}, {-10000, 500, 4600}, {-11000, 300, 600}, {-8600, 100, -3200}, {-4600, 60, -5600}},
         .sides = {.verge = 360, .wall = 560, .hills = 500, .rise = 0.2, .surface = Material::Tiles, .nearHill = Material::Tiles, .farHill = Material::Tiles},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Tank, 0.04, 0.96, 13, 330}, {Scenery::Tank, 0.12, 0.9, 9, -330}, {Scenery::Lamp, 0.02, 0.98, 22, 60, Quarter}},
         .crates = {0.1, 0.36, 0.62, 0.86}, .fruit = {0.23, 0.7}, .turboPads = {0.05, 0.76}, .ramps = {{0.54, 1200, 260}}, .pool = true},

        {.name = "speedway", .theme = &Dusk,
         .points = {{0, 0, -5200}, {5000, 0, -5200}, {9000, 300, -3600}, {10600, 700, 0}, {9000, 300, 3600}, {5000, 0, 5200}, {0, 0, 5200}, {-5000, 0, 5200},
                    {-9000, 300, 3600}, {-10600, 700, 0}, {-9000, 300, -3600}, {-5000, 0, -5200}},
         .sides = {.road = 760, .verge = 300, .wall = 380, .hills = 700, .rise = 0.35},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Stand, 0.03, 0.09, 2, 200, -Quarter}, {Scenery::Stand, 0.44, 0.56, 3, 200, -Quarter}, {Scenery::Lamp, 0.02, 0.97, 22, 60, Quarter},
                     {Scenery::Tree, 0.12, 0.9, 16, -400}, {Scenery::Balloon, 0.2, 0.8, 4, 900}},
         .crates = {0.12, 0.4, 0.62, 0.9}, .fruit = {0.26, 0.76}, .turboPads = {0.06, 0.56}, .superPads = {0.3, 0.8}, .ramps = {{0.48, 1400, 280}}},

        {.name = "bay", .theme = &Coast,
         .points = {{0, 80, -6800}, {4400, 80, -7000}, {8300, 360, -5700}, {10300, 1040, -2400}, {8800, 1720, 1100}, {5300, 1960, 1400}, {3500, 1880, 4400}, {5000, 1580, 7700},
                    {1500, 1040, 9400}, {-2000, 520, 7400}, {-2200, 180, 3700}, {-5200, 80, 1500}, {-8600, 300, 3100}, {-11000, 440, 200}, {-9900, 180, -3700}, {-4800, 80, -6400}},
         .sides = {.verge = 400, .wall = 130, .railing = true, .hills = 900, .farHill = Material::Verge},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Palm, 0.03, 0.97, 30, 90}, {Scenery::Palm, 0.05, 0.95, 22, -90}, {Scenery::Lighthouse, 0.27, 0.27, 1, 170}, {Scenery::Windmill, 0.33, 0.36, 2, 150},
                     {Scenery::Tent, 0.02, 0.08, 4, -110}, {Scenery::Boat, 0.1, 0.96, 12, 1500}, {Scenery::Stand, 0.04, 0.04, 1, 120, -Quarter}, {Scenery::Balloon, 0.5, 0.8, 3, -1000}},
         .crates = {0.11, 0.34, 0.6, 0.85}, .fruit = {0.22, 0.72}, .turboPads = {0.06, 0.91}, .superPads = {0.47}, .ramps = {{0.63, 1400, 300}, {0.955, 1200, 220}},
         .shortcut = ShortcutPlan{0.43, 0.555, false}, .sea = -110},

        {.name = "pipes", .theme = &Sewer,
         .points = {{0, 60, -6000}, {4700, 100, -6100}, {8200, 100, -4200}, {8100, 540, -200}, {4300, 1080, 500}, {900, 900, -1400}, {-2900, 360, -1000}, {-3100, 100, 2500},
                    {200, -30, 4400}, {4000, -30, 7100}, {1100, 360, 9700}, {-3600, 900, 8900}, {-6800, 900, 6000}, {-7000, 540, 1500}, {-7400, 180, -3000}, {-4300, 100, -5800}},
         .sides = {.verge = 300, .wall = 560, .hills = 500, .rise = 0.9, .surface = Material::Tiles, .nearHill = Material::WallFoot, .farHill = Material::Tiles},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::PipeArch, 0.05, 0.09, 4, 0}, {Scenery::PipeArch, 0.29, 0.37, 7, 0}, {Scenery::PipeArch, 0.6, 0.7, 8, 0}, {Scenery::PipeArch, 0.86, 0.94, 6, 0},
                     {Scenery::Tank, 0.03, 0.97, 14, 300}, {Scenery::Lamp, 0.02, 0.98, 20, -60, -Quarter}},
         .crates = {0.1, 0.34, 0.57, 0.84}, .fruit = {0.2, 0.74}, .turboPads = {0.03, 0.8}, .superPads = {0.55}, .ramps = {{0.27, 1400, 260}, {0.77, 1400, 280}}, .pool = true},

        {.name = "dash", .theme = &Canal,
         .points = {{0, 60, -6000}, {5000, 200, -6200}, {9000, 600, -4600}, {10400, 1200, -800}, {8800, 1700, 3000}, {5000, 1900, 3600}, {1800, 1600, 5600}, {2600, 1050, 8800}, {-1000, 450, 10100}, {-4000, -30, 8000},
                    {-3600, -30, 4200}, {-5200, 200, 1000}, {-8800, 500, 400}, {-10600, 500, -2800}, {-8000, 250, -5400}, {-4000, 60, -5800}},
         .sides = {.verge = 300, .wall = 460, .hills = 600, .rise = 0.5, .surface = Material::Tiles, .farHill = Material::Tiles},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::PipeArch, 0.04, 0.1, 4, 0}, {Scenery::PipeArch, 0.38, 0.52, 14, 0}, {Scenery::LightArch, 0.68, 0.72, 4, 0}, {Scenery::Tank, 0.05, 0.95, 12, 360},
                     {Scenery::Lighthouse, 0.2, 0.8, 4, -420}, {Scenery::Lamp, 0.02, 0.98, 22, 60, Quarter}, {Scenery::Balloon, 0.2, 0.9, 4, 900}},
         .crates = {0.1, 0.33, 0.58, 0.84}, .fruit = {0.22, 0.74}, .turboPads = {0.03, 0.9}, .superPads = {0.37}, .ramps = {{0.075, 1400, 260}, {0.93, 1400, 260}}, .pool = true},

        {.name = "maple", .theme = &Autumn,
         .points = {{0, 0, -6100}, {4000, 280, -6600}, {7700, 980, -5700}, {8000, 1540, -2400}, {5000, 1260, -900}, {4000, 840, 2300}, {7000, 700, 5000}, {5700, 700, 8400}, {1700, 980, 8500},
                    {-1200, 1260, 5600}, {-2300, 840, 1400}, {-5600, 560, 1200}, {-7500, 980, 4400}, {-10400, 700, 3800}, {-10400, 280, -700}, {-8000, 0, -4700}, {-4200, 0, -6300}},
         .sides = {.verge = 440, .hills = 800},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Maple, 0.03, 0.97, 34, 300}, {Scenery::Maple, 0.05, 0.95, 30, -340}, {Scenery::Windmill, 0.12, 0.8, 4, 620}, {Scenery::Bush, 0.06, 0.97, 16, 90}, {Scenery::Tent, 0.95, 0.98, 3, -250}},
         .crates = {0.08, 0.32, 0.58, 0.86}, .fruit = {0.22, 0.7}, .turboPads = {0.04, 0.8}, .ramps = {{0.545, 1200, 260}, {0.82, 1400, 260}}},

        {.name = "ziggurat", .theme = &Jungle,
         .points = {{0, 0, -7200}, {4800, 240, -7200}, {9000, 840, -5400}, {9600, 1560, -1000}, {8200, 2160, 3200}, {4400, 2640, 5200}, {600, 3000, 3000}, {-2400, 3240, 5200}, {-5600, 2880, 8000},
                    {-9600, 2280, 6600}, {-10000, 1680, 2600}, {-6400, 1200, 200}, {-6800, 600, -3600}, {-3800, 120, -6600}},
         .sides = {.verge = 340, .wall = 460, .hills = 700, .rise = 0.7, .surface = Material::Tiles, .nearHill = Material::Wild},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Idol, 0.03, 0.97, 16, 180}, {Scenery::Idol, 0.06, 0.94, 12, -180}, {Scenery::Palm, 0.04, 0.96, 26, 420}, {Scenery::Palm, 0.05, 0.95, 22, -420},
                     {Scenery::Torch, 0.02, 0.98, 24, 60}},
         .crates = {0.1, 0.33, 0.6, 0.86}, .fruit = {0.22, 0.72}, .turboPads = {0.05, 0.24, 0.68}, .superPads = {0.9}, .ramps = {{0.53, 1400, 300}, {0.78, 1200, 260}}},

        {.name = "quarry", .theme = &Bones,
         .points = {{0, 0, -5900}, {4100, -340, -6300}, {7600, -1020, -4700}, {7200, -1520, -1300}, {3800, -1700, -200}, {2300, -1520, 2900}, {5400, -1200, 4900}, {6800, -680, 8100}, {3600, 0, 10300}, {0, 680, 8600},
                    {-1600, 1200, 5200}, {-5000, 1360, 4700}, {-7900, 840, 6800}, {-10800, 520, 4300}, {-9700, 160, 400}, {-6700, 0, -1800}, {-6800, 0, -4900}, {-3200, 0, -6100}},
         .sides = {.verge = 340, .wall = 320, .hills = 700, .rise = 1.2, .nearHill = Material::Rock},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Ribs, 0.04, 0.1, 7, 0}, {Scenery::Ribs, 0.3, 0.38, 9, 0}, {Scenery::Ribs, 0.72, 0.77, 6, 0}, {Scenery::Rock, 0.05, 0.95, 20, 240}, {Scenery::Cactus, 0.08, 0.97, 18, -200}, {Scenery::Balloon, 0.4, 0.7, 2, 900}},
         .crates = {0.12, 0.4, 0.66, 0.88}, .fruit = {0.24, 0.7}, .turboPads = {0.03, 0.31}, .superPads = {0.52}, .ramps = {{0.64, 1400, 300}, {0.95, 1200, 240}}},

        {.name = "tundra", .theme = &Polar,
         .points = {{0, 60, -7000}, {4800, 60, -7000}, {8800, 320, -5500}, {9200, 800, -1500}, {6100, 1120, 900}, {6800, 800, 4800}, {4200, 320, 8100}, {0, 60, 7500}, {-2000, 60, 3900}, {-5500, 60, 3100},
                    {-7200, 320, 6600}, {-10900, 480, 5500}, {-10900, 320, 900}, {-8100, 100, -2400}, {-7900, 60, -5900}, {-4200, 60, -7200}},
         .sides = {.verge = 500, .wall = 130, .railing = true, .hills = 600, .farHill = Material::Verge},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Iceberg, 0.03, 0.97, 18, 1300}, {Scenery::Iceberg, 0.1, 0.9, 10, -1300}, {Scenery::Pine, 0.05, 0.95, 22, 90}, {Scenery::Pine, 0.12, 0.9, 16, -100}, {Scenery::Snowman, 0.02, 0.96, 10, -90, Quarter}},
         .crates = {0.09, 0.33, 0.6, 0.86}, .fruit = {0.22, 0.72}, .turboPads = {0.05, 0.8}, .superPads = {0.36}, .ramps = {{0.79, 1200, 240}, {0.945, 1400, 260}}, .sea = -110, .weather = Weather::Snow},

        {.name = "stadium", .theme = &Floodlit,
         .points = {{0, 0, -4200}, {3800, 0, -4200}, {6400, 0, -2600}, {6400, 0, 500}, {3700, 0, 1900}, {800, 0, 500}, {-2100, 0, 500}, {-3500, 0, 3000}, {-1600, 0, 5400}, {2400, 0, 5600}, {5600, 0, 6900}, {5000, 0, 9600},
                    {1400, 0, 10100}, {-3200, 0, 9100}, {-6700, 0, 7200}, {-7500, 0, 3200}, {-7200, 0, -1300}, {-5600, 0, -3700}, {-2900, 0, -4200}},
         .sides = {.road = 700, .verge = 260, .wall = 300, .hills = 400, .rise = 0.1, .farHill = Material::Verge},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Stand, 0.02, 0.98, 26, 420, -Quarter}, {Scenery::Stand, 0.1, 0.9, 10, -420, Quarter}, {Scenery::Lamp, 0.01, 0.99, 30, 60, Quarter}, {Scenery::Lamp, 0.02, 0.98, 24, -60, -Quarter}},
         .crates = {0.08, 0.34, 0.55, 0.83}, .fruit = {0.2, 0.74}, .turboPads = {0.22, 0.6, 0.96}, .ramps = {{0.03, 1050, 220}, {0.23, 1050, 240}, {0.43, 1050, 240}, {0.62, 1400, 300}, {0.67, 1050, 220}, {0.79, 1050, 240}, {0.84, 1050, 240}}},

        {.name = "highway", .theme = &Clouds,
         .points = {{0, 720, -6600}, {4800, 720, -6600}, {8700, 1080, -5300}, {9900, 1800, -1500}, {7600, 2400, 1900}, {3900, 2640, 2400}, {700, 2160, 500}, {-2600, 1680, 1200}, {-3100, 1560, 4400}, {-500, 1800, 7000},
                    {-2900, 1920, 9900}, {-6800, 1560, 9200}, {-9000, 1080, 5800}, {-8500, 600, 1900}, {-9400, 480, -2000}, {-7500, 600, -5400}, {-4100, 720, -6600}},
         .sides = {.verge = 240, .wall = 130, .railing = true, .deck = 160, .hills = 0},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::LightArch, 0.04, 0.1, 4, 0}, {Scenery::LightArch, 0.72, 0.8, 5, 0}, {Scenery::Balloon, 0.03, 0.97, 26, 900}, {Scenery::Balloon, 0.06, 0.95, 18, -1000}},
         .crates = {0.1, 0.32, 0.66, 0.86}, .fruit = {0.2, 0.7}, .turboPads = {0.05, 0.74}, .superPads = {0.36, 0.92}, .ramps = {{0.73, 1400, 280}, {0.95, 1400, 260}},
         .shortcut = ShortcutPlan{0.505, 0.655, false}, .sea = 200},

        {.name = "keep", .theme = &Lava,
         .points = {{0, 60, -6000}, {4000, 60, -6300}, {7200, 200, -4800}, {6700, 440, -1200}, {3700, 580, 400}, {4600, 640, 3700}, {7900, 580, 5300}, {8400, 380, 8600}, {5100, 200, 10400}, {1600, 120, 8400},
                    {-1600, 260, 6200}, {-1600, 320, 2500}, {-4600, 260, 900}, {-7000, 260, 3200}, {-10000, 200, 1400}, {-10000, 100, -2500}, {-7000, 60, -5100}, {-3700, 60, -5800}},
         .sides = {.verge = 280, .wall = 130, .railing = true, .hills = 0, .surface = Material::Tiles},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Turret, 0.03, 0.97, 22, 420}, {Scenery::Turret, 0.08, 0.92, 14, -420}, {Scenery::Torch, 0.02, 0.98, 28, 60}, {Scenery::Torch, 0.03, 0.97, 26, -60}, {Scenery::Spires, 0.2, 0.8, 4, 2200}},
         .crates = {0.09, 0.33, 0.6, 0.87}, .fruit = {0.22, 0.7}, .turboPads = {0.04, 0.9}, .superPads = {0.34}, .ramps = {{0.485, 1200, 260}, {0.94, 1400, 260}}, .sea = -110},

        {.name = "foundry", .theme = &Copper,
         .points = {{0, 0, -6400}, {5000, 0, -6600}, {8800, 480, -4600}, {8400, 1120, -600}, {5000, 1440, 1400}, {5600, 1440, 5400}, {2800, 1120, 8200}, {-1200, 480, 7200}, {-2000, 0, 3200}, {-5200, -40, 1200},
                    {-8800, -40, 3200}, {-11800, 320, 600}, {-11000, 640, -3400}, {-7600, 320, -5800}, {-4000, 0, -6400}},
         .sides = {.verge = 320, .wall = 480, .hills = 500, .rise = 0.3, .nearHill = Material::WallFoot, .farHill = Material::Tiles},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Tower, 0.04, 0.96, 16, 620}, {Scenery::Tank, 0.05, 0.95, 16, -320}, {Scenery::Lamp, 0.02, 0.98, 24, 60, Quarter}, {Scenery::PipeArch, 0.14, 0.2, 3, 0}, {Scenery::PipeArch, 0.45, 0.52, 4, 0}},
         .crates = {0.1, 0.35, 0.6, 0.84}, .fruit = {0.22, 0.72}, .turboPads = {0.04, 0.88}, .superPads = {0.5}, .ramps = {{0.07, 1400, 260}, {0.86, 1400, 280}}, .pool = true},

        {.name = "outpost", .theme = &Alien,
         .points = {{0, 0, -5900}, {4000, 160, -6400}, {7600, 760, -5400}, {9200, 1360, -2400}, {7600, 1800, 500}, {4400, 1500, 2200}, {5400, 1040, 5500}, {3200, 600, 8200}, {-300, 440, 8100}, {-2500, 900, 5400}, {-1200, 1360, 2400},
                    {-3200, 1360, -200}, {-6400, 900, 800}, {-7700, 600, 4000}, {-10800, 300, 3900}, {-11400, 0, 200}, {-9400, 0, -3000}, {-6400, 0, -5500}, {-3200, 0, -5900}},
         .sides = {.verge = 360, .wall = 340, .hills = 600, .rise = 0.6, .nearHill = Material::Wild},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Dome, 0.04, 0.96, 14, 480}, {Scenery::Dish, 0.07, 0.93, 12, -420}, {Scenery::Spires, 0.15, 0.85, 5, 1500}, {Scenery::LightArch, 0.03, 0.09, 4, 0}, {Scenery::LightArch, 0.83, 0.88, 4, 0},
                     {Scenery::Lamp, 0.02, 0.98, 20, 60, Quarter}},
         .crates = {0.1, 0.34, 0.6, 0.85}, .fruit = {0.22, 0.7}, .turboPads = {0.05, 0.84}, .superPads = {0.4}, .ramps = {{0.86, 1400, 280}, {0.945, 1200, 240}}},

        {.name = "gauntlet", .theme = &Temple, .oval = PlainOval, .sides = {.vergeBlocks = 3, .wall = 512, .hills = 0},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0}, {Scenery::Column, 0.04, 0.96, 24, 200}}, .crates = {0.03, 0.28, 0.52, 0.78}, .fruit = {0.2}, .hazards = true},

        {.name = "yard", .theme = &Desert, .oval = PlainOval, .field = Material::Tiles, .arena = Yard, .sides = {.wall = 768},
         .scenery = {{Scenery::Cactus, 0, 0.9, 10, 200}}, .crates = {0, 0.25, 0.5, 0.75}, .fruit = {0.125, 0.625}, .crystals = 20, .race = false},
        {.name = "basin", .theme = &Snow, .oval = PlainOval, .field = Material::Tiles, .arena = Basin, .sides = {.wall = 768},
         .scenery = {{Scenery::Pine, 0, 0.95, 20, 250}}, .crates = {0, 0.25, 0.5, 0.75}, .fruit = {0.125, 0.625}, .crystals = 20, .race = false},
        {.name = "shore", .theme = &Harbour, .oval = PlainOval, .field = Material::Verge, .sides = {.wall = 512, .surface = Material::Planks},
         .scenery = {{Scenery::Palm, 0, 0.93, 14, 300}, {Scenery::Tent, 0, 0, 1, 0}}, .hub = ids::Level::DriftwoodShore, .pads = {3, 6, 9, 8, 21}, .horizon = Scenery::Hill, .race = false},
        {.name = "vaults", .theme = &Temple, .oval = PlainOval, .field = Material::Tiles, .sides = {.wall = 640}, .scenery = {{Scenery::Column, 0, 0.93, 14, 200}, {Scenery::Torch, 0, 0, 1, 0}},
         .hub = ids::Level::SunkenVaults, .pads = {14, 4, 5, 0, 19}, .horizon = Scenery::Pyramid, .race = false},
        {.name = "hollow", .theme = &Night, .oval = PlainOval, .field = Material::Tiles, .sides = {.wall = 640}, .scenery = {{Scenery::Column, 0, 0.93, 14, 200}, {Scenery::Spires, 0, 0, 1, 0}},
         .hub = ids::Level::PrismHollow, .pads = {16, 17}, .horizon = Scenery::Spires, .race = false},
        {.name = "reach", .theme = &Snow, .oval = PlainOval, .field = Material::Tiles, .sides = {.wall = 640}, .scenery = {{Scenery::Pine, 0, 0.93, 14, 250}, {Scenery::Snowman, 0, 0, 1, 0}},
         .hub = ids::Level::FrostfenReach, .pads = {2, 1, 12, 15, 23}, .horizon = Scenery::Mountain, .race = false},
        {.name = "works", .theme = &Works, .oval = PlainOval, .field = Material::Tiles, .sides = {.wall = 640}, .scenery = {{Scenery::Lamp, 0, 0.93, 14, 100}, {Scenery::Tank, 0, 0, 1, 0}},
         .hub = ids::Level::IronspireKeep, .pads = {7, 10, 11, 13, 18}, .race = false, .skyline = true},
        {.name = "party", .theme = &Harbour, .oval = PlainOval, .field = Material::Verge, .sides = {.wall = 512}, .scenery = {{Scenery::Palm, 0, 0.97, 26, 260}, {Scenery::Tent, 0.1, 0.9, 7, 500}},
         .cast = true, .race = false},
        {.name = "workshop", .theme = &Works, .oval = PlainOval, .field = Material::Tiles, .sides = {.wall = 640}, .race = false, .workshop = true},
        {.name = "stage", .theme = &Night, .oval = PlainOval, .field = Material::Tiles, .sides = {.wall = 512}, .scenery = {{Scenery::Post, 0, 0.6, 3, -500}}, .race = false, .ground = false},
        {.name = "title", .theme = &Night, .oval = PlainOval, .field = Material::Tiles, .sides = {.wall = 512}, .race = false, .background = rgb(0x281860) * 0.875f, .show = true},
    };
    // The five plans with a `hub` share out the numbers in `pads`: together they hold each number
    // from 0 to 17 exactly once, and also 18, 19, 21 and 23. Moving a pad to another hub means
    // taking it out of its old list, or the number would be there twice. The order of the table
    // itself matters only to callers of `Plans_All`, because the other lookups go by name.
    return all;
}

// Names of the plans by level number; `Fields` begins with level 18. `MeasuredRoads` replaces `Roads` if `g_measured` is set.
constexpr std::string_view Roads[] = {"canyon", "quarry", "ridge", "bay", "temple", "ziggurat", "pipes", "highway", "dash",
                                      "grotto", "keep", "foundry", "tundra", "outpost", "maple", "stadium", "night", "speedway"};
// Has the same positions as `Roads`, so entry 0 is level 0 in both: `canyon` there and `oval`
// here. Plans may be repeated; `night`, for one, serves levels 6, 7 and 13. Levels 2, 4, 9 and 17
// have the same plan in both lists, so `g_measured` makes no difference to them. `oval`,
// `harbour`, `drains`, `gauntlet` and `hills` get a level number only through this list. A change
// to one of these entries alters the ground under whatever was measured on that level.
constexpr std::string_view MeasuredRoads[] = {"oval", "canyon", "ridge", "harbour", "temple", "temple", "night", "night", "drains",
                                              "grotto", "gauntlet", "canyon", "ridge", "night", "hills", "hills", "ridge", "speedway"};
// Level 18 is entry 0 and level 29 is entry 11. `yard` serves levels 18, 19, 21 and 23, and
// `basin` serves 20, 22 and 24. The last five entries are the plans with a `hub`. An entry put in
// the middle would move all later levels to other plans, so a new one belongs at the end, where it
// takes level 30 from `stage`.
constexpr std::string_view Fields[] = {"yard", "yard", "basin", "yard", "basin", "yard", "basin", "hollow", "shore", "vaults", "reach", "works"};
// clang-format on
constexpr int Tracks = std::size(Roads);
// One level number is used as the index into both lists after a single comparison with `Tracks`,
// so a shorter second list would be read past its end. The build stops if a road is added to only
// one list or if the number of tracks changes elsewhere. `Fields` needs no such check, since
// `Plan_ForLevel` compares with its size.
static_assert(Tracks == ids::ApTrackCount && std::size(MeasuredRoads) == Tracks);
}  // namespace

// Read anew at each call of `Plan_ForLevel`, and only for levels below 18. It has to be set before
// the first level is asked for, or one run would mix plans from both lists. Plans that were
// already handed out don't change with it.
bool g_measured = false;

// All plans in the order of the table, including those that no level number leads to, such as
// `lagoon`. The span points into the static table, so it may be kept.
std::span<const LevelPlan> Plans_All() { return plans(); }

// Finds a plan by its exact name, with upper and lower case kept apart. The reference stays valid
// until the program ends. Packages use this directly with the names in their own table, which is
// how `lagoon` is reached without a level number.
const LevelPlan& Plan_Named(std::string_view name) {
    // The first match wins, so a second plan under a name already in use would never be returned.
    // A linear search is enough for a table of 35 plans.
    for (const LevelPlan& plan : plans())
        if (plan.name == name) return plan;
    // Throws instead of returning some default plan, so that a misspelt name can't quietly build
    // the wrong track. An empty name ends here too, since no plan has one. The view is copied into
    // a string because the two can't be joined directly.
    throw std::invalid_argument("no such track: " + std::string(name));
}

// Chooses the plan for a level of the disc. The levels with a fixed plan come first, because the
// ranges below would otherwise claim their numbers too. After that, numbers below 18 are tracks,
// the next twelve come from `Fields`, and all higher ones share `stage`. `levelId` must not be
// negative, as the track range is compared only with its upper end.
const LevelPlan& Plan_ForLevel(int levelId) {
    // `title` is the only plan that sets `show` and a `background`. That colour is dimmed in the
    // table by 0.875, which takes its red from 40 to 35, its green from 24 to 21 and its blue from
    // 96 to 84.
    if (levelId == ids::Level::MainMenu) return Plan_Named("title");
    // `workshop` has neither scenery nor crates, and is the only plan that sets the `workshop`
    // field.
    if (levelId == ids::Level::Garage) return Plan_Named("workshop");
    // Three levels share one plan, the only one with `cast`. A change to `party` therefore shows
    // in all three, and a look of its own for one of them needs a new plan and a separate case
    // here.
    if (levelId == ids::Level::Intro30 || levelId == ids::Level::Ending42 || levelId == ids::Level::Ending43) return Plan_Named("party");
    // Level 5 gives `ziggurat`, or `temple` if `g_measured` is set. The choice of list is made
    // before the index is applied, which is why both must be equally long.
    if (levelId < Tracks) return Plan_Named((g_measured ? MeasuredRoads : Roads)[levelId]);
    // Level 20 is entry 2, `basin`; level 29 is entry 11, `works`; level 30 would be entry 12,
    // which doesn't exist, and gets `stage`. Thanks to this last case, a high number never makes
    // `Plan_Named` throw. The size is converted to `int` so that both sides of the comparison are
    // signed. `stage` is the only plan with `.ground = false`.
    return Plan_Named(levelId - Tracks < int(std::size(Fields)) ? Fields[levelId - Tracks] : "stage");
}
