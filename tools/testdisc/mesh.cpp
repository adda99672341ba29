#include "mesh.h"
#include <array>

namespace {
constexpr u32 SkippedCommand = 6;  // the first word of a command list is not read
constexpr int StackSlots = 80;     // points that a later triangle can still name
constexpr std::size_t MostColours = 128;
constexpr int Steps = 255;  // a coordinate is one byte

u32 litColour(const Colour& colour, const Vec& outwards) {
    const double size = std::max(length(outwards), 1e-9);
    const double light = 0.72 + 0.28 * outwards.y / size + 0.1 * outwards.x / size;
    return Colour_Word(colour * float(light)) & 0xF8F8F8u;  // few colours for a small table
}

struct Grid {  // from world units to bytes
    Vec low;
    i16 scale[3];
    double step[3];
};
Grid gridOf(const std::vector<Mesh>& frames) {
    Vec low{1e9, 1e9, 1e9}, high{-1e9, -1e9, -1e9};
    for (const Mesh& mesh : frames)
        for (const Vec& p : mesh.points()) {
            low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
            high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
        }
    Grid grid{low, {}, {}};
    const double extent[3] = {high.x - low.x, high.y - low.y, high.z - low.z};
    for (int i = 0; i < 3; ++i) {
        grid.scale[i] = i16(std::ceil(std::max(extent[i], 1.) / (Steps - 1) * 4096));
        grid.step[i] = grid.scale[i] / 4096.;
    }
    return grid;
}

// Every triangle by itself. Points that were given lately are named again and cost no bytes in the frames.
struct Commands {
    std::vector<u32> words{SkippedCommand};
    std::vector<int> order;  // of the points in a frame
    std::vector<u32> colours;
};
u32 normalWord(const Mesh& mesh, const Mesh::Face& face) {
    const auto corner = [&](int i) { return mesh.points()[std::size_t(face.corner[i])]; };
    const Vec normal = cross(corner(2) - corner(0), corner(1) - corner(0));
    const double size = std::max(length(normal), 1e-9) / 127;
    const auto part = [size](double v) { return u32(std::lround(v / size)) & 0xFF; };
    return part(normal.x) | part(normal.y) << 8 | part(normal.z) << 16;
}
Commands commandsOf(const Mesh& mesh, bool shiny) {
    Commands out;
    std::array<int, StackSlots> held;
    held.fill(-1);
    std::size_t next = 0;
    for (const Mesh::Face& face : mesh.faces()) {
        const u32 look = shiny ? normalWord(mesh, face) : face.colour;
        auto colour = std::find(out.colours.begin(), out.colours.end(), look);
        if (colour == out.colours.end()) colour = out.colours.insert(colour, look);
        for (const int& point : face.corner) {
            auto slot = std::find(held.begin(), held.end(), point);
            u32 bits = ModelCommand::TestBackface | (&point == &face.corner[0] ? ModelCommand::NewStrip : 0);
            if (slot != held.end()) {
                bits |= ModelCommand::OldVertex;
            } else {
                slot = held.begin() + std::ptrdiff_t(next++ % StackSlots);
                *slot = point;
                out.order.push_back(point);
            }
            out.words.push_back(ModelCommand::make(bits, u32(slot - held.begin()) + 1, u32(colour - out.colours.begin()), shiny));
        }
    }
    if (out.colours.size() > MostColours) throw std::runtime_error("a model has too many colours");
    out.words.push_back(ModelCommand::End);
    return out;
}

Blob frameOf(const Mesh& mesh, const Grid& grid, const std::vector<int>& order) {
    ModelFrame frame{};
    frame.verticesAt = sizeof(ModelFrame);
    const double low[3] = {grid.low.x, grid.low.y, grid.low.z};
    for (int i = 0; i < 3; ++i) frame.origin[i] = i16(std::floor(low[i] / grid.step[i]));
    Blob out;
    Blob_Add(out, frame);
    for (int index : order) {
        const Vec& p = mesh.points()[std::size_t(index)];
        const double at[3] = {p.x, p.y, p.z};
        for (int i = 0; i < 3; ++i) out.push_back(u8(std::clamp(std::lround(at[i] / grid.step[i]) - frame.origin[i], 0l, long(Steps))));
    }
    Blob_Pad(out, 4);
    return out;
}
}  // namespace

void Mesh::face(int a, int b, int c, const Vec& inside, const Colour& colour) {
    const Vec &p = m_points[std::size_t(a)], &q = m_points[std::size_t(b)], &r = m_points[std::size_t(c)];
    Vec outwards = cross(r - p, q - p);
    if (length(outwards) < 1e-6) return;
    if (dot(outwards, p - inside) < 0) std::swap(b, c), outwards = outwards * -1;
    m_faces.push_back({{a, b, c}, litColour(colour, outwards)});
}

void Mesh::sides(const Vec& low, const Vec& high, const Colour& colour, double narrowX, double narrowZ, int count) {
    const int first = int(m_points.size());
    for (int i = 0; i < 8; ++i) {
        const bool top = i & 2;
        const double inX = top ? narrowX : 0, inZ = top ? narrowZ : 0;
        m_points.push_back({i & 1 ? high.x - inX : low.x + inX, top ? high.y : low.y, i & 4 ? high.z - inZ : low.z + inZ});
    }
    constexpr int Sides[6][4] = {{0, 1, 2, 3}, {4, 5, 6, 7}, {0, 2, 4, 6}, {1, 3, 5, 7}, {2, 3, 6, 7}, {0, 1, 4, 5}};  // top and bottom last
    const Vec inside = mix(low, high, 0.5);
    for (int i = 0; i < count; ++i) {
        const int(&side)[4] = Sides[i];
        face(first + side[0], first + side[1], first + side[2], inside, colour);
        face(first + side[1], first + side[3], first + side[2], inside, colour);
    }
}
void Mesh::block(const Vec& low, const Vec& high, const Colour& colour, double narrowX, double narrowZ) { sides(low, high, colour, narrowX, narrowZ, 6); }
void Mesh::walls(const Vec& low, const Vec& high, const Colour& colour, bool lid) { sides(low, high, colour, 0, 0, lid ? 5 : 4); }

void Mesh::ring(const Vec& centre, double radiusX, double radiusZ, int sides) {
    for (int i = 0; i < sides; ++i) {
        const double angle = 2 * std::numbers::pi * i / sides;
        m_points.push_back(centre + Vec{radiusX * std::sin(angle), 0, radiusZ * std::cos(angle)});
    }
}

void Mesh::column(const Vec& base, double radius, double topRadius, double height, int sides, const Colour& colour) {
    const int first = int(m_points.size());
    const Vec top = base + Vec{0, height, 0}, inside = mix(base, top, 0.3);
    ring(base, radius, radius, sides);
    if (topRadius > 0) ring(top, topRadius, topRadius, sides);
    m_points.push_back(top);
    const int tip = int(m_points.size()) - 1;
    for (int i = 0; i < sides; ++i) {
        const int a = first + i, b = first + (i + 1) % sides;
        if (topRadius > 0) {
            face(a, b, a + sides, inside, colour);
            face(b, b + sides, a + sides, inside, colour);
            face(a + sides, b + sides, tip, inside, colour);
        } else {
            face(a, b, tip, inside, colour);
        }
    }
}

void Mesh::ball(const Vec& centre, const Vec& radius, const Colour& colour, int sides) {
    constexpr int Rings = 3;
    const int first = int(m_points.size());
    for (int r = 1; r <= Rings; ++r) {
        const double angle = std::numbers::pi * r / (Rings + 1);
        ring(centre - Vec{0, radius.y * std::cos(angle), 0}, radius.x * std::sin(angle), radius.z * std::sin(angle), sides);
    }
    const int bottom = int(m_points.size()), top = bottom + 1;
    m_points.push_back(centre - Vec{0, radius.y, 0});
    m_points.push_back(centre + Vec{0, radius.y, 0});
    for (int i = 0; i < sides; ++i) {
        const int a = first + i, b = first + (i + 1) % sides, above = (Rings - 1) * sides;
        face(a, b, bottom, centre, colour);
        face(a + above, b + above, top, centre, colour);
        for (int r = 0; r < above; r += sides) {
            face(a + r, b + r, a + r + sides, centre, colour);
            face(b + r, b + r + sides, a + r + sides, centre, colour);
        }
    }
}

void Mesh::turn(std::size_t from, const Vec& pivot, double yaw) {
    const double s = std::sin(toRadians(yaw)), c = std::cos(toRadians(yaw));
    for (std::size_t i = from; i < m_points.size(); ++i) {
        const Vec p = m_points[i] - pivot;
        m_points[i] = pivot + Vec{p.x * c + p.z * s, p.y, p.z * c - p.x * s};
    }
}

void Mesh::roll(std::size_t from, const Vec& pivot, double angle) {
    const double s = std::sin(toRadians(angle)), c = std::cos(toRadians(angle));
    for (std::size_t i = from; i < m_points.size(); ++i) {
        const Vec p = m_points[i] - pivot;
        m_points[i] = pivot + Vec{p.x * c - p.y * s, p.x * s + p.y * c, p.z};
    }
}

void Mesh::move(const Vec& way) {
    for (Vec& p : m_points) p = p + way;
}

static ModelShape addShape(Payload& payload, const std::vector<Mesh>& frames, bool shiny) {
    const Grid grid = gridOf(frames);
    const Commands commands = commandsOf(frames.front(), shiny);
    ModelShape shape{};
    std::copy(grid.scale, grid.scale + 3, shape.scale);
    shape.colours = commands.colours;
    shape.commands = payload.addAll(commands.words);
    const Blob first = frameOf(frames.front(), grid, commands.order);
    shape.frame = payload.addAll(first).as<ModelFrame>();
    if (frames.size() == 1) return shape;

    ModelAnimation animation{};
    Name_Set(animation.name, "drive");
    animation.frameCount = u16(frames.size());
    animation.frameSize = u16(first.size());
    const At<ModelAnimation> record = payload.add(animation);
    for (const Mesh& mesh : frames) payload.addAll(frameOf(mesh, grid, commands.order));
    shape.animationCount = KartAnimations;
    shape.animations = payload.addList(std::vector<At<ModelAnimation>>(KartAnimations, record), false);
    return shape;
}

ModelShape Model_AddShape(Payload& payload, const std::vector<Mesh>& frames) { return addShape(payload, frames, false); }
ModelShape Model_AddShinyShape(Payload& payload, const std::vector<Mesh>& frames, const TextureLayout& gloss) {
    ModelShape shape = addShape(payload, frames, true);
    shape.textures = payload.addList(std::vector<At<TextureLayout>>{payload.add(gloss)}, false);
    return shape;
}

void Model_Fill(Payload& payload, At<ModelRecord> record, std::string_view name, int id, const ModelShape& shape) {
    const At<u32> colours = payload.addAll(shape.colours);
    const At<ModelLod> at = payload.reserve<ModelLod>();
    ModelLod& lod = payload[at];
    Name_Set(lod.name, name);
    lod.maxDistance = 0x7FFF;
    std::copy(shape.scale, shape.scale + 3, lod.scale);
    payload.link(lod.commands, shape.commands);
    payload.link(lod.frame, shape.frame);
    payload.link(lod.colours, colours);
    if (shape.textures.offset) payload.link(lod.textures, shape.textures);
    lod.animationCount = shape.animationCount;
    if (shape.animationCount) payload.link(lod.animations, shape.animations);
    Name_Set(payload[record].name, name);
    payload[record].id = i16(id);
    payload[record].lodCount = 1;
    payload.link(payload[record].lods, at);
}

At<ModelRecord> Model_Add(Payload& payload, std::string_view name, int id, const ModelShape& shape) {
    const At<ModelRecord> record = payload.reserve<ModelRecord>();
    Model_Fill(payload, record, name, id, shape);
    return record;
}
