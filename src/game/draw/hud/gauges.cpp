/*
 * Turns a driver's counters into rectangles, lines and four-sided polygons, and keeps nothing
 * between calls. The primitives go into the arena of the present draw buffer and into one entry of
 * the ordering table. Within an entry, what is added last is drawn first, so each gauge adds its
 * top layer first and its background last. The slide meter and the drift ring read the same
 * charge, which counts down towards 0 while they fill, and both get their colour from
 * `Hud_SlideColour`.
 */
#include "game/draw/hud/gauges.h"

#include "core/ids/icon.h"
#include "core/settings.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/race_time.h"
#include "psx/gpu/widescreen.h"

#include <algorithm>

namespace {
// Red is in the lowest byte, so rgb(0, 0, 255) is 0xFF0000 and means blue.
constexpr u32 rgb(i32 r, i32 g, i32 b) { return u32(r) | u32(g) << 8 | u32(b) << 16; }
constexpr u32 Black = 0, Grey = rgb(128, 128, 128), White = rgb(255, 255, 255);
constexpr i32 MeterWidth = 49;

PrimArena& arena() { return Game().drawBuffer->primitives; }
void fill(i32 x0, i32 y0, i32 x1, i32 y1, u32 colour) { Prim_AddRectF4({i16(x0), i16(y0), i16(x1 - x0), i16(y1 - y0)}, colour, Game().textOtEntry, arena()); }
void outline(i32 x, i32 y, i32 width, i32 height) { Prim_AddRectOutline({i16(x), i16(y), i16(width), i16(height)}, Black, Game().textOtEntry, arena()); }

// A bar that grows to the left from x, on a grey background.
void drawMeter(i32 x, i32 y, i32 height, i32 width, u32 colour) {
    // The order matters: the outline lies over the coloured part, and that over the grey. If the
    // grey were added first, it would cover the bar.
    outline(x - MeterWidth, y - height, MeterWidth, height);
    fill(x - width, y - height, x, y, colour);
    fill(x - MeterWidth, y - height, x, y, Grey);
}
i32 meterHeight() { return Game().playerCount > 2 ? 3 : 7; }

void drawDigit(u32 digit, i32 x, i32 y) {
    constexpr i32 HalfSize = 2048;
    Prim_AddIconGT4(Font_Glyph(char('0' + digit), ids::Font::Big), x, y, arena(), Game().textOtEntry, Font_Colours(ids::TextColour::Black), 0, HalfSize);
}

u32 timerColour(i32 ticks) {
    return ticks < 640 ? rgb(0, 0, 255) : ticks < TicksPerSecond ? rgb(0, 255, 0) : ticks < TicksPerSecond * 3 / 2 ? rgb(255, 255, 0) : rgb(255, 0, 0);
}
}  // namespace

void Hud_DrawBigTimer(i32 x, i32 y, const Driver& racer) {
    constexpr i32 Height = 38, Width = 12, Full = 2400, Tenth = TicksPerSecond / 10;
    // A negative time counts as 0. Of the seconds only the last digit is shown, so 12 seconds
    // appear as 2.
    const i32 ticks = std::max<i32>(racer.airTime, 0), part = ticks % TicksPerSecond;
    drawDigit(u32(ticks / TicksPerSecond % 10), x - 16, y - 43);
    drawDigit(u32(part / Tenth), x - 4, y - 43);
    drawDigit(u32(part * 100 / TicksPerSecond % 10), x + 4, y - 43);
    outline(x - 20, y - 45, 34, 10);
    fill(x - 20, y - 45, x + 14, y - 35, White);
    outline(x, y - Height, Width, Height);
    // The column is full at 2400 ticks: 1200 ticks give 1200 * 38 / 2400 = 19 points, and longer
    // times stay at 38.
    fill(x, y - std::min(ticks * Height / Full, Height), x + Width, y, timerColour(ticks));
    fill(x, y - Height, x + Width, y, Grey);
}

// `charge` falls from `most` to 0, and the sweet spot begins where it reaches `sweetSpot`. Without
// `gradual` there are just two colours, green before and red from there on. The same two serve
// when `sweetSpot` is not between 0 and `most`, which also keeps the divisions below from dividing
// by 0.
u32 Hud_SlideColour(i32 charge, i32 most, i32 sweetSpot, bool gradual) {
    if (!gradual || sweetSpot <= 0 || sweetSpot >= most) return charge <= sweetSpot ? rgb(255, 0, 0) : rgb(0, 255, 0);
    // From green to yellow: with most = 100 and sweetSpot = 40, a charge of 70 gives red = 30 *
    // 255 / 60 = 127.
    if (charge > sweetSpot) return rgb(std::clamp((most - charge) * 255 / (most - sweetSpot), 0, 255), 255, 0);
    const i32 past = (sweetSpot - charge) * 100 / sweetSpot, share = std::min(past, 100);
    // From yellow through orange to red: green falls from 255 to 96 in the first 60 percent of the
    // sweet spot, then to 0 in the rest. With sweetSpot = 40, a charge of 10 is 75 percent past,
    // so green = 96 - 45 * 32 / 40 = 60.
    return rgb(255, past < 60 ? 255 - share * 159 / 60 : 96 - (3 * share - 180) * 32 / 40, 0);
}

void Hud_DrawSlideMeter(i32 x, i32 y, const Driver& racer) {
    constexpr i32 Unit = 32;
    const i32 charge = racer.slideCharge, most = racer.stats.slideChargeMax * Unit;
    // The less charge is left, the longer the bar: 80 of 320 gives 49 - 12 = 37 points. A charge
    // of 0 means an empty bar, not a full one, and a maximum of 0 must not reach the division.
    const i32 width = charge && most ? std::clamp(MeterWidth - charge * MeterWidth / most, 0, MeterWidth) : 0;
    drawMeter(x, y, meterHeight(), width, Hud_SlideColour(charge, most, racer.stats.slideSweetSpot * Unit, g_settings.slideMeterColours));
}

void Hud_DrawSpeedMeter(i32 x, i32 y, const Driver& racer) {
    constexpr u16 Slow = 1600, Fast = 3840, Full = 8571, Backwards = 0x8000;
    const u16 speed = u16(racer.speed);
    // Red up to 1600, yellow below 3840, green up to 8571, blue above. As u16, a negative speed is
    // 0x8000 or more, so driving backwards gives a full purple bar.
    const i32 red = speed < Fast ? 255 : speed & Backwards ? 169 : 0, green = speed > Slow && speed <= Full ? 255 : 0, blue = speed > Full ? 255 : 0;
    drawMeter(x, y, 3, speed > Full ? MeterWidth : speed * 7 / 1200, rgb(red, green, blue));
}

void Hud_DrawReservesMeter(i32 x, i32 y, const Driver& racer) {
    constexpr i32 Full = 5 * TicksPerSecond;
    drawMeter(x, y, 3, std::clamp(racer.reserves * MeterWidth / Full, 0, MeterWidth), rgb(64, 160, 255));
}

namespace {
struct Dial {
    i32 x, y, radius;
    i32 reach = 2048;                              // angle between the two ends of the dial; 4096 is a full circle
    // Share 0 is the left end; from there the dial runs over the top, since y grows downwards. The
    // i32 product comes first and fits; multiplying it by `wide`, an i64, then happens in 64 bits,
    // where 32 would overflow.
    ScreenPoint at(i32 share, i32 length) const {  // `share`: 0 to 4096 along the dial; `length`: 256 at the edge
        constexpr i32 Edge = 4096 * 256;
        const SinCos turn = Math_SinCos(share * reach / 4096);
        const i64 wide = i64(16) * Widescreen_Factor2048() / 9;  // times 2048; in a 4:3 picture, a point is 9/16 as wide as it is high
        return {i16(x - turn.cosine * radius * length * wide / 2048 / Edge), i16(y - turn.sine * radius * length / Edge)};
    }
};
// The casts to u16 keep the sign bits of a negative x out of the half that holds y.
u32 word(ScreenPoint p) { return u32(u16(p.x)) | u32(u16(p.y)) << 16; }

// One flat piece of the ring between the shares `from` and `to`. The corners go outer pair, then
// inner pair, both in the same direction, because the GPU splits a quad into the triangles 0-1-2
// and 1-2-3.
void drawArc(const Dial& dial, i32 from, i32 to, i32 inner, u32 colour) {
    Prim_AddPolyF4(arena(), Game().textOtEntry, colour, word(dial.at(from, 256)), word(dial.at(to, 256)), word(dial.at(from, inner)), word(dial.at(to, inner)));
}
}  // namespace

void Hud_DrawSpeedometer(i32 x, i32 y, const Driver& racer) {
    constexpr i32 Whole = 4096, Fastest = 25600, Segments = 8, Inner = 190;
    const Dial dial{x, y, Game().playerCount > 2 ? 14 : 24};
    const i32 share = std::clamp(std::abs(i32(racer.speed)) * Whole / Fastest, 0, Whole);
    const ScreenPoint tip = dial.at(share, 230);
    // Two lines side by side make the needle twice as thick. They are added before the arcs and
    // thus lie over them.
    for (i32 i = 0; i < 2; ++i) Prim_AddLineF2(x + i, y, tip.x + i, tip.y, White, Game().textOtEntry, arena());
    for (i32 i = 0; i < Segments; ++i) {
        const i32 from = i * Whole / Segments, to = from + Whole / Segments;
        // A segment lights up as soon as the needle has passed its start, so at speed 0 all are
        // dark. Lit ones go from green at the left to red at the right.
        const u32 colour = from >= share ? rgb(56, 56, 64) : rgb(i * 255 / (Segments - 1), 255 - i * 200 / (Segments - 1), 32);
        drawArc(dial, from, to, Inner, colour);
    }
}

void Hud_DrawDriftRing(i32 x, i32 y, const Driver& racer) {
    constexpr i32 Whole = 4096, Segments = 16, Inner = 176, Unit = 32;
    const i32 charge = racer.slideCharge, most = racer.stats.slideChargeMax * Unit;
    if (!charge || !most) return;
    const Dial ring{x, y, Game().playerCount > 2 ? 8 : 14, Whole};
    // With 80 of 320 left, 4096 - 1024 = 3072 is filled, which colours 12 of the 16 segments.
    // Unlike the bar, the ring is not drawn at all without a charge.
    const i32 filled = std::clamp(Whole - charge * Whole / most, 0, Whole);
    const u32 colour = Hud_SlideColour(charge, most, racer.stats.slideSweetSpot * Unit, g_settings.slideMeterColours);
    for (i32 i = 0; i < Segments; ++i) drawArc(ring, i * Whole / Segments, (i + 1) * Whole / Segments, Inner, i * Whole / Segments < filled ? colour : Grey);
}
