// Where the levels of the player's disc have their parts. Only a few places in the header and the mesh record are certain. The others are found by the shape
// of the data that a pointer leads to: a part is at the same place in all levels of a disc. When a level is loaded, its header is brought into this program's
// own order, so other code needn't know.
#pragma once
#include "game/engine/formats/zone_search.h"

#include <string>

enum class LevelPart { Models, Objects, AnimatedTextures, AnimatedVertices, Flight, Sky, Background, Horizon, Tree, Count };
inline constexpr int LevelParts = int(LevelPart::Count);

struct LevelPlaces {
    static constexpr i16 Unknown = -1;
    i16 place[LevelParts];  // offset in the header; for the tree in the mesh record
    bool ownOrder;          // every part lies where LevelHeader has it, so words without a typical shape are trusted, too
    i16 zone;               // offset of the zone byte in a block

    i16 of(LevelPart part) const { return place[int(part)]; }
};

class LevelPlaceSearch {
public:
    void look(const LevelData& level);
    LevelPlaces result() const;  // result for all levels seen; a part that no level has counts as being in its usual place

private:
    struct Word {
        u16 fits, differs;  // number of levels in which the word has the shape, and in which it hasn't
    };
    Word m_words[LevelParts][sizeof(LevelHeader) / 4] = {};
    ZoneSearch m_zones;
};

extern LevelPlaces g_levelPlaces;                                          // places on the disc that is played
std::vector<std::string> LevelPlaces_Describe(const LevelPlaces& places);  // one line for each part that lies elsewhere or wasn't found

void Level_ArrangeHeader(const LevelData& level, const LevelPlaces& places);  // brings the header into LevelHeader's order, without unknown parts
