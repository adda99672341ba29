/*
 * Turns recorded laps into the bytes of a file and back. A file has a head, a second head for
 * custom tracks, one LapEntry per lap, then the nodes and times of each lap, and last a hash of
 * everything before it. LapFile_Read tests head, hash and places in this order before it copies
 * any lap, because readLap relies on the offsets. LapFile_ReadHead manages with the start of a
 * file and doesn't test the hash.
 */
#include "ap/lanes/lap_file.h"

#include <algorithm>
#include <cstring>

namespace {
constexpr char Magic[4] = {'N', 'A', 'V', '2'};
constexpr u16 OfDisc = 2, OfCustomTrack = 3;  // version in a file's head; files of custom tracks have a longer head
constexpr u16 NoBranch = 0x7FFF;
// Trailer is the size of the hash. Smallest is a usual head, one lap entry and the trailer: 96 +
// 32 + 8 = 136.
constexpr std::size_t Trailer = 8, Smallest = 136;

struct Head {
    char magic[4];
    u16 version, headSize;
    u32 fileSize;
    i32 level;
    char build[LapFile::NameLength], driver[LapFile::NameLength];
    u16 settings[2];
    u8 seedMode, lapCount;
    u16 nodeSize;
    u32 mode, spare;
};
struct CustomHead {  // follows the usual head in files of custom tracks
    u8 isBound, spare[3], uuid[16];
    u32 revision, spare2[2];
};
struct LapEntry {
    // nodesAt and timesAt count bytes from the start of the file, not from the end of the heads.
    u32 nodeCount, frames, samples, nodesAt, timesAt;
    u8 isClosed, shortcut, number, spare;
    u16 masks, turbos;
    u32 spare2;
};
// These structs are copied to and from files byte for byte, so their layout is the file format.
// Padding or a changed field that alters a size stops the build here.
static_assert(sizeof(Head) == 96 && sizeof(CustomHead) == 32 && sizeof(LapEntry) == 32);

u16 headSize(bool isCustom) { return u16(sizeof(Head) + (isCustom ? sizeof(CustomHead) : 0)); }

// Copies the bytes because `data` needn't be aligned for T. If the value doesn't fit, the result
// is all zeros, which the callers' checks of magic and isBound then refuse.
template <class T> T readAt(Bytes data, std::size_t at) {
    T value{};
    if (at + sizeof value <= data.size()) std::memcpy(&value, data.data() + at, sizeof value);
    return value;
}
// A name that fills its field without a final zero is read up to the field's end and no further.
std::string textOf(const char (&field)[LapFile::NameLength]) { return {field, strnlen(field, sizeof field)}; }

// `size` is the length of the whole file, even if the caller has read only its start. A head that
// passes has a known version, the matching head size and a lap count within limits, so later code
// can calculate with them.
LapFileResult checkHead(const Head& head, std::size_t size) {
    if (size < Smallest) return LapFileResult::TooShort;
    if (std::memcmp(head.magic, Magic, sizeof Magic) != 0) return LapFileResult::BadMagic;
    if (head.version != OfDisc && head.version != OfCustomTrack) return LapFileResult::UnknownVersion;
    if (head.headSize != headSize(head.version == OfCustomTrack) || head.nodeSize != sizeof(NavFrame)) return LapFileResult::OtherLayout;
    if (head.fileSize != size || size > LapFile::Largest) return LapFileResult::SizeDiffers;
    if (head.lapCount < 1 || head.lapCount > LapFile::MostLaps) return LapFileResult::LapCount;
    // The table of laps and the hash must fit as well: a custom track with 2 laps needs at least
    // 128 + 64 + 8 = 200 bytes.
    return size < head.headSize + head.lapCount * sizeof(LapEntry) + Trailer ? LapFileResult::SizeDiffers : LapFileResult::Ok;
}

struct Span {
    u64 first, end;
};
// Checks each lap's number of nodes, and that its nodes and times lie between `first` and `end` without overlapping, so that they can be read safely.
LapFileResult checkPlaces(const std::vector<LapEntry>& laps, u64 first, u64 end) {
    std::vector<Span> spans;
    for (const LapEntry& lap : laps) {
        if (lap.nodeCount < LapFile::FewestNodes || lap.nodeCount > LapFile::MostNodes) return LapFileResult::NodeCount;
        // The sums need 64 bits: with 32, an offset near 4294967295 would wrap round to a small
        // end and pass the test against `end`.
        spans.push_back({lap.nodesAt, lap.nodesAt + u64(lap.nodeCount) * sizeof(NavFrame)});
        spans.push_back({lap.timesAt, lap.timesAt + u64(lap.nodeCount) * sizeof(u32)});
    }
    if (std::ranges::any_of(spans, [=](const Span& span) { return span.first < first || span.end > end; })) return LapFileResult::OffsetsOutside;
    // Once sorted by start, comparing neighbours is enough: a span that reaches into a later one
    // also reaches into those that start between them. Spans may touch, so one that ends at 500
    // can be followed by one that starts at 500.
    std::ranges::sort(spans, {}, &Span::first);
    const auto overlap = [](const Span& a, const Span& b) { return b.first < a.end; };
    return std::ranges::adjacent_find(spans, overlap) == spans.end() ? LapFileResult::Ok : LapFileResult::SpansOverlap;
}

// The entry must have passed checkPlaces, since the copies below don't test their bounds. A
// shortcut value above Unknown is read as Unknown instead of being refused.
LapFileResult readLap(Bytes data, const LapEntry& entry, RecordedLap& lap) {
    lap = {.frames = entry.frames,
           .samples = entry.samples,
           .shortcut = Shortcut(std::min<u8>(entry.shortcut, u8(Shortcut::Unknown))),
           .masks = entry.masks,
           .turbos = entry.turbos,
           .nodes = std::vector<NavFrame>(entry.nodeCount),
           .times = std::vector<u32>(entry.nodeCount)};
    std::memcpy(lap.nodes.data(), data.data() + entry.nodesAt, entry.nodeCount * sizeof(NavFrame));
    std::memcpy(lap.times.data(), data.data() + entry.timesAt, entry.nodeCount * sizeof(u32));
    // Times must begin at 0 and never fall, but may repeat: 0, 4, 4, 9 passes, while 0, 4, 3
    // doesn't.
    if (lap.times[0] || !std::ranges::is_sorted(lap.times)) return LapFileResult::TimesNotMonotonic;
    const auto isOther = [&](const NavFrame& node) { return node.zone != lap.nodes[0].zone; };
    // A computer kart that falls is usually put back at a node of another zone, so a lap needs nodes in at least two zones.
    if (std::ranges::none_of(lap.nodes, isOther)) return LapFileResult::ConstantZone;
    // Branches and the NoRescue flag are overwritten whatever the file says, so a lap that is
    // written and read again can differ from the recorded one.
    for (NavFrame& node : lap.nodes) {
        node.branch = NoBranch;
        node.flags &= u16(~NavFlag::NoRescue);
    }
    return LapFileResult::Ok;
}

// With `size`, a caller can pass the first element of an array and append the whole array, as
// LapFile_Write does for nodes and times.
template <class T> void append(std::vector<u8>& out, const T& value, std::size_t size = sizeof(T)) {
    const auto* const bytes = reinterpret_cast<const u8*>(&value);
    out.insert(out.end(), bytes, bytes + size);
}
}  // namespace

const char* LapFileResult_Text(LapFileResult result) {
    // The position of a text is the numeric value of its result, so a new result needs its text at
    // the same place.
    static constexpr const char* Texts[] = {"ok",
                                            "file shorter than the smallest valid container",
                                            "bad magic (not a NAV2 container)",
                                            "unknown format version",
                                            "header size or node stride disagrees with this build",
                                            "declared size does not match the file",
                                            "lap count out of range",
                                            "content hash mismatch (truncated or edited)",
                                            "node count out of range",
                                            "lap payload offsets out of bounds",
                                            "lap payload spans overlap",
                                            "goBackCount is constant across a lap (would hang the killplane rewind)",
                                            "timestamps are not monotonic",
                                            "buffer too small or missing"};
    return Texts[int(result)];
}

LapFileResult LapFile_Write(const LapFile& file, std::vector<u8>& out) {
    // The offsets and the hash count from the start of `out`, so it must be empty. After a refusal
    // it stays empty, because both tests come before the first append.
    out.clear();
    if (file.laps.empty() || file.laps.size() > LapFile::MostLaps) return LapFileResult::LapCount;
    // `at` is where the first lap's nodes will begin. `size` has to be complete before anything is
    // written, because the head states it. For 2 laps on a disc track `at` is 96 + 64 = 160, and
    // `size` starts at 168 before the laps are added.
    u32 at = u32(headSize(file.track.isCustom) + file.laps.size() * sizeof(LapEntry)), size = at + u32(Trailer);
    for (const RecordedLap& lap : file.laps) {
        if (lap.nodes.size() < LapFile::FewestNodes || lap.nodes.size() > LapFile::MostNodes) return LapFileResult::NodeCount;
        size += u32(lap.nodes.size() * (sizeof(NavFrame) + sizeof(u32)));
    }
    Head head{};
    std::memcpy(head.magic, Magic, sizeof Magic);
    head.version = file.track.isCustom ? OfCustomTrack : OfDisc;
    head.headSize = headSize(file.track.isCustom);
    head.fileSize = size;
    head.level = file.track.level;
    // The head starts as zeros and the last byte is never written, so a zero ends each name;
    // longer names are cut off.
    file.build.copy(head.build, sizeof head.build - 1);
    file.driver.copy(head.driver, sizeof head.driver - 1);
    std::ranges::copy(file.settings, head.settings);
    head.lapCount = u8(file.laps.size());
    head.nodeSize = sizeof(NavFrame);
    head.mode = file.mode;
    append(out, head);
    if (file.track.isCustom) {
        CustomHead custom{.isBound = 1, .spare = {}, .uuid = {}, .revision = file.track.revision, .spare2 = {}};
        std::ranges::copy(file.track.uuid, custom.uuid);
        append(out, custom);
    }
    for (std::size_t i = 0; i < file.laps.size(); ++i) {
        const RecordedLap& lap = file.laps[i];
        // The offsets are calculated before the data exists, so they must match the order of the
        // loop below: a lap's nodes, its times, then the next lap.
        const u32 count = u32(lap.nodes.size()), times = at + count * u32(sizeof(NavFrame));
        append(out, LapEntry{count, lap.frames, lap.samples, at, times, 1, u8(lap.shortcut), u8(i), 0, lap.masks, lap.turbos, 0});
        at = times + count * u32(sizeof(u32));
    }
    for (const RecordedLap& lap : file.laps) {
        append(out, *lap.nodes.data(), lap.nodes.size() * sizeof(NavFrame));
        append(out, *lap.times.data(), lap.times.size() * sizeof(u32));
    }
    // The argument is worked out before append lengthens `out`, so the hash covers exactly the
    // bytes in front of it.
    append(out, Fnv1a64(out));
    return LapFileResult::Ok;
}

// `start` must hold both heads for a custom track. `out` is untouched if the first check fails;
// after that it is cleared, including its laps.
LapFileResult LapFile_ReadHead(Bytes start, std::size_t size, LapFile& out) {
    const Head head = readAt<Head>(start, 0);
    if (const LapFileResult result = checkHead(head, size); result != LapFileResult::Ok) return result;
    out = {};
    out.track.level = head.level;
    out.build = textOf(head.build);
    out.driver = textOf(head.driver);
    std::ranges::copy(head.settings, out.settings.begin());
    out.mode = head.mode;
    if (head.version != OfCustomTrack) return LapFileResult::Ok;
    const CustomHead custom = readAt<CustomHead>(start, sizeof head);
    if (custom.isBound != 1) return LapFileResult::OtherLayout;
    out.track.isCustom = true;
    std::ranges::copy(custom.uuid, out.track.uuid.begin());
    out.track.revision = custom.revision;
    return LapFileResult::Ok;
}

LapFileResult LapFile_Read(Bytes data, LapFile& out) {
    const Head head = readAt<Head>(data, 0);
    if (const LapFileResult result = checkHead(head, data.size()); result != LapFileResult::Ok) return result;
    const std::size_t end = data.size() - Trailer;
    // Tested before the lap entries are read, so a damaged file is reported as such and not as a
    // wrong offset.
    if (readAt<u64>(data, end) != Fnv1a64(data.first(end))) return LapFileResult::HashDiffers;
    std::vector<LapEntry> entries;
    for (std::size_t i = 0; i < head.lapCount; ++i) entries.push_back(readAt<LapEntry>(data, head.headSize + i * sizeof(LapEntry)));
    if (const LapFileResult result = checkPlaces(entries, head.headSize + entries.size() * sizeof(LapEntry), end); result != LapFileResult::Ok) return result;
    // Must run before the loop below, because it clears `out` and would remove laps already read.
    if (const LapFileResult result = LapFile_ReadHead(data, data.size(), out); result != LapFileResult::Ok) return result;
    // A lap that is refused stays in `out.laps` with those before it, so the contents count only
    // if the result is Ok.
    for (const LapEntry& entry : entries)
        if (const LapFileResult result = readLap(data, entry, out.laps.emplace_back()); result != LapFileResult::Ok) return result;
    return LapFileResult::Ok;
}
