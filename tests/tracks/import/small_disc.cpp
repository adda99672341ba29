/*
 * Builds whole disc images in memory and makes patches between them. An image is laid out in two
 * steps: files and folders first get their sectors, then the folder records are written, since
 * they need the sector numbers of everything they list. Writer holds the growing image and the
 * next free sector, and the archive is packed beforehand and stored like any other file. The
 * output depends on the input alone, so tests can work out digests in advance.
 */
#include "tests/tracks/import/small_disc.h"

#include <algorithm>
#include <cstring>
#include <fstream>
#include <set>

namespace {
// A raw CD sector has 2352 bytes, with 2048 bytes of data behind 24 bytes of sync and headers. The
// writer leaves everything outside the data at zero.
constexpr std::size_t Raw = 2352, User = 2048, UserAt = 24;
// ISO 9660 puts its volume descriptor into sector 16. Files and folders start at 18, and sector 17
// stays empty.
constexpr u32 Volume = 16, FirstFree = 18;

// Grows the buffer as needed, so writing at its present end appends. The bytes are in the
// machine's own order, which has to be little-endian for these formats.
void putWord(ByteString& out, std::size_t at, u32 value) {
    if (out.size() < at + 4) out.resize(at + 4);
    std::memcpy(&out[at], &value, 4);
}
u32 sectorsOf(std::size_t size) { return u32((size + User - 1) / User); }

// A folder record has 33 fixed bytes and the name, filled up to an even length: the name XA gives
// 35 and thus 36 bytes. ISO 9660 stores sector and size in both byte orders, but only the
// little-endian copies are set here.
ByteString record(const std::string& name, u32 sector, u32 size, bool isFolder) {
    ByteString out(33 + name.size());
    out.resize((out.size() + 1) & ~std::size_t(1));
    out[0] = u8(out.size());
    putWord(out, 2, sector);
    putWord(out, 10, size);
    out[25] = isFolder ? 2 : 0;
    out[32] = u8(name.size());
    std::copy(name.begin(), name.end(), out.begin() + 33);
    return out;
}

struct Writer {
    ByteString disc;
    u32 next = FirstFree;

    void put(u32 sector, const ByteString& data) {
        // Only ever grows the image, so sectors can be written in any order. Empty data still gets
        // one sector.
        disc.resize(std::max(disc.size(), (sector + std::max(sectorsOf(data.size()), 1u)) * Raw));
        for (std::size_t at = 0; at < data.size(); at += User)
            std::copy_n(data.begin() + std::ptrdiff_t(at), std::min(User, data.size() - at),
                        disc.begin() + std::ptrdiff_t((sector + at / User) * Raw + UserAt));
    }
    u32 add(const ByteString& data) {
        const u32 sector = next;
        put(sector, data);
        // Empty data does not move this on, so an empty file shares its sector number with
        // whatever is added next.
        next += sectorsOf(data.size());
        return sector;
    }
};

ByteString archiveOf(const std::vector<ByteString>& entries) {
    ByteString out;
    putWord(out, 4, u32(entries.size()));
    // Sectors count from the start of the archive. Ten entries need 8 + 80 = 88 bytes of table, so
    // the first file lies in sector 1, and a file of 3000 bytes takes two sectors.
    u32 sector = sectorsOf(8 + 8 * entries.size());
    for (std::size_t i = 0; i < entries.size(); ++i) {
        putWord(out, 8 + 8 * i, sector);
        putWord(out, 12 + 8 * i, u32(entries[i].size()));
        sector += sectorsOf(entries[i].size());
    }
    for (const ByteString& entry : entries) {
        // Must round just as the table above did, or the entries would not lie where it says.
        out.resize(sectorsOf(out.size()) * User);
        out.insert(out.end(), entry.begin(), entry.end());
    }
    return out;
}

std::string folderOf(const std::string& path) { return path.substr(0, path.find('/') == path.npos ? 0 : path.find('/')); }
}  // namespace

ByteString SmallDisc::image() const {
    std::map<std::string, ByteString> all = files;
    all["BIGFILE.BIG"] = archiveOf(archive);
    std::set<std::string> folders = {""};
    for (const auto& [path, data] : all) folders.insert(folderOf(path));

    Writer writer;
    std::map<std::string, u32> folderSector, fileSector;
    const auto placeFolders = [&] {
        // Each folder gets one sector, so its records together may not be longer than 2048 bytes.
        for (const std::string& folder : folders) folderSector[folder] = writer.next++;
    };
    if (!hasFoldersLast) placeFolders();
    for (const auto& [path, data] : all) fileSector[path] = writer.add(data);
    if (hasFoldersLast) placeFolders();

    for (const std::string& folder : folders) {
        // The names \0 and \1 stand for the folder itself and its parent. Folders are one level
        // deep, so the parent is always the root.
        ByteString data = record(std::string(1, 0), folderSector[folder], User, true);
        const auto add = [&data](const ByteString& one) { data.insert(data.end(), one.begin(), one.end()); };
        add(record(std::string(1, 1), folderSector[""], User, true));
        for (const auto& [path, content] : all)
            if (folderOf(path) == folder) add(record(path.substr(folder.empty() ? 0 : folder.size() + 1) + ";1", fileSector[path], u32(content.size()), false));
        for (const std::string& inner : folders)
            if (folder.empty() && !inner.empty()) add(record(inner, folderSector[inner], User, true));
        data.resize(User);
        writer.put(folderSector[folder], data);
    }
    ByteString volume(User);
    std::memcpy(volume.data(), "\1CD001\1", 7);
    const ByteString root = record(std::string(1, 0), folderSector[""], User, true);
    // The root folder's record lies at byte 156 of the descriptor. Reading a disc starts from
    // there.
    std::copy(root.begin(), root.end(), volume.begin() + 156);
    writer.put(Volume, volume);
    return writer.disc;
}

void SmallDisc_Write(const std::string& path, const ByteString& bytes) {
    std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
}
void SmallDisc::save(const std::string& path) const { SmallDisc_Write(path, image()); }

ByteString SmallDisc_Patch(const SmallDisc& from, const SmallDisc& to) {
    // A new generator with a fixed seed for each call makes equal discs give equal patches.
    std::mt19937 random(5);
    std::bitset<256> opcodes;
    return PatchEncoder_Make(from.image(), to.image(), {}, random, opcodes);
}

ByteString DiscPatch_Between(const ByteString& from, const ByteString& to) {
    constexpr std::size_t WindowSize = 1 << 18;
    constexpr u8 Add = 1, Copy = 19;  // opcodes that are followed by a size
    ByteString patch = {0xD6, 0xC3, 0xC4, 0, 0};
    for (std::size_t at = 0; at < to.size(); at += WindowSize) {
        const std::size_t size = std::min(WindowSize, to.size() - at);
        const auto first = to.begin() + std::ptrdiff_t(at), last = first + std::ptrdiff_t(size);
        // Reads as many bytes from the old disc as the window has, so that disc may not be the
        // shorter one.
        const bool isSame = std::equal(first, last, from.begin() + std::ptrdiff_t(at));
        RawWindow window;
        window.indicator = isSame ? 5 : 4;
        window.copyLength = window.targetLength = size;
        window.copyOffset = at;
        window.checksum = PatchEncoder_Checksum(&to[at], size);
        window.instructions = {isSame ? Copy : Add};
        PatchEncoder_PutInteger(window.instructions, size);
        // The address counts from the window's own copy offset, so 0 means the same place on the
        // old disc.
        if (isSame)
            window.addresses = {0};
        else
            window.data.assign(first, last);
        PatchEncoder_PutWindow(patch, window);
    }
    return patch;
}

ByteString SmallDisc_Compact(const ByteString& level) {
    u32 payload, bytes;
    std::memcpy(&payload, level.data(), 4);
    std::memcpy(&bytes, &level[payload + 4], 4);
    std::vector<u32> slots(bytes / 4);
    std::memcpy(slots.data(), &level[payload + 8], bytes);
    // The steps are unsigned differences between neighbours, so the slots must be in ascending
    // order.
    std::ranges::sort(slots);
    ByteString out(level.begin(), level.begin() + payload + 4);
    // The high bit marks the compact form. The other bits keep the length of the plain map, not of
    // the steps that follow.
    putWord(out, out.size(), 0x80000000u | bytes);
    u32 last = 0;
    for (const u32 slot : slots) {
        const u32 step = slot - last;
        // 0xFFFF announces a step of four bytes, so a step of exactly that size needs the long
        // form too. Slots 0x10 and 0x20010 become 10 00, then FF FF 00 00 02 00.
        if (step >= 0xFFFF) out.insert(out.end(), 2, 0xFF);
        if (step >= 0xFFFF)
            putWord(out, out.size(), step);
        else
            out.insert(out.end(), {u8(step), u8(step >> 8)});
        last = slot;
    }
    return out;
}
