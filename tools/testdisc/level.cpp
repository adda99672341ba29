/*
 * Builds a level from a LevelPlan: one file for video memory with the textures and the minimap,
 * and one data file whose records hang from a LevelHeader. Level_Make lays out the track and calls
 * the add functions, which fill fields of the header or append data and link it there. Some of the
 * order is fixed: the objects go in before the ground, since writing the ground takes the list
 * they return, and the visibility lists and the waves read back the mesh that the ground has
 * written.
 */
#include "level.h"
#include "core/ids/geometry.h"
#include "core/ids/level.h"
#include "flight.h"
#include "game/engine/game_state.h"
#include "ghosts.h"
#include "hazard_course.h"
#include "hub.h"
#include "level_map.h"
#include "level_objects.h"
#include "mover_course.h"
#include "routes.h"
#include "skybox.h"
#include "stages.h"
#include <algorithm>
#include <cstring>
#include <iterator>

namespace {
void addGrid(Payload& payload, At<LevelHeader> header, const Track& track) {
    constexpr double Above = 16, StoredYaw = FullTurn / 4;  // the game adds a quarter turn to the stored angle
    for (int i = 0; i < Track::Starts; ++i) {
        const Station place = track.start(i);
        StartPosition& start = payload[header].start[i];
        start.position = toFile(place.at + Vec{0, Above, 0});
        // The mask brings negative angles into the range 0 to 4095: -24 becomes 4072.
        start.angles.y = i16(std::lround(place.yaw - StoredYaw) & 4095);
    }
}

void addSkyline(Payload& payload, At<LevelHeader> header, const Theme& theme) {
    constexpr int Halls = 20;
    // Width is half the width of a hall. At distance 900 a twentieth of the circle needs about 143
    // to each side, so with 160 neighbouring halls overlap and leave no gap.
    constexpr double Radius = 900, Width = 160;  // The camera is always in the middle, so the size doesn't matter, only the shape.
    Mesh mesh;
    const Colour haze = mix(theme.rock, theme.skyLow, 0.45f);
    for (int i = 0; i < Halls; ++i) {
        // Marks the start of this hall, so that the turn below moves its column and block but not
        // the halls already in place.
        const std::size_t hall = mesh.mark();
        // Multiplying by 7 modulo 10 mixes the heights, which lie between 85 and 148: the first
        // halls get 85, 134, 113 and 92.
        const double height = 85 + 7 * (i * 7 % 10);
        if (i % 3 == 0) mesh.column({Width / 4, height, Radius + 20}, 11, 8, 65, 6, haze * 0.85f);
        mesh.block({-Width, -30, Radius}, {Width, height, Radius + 30}, haze * (i % 2 ? 1 : 0.92f), 10);
        mesh.turn(hall, {0, 0, 0}, FullTurn / Halls * i);
    }
    payload.link(payload[header].background, Model_Add(payload, "skyline", ids::Model::None, Model_AddShape(payload, {mesh})));
}

void addSky(Payload& payload, At<LevelHeader> header, const LevelPlan& plan) {
    const Theme& theme = *plan.theme;
    // A level gets either the skyline or the sky box; the pointer to the other one isn't linked.
    if (plan.skyline)
        addSkyline(payload, header, theme);
    else
        payload.link(payload[header].sky, Skybox_Add(payload, theme).as<Skybox>());
    const auto word = [](const Colour& c) { return Colour_Word(c) & 0xFFFFFF; };
    // Where two bands meet, at -30 and at -90, both have the same colour, so no edge shows between
    // them.
    const Horizon horizon{{{-30, 0, word(theme.skyMiddle), word(theme.skyLow)},
                           {-90, -30, word(mix(theme.skyMiddle, theme.skyTop, 0.6f)), word(theme.skyMiddle)},
                           {-200, -90, word(theme.skyTop), word(mix(theme.skyMiddle, theme.skyTop, 0.6f))}},
                          1,
                          word(theme.wild * 0.8f)};
    payload.link(payload[header].horizon, payload.add(horizon));
    // Without a background of its own, the level is cleared with the colour that the lowest band
    // has at 0.
    payload[header].clearColour = word(plan.background.value_or(theme.skyLow));
}

void addWeather(Payload& payload, At<LevelHeader> header, const LevelPlan& plan) {
    // 350: one less than the number of stars; 1000: their place in the drawing order, in front of the sky
    if (plan.theme->stars) payload[header].stars = {350, 0, 0, 1000};

    constexpr u32 Adds = 0xE1000A20;
    Rain& rain = payload[header].rain;
    if (plan.weather == Weather::Rain) rain = {0, 220, 4, 0, 2, 0, -24, {0x806040, 0x605040}, Adds, 2, {}};
    if (plan.weather == Weather::Snow) rain = {0, 260, 4, 0, 1, 0, -3, {0xA09890, 0xC0B8B0}, Adds, 2, {}};
}

void addMap(Payload& payload, At<LevelHeader> header, const Track& track) {
    constexpr i16 Left = 384, Top = 140;
    const MapView view = Map_View(track);
    MapRecord map{};
    // The fields have 16 bits, so the edges are limited before the conversion. The far edge is
    // counted from the unlimited near one and keeps its true place: with minX -33500 and size
    // 60000 the record gets -32000 and 26500.
    map.minX = i16(std::max(view.minX, -32000.)), map.minZ = i16(std::max(view.minZ, -32000.));
    map.maxX = i16(std::min(view.minX + view.size, 32000.)), map.maxZ = i16(std::min(view.minZ + view.size, 32000.));
    map.width = MapWidth, map.height = MapHeight, map.offsetX = Left, map.offsetY = Top;
    const At<SpawnRecords> spawns = payload.reserve<SpawnRecords>();
    payload[spawns].count = 1;
    payload.link(payload[spawns].map, payload.add(map));
    payload.link(payload[header].spawns, spawns);
}

// Needs the finished mesh for its counts, and the header's instanceCount must have its final value
// by now, since the size of the last list depends on it.
void addVisibility(Payload& payload, At<LevelHeader> header, At<LevelMesh> mesh) {
    const u32 blocks = payload[mesh].blockCount, nodes = payload[mesh].nodeCount;
    // Rounds up to whole words and adds one more: 64 entries take 3 words, and a count of 0 still
    // gets one, so no list is empty.
    const auto bits = [&](u32 count) { return payload.reserve<u32>((count + 31) / 32 + 1); };
    constexpr int Views = 4;  // number of records; only the first one gets lists, since the game makes its own lists for all views
    const At<ViewLists> lists = payload.reserve<ViewLists>(Views);
    payload.link(payload[lists].quadBits, bits(blocks));
    payload.link(payload[lists].nodeBits, bits(nodes));
    payload.link(payload[lists].leafLinks, payload.reserve<LeafLink>(std::max(blocks, nodes) + 1));
    payload.link(payload[lists].instanceBits, bits(payload[header].instanceCount));
    payload.link(payload[header].visibility, lists);
}
// The list of frames is followed by a pointer back to the texture, which ends the chain of animated textures.
At<AnimatedTexture> addWater(Payload& payload, At<LevelHeader> header, const LevelTextures& textures) {
    constexpr i16 FramesPerPicture = 3;  // exponent of 2: each picture is shown for 8/30 s
    std::vector<At<TextureLayout>> frames;
    for (const TextureLayout& layout : textures.water)
        frames.push_back(payload.addAll(std::vector<TextureLayout>(4, layout)));  // the game chooses one of four layouts by distance; here they are equal
    // The record, the list of frames and the pointer back must follow one another directly. That
    // is why the layouts were added earlier; nothing else may be added in between.
    const At<AnimatedTexture> water = payload.reserve<AnimatedTexture>();
    payload[water].frameCount = i16(frames.size());
    payload[water].shift = FramesPerPicture;
    // Here textures.water must hold at least one picture, or there is no first frame to take.
    payload.link(payload[water].target, frames.front());
    payload.addList(frames, false);
    payload.link(payload[payload.reserve<ConsolePtr<AnimatedTexture>>()], water);
    payload.link(payload[header].animatedTextures, water);
    return water;
}
void addWaves(Payload& payload, At<LevelHeader> header, const Ground::Written& ground) {
    constexpr u16 Moves = 1 << 15, PhaseMask = (1 << 14) - 1;
    const At<AnimatedVertex> list = payload.reserve<AnimatedVertex>(ground.waterVertices.size());
    // The ground's vertices are already in the payload; waterVertices holds their indices, counted
    // from this offset.
    const u32 vertices = payload[ground.mesh].vertices.raw;
    for (std::size_t i = 0; i < ground.waterVertices.size(); ++i) {
        const At<LevelVertex> vertex = At<LevelVertex>{vertices} + ground.waterVertices[i];
        AnimatedVertex& wave = payload[list + i];
        payload.link(wave.vertex, vertex);
        wave.rest = payload[vertex].position;
        wave.colour = payload[vertex].colour;
        // The phase comes from the place, so vertices at the same spot move together and the water
        // doesn't tear. For x -100 and z 60 the sum -40 is masked to 16344, and with the top bit
        // the phase is 49112.
        wave.phase = u16(Moves | ((wave.rest.x + wave.rest.z) & PhaseMask));
    }
    payload[header].animatedVertexCount = u32(ground.waterVertices.size());
    if (!ground.waterVertices.empty()) payload.link(payload[header].animatedVertices, list);
}
// The save point is stored as a path of one point.
void addHubPlaces(Payload& payload, At<LevelHeader> header, const Hub& hub) {
    constexpr double LastHubTurn = FullTurn / 4;  // in the last hub, the game turns a kart that arrives at the boss by a quarter more
    const auto [bossPlace, bossYaw] = hub.boss();
    StartPosition boss{};
    boss.position = toFile(bossPlace);
    // The quarter turn is taken off in the last hub to cancel the one the game adds there.
    boss.angles.y = i16(std::lround(bossYaw + FullTurn / 2 - (hub.level() == ids::Level::IronspireKeep ? LastHubTurn : 0)) & 4095);
    payload.link(payload[header].bossMarker, payload.add(boss).as<void>());
    const Vec save = hub.savePlace();
    const At<LevelPath> path = payload.reserve<LevelPath>();
    payload[path].pointCount = 1;
    payload.link(payload[path].points, payload.addAll(std::vector<i16>{i16(save.x), i16(save.y), i16(save.z), 0, 1024, 0}));
    payload[header].anglePathCount = 1;
    payload.link(payload[header].anglePaths, path);
}
}  // namespace

LevelFiles Level_Make(const LevelPlan& plan) {
    const Track track(plan);
    // The textures and the minimap must get the same place, since their images end up together in
    // one file. A plan without a hub matches neither name and uses the usual place.
    const LevelPlace place = plan.hub == ids::Level::PrismHollow || plan.hub == ids::Level::FrostfenReach ? LevelPlace::SecondHub : LevelPlace::Usual;
    const LevelTextures& textures = Materials_Make(*plan.theme, place);
    const MapTextures map = Icons_Map(Map_Small(track), place);
    LevelFiles files;
    std::vector<Blob> images = textures.images;
    for (const Blob& image : map.images) images.push_back(image);
    files.vram = Vram_File(images);

    Payload& payload = files.level;
    // Reserved first, so the header stands at the start of the file.
    const At<LevelHeader> header = payload.reserve<LevelHeader>();
    // All objects are collected before the one call of LevelObjects_Add, so anything that adds
    // further objects belongs above it.
    std::vector<LevelObject> things = LevelObjects_Of(plan, track);
    if (plan.hazards) std::ranges::copy(HazardCourse_Objects(track), std::back_inserter(things));
    std::ranges::copy(MoverCourse_Objects(track), std::back_inserter(things));
    if (plan.cast)
        for (const LevelObject& racer : Stage_Cast()) things.push_back(racer);
    const std::vector<Ground::Touchable> objects = LevelObjects_Add(payload, header, things);
    if (plan.hazards) HazardCourse_AddPaths(payload, header, track);
    MoverCourse_AddTable(payload, header, track);
    Ground ground;
    track.pave(ground);
    // Stays empty when the plan has no shortcut; it is kept beyond the paving because Routes_Add
    // takes it too.
    std::optional<Shortcut> shortcut;
    if (plan.shortcut) shortcut.emplace(track).pave(ground);
    // Without ground this stays empty: the header gets no mesh, visibility lists or waves, and the
    // check of waterVertices below leaves out the water flag.
    Ground::Written written{};
    if (plan.ground) {
        written = ground.write(payload, textures, addWater(payload, header, textures), *plan.theme, objects, plan.workshop);
        payload.link(payload[header].mesh, written.mesh);
        addVisibility(payload, header, written.mesh);
        addWaves(payload, header, written);
    }
    payload.link(payload[header].icons, Icons_Add(payload, &map));
    addSky(payload, header, plan);
    addWeather(payload, header, plan);
    addMap(payload, header, track);
    addGrid(payload, header, track);
    if (plan.hub) addHubPlaces(payload, header, Hub(plan));
    if (plan.hub) Stage_AddPodium(payload, header, Hub(plan).centre());
    if (plan.cast) Stage_AddFlight(payload, header);
    if (plan.race && !plan.hazards) Stage_AddSoundPlaces(payload, header, track);
    Routes_Add(payload, header, track, shortcut);
    if (plan.race) Flight_Add(payload, header, track);
    if (plan.race) Ghosts_Add(payload, track);

    payload[header].flags = ids::LevelFlag::DrawAfter | ids::LevelFlag::Sky | (written.waterVertices.empty() ? 0 : ids::LevelFlag::Water);
    payload[header].musicStart = 1;
    TextureLayout water = textures.layouts[std::size_t(Material::Water)];
    // Changes only this copy; the layout in textures keeps its opaque bits.
    water.page &= u16(~TexturePageOpaque);
    payload.link(payload[header].translucentTexture, payload.add(water).as<u32>());
    return files;
}
