#include "plans.h"
#include "core/ids/level.h"

namespace {
constexpr Oval PlainOval{2048, 2560, 4096, 1024};
constexpr double Half = FullTurn / 2, Quarter = FullTurn / 4;

const std::vector<LevelPlan>& plans() {
    static const std::vector<LevelPlan> all{
        // Flat and regular: what tests measure on.
        {.name = "oval",
         .theme = &Meadow,
         .oval = PlainOval,
         .sides = {.vergeBlocks = 3, .wall = 512, .hills = 0},
         .scenery = {{Scenery::Gate, 0, 0, 1, 0},
                     {Scenery::Stand, 0.04, 0.06, 1, 120, Quarter},
                     {Scenery::Tree, 0.12, 0.38, 9, 500},
                     {Scenery::Lamp, 0.5, 0.58, 4, 80},
                     {Scenery::Tree, 0.62, 0.9, 10, 420}},
         .crates = {0.125, 0.375, 0.625, 0.875},
         .fruit = {0.25, 0.75}},
        {.name = "arena",
         .theme = &Desert,
         .oval = PlainOval,
         .field = Material::Tiles,
         .sides = {.wall = 768},
         .scenery = {{Scenery::Column, 0, 0.9, 10, 200}},
         .crates = {0, 0.25, 0.5, 0.75},
         .fruit = {0.125, 0.625},
         .race = false},
        {.name = "hub",
         .theme = &Harbour,
         .oval = PlainOval,
         .field = Material::Verge,
         .sides = {.wall = 512},
         .scenery = {{Scenery::Palm, 0, 0.93, 14, 300}},
         .race = false},
        {.name = "menu",
         .theme = &Night,
         .oval = PlainOval,
         .field = Material::Tiles,
         .sides = {.wall = 512},
         .scenery = {{Scenery::Post, 0, 0.6, 3, -2500}},
         .race = false},
    };
    return all;
}
const LevelPlan& named(std::string_view name) {
    for (const LevelPlan& plan : plans())
        if (plan.name == name) return plan;
    throw std::logic_error("no such track");
}
}  // namespace

std::span<const LevelPlan> Plans_All() { return plans(); }

const LevelPlan& Plan_ForLevel(int levelId) {
    switch (ids::LevelTable[std::size_t(levelId)].kind) {
    case ids::LevelKind::Race: return named("oval");
    case ids::LevelKind::Arena: return named("arena");
    case ids::LevelKind::Hub: return named("hub");
    default: return named("menu");
    }
}
