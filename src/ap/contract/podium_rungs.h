// Places held or reached in a race, each a check of its own where the seed asks for it.
#pragma once
#include <array>

struct RaceAward {
    const char *award, *text;  // by which a race earns the check; in the check's name
};
inline constexpr std::array<RaceAward, 5> PodiumRungs{{{"held_1st", "Held 1st"},
                                                       {"held_3rd", "Held 3rd"},
                                                       {"held_5th", "Held 5th"},
                                                       {"finish_podium", "Finish on Podium"},
                                                       {"finish_any", "Finish (Any Position)"}}};
