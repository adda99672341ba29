#include "renderer/bmp.h"

#include <cstdio>
#include <cstring>
#include <vector>

bool Bmp_WriteRgb(const char* path, const u8* rgba, int width, int height) {
    std::FILE* file = std::fopen(path, "wb");
    if (!file) return false;
    constexpr u32 headerBytes = 54, infoBytes = 40, planesAndBits = 1 | 24 << 16;
    const u32 rowBytes = (static_cast<u32>(width) * 3 + 3) & ~3u;
    const u32 fields[13] = {headerBytes + rowBytes * static_cast<u32>(height),
                            0,
                            headerBytes,
                            infoBytes,
                            static_cast<u32>(width),
                            static_cast<u32>(-height),  // negative: the file's first row is the highest
                            planesAndBits};
    u8 header[headerBytes] = {'B', 'M'};
    std::memcpy(header + 2, fields, sizeof fields);
    std::fwrite(header, 1, sizeof header, file);

    std::vector<u8> row(rowBytes);
    for (int y = height - 1; y >= 0; --y) {
        const u8* from = rgba + static_cast<std::size_t>(y) * static_cast<std::size_t>(width) * 4;
        for (std::size_t x = 0; x < static_cast<std::size_t>(width); ++x)
            for (std::size_t channel = 0; channel < 3; ++channel) row[3 * x + channel] = from[4 * x + 2 - channel];
        std::fwrite(row.data(), 1, rowBytes, file);
    }
    const bool isWritten = !std::ferror(file);
    return std::fclose(file) == 0 && isWritten;
}
