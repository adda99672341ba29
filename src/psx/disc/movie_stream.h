// Reads a movie's pictures and sound from a loose file, a file on the disc, or a part of either.
#pragma once
#include "psx/disc/disc_image.h"
#include <vector>

struct MovieFrame {
    u32 number;
    int width, height;
    std::vector<u8> data;  // the coded picture, for VideoFrame_Decode
};

using MovieSound = void (*)(const u8* sector);  // called for each sector with sound; `sector` has `disc_sector::StreamBytes` bytes

struct MovieSectors {  // size of a stored sector, and the offset of its data
    u32 sectorBytes, dataAt;
};

class MovieStream {
public:
    MovieStream() = default;
    struct Part {
        u32 first = 0, end = ~0u;  // the sectors of the file that belong to the movie, without `end` itself
    };
    MovieStream(FileHandle file, MovieSectors form, Part part) : m_file(std::move(file)), m_form(form), m_part(part) { rewind(); }
    MovieStream(DiscExtent file, bool asStream, Part part) : m_extent(file), m_asStream(asStream), m_part(part) { rewind(); }

    bool isOpen() const { return m_file || m_extent.size; }
    bool rewind();
    bool readFrame(MovieFrame& frame, MovieSound hear = nullptr);  // reads the next complete frame; `hear` gets the sound on the way; false at the end

private:
    bool readSector(u8* sector);
    FileHandle m_file;
    MovieSectors m_form{};
    DiscExtent m_extent{};
    bool m_asStream = false;
    Part m_part;
    u32 m_sector = 0;
};

// Finds out how the file's sectors are stored. False if the first 64 sectors have no picture in any known layout.
bool StreamFile_DetectLayout(std::FILE* file, MovieSectors* form);
