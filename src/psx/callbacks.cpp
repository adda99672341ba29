// The table is read out of the program itself, so it is complete from the start: which functions there are tells the index that exceptions need,
// whose address is used tell the instructions that load it and the tables that hold it, and what each takes tell the names for the linker.
#include "psx/console_ptr.h"

#include "core/fatal.h"
#include "core/suspect.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <cxxabi.h>
#include <elf.h>
#include <fstream>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <unordered_set>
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

// ---- whose address is used

struct UsedFunctions {
    std::vector<bool> used;

    UsedFunctions() {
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

// ---- what they take

// Of "void kart::steer(Thread*, Driver*)" it is "(Thread*, Driver*)". Empty for a name of no function.
std::string operandsOf(const char* mangled) {
    const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(mangled, nullptr, nullptr, nullptr), std::free);
    const std::string_view text = name ? name.get() : "";
    if (!text.ends_with(')')) return {};
    std::size_t at = text.size();
    int depth = 0;
    do {
        --at;
        depth += text[at] == ')' ? 1 : text[at] == '(' ? -1 : 0;
    } while (at && depth);
    return std::string(text.substr(at));
}

// The names lie in the program's file, and no part of the program is loaded from there.
class Names {
public:
    Names() : m_file("/proc/self/exe", std::ios::binary) {
        const auto head = read<Elf64_Ehdr>(0, 1);
        if (head.empty()) return;
        const auto sections = read<Elf64_Shdr>(head[0].e_shoff, head[0].e_shnum);
        for (const Elf64_Shdr& section : sections) {
            if (section.sh_type != SHT_SYMTAB || section.sh_link >= sections.size()) continue;
            symbols = read<Elf64_Sym>(section.sh_offset, section.sh_size / sizeof(Elf64_Sym));
            texts = read<char>(sections[section.sh_link].sh_offset, sections[section.sh_link].sh_size);
        }
    }

    std::vector<Elf64_Sym> symbols;
    std::vector<char> texts;

private:
    template <class T> std::vector<T> read(u64 at, std::size_t count) {
        std::vector<T> values(count);
        m_file.seekg(std::streamoff(at));
        m_file.read(reinterpret_cast<char*>(values.data()), std::streamsize(count * sizeof(T)));
        return m_file ? values : std::vector<T>();
    }

    std::ifstream m_file;
};

struct Callback {
    u32 raw;
    std::string operands;
};

constexpr const char* Unknown = "?";  // the program was stripped of its names

std::vector<Callback> readCallbacks() {
    const UsedFunctions functions;
    const Names names;
    std::vector<Callback> found;
    for (const Elf64_Sym& symbol : names.symbols)
        if (ELF64_ST_TYPE(symbol.st_info) == STT_FUNC && symbol.st_value < functions.used.size() && functions.used[symbol.st_value])
            found.push_back({u32(symbol.st_value), operandsOf(names.texts.data() + symbol.st_name)});
    for (u32 raw = 0; names.symbols.empty() && raw < functions.used.size(); ++raw)
        if (functions.used[raw]) found.push_back({raw, Unknown});
    return found;
}

std::unordered_set<u32> callbacksLike(const char* signature) {
    static const std::vector<Callback> callbacks = readCallbacks();
    const std::string operands = operandsOf(signature);
    std::unordered_set<u32> found;
    for (const Callback& callback : callbacks)
        if (callback.operands == operands || callback.operands == Unknown) found.insert(callback.raw);
    if (operands == "()") found.clear();  // destructors and other members look the same
    return found;
}
}  // namespace

bool Callback_IsKnown(u32 raw, const char* signature) {
    struct Kind {
        const char* signature;
        std::unordered_set<u32> functions;
    };
    static std::vector<Kind> kinds;  // few
    auto kind = std::ranges::find(kinds, signature, &Kind::signature);
    if (kind == kinds.end()) kind = kinds.insert(kind, {signature, callbacksLike(signature)});
    return kind->functions.contains(raw);
}

void Callback_Refuse(u32 raw) {
    Suspect_Accuse();
    char message[80];
    std::snprintf(message, sizeof message, "The game's memory is damaged: %08x is none of its functions.", raw);
    Native_Fatal("VEK Native - Memory", message);
}
