// Files of tagged chunks with checksums, for quick states and the checkpoints of replays.
#pragma once
#include "core/digest.h"
#include <cstdio>
#include <string>
#include <vector>

struct ChunkInfo {
    u32 tag, value;      // numbers that the writer may choose; for a checkpoint its number and its frame
    u32 offset, length;  // position and size of the payload
    u32 hash;            // FNV-1a of the payload
};

class ChunkFileWriter {
public:
    ChunkFileWriter() = default;
    ChunkFileWriter(const ChunkFileWriter&) = delete;
    ChunkFileWriter& operator=(const ChunkFileWriter&) = delete;
    ~ChunkFileWriter() { close(); }

    bool create(const std::string& path);
    bool append(Bytes payload, u32 tag, u32 value, ChunkInfo* info = nullptr);  // a chunk that could only be written in part is cut off again
    bool close(bool commits = false);  // false: the file may be incomplete. commits: waits until the data is on the disk
    bool isOpen() const { return m_file; }

private:
    bool writeHeader();
    std::FILE* m_file = nullptr;
    u32 m_count = 0;
    std::string m_path;
};

// replaces an old file completely or not at all
bool ChunkFile_WriteSingle(const std::string& path, Bytes payload, u32 tag, u32 value);

// lists the chunks and checks the whole file; fails if there are more than `most` chunks
bool ChunkFile_ReadIndex(const std::string& path, std::vector<ChunkInfo>& chunks, std::size_t most);
// for files with a single chunk, exactly as long as `payload`
bool ChunkFile_ReadFile(const std::string& path, std::span<u8> payload, ChunkInfo* info = nullptr);
// the first chunk with this tag must be exactly as long as `payload`
bool ChunkFile_ReadChunk(const std::string& path, u32 tag, std::span<u8> payload, ChunkInfo* info = nullptr);
