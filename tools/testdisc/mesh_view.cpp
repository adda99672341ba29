/*
 * Draws a mesh into a square picture with a small software rasteriser. Mesh_Show turns and tilts
 * the points, notes their bounds, fits them to the picture and passes each face with its corner
 * colours to Canvas, which keeps the nearest surface at each pixel. The picture is moved out at
 * the end, so drawing has to be finished by then.
 */
#include "mesh_view.h"

namespace {
struct Corner {
    double x, y, depth;
};
using Colours = std::array<u32, 3>;
Colour colourOf(u32 word) { return {float(word & 255) / 255, float(word >> 8 & 255) / 255, float(word >> 16 & 255) / 255, 1}; }
// Twice the signed area. With y pointing down, it is positive when a, b and c run clockwise on the
// screen.
double area(const Corner& a, const Corner& b, const Corner& c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); }

class Canvas {
public:
    explicit Canvas(int size) : m_picture(size, size), m_depth(std::size_t(size * size), 1e9) {}
    void triangle(const Corner& a, const Corner& b, const Corner& c, const Colours& colours) {
        const double whole = area(a, b, c);
        if (whole <= 0) return;  // a face seen from behind isn't drawn, as in the game
        const auto [left, right] = std::minmax({a.x, b.x, c.x});
        const auto [top, bottom] = std::minmax({a.y, b.y, c.y});
        for (int y = std::max(int(top), 0); y < std::min(int(bottom) + 1, m_picture.height); ++y)
            for (int x = std::max(int(left), 0); x < std::min(int(right) + 1, m_picture.width); ++x) {
                const Corner p{x + 0.5, y + 0.5, 0};
                // A corner's weight is the share of the triangle opposite it. For (0, 0), (4, 0)
                // and (0, 4), the first pixel's centre (0.5, 0.5) gives 12/16, 2/16 and 2/16.
                const double u = area(p, b, c) / whole, v = area(a, p, c) / whole, w = 1 - u - v;
                if (u < 0 || v < 0 || w < 0) continue;
                double& nearest = m_depth[std::size_t(y * m_picture.width + x)];
                const double depth = u * a.depth + v * b.depth + w * c.depth;
                if (depth >= nearest) continue;
                nearest = depth;
                const Colour p0 = colourOf(colours[0]) * float(u), p1 = colourOf(colours[1]) * float(v), p2 = colourOf(colours[2]) * float(w);
                m_picture.at(x, y) = {p0.r + p1.r + p2.r, p0.g + p1.g + p2.g, p0.b + p1.b + p2.b, 1};
            }
    }
    Picture take() { return std::move(m_picture); }

private:
    Picture m_picture;
    std::vector<double> m_depth;
};
}  // namespace

Picture Mesh_Show(const Mesh& mesh, int size, double yaw, double tilt) {
    std::vector<Corner> corners;
    Corner low{1e9, 1e9, 0}, high{-1e9, -1e9, 0};
    for (const Vec& p : mesh.points()) {
        const double s = std::sin(toRadians(yaw)), c = std::cos(toRadians(yaw)), x = p.x * c + p.z * s, z = p.z * c - p.x * s;
        // y grows downwards and depth away from the viewer, so a smaller depth wins in the canvas.
        const Corner q{x, -p.y * std::cos(tilt) + z * std::sin(tilt), -z * std::cos(tilt) - p.y * std::sin(tilt)};
        corners.push_back(q);
        low = {std::min(low.x, q.x), std::min(low.y, q.y), 0}, high = {std::max(high.x, q.x), std::max(high.y, q.y), 0};
    }
    // The larger extent gets size - 2 pixels: at size 64, a width of 124 gives 0.5, and x runs
    // from 1 to 63.
    const double scale = (size - 2) / std::max(high.x - low.x, high.y - low.y);
    for (Corner& q : corners) q = {(q.x - (low.x + high.x) / 2) * scale + size / 2., (q.y - high.y) * scale + size - 1, q.depth};
    Canvas canvas(size);
    const std::vector<Colours> colours = mesh.litColours();
    for (std::size_t i = 0; i < colours.size(); ++i) {
        const int(&corner)[3] = mesh.faces()[i].corner;
        canvas.triangle(corners[std::size_t(corner[0])], corners[std::size_t(corner[1])], corners[std::size_t(corner[2])], colours[i]);
    }
    return canvas.take();
}
