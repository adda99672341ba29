// Where the levels of the player's disc have their parts.
#pragma once
#include "game/engine/formats/zone_search.h"

#include <string>

enum class LevelPart { Models, Objects, AnimatedTextures, AnimatedVertices, Flight, Sky, Background, Horizon, Paths, AnglePaths, Tree, Count };
inline constexpr int LevelParts = int(LevelPart::Count);

struct LevelPlaces {
    static constexpr i16 Unknown = -1;
    i16 place[LevelParts];  // offset in LevelHeader; for the tree in LevelMesh
    // true: the disc's headers have the order of LevelHeader
    bool ownOrder;
    i16 zone;  // offset in LevelBlock of the byte for `checkpoint`

    i16 of(LevelPart part) const { return place[int(part)]; }
};

class LevelPlaceSearch {
public:
    void look(const LevelData& level);
    LevelPlaces result() const;

private:
    struct Word {
        u16 fits, differs;  // numbers of levels. fits: the word leads to data of the right shape; differs: the word does not, and isn't 0
    };
    Word m_words[LevelParts][sizeof(LevelHeader) / 4] = {};
    ZoneSearch m_zones;
};

extern LevelPlaces g_levelPlaces;                                          // places on the disc that is played
std::vector<std::string> LevelPlaces_Describe(const LevelPlaces& places);  // lines for the log: what is elsewhere on this disc, or wasn't found

// Moves the parts of a level's header to their places in LevelHeader. Unknown parts become null.
void Level_ArrangeHeader(const LevelData& level, const LevelPlaces& places);
