// Where the levels of the player's disc have their parts. Some places in the header and in the mesh record are the same on every disc. Others are found by the
// shape of the data that a pointer leads to. `Level_ArrangeHeader` brings the header of a loaded level into the order of LevelHeader, so other code needn't
// know the places.
#pragma once
#include "game/engine/formats/zone_search.h"

#include <string>

enum class LevelPart { Models, Objects, AnimatedTextures, AnimatedVertices, Flight, Sky, Background, Horizon, Tree, Count };
inline constexpr int LevelParts = int(LevelPart::Count);

struct LevelPlaces {
    static constexpr i16 Unknown = -1;
    i16 place[LevelParts];  // offset in the header; the tree's offset is in the mesh record
    // true: the disc's headers have the order of LevelHeader; false: only words are kept that are at the same place on every disc, or whose data has a known
    // shape
    bool ownOrder;
    i16 zone;  // offset in LevelBlock of the byte that names the block's checkpoint

    i16 of(LevelPart part) const { return place[int(part)]; }
};

class LevelPlaceSearch {
public:
    void look(const LevelData& level);
    LevelPlaces result() const;  // call after `look` has seen all levels; a part that no level has keeps its usual place

private:
    struct Word {
        u16 fits, differs;  // numbers of levels. fits: the word leads to data of the right shape; differs: the word does not, and isn't 0
    };
    Word m_words[LevelParts][sizeof(LevelHeader) / 4] = {};
    ZoneSearch m_zones;
};

extern LevelPlaces g_levelPlaces;                                          // places on the disc that is played
std::vector<std::string> LevelPlaces_Describe(const LevelPlaces& places);  // lines for the log: what is elsewhere on this disc, or wasn't found

// Moves the parts of a level's header to their places in LevelHeader. Parts that weren't found become null.
void Level_ArrangeHeader(const LevelData& level, const LevelPlaces& places);
