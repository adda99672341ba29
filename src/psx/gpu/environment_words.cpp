// Decodes the GPU's commands E0 to EF: settings for drawing.
#include "psx/gpu/gpu_state.h"
#include "psx/gpu/packet_words.h"
#include "psx/gpu/texture_page.h"

namespace {
// The values count up from E0, so `DrawMode` is E1 and `Mask` is E6. `apply` ignores E0 and E7 to
// EF.
enum Command : u32 { Nothing = 0xE0, DrawMode, TextureWindow, AreaStart, AreaEnd, Offset, Mask };

constexpr u32 field(u32 word, int low, int bits) { return word >> low & ((1u << bits) - 1); }
// The left shift moves the field's top bit to bit 31, and the right shift then copies the sign
// down. With 11 bits, 7FF becomes -1 and 3FF stays 1023.
constexpr i16 signedField(u32 word, int low, int bits) { return i16(i32(word << (32 - low - bits)) >> (32 - bits)); }
bool isEnvironment(u32 word) { return word >> 28 == 0xE; }

void apply(DrawEnv& environment, u8& maskSet, u32 word, bool withDisplayFlag) {
    i16(&clip)[4] = environment.clip;
    switch (word >> 24) {
    case DrawMode:
        environment.texturePage = u16(word & TexPage::EnvironmentBits);
        environment.dither = u8(field(word, 9, 1));
        if (withDisplayFlag) environment.drawToDisplay = u8(field(word, 10, 1));
        break;
    case TextureWindow:
        environment.texWindow[2] = i16(field(word, 0, 5));
        environment.texWindow[3] = i16(field(word, 5, 5));
        environment.texWindow[0] = i16(field(word, 10, 5));
        environment.texWindow[1] = i16(field(word, 15, 5));
        break;
    case AreaStart:
        clip[0] = i16(field(word, 0, 10));
        clip[1] = i16(field(word, 10, 10));
        break;
    case AreaEnd:
        // The word names the last pixel inside the area, so the size needs the start that is
        // already stored: start 0 and end 319 give a width of 320. `AreaStart` therefore has to
        // come before `AreaEnd`.
        clip[2] = i16(i32(field(word, 0, 10)) - clip[0] + 1);
        clip[3] = i16(i32(field(word, 10, 10)) - clip[1] + 1);
        break;
    case Offset:
        environment.offset[0] = signedField(word, 0, 11);
        environment.offset[1] = signedField(word, 11, 11);
        break;
    case Mask: maskSet = word & 1; break;
    }
}
}  // namespace

int Packet_Environment(const PacketWords& packet) {
    const u32 count = packet.tag[0] >> 24;
    // A draw mode changes `drawToDisplay` only if an area or offset command came before it in the
    // same packet.
    bool areaGiven = false;
    u32 used = 0;
    while (used < count && packet.has(used + 1)) {
        const u32 word = packet.tag[used + 1], command = word >> 24;
        // E0 counts only as the packet's last word; elsewhere it ends the decoding, and the words
        // before it keep their effect.
        if (!isEnvironment(word) || (command == Nothing && used + 1 != count)) break;
        apply(g_gpuState.draw, g_gpuState.maskSet, word, areaGiven);
        areaGiven |= command >= AreaStart && command <= Offset;
        ++used;
    }
    return int(used);
}

void Packet_EnvironmentWord(u32 word) { apply(g_gpuState.draw, g_gpuState.maskSet, word, false); }
