/*
 * Builds models out of triangles and stores them as drawing commands and byte-sized points. The
 * shape methods of Mesh add points and faces, and the turning methods move points already there.
 * For storing, each animation frame is a mesh: one grid is fitted around all frames, Commands
 * turns the first frame's faces into strips, and each frame is written in the point order found
 * there. So the frames must agree in the number and order of their points. Model_Add or Model_Fill
 * comes last and ties the stored parts to a record.
 */
#include "mesh.h"
#include "core/ids/model.h"
#include "packed_frames.h"
#include <array>

namespace {
constexpr u32 SkippedCommand = 6;  // the first word of a command list is not read
constexpr int StackSlots = 80;     // number of recent points that later triangles can reuse
constexpr std::size_t MostColours = 128;
constexpr int Steps = 255;  // highest value of a stored coordinate, which is one byte

// Light is 1.08 on a face that looks up and 0.52 on one that looks down; rounded to sixteenths
// that is 17/16 and 8/16, so one colour yields at most ten shades. A normal of length 0 gets 0.80,
// rounded to 13/16, instead of a division by zero.
u32 litColour(const Colour& colour, const Vec& outwards) {
    constexpr double Steps = 16;  // steps from black to the full colour; few, so that the table of colours stays small
    const double size = std::max(length(outwards), 1e-9);
    const double light = 0.80 + 0.28 * outwards.y / size - 0.07 * outwards.z / size;
    // Dropping the lowest three bits of each channel merges nearly equal colours, which helps to
    // stay within MostColours.
    return Colour_Word(colour * float(std::round(light * Steps) / Steps)) & 0xF8F8F8u;
}

struct Grid {  // the grid on which a model's vertices are stored, with a byte for each coordinate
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
        // The extent is spread over 254 steps, one less than a byte can count, because the origin
        // is rounded down while a point may be rounded up. With an extent of 508 the step is 2;
        // points from 11 to 519 then become 1 to 255. A flat model counts as 1 unit thick, which
        // keeps the scale above zero.
        const double scale = std::ceil(std::max(extent[i], 1.) / (Steps - 1) * 4096);
        if (scale > 32767) throw std::runtime_error("a model is larger than 2000 units");
        grid.scale[i] = i16(scale);
        grid.step[i] = grid.scale[i] / 4096.;
    }
    return grid;
}

// The normal is stretched to length 127 and its parts become signed bytes, x lowest: straight up
// gives 0x007F00, straight down 0x008100.
u32 normalWord(const Mesh& mesh, const Mesh::Face& face) {
    const auto corner = [&](int i) { return mesh.points()[std::size_t(face.corner[i])]; };
    const Vec normal = cross(corner(2) - corner(0), corner(1) - corner(0));
    const double size = std::max(length(normal), 1e-9) / 127;
    const auto part = [size](double v) { return u32(std::lround(v / size)) & 0xFF; };
    return part(normal.x) | part(normal.y) << 8 | part(normal.z) << 16;
}

// Neighbouring triangles form strips. A recently used point is repeated by its number.
class Commands {
public:
    // Corners are collected first, since addFace looks one face ahead. A shiny model has the
    // face's normal in place of the colour, so the code below handles both alike.
    Commands(const Mesh& mesh, bool shiny) : m_shiny(shiny) {
        const std::vector<std::array<u32, 3>> lit = mesh.litColours();
        for (std::size_t f = 0; f < lit.size(); ++f) {
            const Mesh::Face& face = mesh.faces()[f];
            const u32 normal = shiny ? normalWord(mesh, face) : 0;
            Corner& corner = m_faces.emplace_back(Corner{});
            for (std::size_t i = 0; i < 3; ++i) corner[i] = {face.corner[i], shiny ? normal : lit[f][i]};
        }
        // -1 marks an empty slot, as no point has that index.
        m_held.fill(-1);
        for (std::size_t f = 0; f < m_faces.size(); ++f) addFace(f, mesh.faces()[f].texture);
        if (colours.size() > MostColours) throw std::runtime_error("a model has too many colours");
        words.push_back(ModelCommand::End);
    }
    std::vector<u32> words{SkippedCommand};
    std::vector<int> order;  // indices of the mesh's points in the order in which a frame stores them; a point may occur several times
    std::vector<u32> colours;

private:
    // Equal means the same point in the same colour, so a strip breaks at an edge where the
    // shading jumps.
    struct Point {
        int index;
        u32 colour;
        bool operator==(const Point&) const = default;
    };
    using Corner = std::array<Point, 3>;

    static std::size_t loneCorner(const Corner& face, const Corner& other) {  // index of the one corner that `other` doesn't have; 3: none or several
        std::size_t lone = 3, count = 0;
        for (std::size_t i = 0; i < 3; ++i)
            if (std::find(other.begin(), other.end(), face[i]) == other.end()) lone = i, ++count;
        return count == 1 ? lone : 3;
    }
    void addFace(std::size_t f, u32 texture) {
        const Corner& face = m_faces[f];
        // The corner that the next face lacks can go first, so that the two it shares are added
        // last. A textured face keeps its corner order, because its layout belongs to the corners
        // in that order.
        const std::size_t next = texture || f + 1 == m_faces.size() ? 3 : loneCorner(face, m_faces[f + 1]);
        const Corner edge{m_last[1], m_last[2], m_last[2]};
        // A strip goes on if the face needs just one point besides the last two. For the first
        // face m_last holds no real points yet, hence the test of `f`.
        if (const std::size_t lone = loneCorner(face, edge); f && !texture && !m_lastTexture && lone < 3) {
            // After points 4, 5, 6 the face 5, 6, 7 goes round the same way as the strip, while 6,
            // 5, 7 goes round the other way and needs the flip.
            const bool turned = face[(lone + 1) % 3] != m_last[1];
            add(face[lone], turned ? ModelCommand::FlipBackface : 0, 0);
        } else {
            // Starting at another corner keeps the facing: if the next face shares 1 and 2 of the
            // face 1, 2, 3, the order becomes 3, 1, 2.
            const std::size_t first = next < 3 ? next : 0;
            for (std::size_t i = 0; i < 3; ++i) add(face[(first + i) % 3], i ? 0 : ModelCommand::NewStrip, texture);
        }
        m_lastTexture = texture;
    }
    void add(const Point& point, u32 bits, u32 texture) {
        auto colour = std::find(colours.begin(), colours.end(), point.colour);
        if (colour == colours.end()) colour = colours.insert(colour, point.colour);
        auto slot = std::find(m_held.begin(), m_held.end(), point.index);
        bits |= ModelCommand::TestBackface;
        if (slot != m_held.end()) {
            bits |= ModelCommand::OldVertex;
        } else {
            // Slots are taken in turn, however recently the old point was used: the 81st stored
            // point replaces the one in slot 0, which must be stored again if it comes back.
            slot = m_held.begin() + std::ptrdiff_t(m_next++ % StackSlots);
            *slot = point.index;
            order.push_back(point.index);
        }
        // Slots count from 1 in a command. A shiny model names texture 1 at each corner, the gloss
        // that is its whole texture list.
        words.push_back(ModelCommand::make(bits, u32(slot - m_held.begin()) + 1, u32(colour - colours.begin()), m_shiny ? 1 : texture));
        m_last = {m_last[1], m_last[2], point};
    }

    bool m_shiny;
    std::vector<Corner> m_faces;
    std::array<int, StackSlots> m_held;
    std::size_t m_next = 0;
    Corner m_last{};
    u32 m_lastTexture = 0;
};

Blob frameOf(const Mesh& mesh, const Grid& grid, const std::vector<int>& order) {
    ModelFrame frame{};
    frame.verticesAt = sizeof(ModelFrame);
    const double low[3] = {grid.low.x, grid.low.y, grid.low.z};
    // The origin is counted in grid steps and comes from the shared grid, so it is the same in
    // every frame of a model.
    for (int i = 0; i < 3; ++i) frame.origin[i] = i16(std::floor(low[i] / grid.step[i]));
    Blob out;
    Blob_Add(out, frame);
    for (int index : order) {
        const Vec& p = mesh.points()[std::size_t(index)];
        const double at[3] = {p.x, p.y, p.z};
        for (int i : {0, g_frameStyle.heightLast ? 2 : 1, g_frameStyle.heightLast ? 1 : 2})
            out.push_back(u8(std::clamp(std::lround(at[i] / grid.step[i]) - frame.origin[i], 0l, long(Steps))));
    }
    Blob_Pad(out, 4);
    return out;
}
}  // namespace

// The length is twice the triangle's area, so large faces weigh more in the sums of litColours.
// Corners (0, 0, 0), (1, 0, 0), (0, 0, 1) give a normal that points up.
Vec Mesh::normalOf(const Face& face) const {
    const Vec &p = m_points[std::size_t(face.corner[0])], &q = m_points[std::size_t(face.corner[1])], &r = m_points[std::size_t(face.corner[2])];
    return cross(r - p, q - p);
}

// A corner is lit by the sum of the normals around its point, without faces that bend away by more
// than about 63 degrees. So the sides of a six-sided tube, 60 degrees apart, blend, while those of
// a five-sided one, 72 degrees apart, stay sharp. Faces blend if they share a point's number, not
// if they merely touch.
std::vector<std::array<u32, 3>> Mesh::litColours() const {
    constexpr double Gentle = 0.45;  // cosine of the steepest bend that looks round
    std::vector<std::vector<Vec>> around(m_points.size());
    for (const Face& face : m_faces)
        for (int corner : face.corner) around[std::size_t(corner)].push_back(normalOf(face));
    std::vector<std::array<u32, 3>> out;
    for (const Face& face : m_faces) {
        const Vec own = normalOf(face);
        auto colour = out.emplace_back().begin();
        for (int corner : face.corner) {
            Vec sum;
            for (const Vec& normal : around[std::size_t(corner)])
                if (dot(normal, own) > Gentle * length(normal) * length(own)) sum = sum + normal;
            *colour++ = litColour(face.colour, sum);
        }
    }
    return out;
}

// The order of the corners doesn't matter: b and c are swapped if the face looks towards `inside`.
// Triangles without area are left out.
void Mesh::face(int a, int b, int c, const Vec& inside, const Colour& colour) {
    const Face made{{a, b, c}, colour, 0};
    const Vec outwards = normalOf(made);
    if (length(outwards) < 1e-6) return;
    m_faces.push_back(dot(outwards, m_points[std::size_t(a)] - inside) < 0 ? Face{{a, c, b}, colour, 0} : made);
}

void Mesh::block(const Vec& low, const Vec& high, const Colour& colour, double narrowX, double narrowZ) {
    const int first = int(m_points.size());
    // The bits of `i` choose the corner: 1 is high x, 2 the top, 4 high z. Narrowing by half the
    // width makes top points meet in a ridge, and `face` drops the triangles that vanish.
    for (int i = 0; i < 8; ++i) {
        const bool top = i & 2;
        const double inX = top ? narrowX : 0, inZ = top ? narrowZ : 0;
        m_points.push_back({i & 1 ? high.x - inX : low.x + inX, top ? high.y : low.y, i & 4 ? high.z - inZ : low.z + inZ});
    }
    constexpr int Sides[6][4] = {{0, 1, 2, 3}, {4, 5, 6, 7}, {0, 1, 4, 5}, {2, 3, 6, 7}, {0, 2, 4, 6}, {1, 3, 5, 7}};
    const Vec inside = mix(low, high, 0.5);
    for (const int(&side)[4] : Sides) {
        face(first + side[0], first + side[1], first + side[2], inside, colour);
        face(first + side[1], first + side[3], first + side[2], inside, colour);
    }
}

// Numbers start at 1 because 0 in a face means no texture.
u32 Mesh::textureNumber(const TextureLayout& layout) {
    const auto same = [&layout](const TextureLayout& other) { return std::memcmp(&layout, &other, sizeof layout) == 0; };
    auto found = std::find_if(m_textures.begin(), m_textures.end(), same);
    if (found == m_textures.end()) found = m_textures.insert(found, layout);
    return u32(found - m_textures.begin()) + 1;
}

// Faces are judged by where they look now, so an earlier turn changes which ones go. Their points
// stay, which keeps the numbers in other faces right.
void Mesh::openBehind(std::size_t firstFace) {
    m_faces.erase(std::remove_if(m_faces.begin() + std::ptrdiff_t(firstFace), m_faces.end(), [this](const Face& f) { return normalOf(f).z < 0; }),
                  m_faces.end());
}

// The order of the corners alone decides which side is the front, as there is no inner point to
// check against. The four points are new, so the light doesn't blend with neighbours.
void Mesh::panel(const Vec (&corner)[4], const Colour& colour) {
    const int first = int(m_points.size());
    m_points.insert(m_points.end(), std::begin(corner), std::end(corner));
    m_faces.push_back({{first, first + 1, first + 2}, colour, 0});
    m_faces.push_back({{first + 1, first + 3, first + 2}, colour, 0});
}
void Mesh::panel(const Vec (&corner)[4], const TextureLayout& picture) {
    panel(corner, rgb(0x808080));   // neutral grey, so that only the light changes the picture's colours
    TextureLayout other = picture;  // a triangle shows its layout's first three corners, so the second triangle's layout begins with the corners 1, 3 and 2
    other.u0 = picture.u1, other.v0 = picture.v1;
    other.u1 = picture.u3, other.v1 = picture.v3;
    m_faces.end()[-2].texture = textureNumber(picture);
    m_faces.end()[-1].texture = textureNumber(other);
}

void Mesh::wall(const Vec& low, const Vec& high, const TextureLayout& picture, int columns, int rows, const Colour& edge) {
    const double width = (high.x - low.x) / columns, height = (high.y - low.y) / rows;
    // Tiles go row by row from the low corner: with 3 columns, tile 4 is in column 1 of row 1. The
    // two panels run through x in opposite directions so that both look outwards.
    for (int tile = 0; tile < columns * rows; ++tile) {
        const double x = low.x + tile % columns * width, y = low.y + tile / columns * height;
        panel({{x + width, y + height, low.z}, {x, y + height, low.z}, {x + width, y, low.z}, {x, y, low.z}}, picture);
        panel({{x, y + height, high.z}, {x + width, y + height, high.z}, {x, y, high.z}, {x + width, y, high.z}}, picture);
    }
    panel({{low.x, high.y, low.z}, {low.x, high.y, high.z}, {low.x, low.y, low.z}, {low.x, low.y, high.z}}, edge);
    panel({{high.x, high.y, high.z}, {high.x, high.y, low.z}, {high.x, low.y, high.z}, {high.x, low.y, low.z}}, edge);
    panel({{low.x, high.y, low.z}, {high.x, high.y, low.z}, {low.x, high.y, high.z}, {high.x, high.y, high.z}}, edge);
}

void Mesh::crate(const Vec& low, const Vec& high, const TextureLayout& sides, const TextureLayout& lid) {
    const Vec corner[4] = {{low.x, 0, low.z}, {high.x, 0, low.z}, {high.x, 0, high.z}, {low.x, 0, high.z}};  // corners in order around the crate
    const auto at = [&](int i, double height) { return Vec{corner[i % 4].x, height, corner[i % 4].z}; };
    for (int i = 0; i < 4; ++i) panel({at(i + 1, high.y), at(i, high.y), at(i + 1, low.y), at(i, low.y)}, sides);
    panel({at(2, high.y), at(3, high.y), at(1, high.y), at(0, high.y)}, lid);
}

// Adds points but no faces. Callers count on `sides` consecutive numbers.
void Mesh::ring(const Vec& centre, const Vec& radiusX, const Vec& radiusZ, int sides) {
    for (int i = 0; i < sides; ++i) {
        const double angle = 2 * std::numbers::pi * i / sides;
        m_points.push_back(centre + radiusX * std::sin(angle) + radiusZ * std::cos(angle));
    }
}

// Makes a cone if endRadius is 0, otherwise a tube closed at `to`; the end at `from` stays open.
// With 8 sides that is 8 or 24 triangles. The two ends must differ, since the directions across
// come from the axis.
void Mesh::tube(const Vec& from, const Vec& to, double radius, double endRadius, int sides, const Colour& colour) {
    const int first = int(m_points.size());
    const Vec axis = to - from, inside = mix(from, to, 0.3);
    const bool upright = std::hypot(axis.x, axis.z) < 1e-6;
    // For an upright axis the cross product would be zero and have no direction, so x is used.
    const Vec flat = upright ? Vec{1, 0, 0} : cross({0, 1, 0}, axis), across = flat * (1 / length(flat));
    const Vec up = cross(across, axis), along = up * (1 / length(up));
    ring(from, across * radius, along * radius, sides);
    if (endRadius > 0) ring(to, across * endRadius, along * endRadius, sides);
    m_points.push_back(to);
    const int tip = int(m_points.size()) - 1;
    for (int i = 0; i < sides; ++i) {
        const int a = first + i, b = first + (i + 1) % sides;
        if (endRadius > 0) {
            face(a, b, a + sides, inside, colour);
            face(b, b + sides, a + sides, inside, colour);
            face(a + sides, b + sides, tip, inside, colour);
        } else {
            face(a, b, tip, inside, colour);
        }
    }
}
void Mesh::column(const Vec& base, double radius, double topRadius, double height, int sides, const Colour& colour) {
    tube(base, base + Vec{0, height, 0}, radius, topRadius, sides, colour);
}

void Mesh::ball(const Vec& centre, const Vec& radius, const Colour& colour, int sides, int rings) {
    const int first = int(m_points.size());
    for (int r = 1; r <= rings; ++r) {
        // With 3 rings the angles are 45, 90 and 135 degrees, and the minus sign below puts the
        // first ring lowest. The poles are single points, as a ring there would have no width.
        const double angle = std::numbers::pi * r / (rings + 1);
        ring(centre - Vec{0, radius.y * std::cos(angle), 0}, {radius.x * std::sin(angle), 0, 0}, {0, 0, radius.z * std::sin(angle)}, sides);
    }
    const int bottom = int(m_points.size()), top = bottom + 1;
    m_points.push_back(centre - Vec{0, radius.y, 0});
    m_points.push_back(centre + Vec{0, radius.y, 0});
    for (int i = 0; i < sides; ++i) {
        const int a = first + i, b = first + (i + 1) % sides, above = (rings - 1) * sides;
        face(a, b, bottom, centre, colour);
        face(a + above, b + above, top, centre, colour);
        for (int r = 0; r < above; r += sides) {
            face(a + r, b + r, a + r + sides, centre, colour);
            face(b + r, b + r + sides, a + r + sides, centre, colour);
        }
    }
}

// `from` is the first point to turn, so a part added last can be turned without the rest. A yaw of
// 90 takes +z to +x.
void Mesh::turn(std::size_t from, const Vec& pivot, double yaw) {
    const double s = std::sin(toRadians(yaw)), c = std::cos(toRadians(yaw));
    for (std::size_t i = from; i < m_points.size(); ++i) {
        const Vec p = m_points[i] - pivot;
        m_points[i] = pivot + Vec{p.x * c + p.z * s, p.y, p.z * c - p.x * s};
    }
}

// Turns about the z axis: 90 degrees take +x to +y.
void Mesh::roll(std::size_t from, const Vec& pivot, double angle) {
    const double s = std::sin(toRadians(angle)), c = std::cos(toRadians(angle));
    for (std::size_t i = from; i < m_points.size(); ++i) {
        const Vec p = m_points[i] - pivot;
        m_points[i] = pivot + Vec{p.x * c - p.y * s, p.x * s + p.y * c, p.z};
    }
}

// Turns about the x axis: 90 degrees take +y to +z.
void Mesh::nod(std::size_t from, const Vec& pivot, double angle) {
    const double s = std::sin(toRadians(angle)), c = std::cos(toRadians(angle));
    for (std::size_t i = from; i < m_points.size(); ++i) {
        const Vec p = m_points[i] - pivot;
        m_points[i] = pivot + Vec{p.x, p.y * c - p.z * s, p.y * s + p.z * c};
    }
}

void Mesh::move(const Vec& way) {
    for (Vec& p : m_points) p = p + way;
}
// The factor must be positive, as a negative one would turn the faces inside out.
void Mesh::scale(double factor) {
    for (Vec& p : m_points) p = p * factor;
}

// `dance`: number of frames in each animation; 0: one animation, which is listed `KartAnimations` times, as karts need it
static ModelShape addShape(Payload& payload, const std::vector<Mesh>& frames, bool shiny, std::size_t dance = 0, std::string_view name = "drive") {
    const Grid grid = gridOf(frames);
    // The first frame's strips, colours and point order serve all frames; later ones can move
    // points but not change faces or light.
    const Commands commands(frames.front(), shiny);
    ModelShape shape{};
    std::copy(grid.scale, grid.scale + 3, shape.scale);
    shape.colours = commands.colours;
    shape.commands = payload.addAll(commands.words);
    const Blob first = frameOf(frames.front(), grid, commands.order);
    if (frames.size() == 1) {
        shape.frame = payload.addAll(first).as<ModelFrame>();
        return shape;
    }
    // The number of frames must be a multiple of `dance`, as the loop reads full lengths: 12
    // frames and a dance of 4 give three animations.
    const std::size_t length = dance ? dance : frames.size();
    std::vector<At<ModelAnimation>> animations;
    for (std::size_t from = 0; from < frames.size(); from += length) {
        ModelAnimation animation{};
        Name_Set(animation.name, name);
        animation.frameCount = u16(length);
        PackedFrames stored;
        for (std::size_t i = from; i < from + length; ++i) stored.frames.push_back(frameOf(frames[i], grid, commands.order));
        if (g_frameStyle.knowsPacked) stored = Frames_Pack(stored.frames, commands.order.size());
        animation.frameSize = u16(stored.frames.front().size());
        // The frames go directly behind their animation's record, as no link to them is set.
        animations.push_back(payload.add(animation));
        for (const Blob& frame : stored.frames) payload.addAll(frame);
        if (stored.words.empty()) continue;
        const At<u32> words = payload.addAll(stored.words);
        payload.link(payload[animations.back()].packing, words);
        if (!shape.packed.offset) shape.packed = words;
    }
    if (!dance) animations.resize(KartAnimations, animations.front());
    shape.animationCount = u32(animations.size());
    shape.animations = payload.addList(animations, false);
    return shape;
}

static void addTextures(Payload& payload, ModelShape& shape, const std::vector<TextureLayout>& layouts) {
    std::vector<At<TextureLayout>> list;
    for (const TextureLayout& layout : layouts) list.push_back(payload.add(layout));
    if (!list.empty()) shape.textures = payload.addList(list, false);
}

ModelShape Model_AddDances(Payload& payload, const std::vector<Mesh>& frames, std::size_t length) {
    ModelShape shape = addShape(payload, frames, false, length, "dance");
    addTextures(payload, shape, frames.front().textures());
    return shape;
}

ModelShape Model_AddShape(Payload& payload, const std::vector<Mesh>& frames, std::string_view animation) {
    ModelShape shape = addShape(payload, frames, false, 0, animation);
    addTextures(payload, shape, frames.front().textures());
    return shape;
}
ModelShape Model_AddShinyShape(Payload& payload, const std::vector<Mesh>& frames, const TextureLayout& gloss) {
    ModelShape shape = addShape(payload, frames, true);
    addTextures(payload, shape, {gloss});
    return shape;
}

void Model_Fill(Payload& payload, At<ModelRecord> record, std::string_view name, int id, const ModelShape& shape) {
    constexpr u16 Near = 512, Farthest = 0x7FFF;
    const u32 lods = id == ids::Model::None ? 4 : 1;  // karts have several, which look alike
    const At<u32> colours = payload.addAll(shape.colours);
    const At<ModelLod> at = payload.reserve<ModelLod>(lods);
    for (u32 i = 0; i < lods; ++i) {
        ModelLod& lod = payload[at + i];
        Name_Set(lod.name, name);
        // For a kart the distances are 512, 2048, 8192 and, for the last, 0x7FFF.
        lod.maxDistance = i + 1 < lods ? u16(Near << 2 * i) : Farthest;
        std::copy(shape.scale, shape.scale + 3, lod.scale);
        payload.link(lod.commands, shape.commands);
        payload.link(lod.colours, colours);
        if (shape.packed.offset) payload.link(lod.packing, shape.packed);
        payload.link(lod.textures, shape.textures.offset ? shape.textures : colours.as<ConsolePtr<TextureLayout>>());  // an empty table leads to the colours
        lod.animationCount = shape.animationCount;
        if (shape.animationCount)
            payload.link(lod.animations, shape.animations);
        else
            payload.link(lod.frame, shape.frame);
    }
    Name_Set(payload[record].name, name);
    payload[record].id = i16(id);
    payload[record].lodCount = i16(lods);
    payload.link(payload[record].lods, at);
}

// For a record that already has its place in the payload, call Model_Fill instead.
At<ModelRecord> Model_Add(Payload& payload, std::string_view name, int id, const ModelShape& shape) {
    const At<ModelRecord> record = payload.reserve<ModelRecord>();
    Model_Fill(payload, record, name, id, shape);
    return record;
}
