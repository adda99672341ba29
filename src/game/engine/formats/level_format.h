// The form of a level file, after `Level_ArrangeHeader`.
#pragma once
#include "game/engine/formats/model_format.h"
#include "game/engine/formats/nav_path.h"
#include "game/engine/math_types.h"
#include "psx/console_space.h"

struct Instance;

struct InstanceDef {
    char name[16];
    ConsolePtr<ModelRecord> model;
    i16 scale[3], pad26;
    u32 colour, flags;
    i16 moverIndex, kind;
    i8 depth;
    u8 pad41[3];
    ConsolePtr<Instance> live;
    SVec3 position, angles;
    char tag[4];  // "CMov" for a mover
};
static_assert(sizeof(InstanceDef) == 64 && offsetof(InstanceDef, model) == 16 && offsetof(InstanceDef, live) == 44);
static_assert(offsetof(InstanceDef, position) == 48 && offsetof(InstanceDef, tag) == 60);

struct LevelVertex {
    SVec3 position;
    u16 attribute;
    u32 colour, secondColour;
};
static_assert(sizeof(LevelVertex) == 16);

// what can be seen from a block; changes the picture only with the switch VEK_DEV_RETAIL_CULL. A tagged pointer leads to run-length coded bits
struct LevelVisibility {
    TaggedConsolePtr quads, second;
    ConsolePtr<ConsolePtr<Instance>> instances;  // a 0 ends the list
};

struct LevelBlock {  // a piece of the level's surface: a quad, divided into four smaller ones
    u16 vertex[9];   // corners, then the middles: top, left, centre, right, bottom
    u16 quadFlags;   // QuadFlag bits
    u32 drawWord;    // bits 8-27: order of the corners, five bits for each piece; bit 31: visible from both sides
    i8 depthBias[4];
    TaggedConsolePtr texture[4];  // for each piece: three or four TextureLayouts, far to near; tagged pointer: an AnimatedTexture
    SVec3 boxMin, boxMax;
    u8 terrain, spare57[3];
    u16 visibility;  // number of this block's bit in the lists of visible blocks, counted from each word's highest bit
    u8 checkpoint;   // on a track the number of a Checkpoint, 255 none; in a hub HubZone bits
    u8 normalShift;
    ConsolePtr<TextureLayout> farTexture;
    ConsolePtr<LevelVisibility> lists;
    i16 normalScale[10];
};
static_assert(sizeof(LevelBlock) == 92 && offsetof(LevelBlock, texture) == 28 && offsetof(LevelBlock, boxMin) == 44 && offsetof(LevelBlock, terrain) == 56);
static_assert(offsetof(LevelBlock, visibility) == 60 && offsetof(LevelBlock, normalShift) == 63 && offsetof(LevelBlock, farTexture) == 64 &&
              offsetof(LevelBlock, normalScale) == 72);

struct InstanceCollider {
    u8 flags, kind;
    i16 band;
    SVec3 boxMin, boxMax, centre;
    i16 radius;
    u32 spare24;
    ConsolePtr<InstanceDef> owner;
};
static_assert(sizeof(InstanceCollider) == 32);

struct BlockSpan {
    u32 count;
    ConsolePtr<LevelBlock> first;
};

struct CollNode {
    u16 flags, spare2;  // bit 0: a leaf; a leaf's bits 1, 3, 4, 5 and 7 help to choose the drawing list; bit 1 also marks water
    SVec3 boxMin, boxMax;
    union {
        struct {
            u32 spare16[2];
            u16 child[2];  // index of a node, plus 0x4000 for a leaf; 0xFFFF none
            u32 spare28;
        } inner;
        struct {
            u32 spare16;
            ConsolePtr<InstanceCollider> colliders;
            BlockSpan blocks;
        } leaf;
    };
};
static_assert(sizeof(CollNode) == 32 && offsetof(CollNode, inner.child) == 24 && offsetof(CollNode, leaf.blocks) == 24);

struct LevelMesh {
    u32 blockCount, vertexCount, spare8;
    ConsolePtr<LevelBlock> blocks;
    ConsolePtr<LevelVertex> vertices;
    u32 spare20;
    ConsolePtr<CollNode> nodes;  // the first node is the root; in a small level the root may be the only leaf
    u32 nodeCount;
};
static_assert(sizeof(LevelMesh) == 32);

struct LeafLink {  // entry of a drawing list: the blocks of one leaf
    ConsolePtr<LeafLink> next;
    ConsolePtr<BlockSpan> blocks;
};
struct ViewLists {  // what one of the four views may draw: a bit for each block, node and object; the program makes these records itself
    ConsolePtr<u32> quadBits, nodeBits;
    ConsolePtr<LeafLink> leafLinks;
    ConsolePtr<u32> instanceBits;
};

struct Checkpoint {
    SVec3 position;
    u16 distance;  // world units along the track to the finish line, divided by 8
    // neighbouring checkpoints, 255: none; otherNext, otherPrevious: on the second way where the track forks
    u8 next, otherNext, previous, otherPrevious;
};
static_assert(sizeof(Checkpoint) == 12);

struct StartPosition {
    SVec3 position, angles;
};
struct MapRecord {
    i16 maxX, maxZ, minX, minZ;           // part of the world that the map shows
    i16 width, height, offsetX, offsetY;  // size and upper left corner on the screen, with one player
    u16 orientation;
};
struct SpawnRecords {  // only the first record, the map, is used
    u32 count;
    ConsolePtr<MapRecord> map;
};
struct LevelPath {
    u32 pointCount;
    ConsolePtr<i16> points;  // three values for each point; in LevelHeader::anglePaths six values
};
struct FlightPoint {
    SVec3 position, angles;  // angles: 65536 = a full turn; half a turn has to be added to the pitch
};
struct FlightSegment {  // the segment's points follow; a segment without points ends the path
    i16 pointCount;
    u16 flags;
    const FlightPoint* points() const { return reinterpret_cast<const FlightPoint*>(this + 1); }
};
static_assert(sizeof(FlightPoint) == 12 && sizeof(FlightSegment) == 4);
struct FlightPath {
    u32 segmentCount;
    ConsolePtr<FlightSegment> segments;
    u32 spare8, intro;  // intro: not 0 if the race may begin with this flight
};
struct AnimatedVertex {
    ConsolePtr<LevelVertex> vertex;
    SVec3 rest;
    u16 phase;  // bits 0-13: place of the vertex in the cycle; bit 14: the vertex changes its colour; bit 15: the vertex moves
    u32 colour;
};
struct CycledVertex {
    ConsolePtr<LevelVertex> vertex;
    ConsolePtr<u16> values;  // 28 steps of a cycle, each with two texture coordinates of 6 bits and a brightness of 4 bits
};
static_assert(sizeof(StartPosition) == 12 && sizeof(MapRecord) == 18 && sizeof(LevelPath) == 8 && sizeof(AnimatedVertex) == 16 && sizeof(CycledVertex) == 8);

struct SkyVertex {
    SVec3 position;  // relative to the camera
    u16 spare;
    u32 colour;
};
struct SkyTriangle {
    u16 vertex[3], depth;  // depth: entry of the ordering table, 0-1023; the higher, the farther behind
};
struct SkySector {  // an eighth of the horizon; sector 2 is centred on yaw 0, sector 4 on 1024
    u32 triangleCount;
    ConsolePtr<SkyTriangle> triangles;
};
struct Skybox {
    u32 flags;  // never read
    u32 vertexCount;
    ConsolePtr<SkyVertex> vertices;
    SkySector sectors[8];
};
static_assert(sizeof(SkyVertex) == 12 && sizeof(SkyTriangle) == 8 && sizeof(Skybox) == 76);

struct HorizonBand {
    i16 top, bottom;  // screen lines below the horizon; negative: above
    u32 topColour, bottomColour;
};
struct Horizon {
    HorizonBand bands[3];
    u32 fillOn, fillColour;  // fillOn: 1 if the area below the first band is filled with `fillColour`
};
static_assert(sizeof(HorizonBand) == 12 && sizeof(Horizon) == 44);

struct LevelZone {  // a part of the track with other gravity, or a gate: a strip along a line of points
    i16 kind;       // in `zones`: -40 stands for 40 % of the usual gravity. In `gates`: below 0 the mask takes karts back, else karts move to the gate's end
    u16 flags;      // of a gate; 1: the mask takes back only karts on the ground
    i16 halfWidth, low, high;  // width to each side; low, high: heights between which a kart passes a gate, relative to the first point
    u16 pointCount;
    ConsolePtr<SVec3> points;
};
struct ZoneTable {
    u32 count;
    ConsolePtr<LevelZone> zones;
};
static_assert(sizeof(LevelZone) == 16);

struct StarField {
    i16 count, halves, heightShift, otIndex;  // all 0: no stars; count: number of stars - 1; halves: 0 if all stars are above the horizon
};
struct Rain {
    i32 amount;
    i16 target, step;
    // place of the pattern of drops, and its movement in 1/30 s: x in bits 0-7, z in bits 17-24
    u32 position, motion;
    i32 height, heightStep;
    u32 colour[2], drawMode;
    i32 otOffset;
    u32 spare[2];
};
static_assert(sizeof(Rain) == 48 && offsetof(Rain, target) == 4);

struct LevelHeader {
    ConsolePtr<LevelMesh> mesh;
    u32 flags;  // LevelFlag
    ConsolePtr<ViewLists> visibility;
    u32 instanceCount;
    ConsolePtr<InstanceDef> instances;
    u32 modelCount;
    ConsolePtr<ConsolePtr<ModelRecord>> models;   // a 0 ends the list
    ConsolePtr<ConsolePtr<InstanceDef>> objects;  // drawn objects; a 0 ends the list
    ConsolePtr<AnimatedTexture> animatedTextures;
    ConsolePtr<void> texturePatterns;
    u32 startAnimationCount;
    ConsolePtr<void> startAnimations;
    ConsolePtr<u32> translucentTexture;  // the first two words of a TextureLayout
    ConsolePtr<Skybox> sky;
    ConsolePtr<ModelRecord> background;
    ConsolePtr<IconHeader> icons;
    u32 clearColour;
    u8 bgModeA, bgModeB, spare70[2];
    StarField stars;
    u32 spare80[2];
    ConsolePtr<Horizon> horizon;
    u32 musicStart, runtime[2];
    u32 jumpLimit;  // highest upward speed of a jump, 1-80 world units in 1/30 s; 0: the usual limit
    StartPosition start[9];
    Rain rain;
    u32 animatedVertexCount;
    ConsolePtr<AnimatedVertex> animatedVertices;
    u32 cycledVertexCount;
    ConsolePtr<CycledVertex> cycledVertices;
    ConsolePtr<u16> cycledBase;
    ConsolePtr<u32> cycledBits;
    u32 pathCount;
    ConsolePtr<LevelPath> paths;
    u32 anglePathCount;
    ConsolePtr<LevelPath> anglePaths;
    ConsolePtr<i16> objectTable;  // a count, then numbers for the level's objects, for example how long a plant waits
    ConsolePtr<SpawnRecords> spawns;
    ConsolePtr<FlightPath> flight;
    ConsolePtr<void> flyIn, cameraZones, splineNodes;
    u32 checkpointCount;
    ConsolePtr<Checkpoint> checkpoints;
    ConsolePtr<void> podiumPlace, bossMarker, podiumSpawn, movers;
    ConsolePtr<ZoneTable> zones, gates;
    u32 spare360[8];
    ConsolePtr<ConsolePtr<NavPath>> lanes;  // three entries; null: the level has no such lane
    u32 spare396;
};
static_assert(offsetof(LevelHeader, instanceCount) == 12 && offsetof(LevelHeader, icons) == 60 && offsetof(LevelHeader, start) == 108);
static_assert(offsetof(LevelHeader, rain) == 216 && offsetof(LevelHeader, spawns) == 308 && offsetof(LevelHeader, checkpointCount) == 328);
static_assert(offsetof(LevelHeader, lanes) == 392 && sizeof(LevelHeader) == 400);

// Null if `word` is 0 or unaligned, or if `size` bytes there don't lie in the level.
void* Level_Pointer(const LevelHeader* level, u32 word, std::size_t size);
template <class T> T* Level_Part(const LevelHeader* level, ConsolePtr<T> part, std::size_t count = 1) {
    if (count > ConsoleSize / sizeof(T)) return nullptr;
    return static_cast<T*>(Level_Pointer(level, part.raw, count * sizeof(T)));
}
