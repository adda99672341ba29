// Builds a hub. The five hubs share one world, and winding roads join them. Each hub's file contains the hub's field and all roads that leave it. The game
// changes from one hub to the next at the middle of a road, where neither end of the road is visible.
#pragma once
#include "ground.h"
#include "level.h"
#include <map>
#include <string>

struct HubThing {
    std::string name;
    int modelId;  // Model::None for scenery
    Scenery scenery = Scenery::Count;
    Vec at;
    double yaw = 0, blocks = 0;  // blocks: width of an unseen barrier that begins at the object and reaches to the object's left; 0: none
    int size = 4096;
};

class Hub {
public:
    explicit Hub(const LevelPlan& plan);

    static constexpr double Cell = 768;
    struct Place {
        Vec at;
        double yaw;  // direction in which a kart looks when it appears here
    };

    int level() const { return m_plan.hub; }
    Vec centre() const;
    Place start() const, boss() const;
    Vec savePlace() const;
    std::vector<HubThing> things() const;
    void pave(Ground& ground) const;

    struct Square {
        int x, z;
        auto operator<=>(const Square&) const = default;
    };
    struct Floor {
        u8 zone;
        bool road, path = false;  // road: true on roads between hubs and on the way to the vault; path: true on paths across the field
    };
    const std::map<Square, Floor>& squares() const { return m_squares; }

private:
    void addField();
    void addRoads();
    void addVault();
    void addPaths();
    void addDoor(std::vector<HubThing>& things, int number, const Square& middle, bool south) const;
    void addPads(std::vector<HubThing>& things) const;
    void addScenery(std::vector<HubThing>& things) const;
    void addGroves(std::vector<HubThing>& things) const;
    void addHorizon(std::vector<HubThing>& things) const;
    bool isOpen(const Square& square) const;

    const LevelPlan& m_plan;
    std::map<Square, Floor> m_squares;
};
