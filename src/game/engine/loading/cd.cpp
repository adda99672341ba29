/*
 * Keeps a table of open files and one read position, which all reads share. `Cd_SearchFileRecord`
 * fills the next slot and puts its number into the top byte of a position, from which the other
 * functions find the slot again. A seek chooses file and sector, then `Cd_ReadSectors` reads there
 * and moves on. `Cd_ReadFileAsync` leaves its request and result in the game globals, so that
 * `Cd_ReadSync` can repeat a failed read.
 */
#include "game/engine/loading/cd.h"

#include "core/fatal.h"
#include "core/files.h"
#include "core/text.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/xa.h"
#include "psx/disc/assets.h"
#include "psx/disc/iso9660.h"

#include <algorithm>
#include <cstring>

static constexpr u32 SlotCount = 8, SectorBytes = disc_sector::DataBytes;
static constexpr int MostRepeats = 3;

namespace {
struct Slot {
    FileHandle file;  // a loose file, which lies outside the disc image; null: the file is on the disc
    DiscExtent extent;
    std::string name;

    u32 sectors() const { return DiscExtent_Sectors(extent); }
};
struct Drive {
    Slot slots[SlotCount];
    u32 slotCount = 0;
    // Points into `slots`; null until a seek finds an open file.
    Slot* current = nullptr;
    u32 sector = 0;   // sector of the file `current` at which the next read begins
    int repeats = 0;  // failed reads in a row; the fourth ends the program
};
Drive s_drive;
}  // namespace

void Cd_Init() { s_drive = {}; }

static std::string plainName(std::string_view name) { return Path_JoinNormalized("", name.substr(0, name.find(';'))); }

static bool openLoose(Slot& slot) {
    slot.file.reset(Assets_Open(slot.name));
    if (!slot.file) slot.file.reset(Plat_OpenLinked(slot.name));
    if (!slot.file || std::fseek(slot.file.get(), 0, SEEK_END) != 0) return false;
    const long size = std::ftell(slot.file.get());
    // A loose file gets an extent from sector 0, so that sizes and limits work as for a file on
    // the disc.
    slot.extent = {0, u32(size)};
    return size >= 0 && size <= 0x7FFFFFFF;
}

static bool openOnDisc(Slot& slot) {
    const auto extent = Iso9660_FindPath(slot.name);
    // `openLoose` can fail with a file already open. That file must go, since `Cd_ReadSectors`
    // takes a slot with a file for a loose one.
    slot.file.reset();
    slot.extent = extent.value_or(DiscExtent{});
    return extent.has_value();
}

bool Cd_SearchFileRecord(CdFileRecord* out, const char* name) {
    static constexpr std::size_t LongestName = 255;
    // Slots become free only through `Cd_Init`. Opening the same name twice takes two slots.
    if (!out || !name || s_drive.slotCount == SlotCount) return false;
    Slot slot{nullptr, {}, plainName(name)};
    if (slot.name.empty() || slot.name.size() > LongestName || (!openLoose(slot) && !openOnDisc(slot))) return false;
    *out = {s_drive.slotCount << 24, slot.extent.size, {}};
    // The record was zeroed just before, so a name cut to 15 characters still ends with a zero.
    slot.name.copy(out->name, sizeof out->name - 1);
    s_drive.slots[s_drive.slotCount++] = std::move(slot);
    return true;
}

// Position 0x02000010 means sector 16 of the third file.
static Slot* slotOf(u32 position) { return position >> 24 < s_drive.slotCount ? &s_drive.slots[position >> 24] : nullptr; }

u32 Cd_FileSize(u32 position) {
    const Slot* slot = slotOf(position);
    return slot ? slot->extent.size : 0;
}
const char* Cd_FileName(u32 position) {
    const Slot* slot = slotOf(position);
    return slot ? slot->name.c_str() : "";
}

bool DiscFile_SeekSector(u32 position) {
    s_drive.current = slotOf(position);
    s_drive.sector = position & 0xFFFFFF;
    return s_drive.current != nullptr;
}

// The last sector of a loose file may be short; the rest becomes zeros, as on the disc.
static bool readLoose(const Slot& slot, u32 first, u32 count, u8* out) {
    if (std::fseek(slot.file.get(), long(first) * SectorBytes, SEEK_SET) != 0) return false;
    // Success means that all bytes the file still has were read. For a file of 5000 bytes, sector
    // 2 has 904 bytes left: these are read, 1144 zeros follow, and the result is true.
    const std::size_t wanted = std::size_t(count) * SectorBytes, there = slot.extent.size - std::size_t(first) * SectorBytes;
    const std::size_t read = std::fread(out, 1, wanted, slot.file.get());
    std::memset(out + read, 0, wanted - read);
    return read >= std::min(wanted, there);
}

bool Cd_ReadSectors(u32 count, void* out) {
    const Slot* slot = s_drive.current;
    const u32 first = s_drive.sector;
    // The start is compared first, so that the subtraction can't wrap.
    const bool inside = slot && first <= slot->sectors() && count <= slot->sectors() - first;
    const bool read = inside && (slot->file ? readLoose(*slot, first, count, static_cast<u8*>(out)) : Disc_ReadFileSectors(slot->extent, first, count, out));
    // A failed read leaves the position where it was.
    if (read) s_drive.sector += count;
    return read;
}

static void countFailure(u32 position, bool read) {
    // All files share this count, and a successful read of one clears it.
    s_drive.repeats = read ? 0 : s_drive.repeats + 1;
    if (s_drive.repeats <= MostRepeats) return;
    const std::string name = Cd_FileName(position), message = "Cannot read " + name + ". This file is damaged: " + Assets_SourceOf(name);
    Native_Fatal("VEK Native - Disc", message.c_str());
}

bool Cd_ReadFileAsync(const CdFileRecord& file, void* out, u32 sector, u32 count) {
    if (!count) return true;
    GameGlobals& g = Globals();
    // Stored before the read, because `Cd_ReadSync` builds its repeat from these values.
    g.cdReadFile = i32(file.position), g.cdReadSize = i32(file.size), g.cdReadOffset = i32(sector), g.cdReadCount = i32(count);
    g.cdReadBuffer = out;
    if (g.xaState) Xa_Stop();
    // The sum is made in 64 bits so that it can't wrap. On false, `cdReadStatus` keeps its earlier
    // value.
    if (u64(sector) + count > DiscExtent_Sectors({0, file.size})) return false;
    const bool read = DiscFile_SeekSector(file.position + sector) && Cd_ReadSectors(count, out);
    g.cdReadStatus = i32(read ? CdStatus::Done : CdStatus::Failed);
    countFailure(file.position, read);
    return true;
}

bool Cd_ReadSync() {
    const GameGlobals& g = Globals();
    if (g.cdReadStatus != i32(CdStatus::Failed)) return g.cdReadStatus == i32(CdStatus::Done);
    // Even if the repeat succeeds, this call returns false; the next one sees the new status and
    // returns true.
    Cd_ReadFileAsync({u32(g.cdReadFile), u32(g.cdReadSize), {}}, g.cdReadBuffer, u32(g.cdReadOffset), u32(g.cdReadCount));
    return false;
}

void Cd_ReadOrStop(u32 position, void* out, u32 count) {
    // The failure count is updated after each try, the successful one too, which sets it back to
    // zero.
    for (bool read = false; !read; countFailure(position, read)) read = DiscFile_SeekSector(position) && Cd_ReadSectors(count, out);
}
