/*
 * Works out the location and item numbers of tracks, cups and checks that belong to no track, and
 * compares a seed's named blocks with the program's table. The four TrackLocations functions fill
 * the same record from different number schemes, so later code needn't know which sort of track it
 * has. They do not check their arguments, so callers must keep to the ranges in the header. The
 * lists of global checks are built once, at the first call.
 */
#include "ap/contract/location_catalogue.h"

#include "tracks/store/known_tracks.h"

#include <algorithm>

using namespace ids;

// It starts with empty spans. Spans own nothing, so the rows assigned to them must outlive every
// use of the tables.
CommunityTables g_communityTables;

TrackLocations TrackLocations_OfRetail(int retailId) {
    // The location formulas count tracks by `apTrack`, not by level number, so the level number
    // serves only as an index here.
    const int ap = LevelTable[static_cast<std::size_t>(retailId)].apTrack;
    // The six values are matched by position with trophy, token, perfect, quenna, cupLeg and lap.
    // All are i64, so a swapped pair would still compile.
    TrackLocations at = {Loc::trophy(ap), Loc::token(ap), Loc::perfect(ap), Loc::quenna(ap), Loc::cupLeg(ap), Loc::lap(ap)};
    for (int rung = 0; rung < 5; ++rung) at.podium[std::size_t(rung)] = Loc::podium(ap, rung);
    for (int k = 0; k < 3; ++k) {
        // Loc::relic takes the relic first and the track second, the other way round from
        // Loc::podium and Loc::letter.
        at.relics[std::size_t(k)] = Loc::relic(k, ap);
        at.letters[std::size_t(k)] = Loc::letter(ap, k);
        at.letterItems[std::size_t(k)] = Items::letter(ap, k);
    }
    return at;
}

TrackLocations TrackLocations_OfVortex() {
    namespace V = Loc::Vortex;
    // The Vortex is a single track with constant numbers. Its podium places, relics and letters
    // each lie in a row, so the loops add the index to the first one.
    TrackLocations at = {V::Trophy, V::Token, V::Perfect, V::Quenna, V::CupLeg, V::Lap};
    for (int rung = 0; rung < 5; ++rung) at.podium[std::size_t(rung)] = V::Podium0 + rung;
    for (int k = 0; k < 3; ++k) {
        at.relics[std::size_t(k)] = V::Relic0 + k;
        at.letters[std::size_t(k)] = V::Letter0 + k;
        at.letterItems[std::size_t(k)] = Items::id(Items::VortexLetter0 + k);
    }
    return at;
}

TrackLocations TrackLocations_OfSlot(int slot) {
    TrackLocations at = {Loc::customWin(slot),    Loc::customToken(slot),  Loc::customPerfect(slot),
                         Loc::customQuenna(slot), Loc::customCupLeg(slot), Loc::customLap(slot)};
    for (int rung = 0; rung < 5; ++rung) at.podium[std::size_t(rung)] = Loc::customPodium(slot, rung);
    for (int k = 0; k < 3; ++k) {
        at.relics[std::size_t(k)] = Loc::customRelic(slot, k);
        at.letters[std::size_t(k)] = Loc::customLetter(slot, k);
        at.letterItems[std::size_t(k)] = Items::customLetter(slot, k);
    }
    return at;
}

namespace {

struct LetterPlace {
    i64 location, item;
};
// V, E and K have places of their own, and other characters use the alphabet or the digits. For
// example, 'E' gives LetterV + 1 and named letter 1, 'A' gives Alphabet0 + 0 and symbol 0, and '7'
// gives Digit0 + 7 and symbol 33, since the items count digits after the 26 letters. Anything but
// a capital or a digit would give a number outside these ranges.
LetterPlace letterOfBlock(int block, char letter) {
    namespace Named = Loc::Named;
    const i64 base = Named::base(block);
    if (const auto own = std::string_view("VEK").find(letter); own != std::string_view::npos)
        return {base + Named::LetterV + static_cast<i64>(own), Items::namedLetter(block, static_cast<int>(own))};
    const bool digit = letter >= '0' && letter <= '9';
    const int place = digit ? letter - '0' : letter - 'A';
    return {base + (digit ? Named::Digit0 : Named::Alphabet0) + place, Items::namedSymbol(block, digit ? 26 + place : place)};
}

}  // namespace

TrackLocations TrackLocations_OfBlock(int block, std::string_view letterNames) {
    namespace Named = Loc::Named;
    const i64 base = Named::base(block);
    TrackLocations at = {base + Named::Trophy, base + Named::Token, base + Named::Perfect, base + Named::Quenna, base + Named::CupLeg, base + Named::Lap};
    for (std::size_t rung = 0; rung < 5; ++rung) at.podium[rung] = base + Named::Podium0 + static_cast<i64>(rung);
    for (std::size_t k = 0; k < 3; ++k) {
        // The character decides the number, not its position in the name: a 'K' in first place
        // still gets the place of K. `letterNames` must have at least three characters, as the
        // index isn't checked.
        const LetterPlace letter = letterOfBlock(block, letterNames[k]);
        at.relics[k] = base + Named::Relic0 + static_cast<i64>(k);
        at.letters[k] = letter.location;
        at.letterItems[k] = letter.item;
    }
    return at;
}

// Cups count from 0 but names from 1: cup 0 is "Cup 1" and cup 43 is "Cup 44".
CatalogueCup Catalogue_PoolCup(int cup) { return {"Cup " + std::to_string(cup + 1), Loc::cupWin(cup), Loc::cupSweep(cup)}; }

CatalogueCup Catalogue_GemCup(int cup) {
    static constexpr std::array<std::string_view, GemCups> colours{"Red", "Green", "Blue", "Yellow", "Purple"};
    return {std::string(colours[static_cast<std::size_t>(cup)]) + " Gem Cup", Loc::gemCup(cup), Loc::gemCupSweep(cup)};
}

// The tables of Itemsanity and Hit Character are never destroyed: the connection's thread reads them, and may still run while the program ends.
std::span<const GlobalCheck> Catalogue_Itemsanity() {
    static const std::vector<GlobalCheck>& checks = *new std::vector<GlobalCheck>([] {
        static constexpr std::array<std::string_view, 11> weapons{"Turbo", "Bomb",  "Missile",   "TNT",         "Potion",        "Shield",
                                                                  "Mask",  "Clock", "Warp Ball", "Three Bombs", "Three Missiles"};
        std::vector<GlobalCheck> made;
        // Weapon i fills entries 2i and 2i + 1, while its location is made with i + 1. TNT, with i
        // = 3, stands at entries 6 and 7 and uses number 4. Reordering the names would move them
        // to other locations.
        for (std::size_t i = 0; i < weapons.size(); ++i)
            for (const bool juiced : {false, true})
                made.push_back({Loc::itemsanity(static_cast<int>(i) + 1, juiced), "Itemsanity: " + std::string(weapons[i]) + (juiced ? " (Juiced)" : "")});
        return made;
    }());
    return checks;
}

std::span<const GlobalCheck> Catalogue_HitCharacter() {
    static const std::vector<GlobalCheck>& checks = *new std::vector<GlobalCheck>([] {
        std::vector<GlobalCheck> made;
        // Entries are made in ascending id order from 0, so a CharacterId is also the index of its
        // entry.
        for (int i = 0; i < CharacterCount; ++i) made.push_back({Loc::hitCharacter(CharacterId(i)), "Hit " + std::string(info(CharacterId(i)).name)});
        return made;
    }());
    return checks;
}

// Each row must either share neither key nor block with the question, or match key, block and
// title together. With a row for key A, block 5, asking for A with block 6 fails, and so does
// asking for B with block 5. B with an unused block passes if no row names B, and an empty table
// accepts everything.
bool NamedBlock_Agrees(std::string_view trackKey, int block, std::string_view title) {
    const std::string_view key = KnownTracks_CanonicalKey(trackKey);
    return std::ranges::all_of(g_communityTables.namedBlocks, [&](const NamedBlockRow& row) {
        return (row.key != key && row.block != block) || (row.key == key && row.block == block && row.name == title);
    });
}
