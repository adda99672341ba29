// The five podium checks of a race: holding 1st, 3rd or 5th place for a while, and finishing on the podium or in any place.
#pragma once
#include <array>

struct RaceAward {
    const char *award, *text;  // award: the plan's word for the check; text: part of the check's name
};
inline constexpr std::array<RaceAward, 5> PodiumRungs{{{"held_1st", "Held 1st"},
                                                       {"held_3rd", "Held 3rd"},
                                                       {"held_5th", "Held 5th"},
                                                       {"finish_podium", "Finish on Podium"},
                                                       {"finish_any", "Finish (Any Position)"}}};
