// Places in a race that the player holds for a while or finishes in. Each can be a check of its own.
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
