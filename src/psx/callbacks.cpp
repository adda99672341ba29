// The table is read out of the program's own image, so it is complete from the start: which functions there are tells the index that
// exceptions need, and whose address is used tell the instructions that load it and the tables that hold it.
#include "psx/console_ptr.h"

#include "core/fatal.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <elf.h>
#include <span>
#include <vector>

namespace {

const u8* image() { return reinterpret_cast<const u8*>(__ehdr_start); }

std::span<const Elf64_Phdr> segments() {
    const auto* const head = reinterpret_cast<const Elf64_Ehdr*>(image());
    return {reinterpret_cast<const Elf64_Phdr*>(image() + head->e_phoff), head->e_phnum};
}

template <class T> [[gnu::no_sanitize("address")]] T valueAt(const u8* at) {  // also between the objects of the image
    T value;
    std::memcpy(&value, at, sizeof value);
    return value;
}

// {version, three encodings, place of the frames, count}, then {start of the function, frame}, all counted from here
std::vector<bool> functionStarts(u32 end) {
    constexpr u8 UnsignedWord = 0x03, TableWords = 0x3B;
    std::vector<bool> starts(end);
    for (const Elf64_Phdr& segment : segments()) {
        if (segment.p_type != PT_GNU_EH_FRAME) continue;
        const u8* const index = image() + segment.p_vaddr;
        if (index[2] != UnsignedWord || index[3] != TableWords) continue;
        for (u32 i = 0; i < valueAt<u32>(index + 8); ++i) {
            const u64 start = segment.p_vaddr + u64(i64(valueAt<i32>(index + 12 + 8 * std::size_t(i))));
            if (start < end) starts[start] = true;
        }
    }
    return starts;
}

struct Table {
    std::vector<bool> used;

    Table() {
        u64 end = 0;
        for (const Elf64_Phdr& segment : segments())
            if (segment.p_type == PT_LOAD && segment.p_flags & PF_X) end = std::max(end, segment.p_vaddr + segment.p_memsz);
        const std::vector<bool> starts = functionStarts(u32(end));
        used.resize(end);
        const auto use = [&](u64 address) {
            if (address < end && starts[address]) used[address] = true;
        };
        for (const Elf64_Phdr& segment : segments()) {
            if (segment.p_type != PT_LOAD) continue;
            if (segment.p_flags & PF_X)
                readCode(segment, use);
            else
                readData(segment, use);
        }
    }

private:
    template <class Use> static void readCode(const Elf64_Phdr& segment, Use&& use) {  // lea register, [rip + way]
        constexpr u8 Lea = 0x8D, Form = 0xC7, FromHere = 0x05;
        constexpr u64 Length = 6;
        const u8* const code = image() + segment.p_vaddr;
        for (u64 at = 0; at + Length <= segment.p_filesz; ++at)
            if (code[at] == Lea && (code[at + 1] & Form) == FromHere) use(segment.p_vaddr + at + Length + u64(i64(valueAt<i32>(code + at + 2))));
    }
    template <class Use> static void readData(const Elf64_Phdr& segment, Use&& use) {
        const u8* const data = image() + segment.p_vaddr;
        for (u64 at = -segment.p_vaddr % 8; at + 8 <= segment.p_filesz; at += 8) use(valueAt<u64>(data + at) - reinterpret_cast<std::uintptr_t>(image()));
    }
};
}  // namespace

bool Callback_IsKnown(u32 raw) {
    static const Table table;
    return raw < table.used.size() && table.used[raw];
}

void Callback_Refuse(u32 raw) {
    char message[80];
    std::snprintf(message, sizeof message, "The game's memory is damaged: %08x is none of its functions.", raw);
    Native_Fatal("VEK Native - Memory", message);
}
