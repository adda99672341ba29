// Reads a movie's pictures and sound from a loose file or from the disc.
#pragma once
#include "psx/disc/disc_image.h"
#include <vector>

struct MovieFrame {
    u32 number;
    int width, height;
    std::vector<u8> data;  // the coded picture, for `VideoFrame_Decode`
};

using MovieSound = void (*)(const u8* sector);  // `sector` has `disc_sector::StreamBytes` bytes.

struct MovieSectors {
    u32 sectorBytes, dataAt;
};

class MovieStream {
public:
    MovieStream() = default;
    struct Part {
        u32 first = 0, end = ~0u;  // sectors of the file; `end` is not included
    };
    MovieStream(FileHandle file, MovieSectors form, Part part) : m_file(std::move(file)), m_form(form), m_part(part) { rewind(); }
    MovieStream(DiscExtent file, bool asStream, Part part) : m_extent(file), m_asStream(asStream), m_part(part) { rewind(); }

    bool isOpen() const { return m_file || m_extent.size; }
    bool rewind();
    u32 sectorsRead() const { return m_sector - m_part.first; }
    bool readFrame(MovieFrame& frame, MovieSound hear = nullptr);  // skips incomplete frames; `hear` gets the sound on the way; false at the end

private:
    bool readSector(u8* sector);
    FileHandle m_file;
    MovieSectors m_form{};
    DiscExtent m_extent{};
    bool m_asStream = false;
    Part m_part;
    u32 m_sector = 0;
};

bool StreamFile_DetectLayout(std::FILE* file, MovieSectors* form);
