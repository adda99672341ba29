/*
 * Reads the lists that say which file and channel hold a track. `StreamList` owns the file's bytes
 * and a copy of the head; its `entry` checks nothing, so callers first need `fault` to return null
 * and then have to check the range of the group or entry. `Xnf_LookupEntry` reads the list anew
 * for each call and gives one entry, while `Xnf_CountMissingStreams` walks the whole list of the
 * game.
 */
#include "psx/disc/xnf.h"

#include "core/log.h"
#include "psx/disc/assets.h"

#include <algorithm>
#include <bitset>
#include <cstring>
#include <optional>

static constexpr const char* GameList = "XA/ENG.XNF";
static constexpr u32 Version = 102, Groups = 3;
static constexpr const char* Folders[Groups] = {"XA/MUSIC", "XA/ENG/EXTRA", "XA/ENG/GAME"};

namespace {
class StreamList {
public:
    explicit StreamList(std::vector<u8> data) : m_data(std::move(data)) {
        // A file that is too short leaves the head zeroed. `fault` then refuses it by its magic,
        // before the subtraction there could wrap.
        if (m_data.size() >= sizeof m_head) std::memcpy(&m_head, m_data.data(), sizeof m_head);
    }
    const StreamManifest& head() const { return m_head; }
    // null: the head and the sizes of the tables are sound. `holdsGroup` checks the range of a group.
    const char* fault() const {
        if (std::string_view(m_head.magic, 4) != "XINF" || m_head.version != Version || m_head.groupCount != Groups) return "invalid XA manifest:";
        const std::size_t words = (m_data.size() - sizeof m_head) / 4;
        // Both tables have items of 4 bytes. With 10 words after the head, 3 positions leave room
        // for 7 entries. This test comes first so that the next subtraction can't go below zero.
        if (m_head.positionCount > words) return "invalid XA position table:";
        return m_head.entryCount > words - m_head.positionCount ? "invalid XA entry table:" : nullptr;
    }
    // Added in 64 bits, since a first entry of 0xFFFFFFFF and a count of 2 would wrap to 1 in 32
    // bits.
    bool holdsGroup(u32 group) const { return u64(m_head.firstEntry[group]) + m_head.groupEntryCount[group] <= m_head.entryCount; }
    StreamEntry entry(u32 group, u32 number) const {
        StreamEntry out;
        // Skips the head and the position table. With 3 positions, first entry 10 and number 2,
        // the offset is 68 + 4 * 15 = 128.
        std::memcpy(&out, m_data.data() + sizeof m_head + 4 * (std::size_t(m_head.positionCount) + m_head.firstEntry[group] + number), sizeof out);
        return out;
    }

private:
    std::vector<u8> m_data;
    StreamManifest m_head{};
};
}  // namespace

bool Xnf_LookupEntry(std::string_view name, u32 group, u32 number, StreamEntry* out) {
    auto data = Assets_ReadSmall(name);
    if (!data || group >= Groups) return false;
    const StreamList list(std::move(*data));
    const StreamManifest& head = list.head();
    // Tests just the wanted entry, so a bad range in another group doesn't matter.
    if (list.fault() || number >= head.groupEntryCount[group] || u64(head.firstEntry[group]) + number >= head.entryCount) return false;
    *out = list.entry(group, number);
    return out->length > 0;
}

static int countMissing(const StreamList& list, u32 group) {
    // Tracks can share a file, and each file should count once. 256 bits cover every value of the
    // `u8` file number.
    std::bitset<256> used;
    for (u32 i = 0; i < list.head().groupEntryCount[group]; ++i) used.set(list.entry(group, i).file);
    int missing = 0;
    for (u32 file = 0; file < used.size(); ++file) {
        char path[64];
        std::snprintf(path, sizeof path, "%s/S%02u.XA", Folders[group], file);
        missing += used[file] && !Assets_Exists(path);
    }
    return missing;
}

static bool refuse(const char* fault) {
    NativeLog_PrintError("[VEK Native] %s %s\n", fault, GameList);
    return false;
}

bool Xnf_CountMissingStreams(int* missing) {
    *missing = 0;
    auto data = Assets_ReadSmall(GameList);
    if (!data) return refuse("unable to read XA manifest:");
    const StreamList list(std::move(*data));
    if (const char* fault = list.fault()) return refuse(fault);
    // All ranges are checked before counting starts, so `*missing` is still 0 when a list is
    // refused.
    for (u32 group = 0; group < Groups; ++group)
        if (!list.holdsGroup(group)) return refuse("invalid XA song range in");
    for (u32 group = 0; group < Groups; ++group) *missing += countMissing(list, group);
    return true;
}
