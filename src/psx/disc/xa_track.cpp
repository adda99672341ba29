/*
 * Finds a music or voice track and gathers its sectors. `Xa_LookupTrack` gets the entry from a
 * manifest, `Xa_FormatPath` turns it into a file name, `XaFile_Open` opens that file, and
 * `Xa_CollectChannel` picks out the sectors of the track's channel. The language in `XaTrackFile`
 * ties the entry to the folder it belongs to. Sector size and data offset in `XaFileSource` hide
 * whether the data come from a loose file or the disc.
 */
#include "psx/disc/xa_track.h"

#include "core/files.h"
#include "core/job.h"
#include "psx/disc/assets.h"
#include "psx/disc/iso9660.h"
#include "psx/disc/voices.h"
#include "psx/spu/xa_stream.h"

#include <algorithm>

static constexpr i32 Categories = 3;

bool Xa_LookupTrack(i32 category, i32 index, XaTrackFile& out) {
    if (category < 0 || category >= Categories || index < 0) return false;
    i32 mapped = index;
    out.language = Voices_MapTrack(category, index, &mapped);
    if (out.language && Xnf_LookupEntry(Voices_ManifestName(out.language), u32(category), u32(mapped), &out.entry)) return true;
    // The imported list may lack the track or give it no length. The language must be cleared
    // then, or the path would lead to the imported folder with an entry of the game's own list.
    out.language = nullptr;
    return Xnf_LookupEntry("XA/ENG.XNF", u32(category), u32(index), &out.entry);
}

// Category 2 and file 5 give "XA/VOICES/FRN/GAME/S05.XA" with the language "FRN", and
// "XA/ENG/GAME/S05.XA" without one. Category 0 has no imported folder and uses its own in both
// cases.
std::string Xa_FormatPath(i32 category, const XaTrackFile& track) {
    static constexpr const char *Own[Categories] = {"XA/MUSIC", "XA/ENG/EXTRA", "XA/ENG/GAME"}, *Imported[Categories] = {nullptr, "EXTRA", "GAME"};
    if (category < 0 || category >= Categories) return {};
    char name[16];
    std::snprintf(name, sizeof name, "/S%02u.XA", track.entry.file);
    if (!track.language || !Imported[category]) return std::string(Own[category]) + name;
    return std::string("XA/VOICES/") + track.language + "/" + Imported[category] + name;
}

static bool openLoose(const std::string& path, XaFileSource& out) {
    out.file.reset(Plat_OpenLinked(path));
    const u64 size = File_Size(path).value_or(0);
    // The size alone tells the two layouts apart: whole raw sectors, or only the part from the
    // subheader on. An empty file passes as raw, but its sector count of 0 makes the result false.
    const u32 sector = size % disc_sector::RawBytes == 0 ? disc_sector::RawBytes : disc_sector::StreamBytes;
    out.sectorBytes = sector;
    out.dataOffset = sector - disc_sector::StreamBytes;
    out.sectorCount = u32(size / sector);
    return out.file && size % sector == 0 && out.sectorCount;
}

bool XaFile_Open(const std::string& name, XaFileSource& out) {
    out = {};
    const std::string loose = Assets_ResolveFile(name);
    // A loose file takes precedence over the disc. If it is malformed, the open fails without
    // trying the disc.
    if (!loose.empty()) return openLoose(loose, out);
    const auto extent = Iso9660_FindPath(name);
    if (!extent) return false;
    out.disc = DiscImage_Open(Disc_Current().path);
    out.extent = *extent;
    out.sectorBytes = disc_sector::StreamBytes;
    out.sectorCount = DiscExtent_StreamSectors(*extent);
    return out.sectorCount;
}

static bool readSectors(const XaFileSource& source, u32 first, u32 count, u8* out) {
    if (!source.file) return DiscImage_ReadFileSectors(source.extent, first, count, out, source.disc);
    return fseeko(source.file.get(), off_t(first) * source.sectorBytes, SEEK_SET) == 0 &&
           std::fread(out, source.sectorBytes, count, source.file.get()) == count;
}

static bool belongs(const u8* subheader, u32 channel) {
    using namespace xa_sector;
    return subheader[File] == FileNumber && subheader[Channel] == channel && subheader[Submode] & Audio && !(subheader[Coding] & CodingEightBit);
}

bool Xa_CollectChannel(const XaFileSource& source, u32 channel, u32 length, XaSectors& out) {
    static constexpr u32 Piece = 64;
    std::vector<u8> piece(std::size_t(Piece) * source.sectorBytes);
    out = {{}, disc_sector::StreamBytes, 0, 0, 37800, 1};
    // The manifest's length may exceed the file, so the shorter one counts. A length of 150 is
    // read in pieces of 64, 64 and 22 sectors, with a chance to stop before each.
    const u32 end = std::min(length, source.sectorCount);
    for (u32 first = 0; first < end; first += Piece) {
        const u32 count = std::min(Piece, end - first);
        if (Job_IsStopped() || !readSectors(source, first, count, piece.data())) return false;
        for (u32 i = 0; i < count; ++i) {
            const u8* const sector = piece.data() + std::size_t(i) * source.sectorBytes + source.dataOffset;
            if (!belongs(sector, channel)) continue;
            const u8 coding = sector[xa_sector::Coding];
            // Rate and channel count come from the coding byte of each matching sector, so the
            // last one decides.
            out.rate = coding & xa_sector::CodingSlow ? 18900 : 37800;
            out.channels = coding & xa_sector::CodingStereo ? 2 : 1;
            out.data.insert(out.data.end(), sector, sector + disc_sector::StreamBytes);
            ++out.count;
        }
    }
    return out.count;
}

bool Xa_ReadTrack(i32 category, i32 index, XaSectors& out) {
    XaTrackFile track;
    XaFileSource source;
    return Xa_LookupTrack(category, index, track) && XaFile_Open(Xa_FormatPath(category, track), source) &&
           Xa_CollectChannel(source, track.entry.channel, u32(track.entry.length), out);
}
