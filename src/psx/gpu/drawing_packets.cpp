// Decodes the GPU's commands 20 to 7F: polygons, lines and rectangles.
#include "psx/gpu/gpu_state.h"
#include "psx/gpu/packet_words.h"
#include "psx/gpu/texture_page.h"
#include "psx/gpu/vertex_setup.h"

#include <algorithm>
#include <array>

namespace {
// The same bits mean other things outside polygons: lines count their points with bits 2 and 3,
// and rectangles choose their size with bits 3 and 4.
enum CodeBit : u32 { Unmodulated = 1, SemiTransparent = 2, Textured = 4, FourCorners = 8, Gouraud = 16 };

RenderVertex* nextVertex() { return &g_batch.vertex[g_batch.vertexCount]; }
u32 codeOf(const PacketWords& packet) { return packet.tag[1] >> 24; }
u16 upperHalf(u32 word) { return u16(word >> 16); }

// The test for a texture in the drawn area reads the page from `g_gpuState.draw`, so callers store
// the primitive's page there first.
void beginSplit(u32 code) {
    const bool textured = code & Textured;
    Gpu_BeginSplit(code & SemiTransparent, textured, textured && Gpu_TexPageInRegion(g_gpuState.draw.texturePage));
}

struct Polygon {
    u32 corners, words;
    const u32 *xy[4], *uv[4];
    u32 rgb[4];
};

// The first colour word also holds the command.
Polygon readPolygon(const PacketWords& packet, u32 code) {
    Polygon p = {};
    p.corners = code & FourCorners ? 4 : 3;
    // One colour word, then one or two words for each corner, then a colour for each later corner
    // if shaded. Command 3C, a shaded textured quad, has 1 + 4 * 2 + 3 = 12 words.
    p.words = 1 + p.corners * (code & Textured ? 2 : 1) + (code & Gouraud ? p.corners - 1 : 0);
    // The pointers are still null here, and `Packet_Polygon` takes a null `xy[0]` as a packet that
    // can't be read.
    if (!packet.has(p.words)) return p;
    const u32* next = packet.tag + 1;
    for (u32 i = 0; i < p.corners; ++i) {
        p.rgb[i] = i == 0 || code & Gouraud ? *next++ : p.rgb[0];
        p.xy[i] = next++;
        if (code & Textured) p.uv[i] = next++;
    }
    // The colour word is read and counted even when neutral colour replaces it, or the following
    // words would shift.
    if ((code & Unmodulated) && !(code & Gouraud)) std::fill_n(p.rgb, 4, NeutralColour);
    return p;
}

// Bits 0 and 1 of the command don't matter here, so 24 to 27 all match.
bool isEmptyMarker(const Polygon& p, u32 code) {  // A flat-shaded textured triangle whose corners are all (-1, -1) isn't drawn.
    return (code & ~3u) == 0x24 && std::all_of(p.xy, p.xy + 3, [](const u32* xy) { return *xy == 0xFFFFFFFF; });
}

// Command 40 has two points, 48 three and 4C four; 44 gives 0.
constexpr int PointsOfLine[] = {2, 0, 3, 4};  // index: bits 2 and 3 of the command; 0 points: an unknown command

u16 cutPage(u16 page) { return TexPage::hasRecolour(page) ? page & 0x3FF : page & 0x3FFF; }
}  // namespace

int Packet_Polygon(const PacketWords& packet) {
    const u32 code = codeOf(packet);
    const Polygon p = readPolygon(packet, code);
    if (!p.xy[0]) return 0;
    if (isEmptyMarker(p, code)) return int(p.words);
    // The page comes with the second corner and stays in the state, where later textured
    // rectangles find it. The first corner's upper half goes to `Vertex_SetTexture` instead.
    if (code & Textured) g_gpuState.draw.texturePage = upperHalf(*p.uv[1]);
    beginSplit(code);

    RenderVertex* const v = nextVertex();
    const DrawEnv& environment = g_gpuState.draw;
    Vertex_SetPositions(v, {p.xy, p.corners}, code & Textured);
    if (code & Textured)
        Vertex_SetTexture(v, {p.uv, p.corners}, {environment.texturePage, upperHalf(*p.uv[0]), environment.dither != 0});
    else
        Vertex_SetUntextured(v, int(p.corners), environment.dither);
    Vertex_SetColours(v, {p.rgb, p.corners});
    if (p.corners == 4)
        Poly_CommitQuad(p.xy);
    else
        Poly_CommitTriangle(std::span<const u32* const, 3>(p.xy, 3));
    return int(p.words);
}

int Packet_Line(const PacketWords& packet) {
    const u32 code = codeOf(packet);
    const bool gouraud = code & Gouraud;
    const int points = PointsOfLine[code >> 2 & 3];
    // A flat line has 3 words for two points and 3 + 1 + 1 = 5 for three; a shaded line with two
    // points has 4.
    const u32 words = u32(gouraud ? 2 * points : points + 1) + (points > 2);  // with more than two points, one more word marks the line's end
    if (!points || !packet.has(words)) return 0;
    if (gouraud && points > 2) return int(words);  // the game draws no shaded lines with more than two points

    // The other bits are masked out because bit 2, part of the point count, would pass for
    // `Textured`.
    beginSplit(code & SemiTransparent);
    const u32* const word = packet.tag + 1;
    // Shaded lines hold pairs of colour and position; flat lines hold one colour and then the
    // positions.
    const auto endAt = [&](int i) {
        const u32 xy = gouraud ? word[2 * i + 1] : word[i + 1];
        return LineEnd{{i16(xy), i16(xy >> 16)}, gouraud ? word[2 * i] : word[0]};
    };
    // Neighbouring segments share a point, and each becomes its own quad. Three segments fill the
    // 18 vertices that `LargestPrimitive` reserves.
    for (int i = 0; i + 1 < points; ++i) {
        LineEnd a = endAt(i), b = endAt(i + 1);
        Line_OrderEndpoints(a, b);
        Vertex_SetLineQuad(nextVertex(), a, b);
        Vertex_CommitQuad();
    }
    return int(words);
}

int Packet_Rectangle(const PacketWords& packet) {
    constexpr i16 Sizes[] = {0, 1, 8, 16};  // index: bits 3 and 4 of the command; 0: the packet holds the size
    const u32 code = codeOf(packet);
    const i16 size = Sizes[code >> 3 & 3];
    // Command 64 has 2 + 1 + 1 = 4 words: colour, position, texture and size. The size is the last
    // word with or without a texture.
    const u32 words = 2 + (code & Textured ? 1 : 0) + (size ? 0 : 1);
    if ((code & Unmodulated) || (size == 1 && code & Textured) || !packet.has(words)) return 0;
    const u32* const word = packet.tag + 1;
    const ScreenSize box = size ? ScreenSize{size, size} : ScreenSize{i16(word[words - 1]), i16(word[words - 1] >> 16)};

    u16& page = g_gpuState.draw.texturePage;
    // A rectangle has no page of its own and uses the current one. `page` is a reference, so the
    // cut page also stays for later primitives.
    if (code & Textured) page = cutPage(page);
    beginSplit(code);
    RenderVertex* const v = nextVertex();
    Vertex_SetRectPositions(v, {i16(word[1]), i16(word[1] >> 16)}, box);
    if (code & Textured)
        Vertex_SetRectTexture(v, word[2], {page, upperHalf(word[2]), false}, box);
    else
        Vertex_SetUntextured(v, 4, false);
    Vertex_SetColours(v, std::array{word[0], word[0], word[0], word[0]});
    Vertex_CommitQuad();
    return int(words);
}
