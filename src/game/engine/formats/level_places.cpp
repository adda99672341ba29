/*
 * Works out at which offsets the headers of a disc's levels keep their parts, then moves those
 * parts to where LevelHeader and LevelMesh expect them. LevelPlaceSearch::look adds up evidence
 * level by level, and result turns the counts into one LevelPlaces for the whole disc.
 * Level_ArrangeHeader applies such a LevelPlaces to a single level, using LevelShapes again to
 * check what it moves. It changes the level in place and should run once per level, since a second
 * run could take moved words for the old ones and would swap the zone bytes back.
 */
#include "game/engine/formats/level_places.h"

#include "core/ids/geometry.h"
#include "game/engine/formats/level_shapes.h"
#include "game/engine/formats/nav_path.h"
#include "game/engine/formats/sky_form.h"

#include <algorithm>
#include <cstring>
#include <utility>
#include <vector>

namespace {
// Indexed by LevelPart, so the rows must keep the order of that enum. The assertion below only
// notices a wrong number of rows, not a wrong order.
constexpr struct {
    const char* name;
    i16 place;  // offset in LevelHeader; the tree's offset is in LevelMesh
} Parts[] = {{"list of models", offsetof(LevelHeader, models)},
             {"list of objects", offsetof(LevelHeader, objects)},
             {"animated textures", offsetof(LevelHeader, animatedTextures)},
             {"moving vertices", offsetof(LevelHeader, animatedVertices)},
             {"flight", offsetof(LevelHeader, flight)},
             {"sky", offsetof(LevelHeader, sky)},
             {"background", offsetof(LevelHeader, background)},
             {"horizon", offsetof(LevelHeader, horizon)},
             {"paths", offsetof(LevelHeader, paths)},
             {"paths with directions", offsetof(LevelHeader, anglePaths)},
             {"tree of blocks", offsetof(LevelMesh, nodes)}};
static_assert(std::size(Parts) == LevelParts);

// The places to start from: each part where LevelHeader or LevelMesh declares it. The search
// overwrites only what it finds elsewhere.
constexpr LevelPlaces ownPlaces() {
    LevelPlaces places{{}, true, offsetof(LevelBlock, checkpoint)};
    for (int part = 0; part < LevelParts; ++part) places.place[part] = Parts[part].place;
    return places;
}

// Ranges of bytes that have the same place on every disc.
constexpr struct {
    // `first` belongs to the range, `end` doesn't.
    u32 first, end;
} CertainInHeader[] = {{offsetof(LevelHeader, mesh), 4},
                       {offsetof(LevelHeader, instanceCount), offsetof(LevelHeader, modelCount)},
                       {offsetof(LevelHeader, icons), offsetof(LevelHeader, clearColour)},
                       {offsetof(LevelHeader, start), offsetof(LevelHeader, rain)},
                       {offsetof(LevelHeader, spawns), offsetof(LevelHeader, flight)},
                       {offsetof(LevelHeader, checkpointCount), offsetof(LevelHeader, podiumPlace)},
                       {offsetof(LevelHeader, lanes), offsetof(LevelHeader, spare396)}},
  CertainInMesh[] = {{offsetof(LevelMesh, blockCount), offsetof(LevelMesh, spare8)}, {offsetof(LevelMesh, blocks), offsetof(LevelMesh, spare20)}};

// Words in these ranges are left out of the search and survive the clearing in
// Level_ArrangeHeader. A range that is too wide would therefore hide a part or keep a stale word.
bool isCertain(bool inMesh, u32 offset) {
    const auto holds = [&](const auto& range) { return offset >= range.first && offset < range.end; };
    return inMesh ? std::ranges::any_of(CertainInMesh, holds) : std::ranges::any_of(CertainInHeader, holds);
}
}  // namespace

LevelPlaces g_levelPlaces = ownPlaces();

// Every part is tried at every word that isn't certain, so one word can collect counts for several
// parts. A level without a header adds nothing.
void LevelPlaceSearch::look(const LevelData& level) {
    if (!level.header()) return;
    m_zones.look(level);
    const LevelShapes shapes(level);
    const u32 mesh = level.offsetOf(level.header()->mesh.raw, sizeof(LevelMesh));
    for (int part = 0; part < LevelParts; ++part) {
        const bool inMesh = LevelPart(part) == LevelPart::Tree;
        // Without a mesh the level says nothing about the tree, neither for nor against a place.
        if (inMesh && mesh == LevelData::Nowhere) continue;
        const u32 size = inMesh ? sizeof(LevelMesh) : sizeof(LevelHeader);
        for (u32 at = 0; at < size; at += 4) {
            const u32* const word = level.at<u32>((inMesh ? mesh : 0) + at);
            // A 0 may just mean that this level lacks the part, so it isn't counted as a
            // difference.
            if (!*word || isCertain(inMesh, at)) continue;
            const u32 target = level.offsetOf(*word);
            Word& seen = m_words[part][at / 4];
            // A word that leads nowhere in the level counts as differing. The word before it goes
            // along because paths keep their number there; the first word has none before it, so 0
            // is passed.
            ++(target != LevelData::Nowhere && shapes.fits(LevelPart(part), target, at ? word[-1] : 0) ? seen.fits : seen.differs);
        }
    }
}

LevelPlaces LevelPlaceSearch::result() const {
    constexpr int Doubt = 2;  // `fits` must be more than this many times `differs`; a few levels may differ, because they may be damaged
    LevelPlaces places = ownPlaces();
    places.zone = m_zones.result();
    std::vector<int> unknown;
    bool anyInPlace = false, anyElsewhere = false;
    for (int part = 0; part < LevelParts; ++part) {
        const auto& words = m_words[part];
        // With 7 levels that fit and 3 that differ, 7 > 6 and the word is worth 7. With 6 and 3 it
        // is worth 0, however many levels fit.
        const auto worth = [](const Word& word) { return word.fits > Doubt * word.differs ? int(word.fits) : 0; };
        const Word& own = words[Parts[part].place / 4];
        const auto best = std::ranges::max_element(words, {}, worth);
        // On a tie the usual place wins, even if max_element returned an earlier word.
        if (worth(own) && worth(own) == worth(*best)) {
            anyInPlace = true;
        } else if (worth(*best)) {
            // `best - words` counts words, the place is in bytes: the word with index 6 gives 24.
            places.place[part] = i16(4 * (best - words));
            anyElsewhere = true;
        } else if (own.differs) {  // if `differs` is 0, no level has anything in the part's usual place
            // Something is there in at least one level, but no word of the header or mesh is
            // convincing. What this means depends on the other parts, so it is decided after the
            // loop.
            unknown.push_back(part);
        }
    }
    // One part found elsewhere is enough to give up the usual order. If none was, a single part in
    // its usual place confirms the order, and so does having no unknown parts, as when no level
    // was looked at.
    places.ownOrder = !anyElsewhere && (anyInPlace || unknown.empty());
    // In the usual order an unknown part keeps its usual place, because other parts have confirmed
    // the layout. Only in a foreign order is it given up.
    for (const int part : unknown)
        if (!places.ownOrder) places.place[part] = LevelPlaces::Unknown;
    return places;
}

// Gives no lines for a disc that matches LevelHeader in everything. Words are counted from 0, so a
// part at byte 24 is reported at word 6.
std::vector<std::string> LevelPlaces_Describe(const LevelPlaces& places) {
    std::vector<std::string> lines;
    for (int part = 0; part < LevelParts; ++part) {
        const i16 place = places.place[part];
        if (place == Parts[part].place) continue;
        const std::string found = place == LevelPlaces::Unknown ? "not found, left out" : "found at word " + std::to_string(place / 4);
        lines.push_back("levels, " + std::string(Parts[part].name) + ": " + found);
    }
    // The zone is searched separately, so it can differ even when all parts are in their usual
    // places.
    if (places.zone != ownPlaces().zone) lines.push_back("levels, zone of a block: found at byte " + std::to_string(places.zone));
    if (!places.ownOrder) lines.push_back("levels, weather, colours and zones: not understood, left out");
    return lines;
}

static void arrangeMesh(const LevelData& level, const LevelPlaces& places, const LevelShapes& shapes) {
    LevelMesh* const mesh = level.find(level.header()->mesh);
    if (!mesh) return;
    const i16 place = places.of(LevelPart::Tree);
    // The pointer has to be read before the next line clears the spare words, since the tree's
    // place may be one of them. If treeNodes finds no tree, pointer and count both become 0.
    const u32 tree = place == LevelPlaces::Unknown ? 0 : reinterpret_cast<const u32*>(mesh)[place / 4], nodes = shapes.treeNodes(level.offsetOf(tree));
    mesh->spare8 = mesh->spare20 = 0;
    mesh->nodes.raw = nodes ? tree : 0;
    mesh->nodeCount = nodes;
}

static void arrangeBlocks(const LevelData& level, i16 zone) {
    // Swapping instead of copying keeps the byte that was in the way. It also means that a second
    // call would undo the first.
    for (LevelBlock& block : LevelData_Blocks(level)) std::swap(block.checkpoint, reinterpret_cast<u8*>(&block)[zone]);
}

// A level may name the previous checkpoint before the next one. On the way forwards the distance to the finish line shrinks.
static void arrangeCheckpoints(const LevelData& level) {
    const LevelHeader& header = *level.header();
    Checkpoint* const first = level.find(header.checkpoints, header.checkpointCount);
    const std::span points(first, first ? header.checkpointCount : 0);
    // A vote: each checkpoint whose next one is nearer to the finish adds 1, each whose next one
    // is farther takes 1 away. In a lap of 10 the step across the finish line votes against the
    // other 9, which gives 8 for the right order and -8 for the reversed one. A `next` beyond the
    // list has no vote.
    int forwards = 0;
    for (const Checkpoint& point : points)
        if (point.next < points.size()) forwards += (points[point.next].distance < point.distance) - (points[point.next].distance > point.distance);
    // A tie, or a level without checkpoints, changes nothing.
    if (forwards >= 0) return;
    for (Checkpoint& point : points) std::swap(point.next, point.previous), std::swap(point.otherNext, point.otherPrevious);
}

static constexpr int Lanes = 3;

// How much these kinds of ground slow a kart is a guess. A level that mostly consists of them would be slow as a whole, so there they are road.
static void arrangeRoad(const LevelData& level) {
    constexpr int Guessed[] = {ids::Terrain::PackedEarth, ids::Terrain::Snow, ids::Terrain::Mud, ids::Terrain::DeepWater, ids::Terrain::Water};
    constexpr std::size_t Dry = 3;  // number of dry kinds, which come first in `Guessed`
    // A dry kind that covers an eighth of the level is road. A wet one has to cover half of the level, since an eighth may be a pool.
    constexpr int LeastOfDry = 8, LeastOfWet = 2;
    const auto kindOf = [](const NavFrame& frame) { return int((frame.flags & NavFlag::TerrainMask) >> NavFlag::TerrainShift); };
    const std::span blocks = LevelData_Blocks(level);
    std::vector<int> kinds;  // along all lanes; in hubs and arenas, which have none, those of the ground
    for (int lane = 0; lane < Lanes; ++lane)
        for (const NavFrame& frame : LevelData_Lane(level, lane)) kinds.push_back(kindOf(frame));
    // Cuts `Guessed` down to its first three kinds if there are no lanes, which is why the dry
    // ones must come first.
    const std::span roads(Guessed, kinds.empty() ? Dry : std::size(Guessed));  // without lanes, water may be a lake
    if (kinds.empty())
        for (const LevelBlock& block : blocks)
            if ((block.quadFlags & ids::QuadFlag::Floor) && !(block.quadFlags & ids::QuadFlag::Trigger)) kinds.push_back(block.terrain);

    const auto isGuessed = [&](int kind) { return std::ranges::find(roads, kind) != roads.end(); };
    // More than half has to be of guessed kinds: of 200 entries, 100 aren't enough and 101 are. An
    // empty list ends here too.
    if (2 * std::ranges::count_if(kinds, isGuessed) <= std::ssize(kinds)) return;
    for (std::size_t i = 0; i < roads.size(); ++i) {
        const int road = roads[i];
        // Of 200 entries a dry kind needs 25, as 8 * 25 reaches 200, and a wet kind needs 100.
        // `kinds` keeps the values from before any change, so the order of the kinds doesn't
        // affect the result.
        if ((i < Dry ? LeastOfDry : LeastOfWet) * std::ranges::count(kinds, road) < std::ssize(kinds)) continue;
        // Lanes and blocks both store the ground, so both are changed to keep them in agreement.
        for (int lane = 0; lane < Lanes; ++lane)
            for (NavFrame& frame : LevelData_Lane(level, lane))
                if (kindOf(frame) == road) frame.flags &= u16(~NavFlag::TerrainMask);
        for (LevelBlock& block : blocks)
            if (block.terrain == road && !(block.quadFlags & ids::QuadFlag::Trigger)) block.terrain = ids::Terrain::Track;
    }
}

// Colour for the area below the sky: that of the sky's lower edge.
static u32 colourBelow(const LevelData& level, u32 skyAt) {
    const auto form = SkyForm_Find(level, skyAt);
    if (!form) return 0;
    const Skybox sky = SkyForm_Read(level.at<u32>(skyAt), *form);
    const std::span vertices(level.find(sky.vertices, sky.vertexCount), sky.vertexCount);
    // The vertex with the smallest y stands for the lower edge. The mask keeps the three colour
    // bytes and drops the top one.
    return std::ranges::min_element(vertices, {}, [](const SkyVertex& one) { return one.position.y; })->colour & 0xFFFFFF;
}

void Level_ArrangeHeader(const LevelData& level, const LevelPlaces& places) {
    LevelHeader* const header = level.header();
    if (!header) return;
    // The zone, the checkpoints and the road are handled even if the header has its usual order,
    // so they come before the return below.
    if (places.zone != ownPlaces().zone) arrangeBlocks(level, places.zone);
    arrangeCheckpoints(level);
    arrangeRoad(level);
    if (places.ownOrder) return;
    const LevelShapes shapes(level);
    u32 old[sizeof *header / 4];
    // The header is cleared and refilled in place, and one part's new place may be another part's
    // old one. All old words are therefore read from this copy.
    std::memcpy(old, header, sizeof old);
    u32* const words = reinterpret_cast<u32*>(header);
    // Whatever isn't certain has an unknown meaning in a foreign order. Cleared, a part that isn't
    // found stays null.
    for (u32 at = 0; at < sizeof old; at += 4)
        if (!isCertain(false, at)) words[at / 4] = 0;
    for (int part = 0; part < LevelParts; ++part) {
        const i16 place = places.place[part];
        if (LevelPart(part) == LevelPart::Tree || place == LevelPlaces::Unknown) continue;
        const u32 *const word = old + place / 4, target = level.offsetOf(*word), before = place ? word[-1] : 0;
        // The place was chosen for the disc as a whole, so this one level may still have something
        // else there. Such a part stays null.
        if (target == LevelData::Nowhere || !shapes.fits(LevelPart(part), target, before)) continue;
        u32* const own = words + Parts[part].place / 4;
        *own = *word;
        if (LevelPart(part) == LevelPart::Paths || LevelPart(part) == LevelPart::AnglePaths) own[-1] = before;  // the number of paths
    }
    // Counts the models up to the 0 that ends the list, or to the end of the data. This relies on
    // modelCount having been cleared above.
    while (const u32* const model = header->models.raw ? level.at<u32>(level.offsetOf(header->models.raw) + u64(4) * header->modelCount) : nullptr) {
        if (!*model) break;
        ++header->modelCount;
    }
    if (header->animatedVertices.raw) header->animatedVertexCount = shapes.animatedVertices(level.offsetOf(header->animatedVertices.raw));
    // The flags are rebuilt from the parts that were really found, so none announces a sky or
    // water whose pointer is null.
    header->flags = ids::LevelFlag::DrawAfter | (header->sky.raw ? ids::LevelFlag::Sky : 0) | (header->animatedVertices.raw ? ids::LevelFlag::Water : 0);
    header->musicStart = 1;
    header->jumpLimit = 80;  // the highest one: with a lower limit, karts might not get across a gap
    // Has to come after the loop over the parts, which puts the sky's pointer in its place.
    // Without a sky the colour is 0.
    header->clearColour = colourBelow(level, level.offsetOf(header->sky.raw));
    arrangeMesh(level, places, shapes);
}
