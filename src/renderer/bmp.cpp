/*
 * Builds an uncompressed 24-bit BMP in memory, dropping alpha, and writes it in one go; returns
 * false if the writing fails.
 */
#include "renderer/bmp.h"

#include "core/files.h"

#include <cstring>

bool Bmp_WriteRgb(const char* path, const u8* rgba, int width, int height) {
    constexpr u32 headerBytes = 54, infoBytes = 40, planesAndBits = 1 | 24 << 16;
    // Rows are padded to a multiple of 4 bytes: 5 pixels take 15 bytes, stored as 16.
    const u32 rowBytes = (static_cast<u32>(width) * 3 + 3) & ~3u;
    const u32 fields[13] = {headerBytes + rowBytes * static_cast<u32>(height),
                            0,
                            headerBytes,
                            infoBytes,
                            static_cast<u32>(width),
                            static_cast<u32>(-height),  // negative: the file begins with the top row
                            planesAndBits};
    std::vector<u8> file(fields[0]);
    std::memcpy(file.data(), "BM", 2);
    // The 13 fields fill bytes 2 to 53, right up to the pixels; those not named stay 0.
    std::memcpy(file.data() + 2, fields, sizeof fields);
    u8* row = file.data() + headerBytes;
    for (int y = height - 1; y >= 0; --y, row += rowBytes) {
        const u8* from = rgba + static_cast<std::size_t>(y) * static_cast<std::size_t>(width) * 4;
        // BMP stores blue first, hence `2 - channel`.
        for (std::size_t x = 0; x < static_cast<std::size_t>(width); ++x)
            for (std::size_t channel = 0; channel < 3; ++channel) row[3 * x + channel] = from[4 * x + 2 - channel];
    }
    return File_WriteWhole(path, file) == FileError::None;
}
