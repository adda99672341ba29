// Builds a hub. The hubs share one world, and winding roads join them.
#pragma once
#include "ground.h"
#include "level.h"
#include <map>
#include <string>

struct HubThing {
    std::string name;
    int modelId;  // `Model::None` for scenery
    Scenery scenery = Scenery::Count;
    Vec at;
    double yaw = 0, blocks = 0;  // `blocks`: width of an unseen barrier to the object's left; 0: none
    int size = 4096;
    double radius = 0;  // of an unseen post that stops karts; 0: none
};

class Hub {
public:
    explicit Hub(const LevelPlan& plan);

    static constexpr double Cell = 768;
    struct Place {
        Vec at;
        double yaw;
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
        bool road, path = false;  // `road`: between hubs, and to the vault; `path`: across the field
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
