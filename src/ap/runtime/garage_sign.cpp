// Names of hubs and of their pads' destinations, and the texts on garages.
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/entry_state.h"
#include "ap/runtime/hub_names.h"
#include "ap/runtime/item_phrase.h"
#include "ap/runtime/race_grants.h"
#include "ap/runtime/seed_garages.h"
#include "ap/session/ap_session.h"
#include "core/ids/character.h"
#include "core/ids/level.h"
#include "core/ids/location.h"
#include "core/ids/pad_number.h"
#include "game/asks/hub_doors.h"
#include "game/asks/seed_races.h"
#include "game/engine/text/game_text.h"

using namespace ids;

namespace {
// A negative seat means that the plan names no other character, so the garage keeps its own boss.
i32 seatOf(i32 garage) {
    const i32 seat = ContentPlan_Get().encounters[std::size_t(garage)].seat;
    return seat >= 0 ? seat : num(CharacterOfBoss[std::size_t(garage)]);
}

GarageSign describe(i32 garage) {
    // Zyrox's garage stands for two races. Once the final one is next, the done mark and the
    // reward text come from its location, while the character and the other lines still go by the
    // garage.
    const i32 number = garage == i32(BossId::Zyrox) && ApRace_IsFinalNext() ? PlanEncounter::ZyroxFinal : garage;
    GarageSign sign = {.title = ApText_BossCupName(garage),
                       .lines = {},
                       .character = seatOf(garage),
                       .isOpen = ApCup_IsLegUnlocked(garage),
                       .isDone = ApSession_IsLocationChecked(Loc::boss(number)) && !ApBoss_IsWanted(garage)};
    const bool isUsual = sign.character == num(CharacterOfBoss[std::size_t(garage)]);
    if (sign.title.empty() && !isUsual) sign.title = ApText_ChallengeName(garage);
    // Empty texts add nothing, not even a separator, so the calls below needn't check whether
    // there is something to say.
    const auto add = [&](const std::string& line) { sign.lines += (sign.lines.empty() || line.empty() ? "" : "\r") + line; };
    // A garage without an encounter gets just this one line, because requirements and rewards
    // would describe a race that the seed doesn't have.
    if (!ContentPlan_Get().encounters[std::size_t(garage)].present) {
        add(ApText_RoomNoChecks());
        return sign;
    }
    if (!sign.isOpen) add(ApBoss_RequirementText(garage, Wording::Sentence));
    add(ApCup_DescribeLeg(garage));
    add(ApText_KitLine(garage));
    add(ApText_FinalChallengeRivals());
    if (ApSpoiler_PadPreviewsShown()) add(ApText_RewardTextForLocation(Loc::boss(number)));
    return sign;
}
}  // namespace

// All signs are built together and kept until `ApEntry_TextGeneration` changes. The pointer leads
// into this store, so a later call can replace the text behind it. Null if no plan is bound or
// `boss` is outside 0 to `GarageCount` - 1.
const GarageSign* GarageSign_Find(i32 boss) {
    static struct {
        std::array<GarageSign, GarageCount> signs;
        u64 generation = ~u64(0);
    } s_known;
    if (!ContentPlan_IsBound() || boss < 0 || boss >= GarageCount) return nullptr;
    if (const u64 now = ApEntry_TextGeneration(); s_known.generation != now) {
        for (i32 garage = 0; garage < GarageCount; ++garage) s_known.signs[std::size_t(garage)] = describe(garage);
        s_known.generation = now;
    }
    return &s_known.signs[std::size_t(boss)];
}

// The name that the seed gives to an entry goes before the title of the level that the plan maps
// the pad to.
std::string ApHub_DestinationName(const PlanPad& pad) {
    if (pad.hasEntry && !pad.displayName.empty()) return Text_Foreign(pad.displayName);
    const i32 destination = ContentPlan_MapPad(pad.physical);
    if (destination == PadNumber::Vortex) return "MALGRIM VORTEX";
    return destination >= 0 && destination < LevelCount ? std::string(LevelTable[std::size_t(destination)].title) : "?";
}

std::string ApHub_Name(i32 hub) { return std::string(LevelTable[std::size_t(Hubs[std::size_t(hub)].level)].title); }
