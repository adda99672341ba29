/*
 * Names ghost files, and holds the game's side of requests to the memory card. Track, character,
 * time and serial are packed into 32 bits and written as six characters after a fixed prefix, so a
 * directory listing alone describes each ghost. For a request, MemCard_SetOperation stores what to
 * do and MemCard_SetBusy raises the flags; the card driver carries it out in later updates, and
 * MemCard_OperationDone tells how it ended. All of them share the one CardState.
 */
#include "game/engine/cards/memory_card.h"

#include "core/ids/text.h"
#include "game/engine/cards/card_driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/race_time.h"
#include "game/engine/text/game_text.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <string_view>

using namespace ids;

namespace {
constexpr std::string_view Digits = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz-_";
constexpr const char* GhostPrefix = "BASCUS-90817G";
constexpr std::size_t PrefixLength = 13, CodeLength = 6;
constexpr i32 Serials = 8;
static_assert(Digits.size() == 64);

// Bits 0-3 and 8: track, 4-7: character, 9-28: time in ticks, 29-31: serial, by which ghosts with equal values differ.
u32 pack(i32 serial, i32 track, i32 character, i32 time) {
    // The time is limited, not wrapped, so a very long time can't spill into the serial. Serial
    // and character keep only their low bits.
    return u32(serial & 7) << 29 | u32(std::clamp(time, 0, LongestShownTime)) << 9 | u32(track >> 4 & 1) << 8 | u32(character & 15) << 4 | u32(track & 15);
}

u32 unpackCode(const char* code) {
    u32 value = 0;
    // The lowest six bits come first. Five characters give bits 0 to 29, and the last one, a digit
    // from 0 to 3, gives bits 30 and 31.
    for (int i = 0; i < 5; ++i) value |= MemCard_GhostCharValue(code[i]) << (6 * i);
    return value | u32(code[5] - '0') << 30;
}

bool isListed(const char* name) {
    const CardState& card = Card_State();
    const auto* const end = card.listed + std::clamp<int>(card.listedCount, 0, int(std::size(card.listed)));
    return std::any_of(card.listed, end, [&](const GhostEntry& entry) { return std::memcmp(entry.code, name + PrefixLength, CodeLength) == 0; });
}

const char* textOf(i32 id) {
    const Ptr<Ptr<const char>> texts = Globals().strings;
    const char* const text = texts ? texts[id].get() : nullptr;
    return text ? text : "";
}
}  // namespace

char MemCard_GhostNameChar(u32 value) { return Digits[value & 63]; }

// A character outside the alphabet counts as 0, so decoding doesn't fail on it.
u32 MemCard_GhostCharValue(char character) {
    const std::size_t at = Digits.find(character);
    return at == Digits.npos ? 0 : u32(at);
}

// Serial 1, track 17, character 3 and time 1000 pack to 537383217, whose six-bit groups 49, 4, 61,
// 1, 32 and top bits 0 give the code "n4z1W0". Prefix, code and final zero fill the 20 bytes
// exactly.
void MemCard_EncodeGhostName(char (&out)[20], i32 serial, i32 track, i32 character, i32 time) {
    const u32 value = pack(serial, track, character, time);
    std::memcpy(out, GhostPrefix, PrefixLength);
    char* code = out + PrefixLength;
    for (int i = 0; i < 5; ++i) *code++ = MemCard_GhostNameChar(value >> (6 * i));
    *code++ = char('0' + (value >> 30));
    *code = 0;
}

void MemCard_DecodeGhostName(GhostEntry& entry, const char* name) {
    entry = {};
    // Any other name leaves the entry empty. Callers recognise this by `name[0]` being 0.
    if (std::strlen(name) != PrefixLength + CodeLength || std::memcmp(name, GhostPrefix, PrefixLength) != 0) return;
    std::memcpy(entry.name, name, sizeof entry.name);
    std::memcpy(entry.code, name + PrefixLength, CodeLength);
    const u32 value = unpackCode(entry.code);
    entry.track = i16((value & 15) | (value >> 8 & 1) << 4);
    entry.character = i16(value >> 4 & 15);
    entry.time = i32(value >> 9 & 0xFFFFF);
    entry.serial = i16(value >> 29);
}

void MemCard_GhostFileName(char (&out)[20], const GhostEntry& entry) { std::snprintf(out, sizeof out, "%s%.*s", GhostPrefix, int(CodeLength), entry.code); }

void MemCard_BuildGhostName(i32 serial, i32 track, i32 character, i32 time) {
    CardState& card = Card_State();
    // pack keeps three bits of the serial, so a start at 6 tries 6, 7, 0 and so on up to 5. If all
    // eight are taken, the last name tried remains.
    for (int attempt = 0; attempt < Serials; ++attempt, ++serial) {
        MemCard_EncodeGhostName(card.ghostName, serial, track, character, time);
        if (!isListed(card.ghostName) && !MemCard_HasSave(0, card.ghostName)) break;  // `listed` may lack some of the card's ghosts
    }
    MemCard_DecodeGhostName(card.newGhost, card.ghostName);
    char title[64];
    // The time has the same upper limit as in pack, so title and file name agree.
    std::snprintf(title, sizeof title, "%s %s %s", textOf(Text::CharacterName0 + character), Text_LookupString(levelTitle(track)),
                  Time_FormatRaceTime(std::min(time, LongestShownTime)));
    Text_ToFullWidth(card.ghostTitle, sizeof card.ghostTitle, title);
}

// Writes two bytes for each character, high byte first, as Shift JIS has it: 'B' becomes 0x8261.
// Characters without a wide form are left out.
void Text_ToFullWidth(char* out, std::size_t size, const char* text) {
    constexpr u32 Space = 0x8140, Digit0 = 0x824F, CapitalA = 0x8260, SmallA = 0x8281;
    static constexpr struct {
        char plain;
        u16 wide;
    } Signs[] = {{' ', Space}, {',', 0x8143}, {'.', 0x8144}, {':', 0x8146}, {'?', 0x8148}, {'!', 0x8149}, {'/', 0x815E}, {'\'', 0x8166}, {'-', 0x817C}};
    const auto wideOf = [](char c) -> u32 {
        if (c >= '0' && c <= '9') return Digit0 + u32(c - '0');
        if (c >= 'A' && c <= 'Z') return CapitalA + u32(c - 'A');
        if (c >= 'a' && c <= 'z') return SmallA + u32(c - 'a');
        const auto* const sign = std::find_if(std::begin(Signs), std::end(Signs), [c](const auto& s) { return s.plain == c; });
        return sign == std::end(Signs) ? 0 : sign->wide;
    };
    char* const end = out + size;
    // More than two bytes must be free, so that the final zero still fits after a pair and no pair
    // is cut in half.
    for (; *text && end - out > 2; ++text) {
        const u32 wide = wideOf(*text);
        if (!wide) continue;
        *out++ = char(wide >> 8);
        *out++ = char(wide);
    }
    if (out < end) *out = 0;
}

// The driver clears Issued when it takes up the request, and Awaited when it has finished.
// MemCard_SetOperation doesn't raise them, so without this call MemCard_OperationDone could report
// the result of an earlier request.
void MemCard_SetBusy() {
    u32& flags = Card_State().flags;
    flags = (flags & ~(CardFlag::Issued | CardFlag::Awaited | CardFlag::FirstOpening)) | CardFlag::Issued | CardFlag::Awaited;
}

// Name and title are copied, but of `data` only the address is kept: the buffer must last until
// the request has ended. With null, the driver uses the saved adventures' own buffer.
void MemCard_SetOperation(CardCode code, i16 cardNumber, const char* name, const char* title, void* data, i16 size) {
    CardState& card = Card_State();
    card.queued = card.expected = {code, cardNumber};
    std::snprintf(card.name, sizeof card.name, "%s", name);
    std::snprintf(card.title, sizeof card.title, "%s", title ? title : "");
    card.data = data;
    card.size = size;
    card.flags &= ~CardFlag::FirstOpening;
}

bool MemCard_OperationDone(i16 result) {
    const CardState& card = Card_State();
    const bool busy = card.flags & (CardFlag::Issued | CardFlag::Awaited);
    if (result == CardResult::Busy) return busy;
    // `last` must match `expected`, or the result of some other request would count as the answer
    // to this one.
    return !busy && card.last.code == card.expected.code && card.last.card == card.expected.card && card.result == result;
}
