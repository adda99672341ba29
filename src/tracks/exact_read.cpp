/*
 * Loads a file of limited size into memory with a single read, and throws if its size is out of
 * bounds or changes meanwhile.
 */
#include "tracks/exact_read.h"

#include "core/refusal.h"

#include <memory>

std::vector<u8> File_ReadExactly(std::FILE* opened, u64 most) {
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(opened, std::fclose);
    std::setvbuf(opened, nullptr, _IONBF, 0);  // unbuffered, since the whole file is read in one piece
    const long size = std::fseek(opened, 0, SEEK_END) == 0 ? std::ftell(opened) : -1;
    Refuse_If(size < 1 || static_cast<u64>(size) > most, "Package file size outside bounds");
    std::rewind(opened);
    std::vector<u8> data(static_cast<std::size_t>(size));
    Refuse_If(std::fread(data.data(), 1, data.size(), opened) != data.size(), "Package file short read");
    // Reading exactly the measured size doesn't reach the end of the file, so only one more read
    // can show that nothing was appended.
    Refuse_If(std::fgetc(opened) != EOF || std::ferror(opened), "Package file grew during read");
    return data;
}
