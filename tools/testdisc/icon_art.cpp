/*
 * Paints small pictures by calculation, without image files. Figures such as the weapon icons are
 * built from discs, lines and rectangles on a `Picture`, where later shapes cover earlier ones, so
 * the order of the calls matters. Particles, shadows and glows come from a function that works out
 * a texel's colour from its position, often from its distance to the middle, and partly from
 * noise. The functions share constants but no changing state, so they can be called in any order.
 */
#include "icon_art.h"
#include "core/ids/kart.h"
#include "font.h"
#include <algorithm>
#include <cmath>

namespace {
constexpr int ItemSize = 32, PuffSize = 16;
const Colour Black = rgb(0x101014), White = rgb(0xFFFFFF), Steel = rgb(0xA8B0C0), Red = rgb(0xE03028), Yellow = rgb(0xFFD030);

// Whole numbers are the middles of dots: x = 2, y = 3 gives dot (2, 3) alone. Dots outside the
// letter count as empty, so strokes fade out past its edge.
float dotSoftly(char letter, float x, float y) {  // how strongly the letter is drawn at this point, 0 to 1, interpolated between its dots
    // `floor` matters for negative values: -0.3 must give dot -1 with `u` 0.7, while a plain cast
    // would give 0.
    const int i = int(std::floor(x)), j = int(std::floor(y));
    const auto dot = [letter](int a, int b) { return a >= 0 && b >= 0 && a < FontWidth && b < FontHeight && Font_Dot(letter, a, b) ? 1.f : 0.f; };
    const float u = x - float(i), v = y - float(j);
    return (dot(i, j) * (1 - u) + dot(i + 1, j) * u) * (1 - v) + (dot(i, j + 1) * (1 - u) + dot(i + 1, j + 1) * u) * v;
}

// Paints from back to front: a dark disc that remains as the shaded rim, the body shifted to the
// upper left, and a small highlight.
void ball(Picture& p, float x, float y, float r, const Colour& colour) {
    p.disc(x, y, r, colour * 0.55f);
    p.disc(x - r * 0.1f, y - r * 0.12f, r * 0.82f, colour);
    p.disc(x - r * 0.35f, y - r * 0.4f, r * 0.25f, mix(colour, White, 0.75f));
}
// The fuse starts inside the body's outline, so the body has to be drawn after it.
void bomb(Picture& p, float x, float y, float r) {
    p.line(x + r * 0.6f, y - r * 0.6f, x + r * 1.2f, y - r * 1.3f, 1.6f, rgb(0xC8A060));
    p.disc(x + r * 1.25f, y - r * 1.35f, 1.8f, Yellow);
    ball(p, x, y, r, rgb(0x303848));
}
void missile(Picture& p, float x, float y, float length) {
    // 0.7 is about the sine of 45 degrees, so the missile points up and to the right. y grows
    // downwards, hence the minus.
    const float dx = length * 0.7f, dy = -length * 0.7f;
    p.line(x - dx * 0.45f, y - dy * 0.45f, x - dx * 0.7f, y - dy * 0.7f, 3, Yellow);
    p.line(x - dx * 0.4f, y - dy * 0.4f, x + dx * 0.3f, y + dy * 0.3f, 5, Steel);
    p.line(x + dx * 0.3f, y + dy * 0.3f, x + dx * 0.55f, y + dy * 0.55f, 4, Red);
    p.line(x - dx * 0.5f, y - dy * 0.1f, x - dx * 0.1f, y - dy * 0.5f, 2, Red);
}
void crate(Picture& p, const Colour& colour, const char* letters) {
    p.rect(4, 5, 24, 23, colour * 0.6f);
    p.rect(6, 7, 20, 19, colour);
    p.rect(6, 12, 20, 9, Black);
    // Moves the text left by three texels per letter to centre it: three letters start at 16 - 9 +
    // 1 = 8.
    p.text(letters, 16 - int(std::string_view(letters).size()) * 3 + 1, 13, White);
}
void flask(Picture& p, const Colour& colour) {
    // The ball is drawn after the neck and covers its lower end.
    p.line(16, 5, 16, 12, 6, Steel);
    ball(p, 16, 20, 8.5f, colour);
    p.rect(12, 3, 9, 3, rgb(0x9A6A38));
}
void mask(Picture& p, const Colour& wood, const Colour& feathers) {
    // The feathers spread from one point to x 6, 11, 16, 21 and 26, with the middle one the
    // highest, and the wood drawn next hides where they meet. `i % 2` is -1 for i = -1, which also
    // counts as true, so both neighbours of the middle one are yellow.
    for (int i = -2; i <= 2; ++i) p.line(16, 12, 16 + float(i) * 5, 3 + std::abs(float(i)), 3.5f, i % 2 ? Yellow : feathers);
    p.line(16, 14, 16, 22, 15, wood);
    for (float x : {12.f, 20.f}) p.disc(x, 16, 2.4f, White), p.disc(x, 16.4f, 1.1f, Black);
    p.line(12, 23, 20, 23, 2.6f, Black);
    p.line(13, 23, 19, 23, 1.1f, White);
}
void clock(Picture& p) {
    p.disc(16, 17, 11, rgb(0xB08828));
    p.disc(16, 17, 8.8f, White);
    p.line(16, 17, 16, 11, 1.6f, Black);
    p.line(16, 17, 20, 19, 1.6f, Red);
}
void spring(Picture& p) {
    for (int i = 0; i < 4; ++i) p.line(9, 24 - 4 * float(i), 23, 21 - 4 * float(i), 2.4f, i % 2 ? Steel : White);
    p.rect(8, 26, 16, 3, Red);
    p.rect(8, 5, 16, 3, Red);
}
void turbo(Picture& p, const Colour& colour) {
    for (int i = 0; i < 3; ++i) {
        const float x = 7 + 7 * float(i);
        // The shares are 0, 0.5 and 1, so the first arrow has the given colour and the last is
        // yellow.
        const Colour c = mix(colour, Yellow, float(i) / 2);
        p.line(x, 8, x + 6, 16, 4, c);
        p.line(x + 6, 16, x, 24, 4, c);
    }
}
}  // namespace

Picture Art_Glyph(char letter, int width, int height) {
    const int w = width - 2, h = height - 2;  // size of the letter without its rim, which is one texel wide on each side
    Picture face(width, height);
    for (int y = 0; y < h; ++y)
        for (int x = 0; x < w; ++x) {
            // Converts the texel's middle to the scale of the dots. The - 0.5 at the end is needed
            // because `dotSoftly` has the dots' middles at whole numbers.
            const float i = (float(x) + 0.5f) * FontWidth / float(w) - 0.5f, j = (float(y) + 0.5f) * FontHeight / float(h) - 0.5f;
            // A point halfway between a drawn and an empty dot has the value 0.5. The limit lies
            // just below, which makes strokes slightly wider. The + 1 leaves the border free for
            // the rim.
            if (dotSoftly(letter, i, j) > 0.46f) face.at(x + 1, y + 1) = mix(White, rgb(0x9098A8), float(y) / float(h));
        }
    return face.outlined(rgb(0x181820));
}

Picture Art_SmallGlyph(char letter) {
    // A dot becomes two texels wide and one high, hence `x / 2`.
    return {FontWidth * 2, FontHeight,
            [letter](int x, int y) { return Font_Dot(letter, x / 2, y) ? mix(White, rgb(0xB0B8C8), float(y) / FontHeight) : SeeThrough; }};
}

// `juiced` changes the picture of TNT, potion, shield and mask, and makes no difference to the
// other kinds. A kind that isn't listed gives an empty picture.
Picture Art_Item(int weaponKind, bool juiced) {
    using namespace ids::Weapon;
    Picture p(ItemSize, ItemSize);
    switch (weaponKind) {
    case Turbo: turbo(p, Red); break;
    case Bomb: bomb(p, 15, 18, 9); break;
    case Missile: missile(p, 16, 16, 17); break;
    case Tnt: juiced ? crate(p, rgb(0x30B050), "NIT") : crate(p, Red, "TNT"); break;
    case Potion: flask(p, juiced ? Red : rgb(0x40C050)); break;
    case Spring: spring(p); break;
    case Shield: ball(p, 16, 16, 12, juiced ? rgb(0x50A0FF) : rgb(0x60E080)); break;
    case Mask: juiced ? mask(p, rgb(0x8050A0), Red) : mask(p, rgb(0xB07038), rgb(0x40B060)); break;
    case Clock: clock(p); break;
    case WarpBall:
        ball(p, 16, 16, 10, rgb(0xFF9020));
        p.line(4, 20, 28, 12, 2, Yellow);
        break;
    case Bomb3:
        // The middle bomb sits at y 12 and the others at 22, so that the three form a triangle.
        for (int i = 0; i < 3; ++i) bomb(p, 9 + 7 * float(i), i == 1 ? 12.f : 22.f, 5);
        break;
    case Missile3:
        for (int i = 0; i < 3; ++i) missile(p, 8 + 8 * float(i), 20 - 3 * float(i), 11);
        break;
    case Invisibility:
        // 0.5236 is a twelfth of a full turn in radians, so twelve dots close the ring evenly.
        for (int i = 0; i < 12; ++i) p.disc(16 + 10 * std::cos(float(i) * 0.5236f), 16 + 10 * std::sin(float(i) * 0.5236f), 1.5f, rgb(0xA0D0FF));
        p.text("?", 14, 13, White);
        break;
    case SuperEngine:
        p.rect(6, 11, 20, 13, Steel);
        for (int i = 0; i < 3; ++i) p.rect(8 + 6 * i, 6, 4, 6, Red);
        p.rect(6, 20, 20, 2, Black);
        break;
    default: break;
    }
    // Comes last, so that the rim follows the finished figure.
    return p.outlined(Black);
}

Picture Art_Marker() {
    Picture p(8, 8);
    p.rect(2, 2, 4, 4, White);
    return p.outlined(Black);
}

Picture Art_Puff(int frame, int frames, PuffKind kind) {
    // `frame` must be less than `frames`, so `age` runs from 0 to below 1. The radius then grows
    // from 3.5 to less than 7.5, which fits into 16 texels with the middle at 7.5.
    const float age = float(frame) / float(frames), centre = PuffSize / 2.f - 0.5f, radius = 3.5f + 4 * age;
    return {PuffSize, PuffSize, [&](int x, int y) -> Colour {
                const float dx = float(x) - centre, dy = float(y) - centre, r = std::sqrt(dx * dx + dy * dy);
                // The seed changes with the frame, so the ragged edge moves during the animation.
                const float noise = Noise_At(x, y, 4, PuffSize, u32(frame * 7 + int(kind)));
                switch (kind) {
                case PuffKind::Disc: return r < radius ? mix(White, rgb(0x808080), r / radius) : SeeThrough;
                case PuffKind::Clod: return r + noise * 4 < radius + 1.5f ? mix(rgb(0xD0D0D0), rgb(0x606060), noise) : SeeThrough;
                case PuffKind::Smoke: return r + noise * 3 + age * 2 < radius + 2 ? mix(rgb(0xE8E8E8), rgb(0x787878), noise * 0.6f + age * 0.4f) : SeeThrough;
                case PuffKind::Fire:
                    // The radius grows by 4 with age, but age also takes off 3, so the fire
                    // spreads by just one texel.
                    if (r + noise * 4 + age * 3 > radius + 3) return SeeThrough;
                    // The pale core shrinks as the fire ages. In frame 7 of 8 its radius is 7 *
                    // 0.45 * 0.125, about 0.4, and the nearest texel is 0.7 from the middle, so
                    // the core is gone.
                    return r < radius * 0.45f * (1 - age) ? rgb(0xFFF8C0) : mix(rgb(0xFFC030), rgb(0xC02010), std::min(1.f, r / radius * 0.8f + age * 0.4f));
                case PuffKind::Ring: return std::abs(r - radius) < 1.4f ? White : SeeThrough;
                case PuffKind::Star: {
                    // Counting the smaller distance three times leaves four points along the axes.
                    // At radius 3.5 the limit is 4.5: the offset (0.5, 2.5) gives 4 and is drawn,
                    // while (1.5, 1.5) gives 6 and isn't.
                    const float arm = std::min(std::abs(dx), std::abs(dy)) * 3 + std::max(std::abs(dx), std::abs(dy));
                    return arm < radius + 1 ? mix(White, rgb(0x909090), arm / (radius + 1)) : SeeThrough;
                }
                }
                return SeeThrough;
            }};
}

Picture Art_StartLight(const Colour& colour, bool lit) {
    // `FineX`, `FineY`: dots painted for each texel. The screen's pixels are taller than wide, and the light has to look round.
    constexpr int Size = 24, FineX = 6, FineY = 10;
    constexpr float Middle = Size * FineX / 2;
    // Both sides use `FineX`, which makes the painting 144 dots square and the discs round.
    // Shrinking by 6 across and 10 down then leaves fewer rows than columns.
    Picture p(Size * FineX, Size * FineX);
    p.disc(Middle, Middle, Middle - 1, rgb(0x202028));
    p.disc(Middle, Middle, Middle * 0.8f, colour);
    if (lit) p.disc(Middle, Middle, Middle * 0.45f, mix(colour, White, 0.7f));
    return p.shrunk(FineX, FineY);
}

Picture Art_Tyre(float turned) {
    // Half the tyre's width grows from 3.2 to 7.4 texels as it turns, while its height stays the
    // same.
    const float centre = PuffSize / 2.f - 0.5f, high = 7.4f, wide = 3.2f + (high - 3.2f) * turned;
    return {PuffSize, PuffSize, [&](int x, int y) -> Colour {
                const float dx = (float(x) - centre) / wide, dy = (float(y) - centre) / high, r = std::sqrt(dx * dx + dy * dy);
                const float corner = std::max(std::abs(dx), std::abs(dy));  // seen from the front the tyre is a rectangle, from the side a disc
                // Blends the two outlines. A point at 0.9 in both directions has `corner` 0.9 and
                // `r` 1.27, so it is inside the tread's rectangle but outside the side's disc.
                if (r * turned + corner * (1 - turned) > 1) return SeeThrough;
                // The wheel's metal appears once the tyre has turned by more than 0.4, since the
                // tread hides it before.
                if (r < 0.5f && turned > 0.4f) return r < 0.2f ? rgb(0x606870) : rgb(0xD0D4DC);
                return turned < 0.5f && y % 3 == 0 ? rgb(0x101010) : mix(rgb(0x484848), rgb(0x202020), r);
            }};
}

Picture Art_Shadow(bool ahead) {
    constexpr int Size = 24;
    return {Size, Size, [ahead](int x, int y) -> Colour {
                // Both values run from near 0 at the kart's middle to near 1 at the outer edge.
                // The middle is on the right, at the bottom of the part ahead and at the top of
                // the part behind.
                const float across = 1 - (float(x) + 0.5f) / Size, along = ahead ? 1 - (float(y) + 0.5f) / Size : (float(y) + 0.5f) / Size;
                const float edge = std::pow(std::pow(across, 5.f) + std::pow(along, 5.f), 1 / 5.f);  // below 1 inside the shadow, which is a rounded rectangle
                // (1 - edge) * 9 reaches 1 at an edge of about 0.89, so the shadow has full
                // strength up to there and fades out over the rest.
                return edge < 1 ? White * std::min(1.f, (1 - edge) * 9) : SeeThrough;
            }};
}

Picture Art_Flame() {
    return {PuffSize, PuffSize, [](int x, int) {
                constexpr float Hot = 0.25f;
                // `way` goes from 0 at the left to 1 at x = 15. The columns 0 to 3 turn from pale
                // yellow to orange, and the others go on to a dark red. Rows are alike.
                const float way = float(x) / (PuffSize - 1);
                return way < Hot ? mix(rgb(0xFFE890), rgb(0xFF9020), way / Hot) : mix(rgb(0xFF9020), rgb(0x300800), (way - Hot) / (1 - Hot));
            }};
}

Picture Art_Glow() {
    constexpr int Size = 24;
    return {Size, Size, [](int x, int y) -> Colour {
                constexpr float Middle = Size / 2.f - 0.5f, Grains = 0.35f, Core = 0.4f;
                const float r = std::hypot(float(x) - Middle, float(y) - Middle) / Middle + Grains * (Noise_At(x, y, 4, Size, 5) - 0.3f);
                if (r >= 1) return SeeThrough;
                // The two parts meet at 0.6 where `r` equals `Core`, so no ring shows there. The
                // outer part falls to 0 at the edge.
                return White * (r < Core ? 1 - 0.4f * r / Core : 0.6f * (1 - r) / (1 - Core));
            }};
}

Picture Art_Gloss() {
    // Diagonal stripes with a brightness between 0.5 and 1.
    return {PuffSize, PuffSize, [](int x, int y) { return White * (0.75f + 0.25f * std::sin(float(x + y) * 0.4f)); }};
}

Picture Art_EmptyFrame() {
    return {PuffSize, PuffSize, [](int x, int y) { return x == 0 || y == 0 || x == PuffSize - 1 || y == PuffSize - 1 ? rgb(0x909090) : rgb(0x404040); }};
}
