/*
 * Turns a plan into a list of placed objects, and that list into models and instances in the
 * level's file. `LevelObjects_Of` computes names, places and directions from the track, the field
 * or the hub, without touching a payload. `LevelObjects_Add` then writes one model for each
 * different look, and one instance for each object in the order of the list. It returns the round
 * bodies that karts can touch, each tied to its instance by position in the payload.
 */
#include "level_objects.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/engine/formats/mover_format.h"
#include "hub.h"
#include "shortcut.h"
#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>

// Depth of scenery that stands behind a wall without land or sea there. It is drawn earlier than
// things at its true distance, so that the wall can cover it.
static constexpr int BehindWalls = 12;

constexpr double PostHeight = 700;  // of an unseen post that stops karts

// `way`: centre line of a shortcut, which scenery must not block
static bool hasSpace(Vec at, const std::vector<Vec>& way) {
    constexpr double Free = 700;
    return std::ranges::none_of(way, [at](Vec point) { return std::hypot(point.x - at.x, point.z - at.z) < Free; });
}

std::vector<LevelObject> LevelObjects_Of(const LevelPlan& plan, const Track& track) {
    std::vector<LevelObject> things;
    // Puts `count` objects in a row across the road, centred on the middle: four objects 280 apart
    // stand at -420, -140, 140 and 420, a single one at 0. The number in the name is the length of
    // the list so far, so it differs for each of them.
    const auto across = [&](double lap, int modelId, int count, double apart) {
        for (int i = 0; i < count; ++i) {
            const double side = (i - (count - 1) / 2.) * apart;
            things.push_back({"crate#" + std::to_string(things.size()), modelId, Scenery::Count, track.ground(lap * track.line.length, side), 0, true});
        }
    };
    for (double lap : plan.crates) across(lap, ids::Model::WeaponCrate, 4, 280);
    for (double lap : plan.fruit) across(lap, ids::Model::FruitCrate, 2, 500);
    if (plan.race)
        for (int i = 0; i < 3; ++i) {  // the game leaves letters and time crates out of races that don't use them
            constexpr int TimeCrates[] = {ids::Model::TimeCrate1, ids::Model::TimeCrate2, ids::Model::TimeCrate3};
            // Letters stand at 0.2, 0.5 and 0.8 of a lap, and pairs of time crates at 0.14, 0.44
            // and 0.74. Adding `i` to the first letter needs the ids of the three letters to be
            // consecutive.
            across(0.2 + 0.3 * i, ids::Model::LetterV + i, 1, 0);
            if (plan.timeCrates) across(0.14 + 0.3 * i, TimeCrates[i], 2, 620);
        }
    const auto onField = [&](const char* name, int modelId, int i) {  // places object number `i` on a spiral around the field's middle
        // `turn` is in radians, about 137.5 degrees for each object, so successive objects land
        // far apart. The square root keeps the density even: object 0 is 620 out, object 3 is
        // 1240. The x axis is then stretched by 1.4.
        const double turn = 2.4 * i, out = 620 * std::sqrt(i + 1);
        Vec at{1.4 * out * std::cos(turn), 0, out * std::sin(turn)};
        // The height depends on x and z, so it can be looked up only once these are known.
        at.y = Arena_Height(plan.arena, at);
        things.push_back({name + std::to_string(i), modelId, Scenery::Count, at, 0, true});
    };
    for (int i = 0; i < plan.crystals; ++i) onField("crystal#", ids::Model::Crystal, i);
    // Continues the numbering of the spiral after the crystals, so that no explosive takes a
    // crystal's place. Even numbers are nitro, odd ones TNT.
    for (int i = 0; plan.crystals && i < 6; ++i) onField("explosive#", i & 1 ? ids::Model::TntCrate : ids::Model::NitroCrate, plan.crystals + i);
    if (plan.hub) {
        for (const HubThing& thing : Hub(plan).things())
            things.push_back({.name = thing.name,
                              .modelId = thing.modelId,
                              .scenery = thing.scenery,
                              .at = thing.at,
                              .yaw = thing.yaw,
                              .touchable = thing.radius > 0,
                              .radius = thing.radius,
                              .height = PostHeight,
                              .size = thing.size,
                              .blocks = thing.blocks});
        // A hub brings its own things, so the title's scenery, the workshop and the scenery rows
        // below are left out.
        return things;
    }
    if (plan.show) {  // places the title's scenery in front of the title's camera
        constexpr Vec Middle{690, 0, -560};
        constexpr double Width = 1980;
        const auto put = [&](Scenery kind, double side) {
            things.push_back({.name = Scenery_Name(kind), .modelId = ids::Model::None, .scenery = kind, .at = Middle + Vec{0, 0, side}, .yaw = FullTurn / 4});
        };
        put(Scenery::Logo, 0);  // added first, since the game draws the first of several objects at the same depth in front
        put(Scenery::Show, 0);
        for (const int side : {-2, -1, 1, 2}) put(Scenery::ShowSide, side * Width);  // -2 and 2 are for wide pictures, which show more at the sides
    }
    if (plan.workshop) {
        constexpr double Ahead = 2500, Apart = 1000;
        const Station start = track.start(0);
        // The left of a direction that is a quarter turn less is straight ahead, so `wall` is a
        // point 2500 in front of the first start place.
        const Vec left = toLeft(start.yaw), wall = start.at + toLeft(start.yaw - FullTurn / 4) * Ahead;
        // Seven doors stand from -3000 to 3000 and face back towards the start. Each tank is
        // shifted by half a gap, so it stands between doors, the last one beyond the end of the
        // row.
        for (int side = -3; side <= 3; ++side) {
            things.push_back({"door", ids::Model::None, Scenery::Garage, wall + left * (side * Apart), start.yaw + FullTurn / 2});
            things.push_back({"tank", ids::Model::None, Scenery::Tank, wall + left * ((side + 0.5) * Apart), start.yaw});
        }
    }
    const std::vector<Vec> way = plan.shortcut ? Shortcut(track).middle() : std::vector<Vec>();
    for (const SceneryRow& row : plan.scenery)
        for (int i = 0; i < row.count; ++i) {
            // Spreads the row evenly with both ends included: five objects from 0.2 to 0.6 are 0.1
            // apart. `max` avoids a division by zero, and a single object stands at `from`.
            const double lap = row.from + (row.to - row.from) * i / std::max(row.count - 1, 1), distance = lap * track.line.length;
            const Vec at = row.side == 0 ? track.ground(distance, 0) : track.beyondWall(distance, row.side);
            // Objects that would block the shortcut are dropped, not moved, so the numbers in the
            // names can have gaps.
            if (row.side != 0 && !hasSpace(at, way)) continue;
            things.push_back(
                {std::string(Scenery_Name(row.kind)) + "#" + std::to_string(i), ids::Model::None, row.kind, at, track.line.at(distance).yaw + row.turn});
            // The steps below are for scenery directly behind a bare wall. Objects over the road,
            // or with hills or sea around them, keep their usual depth and height.
            if (row.side == 0 || plan.sides.hills > 0 || plan.sea) continue;
            things.back().depth = BehindWalls;
            if (row.kind == Scenery::Stand) things.back().at.y += plan.sides.wall * 0.6;  // raised, so that the spectators look over the wall
        }
    return things;
}

// Adds a row of invisible posts. They stop karts, unless `thing` is an open door.
static void addBarrier(std::vector<Ground::Touchable>& touchable, At<InstanceDef> owner, const LevelObject& thing) {
    // The posts are 140 wide but 96 apart, so they overlap and leave no gap. A barrier of 300 gets
    // posts at 35, 131 and 227; one of 0 gets none.
    constexpr double Radius = 70, Apart = 96;
    for (double side = Radius / 2; side < thing.blocks; side += Apart) touchable.push_back({owner, thing.at + toLeft(thing.yaw) * side, Radius, PostHeight});
}

std::vector<Ground::Touchable> LevelObjects_Add(Payload& payload, At<LevelHeader> header, const std::vector<LevelObject>& things) {
    // The key needs both parts: scenery shares the model id `None`, and other objects share the
    // scenery `Count`.
    std::map<std::pair<int, Scenery>, At<ModelRecord>> models;
    for (const LevelObject& thing : things) {
        const auto [found, fresh] = models.try_emplace({thing.modelId, thing.scenery});
        if (!fresh) continue;
        const bool scenery = thing.scenery != Scenery::Count;
        const std::optional<Mesh> still = scenery ? Scenery_Mesh(thing.scenery) : Object_Mesh(thing.modelId);
        // An object without a still mesh must have frames of an animation instead. If both are
        // missing, the level can't be written.
        const std::vector<Mesh> frames = still ? std::vector<Mesh>{*still} : Object_Frames(thing.modelId);
        if (frames.empty()) throw std::logic_error("a level object has no model of its own");
        const std::string name = scenery ? Scenery_Name(thing.scenery) : "model" + std::to_string(thing.modelId);
        found->second = Model_Add(payload, name, thing.modelId, Object_AddShape(payload, thing.modelId, frames));
    }
    std::vector<At<ModelRecord>> list;
    // The list follows the order of the map's keys, not the order in which the models were added.
    // Instances link to the records themselves, so they don't depend on it.
    for (const auto& [key, model] : models) list.push_back(model);
    payload[header].modelCount = u32(list.size());
    payload.link(payload[header].models, payload.addList(list, true));

    constexpr u32 PlainLight = 0x808080;
    // Reserved as one block, so that instance `i` lies at `defs + i` and the header can link to
    // the whole row by its first entry.
    const At<InstanceDef> defs = payload.reserve<InstanceDef>(things.size());
    std::vector<Ground::Touchable> touchable;
    std::vector<At<InstanceDef>> all;
    for (std::size_t i = 0; i < things.size(); ++i) {
        const At<InstanceDef> at = defs + i;
        InstanceDef& def = payload[at];
        Name_Set(def.name, things[i].name);
        std::fill(def.scale, def.scale + 3, i16(things[i].size));
        const u32 shiny = Object_ShinyColour(things[i].modelId);
        // A shiny colour of 0 means that the object isn't shiny; it then gets the plain light and
        // no `BlendIcon` flag.
        def.colour = shiny ? shiny : PlainLight;
        def.flags = ids::InstanceFlag::VisibleMask | (shiny ? ids::InstanceFlag::BlendIcon : 0);
        if (things[i].floats) def.flags |= ids::InstanceFlag::WaterSplit;
        def.position = toFile(things[i].at);
        def.depth = i8(things[i].depth);
        // Brings the direction into 0 to 4095, also from below zero: -1024 becomes 3072, and 4096
        // becomes 0.
        def.angles.y = i16(std::lround(things[i].yaw) & 4095);
        payload.link(def.model, models.at({things[i].modelId, things[i].scenery}));
        // Entry 0 is a valid mover, so the test must not be for nonzero.
        if (things[i].mover >= 0) {
            std::memcpy(def.tag, "CMov", sizeof def.tag);
            def.moverIndex = i16(things[i].mover);
            def.kind = i16(things[i].whenHit);
            if (things[i].followsMover) def.flags |= MoverDefStatic;
        }
        all.push_back(at);
        if (things[i].touchable) touchable.push_back({at, things[i].at, things[i].radius, things[i].height, things[i].platform});
        // Independent of `touchable`: an object that karts can't touch may still own a barrier.
        addBarrier(touchable, at, things[i]);
    }
    payload[header].instanceCount = u32(things.size());
    payload.link(payload[header].instances, defs);
    payload.link(payload[header].objects, payload.addList(all, true));
    return touchable;
}
