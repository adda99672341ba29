/*
 * Reads a language file, which has a short head and a table of offsets to zero-terminated texts,
 * and fills the game's string table from it. `find` checks the head and limits the count, and
 * `Texts` checks each offset when it is used, so a damaged file gives empty texts instead of reads
 * beyond its end.
 */
#include "game/engine/text/lang.h"

#include "core/ids/text.h"
#include "game/engine/game_globals.h"
#include "game/engine/mempack.h"

#include <algorithm>
#include <cstring>

namespace {
struct LanguageFile {  // table: where the texts' offsets begin; offsets count from the start of the file
    i32 count;
    u32 table;
};

struct Texts {
    const char* file = nullptr;
    u32 size = 0, table = 0, count = 0;

    const char* operator[](u32 i) const {  // "" for a damaged text
        u32 offset;
        std::memcpy(&offset, file + table + 4 * i, 4);
        return offset < size && std::memchr(file + offset, 0, size - offset) ? file + offset : Globals().emptyText;
    }
};

Texts find(const void* file, u32 size) {
    LanguageFile head;
    if (size < sizeof head) return {};
    std::memcpy(&head, file, sizeof head);
    if (head.table > size || head.count < 0) return {};
    // The count is limited to the entries that fit between the table and the file's end: with size
    // 100, table 80 and count 9, only 5 remain. The index operator relies on this limit and
    // doesn't test `i`.
    return {static_cast<const char*>(file), size, head.table, std::min(u32(head.count), (size - head.table) / 4)};
}

bool isReadable(const char* text) {
    const std::size_t length = std::strlen(text);
    const auto plain = std::size_t(std::count_if(text, text + length, [](char c) { return c >= ' ' && c < 127; }));
    // At least three quarters of the bytes have to be plain characters: of 8 bytes, 6 are enough
    // and 5 are not. An empty text isn't readable.
    return length && 4 * plain >= 3 * length;
}
}  // namespace

u32 Lang_CountEnglish(const void* file, u32 size) {
    const Texts texts = find(file, size);
    const u32 asked = std::min<u32>(texts.count, ids::TextCountMin);
    u32 readable = 0, english = 0;
    for (u32 i = 0; i < asked; ++i) {
        readable += isReadable(texts[i]);
        english += std::strstr(texts[i], " the ") || std::strstr(texts[i], " THE ");
    }
    // The 1 sets a readable file without English apart from an unreadable one. A file without
    // texts gives 0.
    return 2 * readable > asked ? 1 + english : 0;
}

bool Lang_LoadStringTable(const void* file, u32 size) {
    const Texts texts = find(file, size);
    if (!texts.file) return false;
    GameState& game = Game();
    const u32 count = std::max<u32>(texts.count, ids::TextCountMin);  // a disc's file may end before the last texts: those are empty
    if (i32(count) > game.languageCount || !game.languageStrings) game.languageStrings = static_cast<Ptr<const char>*>(AllocMem(i32(count * 4)));
    // The table points into `file` without copying the texts, so the file has to stay in memory as
    // long as the table is used.
    for (u32 i = 0; i < count; ++i) game.languageStrings[i] = i < texts.count ? texts[i] : Globals().emptyText;
    game.languageCount = i32(count);
    Globals().strings = game.languageStrings;
    return true;
}
