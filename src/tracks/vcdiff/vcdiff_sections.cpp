// The three sections of a window, which may arrive in several pieces.
#include "tracks/vcdiff/vcdiff_window.h"
#include <algorithm>
#include <cstring>

static constexpr u64 BufferStep = 16384;

// Rounds up to whole steps: 20000 bytes take 2 steps, so the capacity becomes 32768. The old
// memory is released first, and `buffer` is emptied before the allocation, so a failure leaves no
// pointer to freed memory.
Xd3Status Vcdiff_Reserve(VcdiffDecoder& decoder, VcdiffBuffer& buffer, u64 size) {
    if (size <= buffer.capacity) return XD3_OK;
    if (buffer.bytes) decoder.free(decoder.opaque, buffer.bytes);
    buffer = {};
    const u64 steps = size / BufferStep + (size % BufferStep != 0);
    buffer.bytes = static_cast<u8*>(decoder.allocate(decoder.opaque, steps, BufferStep));
    if (!buffer.bytes) return Vcdiff_Fail(decoder, XD3_NO_MEMORY, "out of memory");
    buffer.capacity = steps * BufferStep;
    return XD3_OK;
}

// Numbers come in digits of 7 bits, the highest first, and a set top bit announces another digit:
// 0x82 0x2C gives 2 * 128 + 44 = 300. The section is complete by now, so running out of bytes is
// an error and not a request for input.
Xd3Status Vcdiff_ReadInteger(VcdiffDecoder& decoder, VcdiffSection& section, u64& value) {
    value = 0;
    while (section.cursor != section.end) {
        const u8 byte = *section.cursor++;
        if (!Vcdiff_AddDigit(value, byte)) return Vcdiff_Fail(decoder, XD3_INVALID_INPUT, "overflow in read_intger");  // tests expect this misspelled message
        if (!(byte & 0x80)) return XD3_OK;
    }
    return Vcdiff_Fail(decoder, XD3_INVALID_INPUT, "end-of-input in read_integer");
}

static void takeInput(VcdiffDecoder& d, VcdiffSection& section, u64 count) {
    d.input += count;
    d.inputCount -= count;
    d.sectionBytesRead += count;
    section.gatheredBytes += count;
}

// Runs again for each new piece. `Vcdiff_Reserve` then finds enough capacity and keeps the bytes
// gathered before.
static Xd3Status gather(VcdiffDecoder& d, VcdiffSection& section) {
    if (const Xd3Status status = Vcdiff_Reserve(d, section.gathered, section.size)) return status;
    const u64 count = std::min(d.inputCount, section.size - section.gatheredBytes);
    // An empty section may have no buffer, and `memcpy` must not get a null pointer even for 0
    // bytes.
    if (count) std::memcpy(section.gathered.bytes + section.gatheredBytes, d.input, count);
    takeInput(d, section, count);
    if (section.gatheredBytes < section.size) return Vcdiff_NeedInput(d);
    section.cursor = section.gathered.bytes;
    return XD3_OK;
}

Xd3Status Vcdiff_ReadSection(VcdiffDecoder& decoder, VcdiffSectionKind kind) {
    u64 all = 0;
    for (const VcdiffSection& section : decoder.sections) {
        all += section.size;
        // An unsigned sum that has wrapped is smaller than the number just added.
        if (all < section.size) return Vcdiff_Fail(decoder, XD3_INTERNAL, "decoder section size overflow");
    }
    if (all > Vcdiff_MostSectionBytes(decoder.targetLength)) return Vcdiff_Fail(decoder, XD3_INVALID_INPUT, "sections larger than their window");
    VcdiffSection& section = decoder.sections[kind];
    // The section can stay in the input only if none of it has been gathered and the window needs
    // no further XD3_INPUT, after which the caller may drop the bytes. With sections of 100, 20
    // and 10 bytes and the first one read, 30 bytes must be there.
    if (section.gatheredBytes == 0 && decoder.inputCount >= all - decoder.sectionBytesRead) {
        section.cursor = decoder.input;
        takeInput(decoder, section, section.size);
    } else if (const Xd3Status status = gather(decoder, section)) {
        return status;
    }
    section.end = section.cursor + section.size;
    return decoder.deltaIndicator & 1 << kind ? Vcdiff_DecodeSecondarySection(decoder, section) : XD3_OK;
}

Xd3Status Vcdiff_DecodeSecondarySection(VcdiffDecoder& decoder, VcdiffSection& section) {
    const VcdiffSecondaryCoder& coder = *decoder.secondaryCoder;
    if (!section.secondary) section.secondary = coder.create(decoder);
    if (!section.secondary) return Vcdiff_Fail(decoder, XD3_INVALID, "error initializing secondary stream");
    if (const Xd3Status status = coder.init(decoder, section.secondary)) return status;

    u64 size;
    if (const Xd3Status status = Vcdiff_ReadInteger(decoder, section, size)) return status;
    u64 expanded = 0;
    // Counts what the window's other sections have expanded to, since they share one limit. A
    // target of 1000 bytes allows 67536, so 60000 for the data leave 7536.
    for (const VcdiffSection& other : decoder.sections)
        if (other.isExpanded) expanded += static_cast<u64>(other.end - other.cursor);
    if (size == 0 || size > Vcdiff_MostSectionBytes(decoder.targetLength) - expanded)
        return Vcdiff_Fail(decoder, XD3_INVALID_INPUT, "secondary decoder invalid output size");
    if (const Xd3Status status = Vcdiff_Reserve(decoder, section.expanded, size)) return status;

    u8* output = section.expanded.bytes;
    u8* const outputEnd = output + size;
    if (const Xd3Status status = coder.decode(decoder, section.secondary, section.cursor, section.end, output, outputEnd)) return status;
    // The coder moves `cursor` and `output`, and both must stop exactly at their ends.
    if (section.cursor != section.end) return Vcdiff_Fail(decoder, XD3_INTERNAL, "secondary decoder finished with unused input");
    if (output != outputEnd) return Vcdiff_Fail(decoder, XD3_INTERNAL, "secondary decoder short output");

    section.cursor = section.expanded.bytes;
    section.end = outputEnd;
    section.isExpanded = true;
    return XD3_OK;
}
