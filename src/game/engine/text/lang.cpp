#include "game/engine/text/lang.h"

#include "game/engine/game_globals.h"
#include "game/engine/mempack.h"

#include <algorithm>
#include <cstring>

struct LanguageFile {  // offsets count from the start of the file
    i32 count;
    u32 table;
};

static bool isText(const char* file, u32 size, u32 offset) { return offset < size && std::memchr(file + offset, 0, size - offset); }

bool Lang_LoadStringTable(const void* file, u32 size) {
    const char* const text = static_cast<const char*>(file);
    LanguageFile head;
    if (size < sizeof head) return false;
    std::memcpy(&head, file, sizeof head);
    const u32 count = u32(std::max(head.count, 0));
    if (head.table > size || count > (size - head.table) / 4) return false;
    const auto offset = [&](u32 i) {
        u32 value;
        std::memcpy(&value, text + head.table + 4 * i, 4);
        return value;
    };
    for (u32 i = 0; i < count; ++i)
        if (!isText(text, size, offset(i))) return false;

    GameState& game = Game();
    if (i32(count) > game.languageCount || !game.languageStrings) game.languageStrings = static_cast<Ptr<const char>*>(AllocMem(i32(count * 4)));
    for (u32 i = 0; i < count; ++i) game.languageStrings[i] = text + offset(i);
    game.languageCount = i32(count);
    Globals().strings = game.languageStrings;
    return true;
}
