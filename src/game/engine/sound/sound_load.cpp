/*
 * Reads the sound archive in whole sectors and hands its contents to the sound engine. The
 * archive's tables are loaded and bound first, because checks on a bank look up sample numbers and
 * sizes in them. Sample banks are then copied to sound memory at `soundRamNext`, which moves past
 * each newly placed bank, while songs go to one fixed block that every new set overwrites. The
 * step functions finish a whole bank in one call and mark it done even after a failure. Custom
 * tracks supply their banks from memory and take the same places.
 */
#include "game/engine/sound/sound_load.h"

#include "core/ids/sound.h"
#include "core/log.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/cd.h"
#include "game/engine/loading/game_cd.h"
#include "game/engine/mempack.h"
#include "game/engine/sound/music.h"
#include "game/engine/sound/sound_bank.h"
#include "game/engine/sound/sound_state.h"
#include "game/engine/sound/xa.h"
#include "psx/disc/disc_image.h"
#include "psx/spu/spu.h"

#include <algorithm>
#include <vector>

static constexpr u32 SectorBytes = disc_sector::DataBytes;
static constexpr u32 ArchiveVersion = 128;
static constexpr u32 SoundMemoryEnd = 0xFE000;
static constexpr u8 LoadIdle = 4, SongsDone = 3;

static SoundEngineState& state() { return Sound_State(); }
// Rounds up: 0 bytes need 0 sectors, SectorBytes need 1, and SectorBytes + 1 need 2.
static u32 sectorsOf(u32 bytes) { return (bytes + SectorBytes - 1) / SectorBytes; }

// `sector` counts from the start of the archive. The call waits until the read has ended, and
// `out` needs room for whole sectors, even if less of the data is wanted.
static bool readSectors(u32 sector, void* out, u32 count) {
    const CdFileRecord archive{state().archivePosition, state().archiveSize, {}};
    if (!Cd_ReadFileAsync(archive, out, sector, count)) return false;
    while (!Cd_ReadSync()) {}
    return true;
}

static bool tablesFit(const SoundArchiveHeader& h) {
    // The 64-bit factors keep large counts from wrapping to a small sum that would pass the test.
    const u64 bytes = 4ull * h.sampleCount + 8ull * h.effectCount + 8ull * h.engineCount + 2ull * h.sampleBankCount + 2ull * h.songBankCount;
    return bytes <= h.tableBytes;
}

static bool loadTables() {
    // One sector is enough to learn the size of the tables. The block is resized in place below,
    // so nothing else may be allocated from the pack until this function ends.
    auto* const header = static_cast<SoundArchiveHeader*>(AllocMem(SectorBytes));
    if (!readSectors(0, header, 1) || header->version != ArchiveVersion || !tablesFit(*header)) return false;
    if (header->magic != Globals().soundArchiveMagic) NativeLog_Print("[VEK] Disc: the sound archive begins with %08x, its tables fit\n", header->magic);
    // The sum is made in 64 bits and capped at MemPackSize, so a huge `tableBytes` can't wrap to a
    // small size.
    const u32 bytes = u32(std::min<u64>(u64(sizeof *header) + header->tableBytes, MemPackSize)), sectors = sectorsOf(bytes);
    MemPack_ReallocLast(i32(sectors * SectorBytes));
    if (sectors > 1 && !readSectors(1, reinterpret_cast<u8*>(header) + SectorBytes, sectors - 1)) return false;
    Sound_BindBankTables(header);
    // The reads needed room for whole sectors; now the unused end of the last sector goes back to
    // the pack.
    MemPack_ReallocLast(i32(bytes));
    return true;
}

int Sound_LoadArchiveHeader(const char* name) {
    CdFileRecord file;
    if (!GameCd_SearchFile(&file, name)) return 0;
    // `readSectors` takes the archive's place from the state, so both values must be set before
    // `loadTables`.
    state().archivePosition = file.position;
    state().archiveSize = file.size;
    MemPack& pack = *Globals().currentMempack;
    const Ptr<void> start = pack.firstFree;
    if (loadTables()) return 1;
    // Gives back whatever `loadTables` had allocated before it failed.
    pack.firstFree = start;
    return 0;
}

struct SampleBank {  // numbers of the bank's samples; the samples begin in the next sector
    u16 count, samples[SectorBytes / 2 - 1];
};

static u32 bytesOf(const SampleBank& bank) {  // 0 for an empty or damaged bank
    u32 bytes = 0;
    // Must come before the loop, which would otherwise read past the end of `samples`.
    if (bank.count > std::size(bank.samples)) return 0;
    for (u32 i = 0; i < bank.count; ++i) {
        if (bank.samples[i] >= state().archiveHeader->sampleCount) return 0;
        // Sample sizes are in units of 8 bytes: a size of 100 is 800 bytes.
        bytes += state().samples[bank.samples[i]].size * 8u;
    }
    return bytes;
}

static void placeSamples(const SampleBank& bank, u32 address) {  // address: in units of 16 bytes
    for (u32 i = 0; i < bank.count; ++i) {
        SoundSample& sample = state().samples[bank.samples[i]];
        // A sample that another bank has already placed keeps its address. The address still
        // advances past this copy, because the bank's data is sent to sound memory whole. A size
        // of 100 advances it by 50 units, which are 800 bytes.
        if (!sample.address) sample.address = u16(address);
        address += sample.size / 2u;
    }
}

// Reads sectors of the archive into `out`, since the level memory may have no space for them.
static bool readAside(u32 sector, std::vector<u8>& out, u32 bytes) {
    const u32 count = sectorsOf(bytes);
    if (Globals().xaState) Xa_Stop();  // as on the console, whose drive can only read one thing at a time
    // The sum is 64-bit because a negative bank sector becomes a huge number in the cast: -1 turns
    // into 4294967295 and fails here instead of wrapping to a small sector.
    if (u64(sector) + count > sectorsOf(state().archiveSize)) return false;
    out.resize(std::size_t(count) * SectorBytes);
    // This read takes a position on the disc, not one within the archive, so the archive's start
    // is added.
    Cd_ReadOrStop(state().archivePosition + sector, out.data(), count);
    return true;
}

// Reads the list of sample numbers first, then the samples. Sample addresses, `soundRamNext` and
// the in-use flag change only after both reads, so a bank that fails doesn't make its samples look
// loaded.
static bool loadBank(BankStackEntry& entry) {
    std::vector<u8> numbers, samples;
    if (!readAside(u32(state().bankSector), numbers, SectorBytes)) return false;
    const SampleBank& bank = *reinterpret_cast<const SampleBank*>(numbers.data());
    const u32 bytes = bytesOf(bank);
    // true: `entry` already has memory, and the samples go there; always false at present
    const bool isAppended = state().bankKeeps;
    if (!bytes || (isAppended && bytes > entry.size * 16u)) return false;
    if (!isAppended) entry.address = state().soundRamNext, entry.size = u16(bytes / 16);
    // Entries count in units of 16 bytes, but the transfer to sound memory needs a byte address:
    // 0x200 becomes 0x2000.
    const u32 address = entry.address * 16u;
    if (address + bytes >= SoundMemoryEnd || !readAside(u32(state().bankSector) + 1, samples, bytes)) return false;  // the sounds of this bank stay silent
    placeSamples(bank, entry.address);
    Spu_SetTransferAddress(address);
    Spu_WriteRam(samples.data(), bytes);
    if (!isAppended) state().soundRamNext = u16(state().soundRamNext + bytes / 16);
    entry.flags |= 2;
    return true;
}

bool Sound_LoadBankWith(std::span<const u16> samples) {
    const SoundArchiveHeader& header = *state().archiveHeader;
    // Numbers outside the archive don't count as missing, since no bank could supply them.
    const auto isMissing = [&](u16 sample) { return sample < header.sampleCount && !state().samples[sample].address; };
    if (std::ranges::none_of(samples, isMissing)) return false;
    struct {
        i32 bank = -1;
        i64 found = 0;
        u32 bytes = 0;
    } best;
    std::vector<u8> numbers;
    // Reads the first sector of each bank to compare contents. Banks that are damaged, empty or
    // too large for the remaining sound memory are passed over.
    for (u32 i = 0; i < header.sampleBankCount; ++i) {
        if (!readAside(state().sampleBanks[i], numbers, SectorBytes)) continue;
        const SampleBank& bank = *reinterpret_cast<const SampleBank*>(numbers.data());
        const u32 bytes = bytesOf(bank);
        if (!bytes || state().soundRamNext * 16u + bytes >= SoundMemoryEnd) continue;
        const auto holds = [&](u16 sample) {
            return isMissing(sample) && std::find(bank.samples, bank.samples + bank.count, sample) != bank.samples + bank.count;
        };
        const i64 found = std::ranges::count_if(samples, holds);
        // More missing samples win, and a tie goes to the smaller bank. With 3 found in 40000
        // bytes, a later bank with 3 in 20000 replaces it, and one with 4 in 60000 replaces that.
        // A bank with none never wins.
        if (found > best.found || (found && found == best.found && bytes < best.bytes)) best = {i32(i), found, bytes};
    }
    if (best.bank < 0 || !SoundBank_Push(best.bank, nullptr)) return false;
    NativeLog_Print("[VEK] Disc: sample bank %d has %d sounds that were missing\n", best.bank, int(best.found));
    return Sound_LoadBankStep();
}

// `bank` has the layout of the archive's banks: one sector with the sample numbers, then the
// samples from the next sector on.
bool Sound_PlaceBank(std::span<const u8> bank) {
    SoundEngineState& s = state();
    const auto* const numbers = reinterpret_cast<const SampleBank*>(bank.data());
    const u32 bytes = bank.size() > SectorBytes ? bytesOf(*numbers) : 0, address = s.soundRamNext * 16u;
    // All checks come before the first change, so a refused bank leaves the stack and the sound
    // memory as they were.
    if (!bytes || bytes > bank.size() - SectorBytes || address + bytes >= SoundMemoryEnd || s.bankDepth == std::size(s.bankStack)) return false;
    BankStackEntry& entry = s.bankStack[s.bankDepth++];
    // Bank -1 marks an entry that has no number in the archive; 2 is the in-use flag that
    // `loadBank` also sets.
    entry = {-1, 2, s.soundRamNext, u16(bytes / 16)};
    placeSamples(*numbers, entry.address);
    Spu_SetTransferAddress(address);
    Spu_WriteRam(bank.data() + SectorBytes, bytes);
    s.soundRamNext = u16(s.soundRamNext + entry.size);
    return true;
}

int Sound_LoadBankStep() {
    if (state().bankLoadState == LoadIdle) return 1;
    if (!loadBank(*state().loadingBank)) NativeLog_PrintError("[VEK Native] sound bank at sector %d cannot be used\n", state().bankSector);
    // Set after a failure too, so that the same bad bank isn't read again at the next step.
    state().bankLoadState = LoadIdle;
    return 1;
}

static bool loadSongs() {
    u8* const memory = &FixedBlock_As<u8, fixed_blocks::CustomSong>();
    static constexpr u32 MemoryBytes = fixed_blocks::Placed.block[fixed_blocks::CustomSong].size;
    auto* const songs = reinterpret_cast<SongBankHeader*>(memory);
    // The first sector tells the size of the whole bank. It must cover at least the header and fit
    // the fixed block, or the second read would write past the block.
    if (!readSectors(u32(state().songBankSector), memory, 1) || songs->size < sizeof *songs || songs->size > MemoryBytes) return false;
    const u32 sectors = sectorsOf(songs->size);
    if (sectors > 1 && !readSectors(u32(state().songBankSector) + 1, memory + SectorBytes, sectors - 1)) return false;
    Music_BindSequenceTables(songs);
    return true;
}

void Sound_ReadSongsAgain() {
    // Songs from `Sound_PlaceSongs` have sector -1 and can't be read again from the archive.
    if (!state().songBank || state().songBankSector < 0) return;
    constexpr u32 MemoryBytes = fixed_blocks::Placed.block[fixed_blocks::CustomSong].size;
    u8* const memory = &FixedBlock_As<u8, fixed_blocks::CustomSong>();
    const u32 first = state().archivePosition + u32(state().songBankSector);
    Cd_ReadOrStop(first, memory, 1);  // `readSectors` would stop the streamed track
    const u32 size = reinterpret_cast<const SongBankHeader*>(memory)->size;
    // The size comes fresh from the disc, so it is checked again before more is written. A bank of
    // one sector or less is already complete.
    if (size > SectorBytes && size <= MemoryBytes) Cd_ReadOrStop(first + 1, memory + SectorBytes, sectorsOf(size) - 1);
}

bool Sound_PlaceSongs(std::span<const u8> songs) {
    constexpr i32 NotOfTheArchive = -1;
    if (songs.size() < sizeof(SongBankHeader) || songs.size() > fixed_blocks::Placed.block[fixed_blocks::CustomSong].size) return false;
    // Sequence tracks keep cursors into the song data, so they must stop before the copy
    // overwrites it.
    Music_StopAll();
    u8* const memory = &FixedBlock_As<u8, fixed_blocks::CustomSong>();
    std::copy(songs.begin(), songs.end(), memory);
    Music_BindSequenceTables(reinterpret_cast<SongBankHeader*>(memory));
    state().songBankSector = NotOfTheArchive;  // otherwise the next level could take these songs for its own
    return true;
}

int Music_LoadSequenceStep() {
    if (state().songBankLoadState == SongsDone) return 1;
    if (!loadSongs()) NativeLog_PrintError("[VEK Native] song bank at sector %d cannot be used\n", state().songBankSector);
    state().songBankLoadState = SongsDone;
    return 1;
}

void Sound_LoadBanksAtBoot() {
    if (!state().archiveHeader) return;
    // The push chooses the bank that the step then loads, so their order matters; the same holds
    // for the two song calls below.
    SoundBank_Push(ids::SampleBank::Boot, nullptr);
    Sound_LoadBankStep();
    Music_BeginSongBankLoad(0);
    Music_LoadSequenceStep();
}
