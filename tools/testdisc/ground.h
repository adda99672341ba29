// Collects the ground of a level, and writes the ground with light, collision normals and search tree.
#pragma once
#include "game/engine/formats/level_format.h"
#include "materials.h"
#include "vec.h"

struct Surface {
    Material material;
    bool mirrored = false;
};
constexpr Surface Unseen{Material::Count};  // surface without a texture, for ground and walls that karts touch, but that are invisible from near

// Points are in rows from top to bottom and from left to right, seen from the visible side.
struct GroundBlock {
    Vec point[3][3];  // [down][across]
    Surface surface[2][2];
    u32 flags = 0;  // `QuadFlag` bits
    u8 terrain = 0, checkpoint = 255;
    i8 depthBias = 0;    // above 0: drawn earlier, as if farther away
    bool clear = false;  // true: translucent water, as in a pool; false: opaque water, or no water
    bool isWater() const;
};

class Ground {
public:
    void add(const GroundBlock& block) { m_blocks.push_back(block); }
    // Adds a wall that stands on three points, in order from left to right as seen from the visible side.
    void addWall(const Vec& start, const Vec& middle, const Vec& end, double height, Surface surface, u32 flags) {
        addWall(start, middle, end, height, surface, surface, flags);
    }
    void addWall(const Vec& start, const Vec& middle, const Vec& end, double height, Surface upper, Surface lower, u32 flags);
    // `checkpointOf`: returns the value of `checkpoint` for the block with this centre
    void addField(const Vec& low, const Vec& high, double blockSize, Surface surface, u32 flags, const std::function<u8(const Vec&)>& checkpointOf);
    void addFence(const Vec& low, const Vec& high, double blockSize, double height, Surface surface, u32 flags);

    struct Touchable {  // an object that karts can hit
        At<InstanceDef> owner;
        Vec at;
        double radius, height;
        bool platform = false;  // true: karts can stand on the object; works only for movers
    };
    struct Written {
        At<LevelMesh> mesh;
        std::vector<std::size_t> waterVertices;  // indices of the vertices that only water uses
    };
    // isUndivided: the search tree has only one node, as in small levels of the console
    Written write(Payload& payload, const LevelTextures& textures, At<AnimatedTexture> water, const Theme& theme, const std::vector<Touchable>& objects,
                  bool isUndivided);
    const std::vector<GroundBlock>& blocks() const { return m_blocks; }

private:
    std::vector<GroundBlock> m_blocks;
};
