/*
 * Splits a texture file into rectangles of video memory with their pixels. The file is either one
 * bare image or, after a marker word, a list of sized entries. The pixels are views into `file`,
 * so its bytes must outlive the returned images.
 */
#include "tracks/runtime/vrm_file.h"

#include "core/file_words.h"
#include "core/refusal.h"

#include <cstring>

static VrmImage imageOf(Bytes file) {
    Refuse_If(file.size() < sizeof(VramImage), "VRM header truncated");
    VramImage place;
    std::memcpy(&place, file.data(), sizeof place);
    const bool isInside = place.width && place.height && place.x + place.width <= VramWidth && place.y + place.height <= VramHeight;
    Refuse_If(!isInside, "VRM rectangle invalid");
    // Each word takes two bytes, so a 64 by 32 rectangle needs exactly 4096 bytes after the
    // header.
    Refuse_If(file.size() != sizeof place + 2 * place.width * place.height, "VRM pixel size invalid");
    return {place, file.subspan(sizeof place)};
}

std::vector<VrmImage> VrmFile_Images(Bytes file) {
    Refuse_If(file.size() < 4, "VRM too small");
    if (wordAt(file, 0) != VramImageList) return {imageOf(file)};
    std::vector<VrmImage> images;
    // `at` never passes the end, as each entry's size is checked before it's added, so the
    // unsigned subtraction can't wrap.
    for (std::size_t at = 4; file.size() - at >= 4;) {
        const u32 size = wordAt(file, at);
        at += 4;
        if (size == 0) {
            Refuse_If(at != file.size(), "packed VRM trailing bytes");
            return images;
        }
        Refuse_If(size < sizeof(VramImage) || size > file.size() - at, "packed VRM entry outside the file");
        images.push_back(imageOf(file.subspan(at, size)));
        at += size;
    }
    throw Refusal("packed VRM missing terminator");
}
