// Collects what the game draws, so that tests can read texts and boxes from the drawing packets.
#pragma once
#include "game/engine/formats/glyph_search.h"
#include "game/engine/picture/prims.h"
#include "game/engine/view/frame_buffers.h"
#include "psx/gpu/link_bridge.h"
#include "tests/support/fresh_game.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <utility>
#include <vector>

// Game code draws into one block of memory, and the reading methods walk this block from its start
// to the arena's cursor. They therefore return boxes and letters in the order in which they were
// built, not in the order in which the ordering table links them. Call `clear` between two
// drawings to read only the second.
class Paper {
public:
    Paper() {
        PsxBridge_Reset();
        m_memory = static_cast<u32*>(AllocMem(Size));
        Game().drawBuffer = &Game().displayBuffers[0];
        PrimBuffer_Set(arena(), m_memory, Size);
        const i16 screen[4] = {0, 0, 512, 216};
        std::copy(screen, screen + 4, Game().drawBuffer->draw.clip);
        PsxBridge_RegisterRange("packets", m_memory, Size);
        // The last 8 of the block's 65,536 words are the entries of the ordering table. Each
        // starts as an end mark, so that a chain of packets has an end from the beginning.
        entry = m_memory + Size / 4 - 8;
        std::fill_n(entry, 8, OtEnd);
        Game().textOtEntry = Game().drawBuffer->menuOtEntry = entry;
        auto* const icons = static_cast<ConsolePtr<IconEntry>*>(AllocMem(Letters * 4));
        for (u8 i = 0; i < Letters; ++i) {  // each letter begins at a different column of the texture, by which `text` finds the letter
            auto* const icon = static_cast<IconEntry*>(AllocMem(sizeof(IconEntry)));
            *icon = {"icon", 0, {i, 0, 0x7800, u8(i + 8), 0, 0x1F, i, 8, u8(i + 8), 8}};
            icons[i] = icon;
        }
        auto* const group = static_cast<IconGroup*>(AllocMem(sizeof(IconGroup)));
        *group = {"font", 0, Letters, icons};
        // All groups share this one font, so `text` can read the letters whichever group the
        // drawing code takes.
        for (Ptr<IconGroup>& g : Game().iconGroups) g = group;
    }
    // The glyph table and the bridge are global and outlive this object, so they must not keep
    // this test's state.
    ~Paper() {
        g_glyphs = m_discGlyphs;
        PsxBridge_Reset();
    }
    PrimArena& arena() { return Game().displayBuffers[0].primitives; }

    struct Shape {
        ScreenRect rect;
        bool translucent;
    };
    std::vector<Shape> rects() const { return shapes(Plain); }
    std::vector<Shape> glyphs() const { return shapes(Glyph); }
    std::string text() const {
        std::string out;
        eachPacket(Glyph, [&out](const u32* colour) {
            const auto& icons = g_glyphs.icon[0];
            // The low byte of this word is the texture column, which equals the number of the
            // letter's icon. The search uses the glyph table backwards, from icon to character,
            // and begins at the space.
            const auto* const letter = std::find(std::begin(icons) + ' ', std::end(icons), u8(colour[2]));
            out += char(letter - std::begin(icons));
        });
        return out;
    }
    void clear() { arena().cursor = m_memory; }

    u32* entry;

private:
    static constexpr i32 Size = 1 << 18;
    static inline const GlyphTable InOrder = g_glyphs;  // before any disc was read

    FreshLevel m_game;
    u32* m_memory;
    GlyphTable m_discGlyphs = std::exchange(g_glyphs, InOrder);

    static constexpr u8 Letters = 94;
    static constexpr u32 Plain = 0x28, Glyph = 0x3C;

    template <class Take> void eachPacket(u32 wanted, Take take) const {
        for (const u32* at = m_memory; at < Game().displayBuffers[0].primitives.cursor.get(); at += 1 + (*at >> 24)) {
            // A packet can begin with a drawing mode command (0xE1), and then its colour word
            // comes two words later. The mask 0xFC ignores the two lowest bits of the command, so
            // 0x2A, a translucent box, also counts as 0x28.
            const u32* const colour = at + (at[1] >> 24 == 0xE1 ? 3 : 1);
            if ((*colour >> 24 & 0xFC) == wanted) take(colour);
        }
    }
    // Returns all boxes (`Plain`) or all letters (`Glyph`). Boxes have their corners in consecutive words, letters in every third word.
    std::vector<Shape> shapes(u32 wanted) const {
        std::vector<Shape> out;
        eachPacket(wanted, [&](const u32* colour) {
            // The low half of a corner is x, the high half y. For example, the corners 0x00100020
            // and 0x00180028 give a box at x 32, y 16 with a width and height of 8.
            const u32 from = colour[1], to = colour[wanted == Plain ? 4 : 10];
            out.push_back({{i16(from), i16(from >> 16), i16(i16(to) - i16(from)), i16(i16(to >> 16) - i16(from >> 16))}, (*colour >> 24 & 2) != 0});
        });
        return out;
    }
};
inline bool operator==(const ScreenRect& a, const ScreenRect& b) { return a.x == b.x && a.y == b.y && a.width == b.width && a.height == b.height; }
