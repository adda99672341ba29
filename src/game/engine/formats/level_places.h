// Where the levels of the player's disc have their parts. Of the header and the mesh record only a few places are certain. Each other part is
// found by the shape of what its pointer leads to: the same word in all levels of a disc. A level that enters the game gets its header in
// this program's own order, so nobody else has to know.
#pragma once
#include "game/engine/formats/zone_search.h"

#include <string>

enum class LevelPart { Models, Objects, AnimatedTextures, AnimatedVertices, Flight, Sky, Background, Horizon, Tree, Count };
inline constexpr int LevelParts = int(LevelPart::Count);

struct LevelPlaces {
    static constexpr i16 Unknown = -1;
    i16 place[LevelParts];  // offset in the header, of the tree in the mesh record
    bool ownOrder;          // every part lies where LevelHeader has it, so the words without a shape are believed too
    i16 zone;               // of a block: offset of the byte

    i16 of(LevelPart part) const { return place[int(part)]; }
};

class LevelPlaceSearch {
public:
    void look(const LevelData& level);
    LevelPlaces result() const;  // of all levels seen; a part that none of them has counts as in its own place

private:
    struct Word {
        u16 fits, differs;  // levels
    };
    Word m_words[LevelParts][sizeof(LevelHeader) / 4] = {};
    ZoneSearch m_zones;
};

extern LevelPlaces g_levelPlaces;                                          // of the disc that is played
std::vector<std::string> LevelPlaces_Describe(const LevelPlaces& places);  // one line for each part that lies elsewhere or was not found

void Level_ArrangeHeader(const LevelData& level, const LevelPlaces& places);  // in the order of LevelHeader; what is not known is left out
