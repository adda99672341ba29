// Reads the vertices of a model's frame. A vertex has three bytes, or is packed, usually as its difference from the vertex before; then a word for each vertex
// describes the packing.
#pragma once
#include "game/engine/formats/level_data.h"

struct PackedWord {
    struct Field {
        u8 shift, bits;
        // where the word holds two numbers for each coordinate; width: number of bits less one; base: number that is usually added to the coordinate
    } width[3], base[3];
    u8 baseShift[3];  // 1: the word leaves out the base's lowest bit, which is 0
};
struct FrameForm {
    bool heightLast;   // order of a vertex's bytes; true: x, z, y; false: x, y, z
    bool knowsPacked;  // false: packed frames can't be read
    PackedWord packed;
};
extern FrameForm g_frameForm;  // how the models of the disc that is played store their vertices

// Adds the next field and `base` to `value`. A field of 8 bits replaces `value`.
i32 Bits_ReadSigned(const u32* words, u32& cursor, i32 widthLess1, i32 base, i32& value);

class FrameReader {
public:
    FrameReader() = default;
    FrameReader(const ModelFrame& frame, const u32* packed, const FrameForm& form = g_frameForm);  // packed: a word for each vertex; null: not packed
    SVec3 next() {
        if (m_packed) unpack();
        const u8* const step = m_packed ? m_unpacked : m_steps;
        const SVec3 vertex = {i16(m_frame->origin[0] + step[0]), i16(m_frame->origin[1] + step[m_y]), i16(m_frame->origin[2] + step[3 - m_y])};
        if (!m_packed) m_steps += 3;
        return vertex;
    }
    // a coordinate of the packed vertex that was read last, not yet cut to a byte; coordinate: 0 to 2 in the file's order
    i32 sum(int coordinate) const { return m_sum[coordinate]; }

private:
    void unpack();
    const ModelFrame* m_frame;
    const FrameForm* m_form;
    const u8* m_steps;
    const u32* m_packed;
    u32 m_cursor;
    i32 m_sum[3], m_y;
    u8 m_unpacked[3];
};

u32 PackedFrame_Bytes(const u32* packed, u32 vertices, const PackedWord& word);  // bytes without the frame's header
