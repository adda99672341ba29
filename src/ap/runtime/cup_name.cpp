// The name of a seed's cup.
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/race_entry.h"
#include "core/ids/character.h"
#include "core/ids/pad_number.h"
#include "core/ids/text.h"
#include "game/asks/seed_display.h"
#include "game/engine/text/game_text.h"

using namespace ids;

// Returns nullptr when the current entry has no pad. The text is kept in a static string, so a
// returned pointer holds only until the next call changes that string.
const char* ApCup_CupName() {
    static std::string name;
    const PlanPad* const cup = RaceEntry_Pad();
    if (!cup) return nullptr;
    const i32 garage = RaceEntry_Current()->pad - PadNumber::Garage0;
    // A pad outside the garage range gives -1, which leads to the cup's display name below.
    const i32 boss = garage >= 0 && garage < PlanEncounter::Count ? ContentPlan_Get().encounters[std::size_t(garage)].seat : -1;
    if (boss < 0 || boss >= CharacterCount)
        name = Text_Foreign(cup->displayName);
    else
        name = (boss == num(CharacterId::PipFlipper) ? std::string("Pip") : Text_LookupString(Text::CharacterName0 + boss)) + "'s Cup";
    return name.c_str();
}
