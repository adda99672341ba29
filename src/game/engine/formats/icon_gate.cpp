#include "game/engine/formats/icon_gate.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {
template <class T> T* claim(const LevelData& file, WordRoles& roles, ConsolePtr<T> pointer, u64 count = 1) {
    T* const found = file.find(pointer, count);
    return found && roles.claim(file.offsetOf(pointer.raw), count * sizeof(T), WordRole::Checked) ? found : nullptr;
}

bool isIcon(const IconHeader& header, u32 word) {
    const u32 way = word - header.entries.raw;
    return way % sizeof(IconEntry) == 0 && way / sizeof(IconEntry) < header.count;
}

// A group has a pointer to the table of its icons, or the table itself. In the second case the group's count is made negative.
void passGroup(const LevelData& file, WordRoles& roles, const IconHeader& header, IconGroup& group) {
    const auto leadsToIcon = [&](u32 word) { return isIcon(header, word); };
    const u32 count = u32(std::abs(i32(group.count)));
    const u64 at = u64(reinterpret_cast<const u8*>(&group.icons) - file.bytes.data());
    const u32* const own = count && leadsToIcon(group.icons.raw) ? file.at<u32>(at, count) : nullptr;
    if (own && std::all_of(own, own + count, leadsToIcon) && roles.claim(at, 4 * u64(count), WordRole::Checked)) {
        group.count = i16(-i32(count));
        return;
    }
    ConsolePtr<IconEntry>* const icons = group.count > 0 ? claim(file, roles, group.icons, count) : nullptr;
    if (!icons) group.count = 0;
    for (u32 i = 0; icons && i < count; ++i)
        if (!file.find(icons[i])) icons[i] = nullptr;
}

// A group's first icon must be one of the header's. The table of icons may be in the group or behind a pointer.
bool isGroup(const LevelData& file, const IconHeader& header, ConsolePtr<IconGroup> pointer) {
    const IconGroup* const group = file.find(pointer);
    const ConsolePtr<IconEntry>* const icons = group ? file.find(group->icons) : nullptr;
    return group && (isIcon(header, group->icons.raw) || (icons && isIcon(header, icons->raw)));
}

u32 groupsInRow(const LevelData& file, const IconHeader& header, u32 list) {
    constexpr u32 Most = 256;
    const u32 first = file.offsetOf(list);
    u32 count = 0;
    for (const ConsolePtr<IconGroup>* group; count < Most && (group = file.at<ConsolePtr<IconGroup>>(first + u64(4) * count)); ++count)
        if (!isGroup(file, header, *group)) break;
    return count;
}

// Discs store the length of the list of groups before or behind the pointer to that list, or not at all.
void findGroups(const LevelData& file, IconHeader& header) {
    const auto isSound = [&] { return header.groupCount && file.find(header.groups, header.groupCount); };
    if (isSound()) return;
    const u32 words[] = {header.groupCount, header.groups.raw};
    for (const bool isFirst : {true, false}) {
        const u32 list = words[!isFirst], found = groupsInRow(file, header, list);
        if (!found) continue;
        header.groups.raw = list;
        header.groupCount = words[isFirst];
        if (!isSound()) header.groupCount = found;
        return;
    }
    header.groupCount = 0;
}
}  // namespace

void IconGate_Pass(const LevelData& file, WordRoles& roles, ConsolePtr<IconHeader>& pointer) {
    IconHeader* const header = claim(file, roles, pointer);
    if (!header) {
        pointer = nullptr;
        return;
    }
    if (!claim(file, roles, header->entries, header->count)) header->count = 0;
    findGroups(file, *header);
    ConsolePtr<IconGroup>* const groups = claim(file, roles, header->groups, header->groupCount);
    if (!groups) header->groupCount = 0;
    for (u32 i = 0; i < header->groupCount; ++i) {
        if (IconGroup* const group = claim(file, roles, groups[i]))
            passGroup(file, roles, *header, *group);
        else
            groups[i] = nullptr;
    }
}
