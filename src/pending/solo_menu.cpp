// No seed is there to be played alone.
#include "menu/page.h"
#include "menu/pages/solo_seed_choice.h"
#include "solo/solo.h"

void SoloMenu_ChooseSeed(u32, std::function<void(const SaveRoomRecord& room)>) { Page_Tell("Play Solo", Solo_GetStatusText()); }
