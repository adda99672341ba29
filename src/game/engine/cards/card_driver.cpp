#include "game/engine/cards/card_driver.h"

#include "core/ids/game_mode.h"
#include "core/job.h"
#include "game/engine/cards/save_crc.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/game_globals.h"
#include "psx/memcard/card_files.h"
#include "psx/spu/audio.h"

#include <algorithm>
#include <cstring>

using namespace ids;

namespace {
constexpr const char* GhostStart = "BASCUS-90817G";
bool s_seen[2];  // for each card: true once the card was opened in this run

// Positions and sizes in the header of a card file, in bytes; `IconSide`: in pixels

constexpr std::size_t TitleAt = 4, TitleBytes = 64, ColoursAt = 96, IconAt = 128, IconSide = 16;

// Picture for the console's own card screen: each digit is the index of a pixel's colour in `IconColours`.
constexpr const char* Icon[IconSide] = {"0000001111000000", "0000112222110000", "0001222332221000", "0012233333322100", "0012334444332100", "0122344554432210",
                                        "1223445665443221", "1233456776543321", "1233456776543321", "1223445665443221", "0122344554432210", "0012334444332100",
                                        "0012233333322100", "0001222332221000", "0000112222110000", "0000001111000000"};
constexpr std::size_t ColourCount = 16;
// No pixel has the last colour. Older versions, which kept `unlockBits` one word earlier, have 0 there.
constexpr u16 IconColours[ColourCount] = {0x0000, 0x0842, 0x1084, 0x18C6, 0x2FFF, 0x029F, 0x001F, 0x7FFF, 0, 0, 0, 0, 0, 0, 0, 0x7C00};

void drawIcon(u8* header) {
    for (std::size_t i = 0; i < std::size(IconColours); ++i) {
        header[ColoursAt + 2 * i] = u8(IconColours[i]);
        header[ColoursAt + 2 * i + 1] = u8(IconColours[i] >> 8);
    }
    for (std::size_t i = 0; i < IconSide * IconSide; ++i) header[IconAt + i / 2] |= u8((Icon[i / IconSide][i % IconSide] - '0') << (i % 2 * 4));
}

std::vector<u8> fileOf(const char* title, std::span<const u8> data) {
    constexpr u8 OneIcon = 0x11, WideSpace[] = {0x81, 0x40};
    std::vector<u8> file(CardHeaderSize + data.size());
    file[0] = 'S';
    file[1] = 'C';
    file[2] = OneIcon;
    file[3] = u8((CardHeaderSize + data.size() + 8191) / 8192);  // size of the file in card blocks
    for (std::size_t i = 0; i < TitleBytes; ++i) file[TitleAt + i] = WideSpace[i % 2];
    if (title) std::copy_n(title, std::min(std::strlen(title), TitleBytes), file.begin() + TitleAt);
    drawIcon(file.data());
    std::copy(data.begin(), data.end(), file.begin() + CardHeaderSize);
    return file;
}

std::string_view nameOf(const CardState& card) { return {card.name, strnlen(card.name, sizeof card.name)}; }

// The request may come from a stranger's save state, so only files of ghosts and saved adventures are allowed.
bool isSound(const CardState& card) {
    if (card.active.code == CardCode::Close || card.active.code == CardCode::Open) return true;  // opening and closing a card neither reads nor writes a file
    if (nameOf(card) == SlotsSaveName) return !card.data && card.active.code != CardCode::Delete;
    GhostEntry ghost;
    MemCard_DecodeGhostName(ghost, std::string(nameOf(card)).c_str());
    return ghost.name[0] && (card.data || card.active.code == CardCode::Delete);
}

std::span<u8> dataOf(const CardState& card) {
    return card.data ? std::span{card.data.as<u8>(), std::size_t(std::max<i16>(card.size, 0))} : MemCardFlow_Slots();
}

void listFirstGhosts(CardState& card) {
    card.listedCount = 0;
    for (const std::string& name : MemCard_ListGhosts(card.active.card)) {
        if (card.listedCount == i16(std::size(card.listed))) return;
        MemCard_DecodeGhostName(card.listed[card.listedCount++], name.c_str());
    }
}

i16 open(CardState& card) {
    bool& seen = s_seen[MemCard_SlotOf(MemCard_BuildPath(card.active.card, ""))];
    if (seen) return card.flags & CardFlag::FirstOpening ? CardResult::Found : CardResult::Done;
    seen = true;
    listFirstGhosts(card);
    card.flags |= CardFlag::FirstOpening;
    return MemCard_HasSave(card.active.card, card.name) ? CardResult::Found : CardResult::Missing;
}

// Writes a file while the game runs on. In recorded and replayed runs the game waits for the file, so that every frame is the same.
Job<CardFile> s_writing;
bool s_writesSlots;  // true: s_writing writes the file with the saved adventures

i16 resultOf(CardFile written) {
    switch (written) {
    case CardFile::Done: return CardResult::Done;
    case CardFile::CannotCreate: return CardResult::CannotCreate;
    default: return CardResult::Failed;
    }
}

std::optional<CardFile> write(const CardState& card) {  // none: the file is still being written
    if (s_writing.isIdle()) {
        const std::span<u8> data = dataOf(card);
        s_writesSlots = card.active.card == 0 && std::strcmp(card.name, SlotsSaveName) == 0;
        SaveCrc_Seal(data);
        const auto work = MemCard_PrepareWrite(MemCard_BuildPath(card.active.card, card.name), fileOf(card.title, data));
        if (!s_writing.start(work)) return work();
        if (Audio_IsQueuedMode()) s_writing.wait();
    }
    const auto written = s_writing.take();
    if (!written) return {};
    return written->value.value_or(CardFile::Failed);
}

std::optional<i16> store(const CardState& card) {
    const auto written = write(card);
    if (!written) return {};
    if (s_writesSlots) SlotsSave_OnCommitted(*written == CardFile::Done);
    return resultOf(*written);
}

std::optional<i16> execute(CardState& card) {  // none: the request isn't finished
    if (!isSound(card)) return CardResult::Failed;
    switch (card.active.code) {
    case CardCode::Open: return open(card);
    case CardCode::Store: return store(card);
    case CardCode::Load: return MemCard_LoadSave(card.active.card, card.name, dataOf(card));
    case CardCode::Delete: return MemCard_DeleteSave(card.active.card, card.name);
    case CardCode::Close: return CardResult::Done;
    default: return CardResult::Failed;
    }
}
}  // namespace

std::string MemCard_BuildPath(i16 card, const char* name) { return std::string("bu") + (card & 0x10 ? '1' : '0') + char('0' + (card & 3)) + ':' + name; }

i16 MemCard_LoadSave(i16 card, const char* name, std::span<u8> data) {
    // A stranger may have put a link to a private file on the card, so the bytes reach `data` only if their checksum is right.
    std::vector<u8> file(CardHeaderSize + data.size());
    const CardFile read = MemCard_ReadFile(MemCard_BuildPath(card, name), file, 0);
    if (read == CardFile::Missing) return CardResult::Missing;
    if (read != CardFile::Done) return CardResult::Failed;
    const std::span<u8> found = std::span(file).subspan(CardHeaderSize);
    Card_State().checksumPosition = 0;
    i32 check = CardResult::Done;
    while (check == CardResult::Done) check = SaveCrc_CheckStep(found);
    if (check != 0) return CardResult::Failed;
    std::ranges::copy(found, data.begin());
    if (std::string_view(name) == SlotsSaveName && MemCard_IsOlder(file)) SaveData_MoveUnlocks(reinterpret_cast<SaveRecord*>(data.data())->records);
    return CardResult::Done;
}

bool MemCard_IsOlder(std::span<const u8> file) {
    u8 header[CardHeaderSize] = {};
    drawIcon(header);
    std::fill_n(header + ColoursAt + 2 * (ColourCount - 1), 2, u8(0));
    return std::equal(header + ColoursAt, std::end(header), file.begin() + ColoursAt);
}

i16 MemCard_DeleteSave(i16 card, const char* name) { return MemCard_DeleteFile(MemCard_BuildPath(card, name)) ? CardResult::Done : CardResult::Missing; }

bool MemCard_HasSave(i16 card, const char* name) { return MemCard_FileExists(MemCard_BuildPath(card, name)); }

std::vector<std::string> MemCard_ListGhosts(i16 card) {
    std::vector<std::string> names = MemCard_ListDirectory(MemCard_BuildPath(card, GhostStart));
    std::erase_if(names, [](const std::string& name) {
        GhostEntry entry;
        MemCard_DecodeGhostName(entry, name.c_str());
        return !entry.name[0];
    });
    return names;
}

void MemCard_DriverUpdate() {
    CardState& card = Card_State();
    if (card.flags & CardFlag::Active) {
        const std::optional<i16> result = execute(card);
        if (!result) return;
        card.last = card.active;
        card.flags &= ~CardFlag::Active;
        if (!(card.flags & CardFlag::Issued)) card.flags &= ~CardFlag::Awaited;  // if a newer request waits, Awaited belongs to that request
        card.result = *result;
        card.active.code = CardCode::None;
    }
    if (card.queued.code == CardCode::None) return;
    card.active = card.queued;
    card.queued.code = CardCode::None;
    card.flags = (card.flags & ~CardFlag::Issued) | CardFlag::Active;
}

void MemCard_Finish() {
    s_writing.wait();
    if (!s_writing.isIdle()) MemCard_DriverUpdate();
}

void MemCard_FinishAll() {
    constexpr i32 MostSteps = 12;  // enough to store a ghost and the saved adventures
    for (i32 step = 0; step < MostSteps; ++step) {
        MemCard_Update();
        MemCard_Finish();
    }
}

void MemCard_Start() {
    s_writing.stop();
    std::fill(std::begin(s_seen), std::end(s_seen), false);
    Card_State() = {};
    MemCardFlow_Start();
}

void MemCard_Update() {
    if (Game().gameMode & GameMode::Freeze) return;
    MemCard_DriverUpdate();
    MemCardFlow_Update();
}
