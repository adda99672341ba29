// Builds models from simple shapes. Meshes with the same faces are the frames of an animation.
#pragma once
#include "game/engine/formats/model_format.h"
#include "payload.h"
#include "picture.h"
#include "vec.h"
#include <array>

class Mesh {
public:
    // Blocks, tubes, columns and balls are convex, so that their visible faces don't hide each other. `narrowX`, `narrowZ`: how far a block's sides move in at
    // the top.
    void block(const Vec& low, const Vec& high, const Colour& colour, double narrowX = 0, double narrowZ = 0);
    void tube(const Vec& from, const Vec& to, double radius, double endRadius, int sides, const Colour& colour);  // closed at `to`, open at `from`
    void column(const Vec& base, double radius, double topRadius, double height, int sides, const Colour& colour);
    void ball(const Vec& centre, const Vec& radius, const Colour& colour, int sides = 8, int rings = 3);
    // Visible from one side. `corner`: top left, top right, bottom left and bottom right, as seen from there.
    void panel(const Vec (&corner)[4], const TextureLayout& picture);
    void panel(const Vec (&corner)[4], const Colour& colour);
    // The wall is made of tiles, because small faces are sorted better among other objects than a large one.
    void wall(const Vec& low, const Vec& high, const TextureLayout& picture, int columns, int rows, const Colour& edge);
    void crate(const Vec& low, const Vec& high, const TextureLayout& sides, const TextureLayout& lid);

    void openBehind(std::size_t firstFace);  // removes the faces from `firstFace` on that look in direction -z
    std::size_t mark() const { return m_points.size(); }
    void turn(std::size_t from, const Vec& pivot, double yaw);  // turns the points added since `mark` returned `from`
    void roll(std::size_t from, const Vec& pivot, double angle);
    void nod(std::size_t from, const Vec& pivot, double angle);  // tilts forwards, for a figure that faces +z
    void move(const Vec& way);
    void scale(double factor);

    struct Face {
        int corner[3];
        Colour colour;
        u32 texture;  // number in `textures`, from 1; 0: none
    };
    const std::vector<Vec>& points() const { return m_points; }
    const std::vector<Face>& faces() const { return m_faces; }
    const std::vector<TextureLayout>& textures() const { return m_textures; }
    std::vector<std::array<u32, 3>> litColours() const;  // colours of the faces' corners, which make gentle bends look round

private:
    void face(int a, int b, int c, const Vec& inside, const Colour& colour);
    void ring(const Vec& centre, const Vec& radiusX, const Vec& radiusZ, int sides);
    Vec normalOf(const Face& face) const;  // points to the side from which the face is visible; its length is twice the face's area
    u32 textureNumber(const TextureLayout& layout);
    std::vector<Vec> m_points;
    std::vector<Face> m_faces;
    std::vector<TextureLayout> m_textures;
};

struct ModelShape {  // several models can share a shape, with different colours
    At<u32> commands;
    At<ModelFrame> frame;
    At<ConsolePtr<ModelAnimation>> animations;
    u32 animationCount = 0;
    i16 scale[3];
    std::vector<u32> colours;  // a shiny model has normals in place of colours
    At<ConsolePtr<TextureLayout>> textures;
    At<u32> packed;  // how the vertices of the first animation are packed; offset 0: not packed
};
inline constexpr u32 KartAnimations = 6;

// `frames` contains several animations of `length` frames.
ModelShape Model_AddDances(Payload& payload, const std::vector<Mesh>& frames, std::size_t length);
// A single frame makes a model without animations.
ModelShape Model_AddShape(Payload& payload, const std::vector<Mesh>& frames, std::string_view animation = "drive");
// The colour of a shiny model comes from its instances. `gloss`: texture of the shine.
ModelShape Model_AddShinyShape(Payload& payload, const std::vector<Mesh>& frames, const TextureLayout& gloss);
At<ModelRecord> Model_Add(Payload& payload, std::string_view name, int id, const ModelShape& shape);
// Fills a record that was reserved earlier, for example at the payload's start.
void Model_Fill(Payload& payload, At<ModelRecord> record, std::string_view name, int id, const ModelShape& shape);
