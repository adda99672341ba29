/*
 * Decodes a frame's packed vertices one after another: each call of `unpack` takes one packing
 * word and three signed fields from the bit stream. The cursor and the sums carry over from vertex
 * to vertex, so vertices must be read in order. `PackedFrame_Bytes` measures such a stream without
 * decoding it.
 */
#include "game/engine/formats/frame_reader.h"

FrameForm g_frameForm = {false, false, {}};

i32 Bits_ReadSigned(const u32* words, u32& cursor, i32 widthLess1, i32 base, i32& value) {
    constexpr i32 Absolute = 7;
    const u32 width = u32(widthLess1) + 1, at = cursor & 31;
    // The second word is read just when the field crosses into it, so a field that ends with the
    // frame's last word reads nothing behind it: bit 30 with width 5 needs it, bit 27 with width 5
    // doesn't.
    const u64 both = u64(words[cursor / 32]) << 32 | (at + width > 32 ? words[cursor / 32 + 1] : 0);
    const i32 field = i32(i64(both << at) >> (64 - width));
    cursor += width;
    return value = widthLess1 == Absolute ? field : field + base + value;
}

static u32 fieldOf(u32 word, PackedWord::Field field) { return word >> field.shift & ((1u << field.bits) - 1); }
static i32 signedFieldOf(u32 word, PackedWord::Field field) { return i32(word << (32 - field.shift - field.bits)) >> (32 - field.bits); }

FrameReader::FrameReader(const ModelFrame& frame, const u32* packed, const FrameForm& form)
    : m_frame(&frame), m_form(&form), m_steps(reinterpret_cast<const u8*>(&frame) + frame.verticesAt), m_packed(packed), m_cursor(0), m_sum{},
      m_y(form.heightLast ? 2 : 1) {}

void FrameReader::unpack() {
    const PackedWord& form = m_form->packed;
    const u32 word = *m_packed++;
    for (int i = 0; i < 3; ++i) {
        const i32 base = signedFieldOf(word, form.base[i]) * (1 << form.baseShift[i]);
        m_unpacked[i] = u8(Bits_ReadSigned(reinterpret_cast<const u32*>(m_steps), m_cursor, i32(fieldOf(word, form.width[i])), base, m_sum[i]));
    }
}

u32 PackedFrame_Bytes(const u32* packed, u32 vertices, const PackedWord& word) {
    u32 bits = 0;
    for (u32 i = 0; i < vertices; ++i)
        for (const PackedWord::Field& width : word.width) bits += fieldOf(packed[i], width) + 1;
    // Rounds up to whole words: 33 bits take 8 bytes.
    return (bits + 31) / 32 * 4;
}
