/*
 * Writes a memory card file with one adventure into a play folder, and copies single profiles out
 * of such a file. Both directions rely on one layout: 256 bytes of header, then the bytes of
 * `SlotsData` just as they lie in memory. The room goes into a JSON file beside the card, so the
 * two can be written in either order.
 */
#include "tests/support/saved_adventure.h"

#include "core/ids/progress.h"
#include "game/engine/cards/save_crc.h"
#include "game/engine/cards/saved_games.h"
#include "tests/support/fresh_game.h"

#include <cstring>
#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>

using namespace ids;

static constexpr const char* SlotsFile = "memcards/slot0/BASCUS-90817-SLOTS";
static constexpr const char* RoomsFile = "memcards/slot0/BASCUS-90817-SLOTS.ap.json";
static constexpr std::size_t Header = 256;

// Bit 37, for example, is bit 5 of word 1.
static void win(AdventureProfile& profile, int bit) { profile.rewardBits[bit / 32] |= 1u << bit % 32; }

bool Adventure_Has(const AdventureProfile& profile, int bit) { return profile.rewardBits[bit / 32] >> bit % 32 & 1; }

void Adventure_Save(const PlayFolder& play, bool hintsHeard) {
    const FreshGame fresh;
    SlotsData slots{};
    SaveData_Reset(slots.save);
    AdventureProfile& profile = slots.save.profile[0];
    profile.character = 0;
    std::strcpy(profile.name, "AA");
    win(profile, RewardBit::HubBoss0);
    for (int hint = 0; hintsHeard && hint < Hint::Count; ++hint) win(profile, RewardBit::Hint0 + hint);
    u8* const bytes = reinterpret_cast<u8*>(&slots);
    // The checksum covers all of `slots`, so this has to follow the last change to it.
    SaveCrc_Seal({bytes, sizeof slots});
    std::filesystem::create_directories(play / "memcards/slot0");
    std::ofstream(play / SlotsFile, std::ios::binary) << std::string(Header, '\0') + std::string(reinterpret_cast<const char*>(bytes), sizeof slots);
}

AdventureProfile Adventure_Read(const PlayFolder& play, int slot) {
    const std::string file = play.read(SlotsFile);
    AdventureProfile profile{};
    // With any other size nothing is copied, and the caller gets the value-initialised profile.
    if (file.size() == Header + SlotsDataSize)
        std::memcpy(static_cast<void*>(&profile), file.data() + Header + offsetof(SaveRecord, profile) + std::size_t(slot) * sizeof profile, sizeof profile);
    return profile;
}

void Adventure_BindRoom(const PlayFolder& play, const std::string& server, const std::string& player) {
    using json = nlohmann::json;
    const json room = {{"kind", "hosted"}, {"server", server}, {"slot", player}};
    std::filesystem::create_directories(play / "memcards/slot0");
    // Four entries, one for each slot; the three null ones have no room.
    std::ofstream(play / RoomsFile) << json{{"protocol", 2}, {"show_server", true}, {"slots", json::array({room, json(), json(), json()})}};
}
