// Copies disc images and single files of a disc.
#include "core/files.h"
#include "core/log.h"
#include "psx/disc/disc.h"

#include <algorithm>

// The number of the `DiscCopy` value is the index, so the texts must keep the order of the enum:
// `CannotRead` is 4 and picks the fifth text. A new value needs its text at the same position.
const char* Disc_CopyText(DiscCopy result) {
    static constexpr const char* Texts[] = {"ok",
                                            "invalid destination",
                                            "cannot open the selected disc image",
                                            "cannot create a temporary file beside the destination",
                                            "cannot read the selected disc image",
                                            "cannot write the temporary file",
                                            "cannot flush the copied image to disk",
                                            "cannot finish the temporary file",
                                            "the copied file is not a valid disc image",
                                            "cannot replace the file in the game folder"};
    return Texts[int(result)];
}

static DiscCopy copyPieces(std::FILE* from, std::FILE* to) {
    std::vector<u8> piece(64 << 10);
    while (const std::size_t count = std::fread(piece.data(), 1, piece.size(), from))
        if (std::fwrite(piece.data(), 1, count, to) != count) return DiscCopy::CannotWrite;
    // `fread` returns 0 both at the end and after an error, so only this test tells a complete
    // copy from a broken one.
    if (std::ferror(from)) return DiscCopy::CannotRead;
    return Plat_Commit(to) ? DiscCopy::Ok : DiscCopy::CannotFlush;
}

// The copy is checked under its temporary name, so a bad one never replaces a good file at the
// destination.
static DiscCopy putInPlace(const std::string& temporary, const std::string& destination) {
    if (!Disc_IsValidImage(temporary)) return DiscCopy::NotValid;
    return Plat_Replace(temporary, destination) ? DiscCopy::Ok : DiscCopy::CannotReplace;
}

DiscCopy Disc_CopyFile(const std::string& source, const std::string& destination) {
    if (source.empty() || destination.empty()) return DiscCopy::BadDestination;
    const FileHandle from(Plat_OpenLinked(source));
    if (!from) return DiscCopy::CannotOpen;
    // A small sparse file can claim a huge length, and its copy could fill the disk.
    if (File_Size(source) > u64(disc_sector::Limit) * disc_sector::RawBytes) return DiscCopy::NotValid;
    // Has to come before the new temporary file is created, or it could remove that one too.
    File_RemoveTemps(destination);  // an interrupted copy may have left hundreds of megabytes
    std::string temporary;
    std::FILE* to = File_CreateTempUnique(destination, temporary);
    if (!to) return DiscCopy::NoTemporary;
    DiscCopy result = copyPieces(from.get(), to);
    // The file is closed whatever happened before. Closing can still report a failed write, but an
    // earlier error keeps priority.
    if (std::fclose(to) != 0 && result == DiscCopy::Ok) result = DiscCopy::CannotFinish;
    // Only after closing, when no data is left in the stream's buffer, can the check read the
    // whole copy.
    if (result == DiscCopy::Ok) result = putInPlace(temporary, destination);
    // After success there is nothing to remove, because the temporary file has become the
    // destination.
    if (result != DiscCopy::Ok) Plat_Remove(temporary);
    return result;
}

bool Disc_CopyIntoGameFolder(const std::string& source, const std::string& destination) {
    const DiscCopy copied = Disc_CopyFile(source, destination);
    if (copied != DiscCopy::Ok) {
        NativeLog_PrintError("[VEK Native] disc copy failed: %s\n", Disc_CopyText(copied));
        return false;
    }
    // The check inside the copy didn't keep the image. This one opens it under its final path and
    // makes it the current disc.
    if (Disc_ValidateImage(destination, true) == DiscCheck::Valid) return true;
    NativeLog_PrintError("[VEK Native] copied disc did not validate: %s\n", Disc_LastMessage().c_str());
    return false;
}

static bool writeSectors(const DiscImage& disc, DiscExtent file, bool rawSectors, std::FILE* out) {
    u8 data[disc_sector::RawBytes];
    // `left` counts data bytes in both modes. A file of 5000 bytes takes 2048 + 2048 + 904, so
    // three sectors; raw output is then 3 * 2352 = 7056 bytes. A size of 0 writes nothing and
    // succeeds.
    for (u32 i = 0, left = file.size; left; ++i) {
        const u32 here = std::min(left, disc_sector::DataBytes);
        if (file.sector >= disc_sector::Limit || !(rawSectors ? Disc_ReadRawSector : Disc_ReadUserData)(file.sector + i, data, disc)) return false;
        const std::size_t bytes = rawSectors ? disc_sector::RawBytes : here;
        if (std::fwrite(data, 1, bytes, out) != bytes) return false;
        left -= here;
    }
    return true;
}

bool Disc_ExtractFile(const DiscImage& disc, DiscExtent file, bool rawSectors, const std::string& target) {
    const std::string part = target + ".part";
    // Removes what an interrupted run may have left, as the next call is meant to create a new
    // file.
    Plat_Remove(part);
    std::FILE* out = Plat_CreateNew(part);
    if (!out) return false;
    bool written = writeSectors(disc, file, rawSectors, out) && Plat_Commit(out);
    // `&=` makes sure that the file is closed even if writing failed; `&&` would skip the call.
    written &= std::fclose(out) == 0;
    // The target is touched only here, once the part file is complete; after any failure just the
    // part file is removed.
    if (written && Plat_Replace(part, target)) return true;
    Plat_Remove(part);
    return false;
}
