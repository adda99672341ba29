// A frame buffer whose packets a test can read, with fonts, for whatever draws boxes and texts.
#pragma once
#include "game/engine/picture/prims.h"
#include "game/engine/view/frame_buffers.h"
#include "psx/gpu/link_bridge.h"
#include "tests/support/fresh_game.h"

#include <algorithm>
#include <vector>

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
        entry = m_memory + Size / 4 - 8;
        std::fill_n(entry, 8, OtEnd);
        Game().textOtEntry = Game().drawBuffer->menuOtEntry = entry;
        auto* const icon = static_cast<IconEntry*>(AllocMem(sizeof(IconEntry)));
        *icon = {"icon", 0, {0, 0, 0x7800, 8, 0, 0x1F, 0, 8, 8, 8}};
        auto* const icons = static_cast<ConsolePtr<IconEntry>*>(AllocMem(94 * 4));
        std::fill_n(icons, 94, icon);
        auto* const group = static_cast<IconGroup*>(AllocMem(sizeof(IconGroup)));
        *group = {"font", 0, 94, icons};
        for (Ptr<IconGroup>& g : Game().iconGroups) g = group;
    }
    ~Paper() { PsxBridge_Reset(); }
    PrimArena& arena() { return Game().displayBuffers[0].primitives; }

    struct Shape {
        ScreenRect rect;
        bool translucent;
    };
    std::vector<Shape> rects() const { return shapes(0x28); }
    std::vector<Shape> glyphs() const { return shapes(0x3C); }
    void clear() { arena().cursor = m_memory; }

    u32* entry;

private:
    static constexpr i32 Size = 1 << 18;
    FreshLevel m_game;
    u32* m_memory;

    // Every packet stands behind the one before it. Plain rectangles have the corners one after the other, icons every third word.
    std::vector<Shape> shapes(u32 wanted) const {
        std::vector<Shape> out;
        for (const u32* at = m_memory; at < Game().displayBuffers[0].primitives.cursor.get(); at += 1 + (*at >> 24)) {
            const u32* const colour = at + (at[1] >> 24 == 0xE1 ? 3 : 1);
            const u32 code = *colour >> 24;
            if ((code & 0xFC) != wanted) continue;
            const int step = wanted == 0x28 ? 1 : 3;
            const u32 from = colour[1], to = colour[1 + 3 * step];
            out.push_back({{i16(from), i16(from >> 16), i16(i16(to) - i16(from)), i16(i16(to >> 16) - i16(from >> 16))}, (code & 2) != 0});
        }
        return out;
    }
};
inline bool operator==(const ScreenRect& a, const ScreenRect& b) { return a.x == b.x && a.y == b.y && a.width == b.width && a.height == b.height; }
