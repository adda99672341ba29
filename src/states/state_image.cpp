/*
 * Packs the running game into one image of fixed length and puts it back. The image is a `Head`,
 * then the regions of `Sources` at offsets rounded to 8 bytes: blocks of the console's memory, the
 * native state and the custom track's identity. `SaveState_Capture` fills the image, and
 * `SaveState_Validate` compares its head with one made by the running build. `SaveState_Restore`
 * and `SaveState_Ask` use the offsets in the head without checking them again, so validation must
 * come first.
 */
#include "states/state_image.h"

#include "core/log.h"
#include "core/version.h"
#include "game/engine/cards/card_driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/engine/loading/load_queue.h"
#include "game/engine/mempack.h"
#include "game/engine/random.h"
#include "game/engine/view/frame_pace.h"
#include "platform/build_mark.h"
#include "states/asks.h"
#include "states/native_state.h"

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <utility>

namespace {
struct Region {
    char tag[4];
    u32 offset, size, spare;
    u64 address;  // address in the console's memory; 0: the data is not in that memory
};
constexpr int RegionCount = 15;
struct Head {
    char magic[4];
    u32 format, length, regionCount;
    char buildId[64];
    u64 buildMark;  // differs between builds with the same version text
    u32 randomSeed, memoryPack, fps60;
    u32 disc;  // digest of the directory of the disc's archive; an image is refused with another disc
    Region regions[RegionCount], none;
};
static_assert(sizeof(Region) == 24 && sizeof(Head) == 488 && offsetof(Head, regions) == 104);
constexpr char Magic[4] = {'V', 'E', 'K', 'C'};
constexpr u32 Format = 7, FillRace = 4;  // FillRace: bit of `Head::memoryPack` for `ActiveTrack_IsFillRace`

struct Source {
    char tag[5];
    u32 size, address;
};
constexpr Source block(fixed_blocks::Id id) {
    const FixedBlock& b = fixed_blocks::Placed.block[id];
    return {{b.tag[0], b.tag[1], b.tag[2], b.tag[3]}, b.size, b.address};
}
// The order is part of the format: a region's place here is its index in `Head::regions` and fixes
// its offset.
constexpr Source Sources[RegionCount] = {
    block(fixed_blocks::Icons),
    block(fixed_blocks::Hud),
    block(fixed_blocks::Globals),
    block(fixed_blocks::Menu),
    block(fixed_blocks::Roster),
    block(fixed_blocks::Drops),
    block(fixed_blocks::Hub),
    block(fixed_blocks::Scene),
    block(fixed_blocks::Garage),
    block(fixed_blocks::Credits),
    {"MPAK", MemPackBackingSize, ConsoleBase},
    block(fixed_blocks::Scratch),
    {"NATS", NativeStateBytes, 0},
    {"CUST", sizeof(CustomTrackIdentity), 0},
    block(fixed_blocks::Progress),
};
// Places of `NATS` and `CUST` in `Sources`, counted from 0. An entry inserted before them must
// shift these numbers too.
enum : int { Native = 12, Custom = 13 };

// Next multiple of 8: 13 becomes 16, and 16 stays 16.
constexpr u32 rounded(u32 size) { return (size + 7) & ~7u; }
constexpr u32 imageLength() {
    u32 length = sizeof(Head);
    for (const Source& source : Sources) length = rounded(length + source.size);
    return length;
}
// If a changed block or head alters the total, the build stops here until `SaveStateBytes` is
// adjusted.
static_assert(imageLength() == SaveStateBytes);

// Describes this build and the loaded disc. `randomSeed`, `memoryPack` and `fps60` stay 0 here;
// capture fills them in, and validation doesn't compare them.
Head currentHead() {
    Head head = {{Magic[0], Magic[1], Magic[2], Magic[3]}, Format, SaveStateBytes, RegionCount, {}, Plat_BuildMark(), 0, 0, 0, 0, {}, {}};
    std::string_view(BuildId).copy(head.buildId, sizeof head.buildId - 1);
    u32 offset = sizeof(Head);
    for (int i = 0; i < RegionCount; ++i) {
        const Source& source = Sources[i];
        head.regions[i] = {{source.tag[0], source.tag[1], source.tag[2], source.tag[3]}, offset, source.size, 0, source.address};
        offset = rounded(offset + source.size);
    }
    // Without a loaded directory the digest stays 0, and an image with another digest doesn't
    // match.
    if (const ArchiveDirectory* const archive = Globals().bigfile)
        head.disc = Fnv1a32({reinterpret_cast<const u8*>(archive->entries()), archive->entryCount * sizeof(ArchiveEntry)});
    return head;
}

Head headOf(Bytes image) {
    Head head;
    // Copied because the image may lie at any address, while `Head` has `u64` fields that need
    // alignment.
    std::memcpy(&head, image.data(), sizeof head);
    return head;
}

bool refuse(const char* why) {
    NativeLog_Print("[VEK State] restore refused: %s\n", why);
    return false;
}

bool isSameRegion(const Region& a, const Region& b) {
    return !std::memcmp(a.tag, b.tag, sizeof a.tag) && a.offset == b.offset && a.size == b.size && a.address == b.address;
}

std::string described(const CustomTrackIdentity& track) {
    constexpr std::size_t DigestShown = 12, Longest = 127;
    constexpr u32 Arcade = 1, TimeTrial = 2;
    // The texts may fill their arrays without an ending zero, so the array's size limits the
    // length.
    const auto text = [](const auto& field, std::size_t most) { return std::string(field, strnlen(field, std::min(most, sizeof field))); };
    if (std::memcmp(track.magic, "CSD2", 4) != 0 || track.state > 2) return "damaged";
    if (track.state != 1) return track.state ? "unknown" : "none";
    const char* const mode = track.modeKind == TimeTrial ? " time trial" : track.modeKind == Arcade ? " arcade" : "";
    return ("custom " + text(track.uuid, sizeof track.uuid) + " lev " + text(track.levelDigest, DigestShown) + " vrm " + text(track.vramDigest, DigestShown) +
            mode)
        .substr(0, Longest);
}

bool s_trackNotice;

bool hasSameTrack(Bytes image, const Head& head) {
    CustomTrackIdentity saved, running;
    std::memcpy(&saved, image.data() + head.regions[Custom].offset, sizeof saved);
    ActiveTrack_WriteStateIdentity(running);
    // A state of 2, which `described` calls unknown, is refused even if both identities are equal.
    if (saved.state <= 1 && !std::memcmp(&saved, &running, sizeof saved)) return true;
    NativeLog_Print("[VEK State] restore refused: the state was saved with custom track %s, the game now has %s\n", described(saved).c_str(),
                    described(running).c_str());
    s_trackNotice = true;
    return false;
}

std::span<u8> hostBytes(const Region& region) { return {static_cast<u8*>(PsxSpace_ToHost(u32(region.address))), region.size}; }

// The game's clock is `FramePace_Lines` plus `timerAdjustment`. An image stores the sum, so that the clock continues in another run of the program.
void addLinesOfProgram(int sign) { Globals().timerAdjustment = i32(u32(Globals().timerAdjustment) + u32(sign) * u32(FramePace_Lines())); }
}  // namespace

bool SaveState_Capture(std::span<u8> image) {
    if (image.size() < SaveStateBytes) return false;
    Head head = currentHead();
    head.randomSeed = Rand_GetSeed();
    // Bits 0 and 1 hold the pack's number, bit 2 the fill race: pack 1 in a fill race gives 1 | 4
    // = 5.
    head.memoryPack = (u32(Globals().mempackNumber) & 3) | (ActiveTrack_IsFillRace() ? FillRace : 0);
    head.fps60 = fps60Mode;
    std::memset(image.data(), 0, SaveStateBytes);
    std::memcpy(image.data(), &head, sizeof head);
    // The game's memory must hold the sum while the blocks are copied; the second call takes the
    // lines off again for the running game.
    addLinesOfProgram(1);
    for (const Region& region : head.regions)
        if (region.address) std::memcpy(image.data() + region.offset, PsxSpace_ToHost(u32(region.address)), region.size);
    addLinesOfProgram(-1);
    CustomTrackIdentity track;
    ActiveTrack_WriteStateIdentity(track);
    std::memcpy(image.data() + head.regions[Custom].offset, &track, sizeof track);
    return NativeState_Capture(image.subspan(head.regions[Native].offset, NativeStateBytes));
}

// The order of the tests matters. The magic is tested as soon as a head fits, the format before
// the fields whose places depend on it, and the length before the regions. After success the
// offsets equal this build's and lie within the image, which the later functions rely on.
bool SaveState_Validate(Bytes image) {
    if (image.size() < sizeof(Head) || std::memcmp(image.data(), Magic, sizeof Magic) != 0) return refuse("not a savestate");
    const Head own = currentHead(), head = headOf(image);
    if (head.format != Format) {
        NativeLog_Print("[VEK State] restore refused: savestate format %u, this build reads %u\n", head.format, Format);
        return false;
    }
    if (std::memcmp(head.buildId, own.buildId, sizeof own.buildId) != 0 || head.buildMark != own.buildMark) {
        NativeLog_Print("[VEK State] restore refused: saved by build %.*s-%08x, this is %s-%08x (a state loads only in the build that made it)\n",
                        int(sizeof head.buildId), head.buildId, u32(head.buildMark), own.buildId, u32(own.buildMark));
        return false;
    }
    if (head.disc != own.disc) return refuse("it was saved with another disc");
    if (head.length != own.length || image.size() < own.length || head.regionCount != own.regionCount) return refuse("its layout differs from this build's");
    for (int i = 0; i < RegionCount; ++i) {
        if (isSameRegion(head.regions[i], own.regions[i])) continue;
        NativeLog_Print("[VEK State] restore refused: its memory layout differs from this build's (region %.4s)\n", own.regions[i].tag);
        return false;
    }
    return true;
}

// Swapping twice brings both sides back without a third buffer. Changes that `question` makes to
// these variables end up in the image. It must return normally: an exception would skip the second
// swap and leave the game with the image's variables.
void SaveState_Ask(std::span<u8> image, const std::function<void()>& question) {
    const auto trade = [&] {
        // Leaves out the regions without a console address, and the level memory, whose address is
        // exactly `ConsoleBase`.
        for (const Region& region : headOf(image).regions)
            if (region.address > ConsoleBase) std::ranges::swap_ranges(image.subspan(region.offset, region.size), hostBytes(region));
    };
    trade();
    question();
    trade();
}

bool SaveState_Restore(Bytes image, bool isSameSession) {
    const Head head = headOf(image);
    // The refusals come first, while the running game's memory is still untouched. A fill race
    // passes only within the same session and while a fill race is still active.
    if ((head.memoryPack & FillRace) && !(isSameSession && ActiveTrack_IsFillRace())) return refuse("a fill race requires its original client session");
    s_trackNotice = false;
    if (!hasSameTrack(image, head)) return false;
    Menus_LeavePages();
    MemCard_FinishAll();  // finishes running saves, since the restored game knows nothing about them
    // If this fails, the game's memory is unchanged, but sound, pads or picture may already be replaced.
    if (!NativeState_Restore(image.subspan(head.regions[Native].offset, NativeStateBytes))) return false;
    for (const Region& region : head.regions)
        if (region.address) std::memcpy(PsxSpace_ToHost(u32(region.address)), image.data() + region.offset, region.size);
    // The copied `timerAdjustment` holds the clock's sum. If the image has 1050 and this program
    // counts 300 lines, it becomes 750, and the clock continues at 1050.
    addLinesOfProgram(-1);
    Rand_Seed(head.randomSeed);
    fps60Mode = head.fps60 != 0;
    SaveState_FollowUp();
    return true;
}

bool SaveState_ValidateAndRestore(Bytes image, bool isSameSession) { return SaveState_Validate(image) && SaveState_Restore(image, isSameSession); }

bool SaveState_TakeTrackNotice() { return std::exchange(s_trackNotice, false); }
