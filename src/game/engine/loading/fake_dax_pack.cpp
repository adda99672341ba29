/*
 * Keeps ten replacement files in memory and hands them out by their index in the archive. The
 * first request for a listed index loads them from the pack or, if that fails, from the folder
 * FAKEDAX-JP. The outcome stays in s_state, so later requests don't look for the files again. A
 * set counts only if it's complete.
 */
#include "game/engine/loading/fake_dax_pack.h"

#include "core/log.h"
#include "psx/disc/assets.h"

#include <algorithm>
#include <cstring>

static std::array<std::vector<u8>, FakeDaxEntries.size()> s_files;
// NotLoaded is the first value, so the static starts with it.
static enum { NotLoaded, Unusable, InUse } s_state;

static u32 takeWord(const u8*& at) {
    u32 word;
    std::memcpy(&word, at, 4);
    at += 4;
    return word;
}

// May leave some of s_files filled when it returns false. loadFolder then overwrites them, or
// FakeDaxPack_Load empties them.
static bool splitPack(const std::vector<u8>& pack) {
    const u8 *at = pack.data(), *const end = at + pack.size();
    if (pack.size() < 8 || std::memcmp(at, FakeDaxMagic, 4) != 0) return false;
    at += 4;
    if (takeWord(at) != FakeDaxVersion) return false;
    for (std::vector<u8>& file : s_files) {
        // Fewer than 4 bytes left gives size 0, which is refused like an empty file.
        const u32 size = end - at >= 4 ? takeWord(at) : 0;
        if (!size || size > std::size_t(end - at)) return false;
        file.assign(at, at + size);
        at += size;
    }
    // Bytes behind the tenth file make the pack invalid too.
    return at == end;
}

static bool loadPack() {
    const auto pack = Assets_ReadWhole(FakeDaxPackName);
    if (!pack) return false;
    const bool valid = splitPack(*pack);
    NativeLog_PrintError(valid ? "[VEK Native] Using the imported Japanese Fake Dax pack\n" : "[VEK Native] Invalid Japanese Fake Dax pack\n");
    return valid;
}

static bool loadFolder() {
    for (std::size_t i = 0; i < s_files.size(); ++i) {
        const std::string name = "FAKEDAX-JP/" + std::to_string(FakeDaxEntries[i]) + ".BIN";
        auto file = Assets_ReadWhole(name);
        if (!file) {
            // If the very first file is missing, the folder counts as not there, which isn't worth
            // a message.
            if (i) NativeLog_PrintError("[VEK Native] FAKEDAX-JP is incomplete (%s missing); using NTSC-U Fake Dax\n", name.c_str());
            return false;
        }
        s_files[i] = std::move(*file);
    }
    NativeLog_PrintError("[VEK Native] Using the Japanese Fake Dax from FAKEDAX-JP\n");
    return true;
}

void FakeDaxPack_Load() {
    s_state = loadPack() || loadFolder() ? InUse : Unusable;
    if (s_state == Unusable) s_files = {};
}

bool FakeDaxPack_InUse() { return s_state == InUse; }

// A returned pointer holds until the next FakeDaxPack_Load. An index that isn't listed gives null
// without loading anything.
const std::vector<u8>* FakeDaxPack_GetEntry(i32 fileIndex) {
    const auto* const found = std::find(FakeDaxEntries.begin(), FakeDaxEntries.end(), fileIndex);
    if (found == FakeDaxEntries.end()) return nullptr;
    if (s_state == NotLoaded) FakeDaxPack_Load();
    return s_state == InUse ? &s_files[std::size_t(found - FakeDaxEntries.begin())] : nullptr;
}
