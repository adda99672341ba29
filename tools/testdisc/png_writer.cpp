/*
 * Builds a whole PNG in memory: each row is serialised behind a filter byte, the rows are deflated
 * as one zlib stream, and the result is wrapped in chunks after the signature. Everything is
 * appended, so the order of calls is the order of bytes in the file.
 */
#include "png_writer.h"
#include <cstring>
#include <stdexcept>
#include <string_view>
#include <zlib.h>

namespace {
void addBig(std::vector<u8>& out, u32 value) {
    for (int shift = 24; shift >= 0; shift -= 8) out.push_back(u8(value >> shift));
}
void addChunk(std::vector<u8>& out, std::string_view type, std::span<const u8> data) {
    // The length leaves out the type, but the checksum covers type and data, so `start` is taken
    // only after the length is written.
    addBig(out, u32(data.size()));
    const std::size_t start = out.size();
    out.insert(out.end(), type.begin(), type.end());
    out.insert(out.end(), data.begin(), data.end());
    addBig(out, u32(crc32(0, out.data() + start, uInt(out.size() - start))));
}
}  // namespace

std::vector<u8> Png_Encode(std::span<const u32> texels, u32 width, u32 height) {
    if (!width || !height || texels.size() != std::size_t(width) * height) throw std::invalid_argument("Png_Encode: the size does not fit the texels");
    std::vector<u8> rows;
    rows.reserve((std::size_t(width) * 4 + 1) * height);
    for (u32 y = 0; y < height; ++y) {
        rows.push_back(0);  // the row's filter: none
        // Lowest byte first turns 0xAABBGGRR into R, G, B, A.
        for (u32 texel : texels.subspan(std::size_t(y) * width, width))
            for (int shift = 0; shift < 32; shift += 8) rows.push_back(u8(texel >> shift));
    }
    uLongf packedSize = compressBound(uLong(rows.size()));
    std::vector<u8> packed(packedSize);
    if (compress2(packed.data(), &packedSize, rows.data(), uLong(rows.size()), 6) != Z_OK) throw std::runtime_error("Png_Encode: zlib refused");
    // `compress2` has replaced the worst-case bound with the real size; the unused tail must not
    // enter the chunk.
    packed.resize(packedSize);

    std::vector<u8> header;
    addBig(header, width);
    addBig(header, height);
    header.insert(header.end(), {8, 6, 0, 0, 0});  // 8 bits a channel, colour with alpha; the zeros: usual compression and filters, not interlaced
    std::vector<u8> out{0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
    addChunk(out, "IHDR", header);
    addChunk(out, "IDAT", packed);
    addChunk(out, "IEND", {});
    return out;
}
