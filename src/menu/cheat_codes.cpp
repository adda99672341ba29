/*
 * Recognises button codes that the first player taps while holding the menu page buttons. Each
 * frame with a tap pushes it into a short history, and the end of that history is compared with
 * the codes. A match sets bits in one of three words, plays a sound and, for unlocks, stores the
 * progress.
 */
#include "menu/cheat_codes.h"
#include "core/ids/game_mode.h"
#include "core/ids/pad.h"
#include "core/ids/progress.h"
#include "core/ids/sound.h"
#include "game/engine/cards/progress.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/sound.h"

#include <algorithm>
#include <iterator>
#include <string_view>

using namespace ids;

namespace {
// The first two are halves of one long row of unlock bits. Bits of the second half are therefore
// taken modulo 32, which binds tighter than the shift: bit 35 would become bit 3 of that word.
enum class Word { Unlocks, MoreUnlocks, Mode };

struct Code {
    std::string_view buttons;  // first letters of the buttons; x: cross
    Word word;
    u32 bits;
};
constexpr u32 racer(int number) { return 1u << (UnlockBit::Racer0 + number); }
constexpr u32 AllTracks = 0x1E;

// No code may end with another code, since the same buttons would match both.
constexpr Code Codes[] = {{"rruldtd", Word::Unlocks, AllTracks},
                          {"lludrtc", Word::Unlocks, racer(0)},
                          {"uuddlrt", Word::Unlocks, racer(1)},
                          {"drdlutt", Word::Unlocks, racer(2)},
                          {"rlrluct", Word::Unlocks, racer(3)},
                          {"ddrrtlu", Word::Unlocks, racer(4)},
                          {"ultdrct", Word::Unlocks, racer(5)},
                          {"lrtuudd", Word::Unlocks, racer(6)},
                          {"uldrtuld", Word::MoreUnlocks, 1u << UnlockBit::TrialAll2 % 32},
                          {"ttudlrc", Word::MoreUnlocks, 1u << UnlockBit::Scrapbook % 32},
                          {"rrlldcu", Word::Mode, GameMode2::CheatMaxQuenna},
                          {"ltrtlul", Word::Mode, GameMode2::CheatInfiniteMasks},
                          {"tcrudll", Word::Mode, GameMode2::CheatInfiniteTurbos},
                          {"udcdutr", Word::Mode, GameMode2::CheatInfiniteBombs},
                          {"rdtlcuu", Word::Mode, GameMode2::CheatSuperEngine},
                          {"uuctddr", Word::Mode, GameMode2::CheatInvisibility},
                          {"ctclrru", Word::Mode, GameMode2::CheatSuperTurboPads},
                          {"ddttccl", Word::Mode, GameMode2::CheatIcyTracks},
                          {"lcrtudu", Word::Mode, GameMode2::CheatAdventureAi},
                          {"rtrtdcd", Word::Mode, GameMode2::CheatSuperHard},
                          {"ucuctlr", Word::Mode, GameMode2::CheatOneLapRace},
                          {"tdtucrl", Word::Mode, GameMode2::CheatTurboCounter}};
// Must be at least the length of the longest code, now 8; areDistinct checks this.
constexpr std::size_t History = 9;
// Unused entries are zero and match no button, so a code can't match before all its buttons were
// tapped.
u32 s_tapped[History];  // newest first

// Tests every pair in both orders, so it doesn't matter which code is the longer one. Two equal
// codes fail as well.
constexpr bool areDistinct() {
    for (const Code& a : Codes)
        for (const Code& b : Codes)
            if (a.buttons.size() > History || (&a != &b && a.buttons.ends_with(b.buttons))) return false;
    return true;
}
static_assert(areDistinct() && std::size(Codes) == 22);

// The two lists run in parallel: 't' is at index 5, which is Triangle. The letter must be in the
// list, since a failed search gives no usable index.
u32 buttonOf(char letter) {
    constexpr std::string_view Letters = "udlrctsx";
    constexpr u32 Buttons[] = {PadBit::Up, PadBit::Down, PadBit::Left, PadBit::Right, PadBit::Circle, PadBit::Triangle, PadBit::Square, PadBit::Cross};
    return Buttons[Letters.find(letter)];
}

bool wasEntered(const Code& code, const u32 (&tapped)[History]) {
    // Reads the code from its last letter, because the newest tap comes first in the history. For
    // "rruldtd" the newest must be down, then triangle, then down. Older taps beyond the length of
    // the code don't matter, so a wrong start needs no reset.
    return std::equal(code.buttons.rbegin(), code.buttons.rend(), tapped, [](char letter, u32 button) { return button == buttonOf(letter); });
}

u32& wordOf(Word word) { return word == Word::Mode ? Game().gameMode2 : Progress_Records().unlockBits[word == Word::MoreUnlocks]; }

void Cheat_SetBitAndConfirm(const Code& code) {
    // Set before the store below, so that the saved progress contains the new unlock.
    wordOf(code.word) |= code.bits;
    if (code.word != Word::Mode) MemCardFlow_StoreSlots();  // only unlocks go onto the memory card
    Sound_PlayEffectDefault(Sound::Reward, SoundRetrigger);
}
}  // namespace

bool CheatCodes_Step() {
    const GameGlobals& g = Globals();
    // Buttons tapped in the same frame form one entry with several bits, which equals no single
    // letter.
    const u32 tapped = g.playerTapped[0] & PadBit::MenuAny;
    // All the page buttons must be held, not just one. Frames that fail this leave the history as
    // it is, so letting go in the middle of a code doesn't lose its start.
    if ((g.playerHeld[0] & PadBit::MenuPage) != PadBit::MenuPage || !tapped) return false;
    // Copies from the back because the ranges overlap; a forward copy would spread the newest
    // entry over all the others. The oldest tap drops out.
    std::copy_backward(std::begin(s_tapped), std::end(s_tapped) - 1, std::end(s_tapped));
    s_tapped[0] = tapped;
    const auto code = std::find_if(std::begin(Codes), std::end(Codes), [](const Code& c) { return wasEntered(c, s_tapped); });
    if (code == std::end(Codes)) return false;
    Cheat_SetBitAndConfirm(*code);
    return true;
}
