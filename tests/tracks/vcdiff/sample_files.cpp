/*
 * Makes random sources of three kinds, and targets that share enough with a source for a patch to
 * copy from it. All randomness comes from the caller's generator, so the files depend on its state
 * and on the order of the calls. Both functions that make targets need a source that isn't empty.
 */
#include "tests/tracks/vcdiff/sample_files.h"
#include <algorithm>

ByteString SampleFile_Noise(std::size_t size, std::mt19937& random) {
    ByteString file(size);
    for (u8& byte : file) byte = static_cast<u8>(random());
    return file;
}

static ByteString makeText(std::size_t size, std::mt19937& random) {
    static constexpr const char* Words[] = {"kart", "boost", "track ", "the ", "lap", " and", " of", "\n", "relic", "turn", "velocity ", "0123456789"};
    ByteString file;
    while (file.size() < size) {
        const std::string word = Words[random() % std::size(Words)];
        file.insert(file.end(), word.begin(), word.end());
    }
    // The last word may reach past the requested size, so it is cut off here.
    file.resize(size);
    return file;
}

// Sectors like those of a raw disc, 2,352 bytes each.
static ByteString makeDisc(std::size_t size, std::mt19937& random) {
    ByteString file(size);
    for (std::size_t i = 0; i < size; i++) {
        const std::size_t place = i % 2352;
        const std::size_t sector = i / 2352;
        // A sector has 12 bytes of a fixed pattern, 12 that depend on the sector's number, 2,048
        // of data and 280 of noise. The data of sectors 0, 3, 6 and so on is zero, which gives
        // long runs of one byte.
        if (place < 12)
            file[i] = place == 0 || place == 11 ? 0 : 0xFF;
        else if (place < 24)
            file[i] = static_cast<u8>(sector >> (place % 3 * 4));
        else if (place < 2072)
            file[i] = sector % 3 == 0 ? 0 : static_cast<u8>((place * sector) >> 4);
        else
            file[i] = static_cast<u8>(random());
    }
    return file;
}

ByteString SampleFile_Source(std::size_t size, std::mt19937& random) {
    switch (random() % 3) {
    case 0: return SampleFile_Noise(size, random);
    case 1: return makeText(size, random);
    default: return makeDisc(size, random);
    }
}

ByteString SampleFile_Edited(const ByteString& source, std::mt19937& random) {
    ByteString target;
    std::size_t place = 0;
    while (place < source.size()) {
        const std::size_t piece = 4 + random() % (random() % 3 == 0 ? 3000 : 20);
        // One piece in four comes from a random place instead of the current one, so the patch
        // must also copy out of order.
        const std::size_t from = random() % 4 == 0 ? random() % source.size() : place;
        const std::size_t size = std::min(piece, source.size() - from);
        const auto first = source.begin() + static_cast<std::ptrdiff_t>(from);
        target.insert(target.end(), first, first + static_cast<std::ptrdiff_t>(size));
        if (random() % 8 == 0) target.insert(target.end(), 4 + random() % 300, static_cast<u8>(random()));
        for (unsigned added = random() % 5; added > 0; added--) target.push_back(static_cast<u8>(random()));
        // The place moves on by the whole piece even if the bytes came from elsewhere or were cut
        // short at the end. The part of the source that was passed over may then be absent from
        // the target.
        place += piece;
    }
    return target;
}

ByteString SampleFile_Phrases(const ByteString& source, std::mt19937& random) {
    std::size_t phrases[12];
    for (std::size_t& phrase : phrases) phrase = random() % source.size();
    ByteString target;
    for (int count = 0; count < 300; count++) {
        const std::size_t from = phrases[random() % std::size(phrases)];
        // Lengths of 4 to 18 are those that COPY opcodes of the default VCDIFF table hold
        // themselves, and its paired opcodes join a short COPY with an ADD of up to 4 bytes. Such
        // targets give the encoder chances to use rare opcodes.
        const std::size_t size = std::min<std::size_t>(random() % 2 ? 4 : 4 + random() % 15, source.size() - from);
        const auto first = source.begin() + static_cast<std::ptrdiff_t>(from);
        target.insert(target.end(), first, first + static_cast<std::ptrdiff_t>(size));
        for (unsigned added = random() % 5; added > 0; added--) target.push_back(static_cast<u8>(random()));
    }
    return target;
}
