// Models: closed shapes in plain colours, lit when they are made. Several meshes with the same faces are the frames of an animation.
#pragma once
#include "game/draw/model_format.h"
#include "payload.h"
#include "picture.h"
#include "vec.h"

class Mesh {
public:
    // Each shape bulges outwards, so that its faces need no order.
    void block(const Vec& low, const Vec& high, const Colour& colour, double narrowX = 0, double narrowZ = 0);  // narrower at its top
    void walls(const Vec& low, const Vec& high, const Colour& colour, bool lid = false);  // part of a larger block: without top and bottom
    void column(const Vec& base, double radius, double topRadius, double height, int sides, const Colour& colour);
    void ball(const Vec& centre, const Vec& radius, const Colour& colour, int sides = 8);

    std::size_t mark() const { return m_points.size(); }
    void turn(std::size_t from, const Vec& pivot, double yaw);  // the points since a mark
    void roll(std::size_t from, const Vec& pivot, double angle);
    void move(const Vec& way);

    struct Face {
        int corner[3];
        u32 colour;
    };
    const std::vector<Vec>& points() const { return m_points; }
    const std::vector<Face>& faces() const { return m_faces; }

private:
    void sides(const Vec& low, const Vec& high, const Colour& colour, double narrowX, double narrowZ, int count);
    void face(int a, int b, int c, const Vec& inside, const Colour& colour);
    void ring(const Vec& centre, double radiusX, double radiusZ, int sides);
    std::vector<Vec> m_points;
    std::vector<Face> m_faces;
};

struct ModelShape {  // geometry that several models may share
    At<u32> commands;
    At<ModelFrame> frame;
    At<ConsolePtr<ModelAnimation>> animations;
    u32 animationCount = 0;
    i16 scale[3];
    std::vector<u32> colours;  // normals of a shiny one
    At<ConsolePtr<TextureLayout>> textures;
};
inline constexpr u32 KartAnimations = 6;  // steering, and the five tilts

ModelShape Model_AddShape(Payload& payload, const std::vector<Mesh>& frames);                                   // one: it stands still
ModelShape Model_AddShinyShape(Payload& payload, const std::vector<Mesh>& frames, const TextureLayout& gloss);  // coloured by the instance
At<ModelRecord> Model_Add(Payload& payload, std::string_view name, int id, const ModelShape& shape);
// The record itself stands elsewhere, such as at the payload's start.
void Model_Fill(Payload& payload, At<ModelRecord> record, std::string_view name, int id, const ModelShape& shape);
