/*
 * Builds one hub as a map from grid squares to floor data, and turns that map into ground and a
 * list of named objects. The constructor fills the map in a fixed order, and the paths come last
 * because they mark squares laid before them. Afterwards the map is just read: `pave` puts up
 * walls where no open square follows, while the border scenery and the horizon skip places that
 * its squares take up. The hubs lie on one world grid, so a road is laid by both hubs it joins.
 */
#include "hub.h"
#include "core/ids/geometry.h"
#include "core/ids/level.h"
#include "core/ids/model.h"

namespace {
using Square = Hub::Square;
// A field has 16 by 12 squares. Its centre is the corner where the four middle squares meet, so
// the squares run from centre - 8 to centre + 7 in x, and from centre - 6 to centre + 5 in z.
constexpr int HalfX = 8, HalfZ = 6;  // half the size of a hub's field, in squares
constexpr u32 FloorFlags = ids::QuadFlag::Floor | ids::QuadFlag::CameraProbe, WallFlags = ids::QuadFlag::Wall;

// centres of the fields, for the levels 25 to 29
constexpr Square Centres[] = {{-11, 24}, {-11, 6}, {11, 6}, {-11, -12}, {-11, -30}};
// `hub` must be the level id of a hub, 25 to 29, because it becomes an index without a check. For
// 26 the result is {-11, 6}.
const Square& centreOf(int hub) { return Centres[hub - ids::Level::PrismHollow]; }

// `middle` lies on the field's edge, on the line between the doorway's two squares. `south` is the
// side with the higher z: {-15, 12} is six squares past the centre {-11, 6} of hub 26.
struct Door {
    int hub, number;
    Square middle;
    bool south;
};
constexpr Door Doors[] = {{26, 5, {-15, 12}, true}, {26, 4, {-7, 0}, false}, {27, 1, {11, 0}, false}, {28, 1, {-7, -18}, false}, {25, 1, {-11, 30}, true}};

struct Road {  // two squares wide, along the line through `corners`
    int from, to;
    // Neighbouring corners must share x or z. The first and the last corner lie on the edges of
    // the two fields, so that the road meets them without a gap.
    std::vector<Square> corners;
};
const Road Roads[] = {{26, 25, {{-15, 12}, {-15, 15}, {-7, 15}, {-7, 18}}},
                      {26, 28, {{-7, 0}, {-7, -3}, {-15, -3}, {-15, -6}}},
                      {28, 29, {{-7, -18}, {-7, -21}, {-15, -21}, {-15, -24}}},
                      {27, 28, {{11, 0}, {11, -6}, {5, -6}, {5, -12}, {-3, -12}}},
                      {25, 27, {{-3, 24}, {5, 24}, {5, 18}, {11, 18}, {11, 12}}}};
// The vault contains the pads of the gem cups. It is behind the door in the south of Prism Hollow.
constexpr Square VaultNeck{-11, 30}, VaultMiddle{-11, 35};
constexpr int VaultHalfX = 6, VaultHalfZ = 3;

// Returns the square's corner with the lowest x and z in world units. Square {-11, 24} starts at x
// -8448, z 18432.
Vec cornerOf(const Square& s) { return {s.x * Hub::Cell, 0, s.z * Hub::Cell}; }
bool isInField(int hub, const Square& s) {
    const Square& c = centreOf(hub);
    return s.x >= c.x - HalfX && s.x < c.x + HalfX && s.z >= c.z - HalfZ && s.z < c.z + HalfZ;
}
// Returns the place of `next` in the hub's exit list, counted from 1, so that 0 stays free for
// squares without an exit. If `next` isn't in the list, the result is one more than the list's
// size.
int exitTowards(int hub, int next) {
    const auto& exits = ids::HubExits[hub - ids::Level::PrismHollow];
    return int(std::find(std::begin(exits), std::end(exits), next) - exits) + 1;
}

// Returns how far along the road a square lies, from the road's first corner to the square's middle. The unit is the width of a square.
double wayAlong(const Road& road, const Square& s) {
    double passed = 0, nearest = 1e9, way = 0;
    for (std::size_t i = 0; i + 1 < road.corners.size(); ++i) {
        const Vec a{double(road.corners[i].x), 0, double(road.corners[i].z)}, b{double(road.corners[i + 1].x), 0, double(road.corners[i + 1].z)};
        const Vec at{s.x + 0.5, 0, s.z + 0.5}, leg = b - a;
        // `share` is the place on the leg that is nearest to the square's middle, clamped to the
        // leg's ends, and `miss` is the distance from there. A leg must not have length 0, since
        // `size` divides.
        const double size = length(leg), share = std::clamp(dot(at - a, leg) / size, 0., size), miss = length(at - a - leg * (share / size));
        // The nearest leg decides, and on a tie the earlier one stays. For square {-15, 13} on the
        // road from 26 to 25, the first leg gives share 1.5 and miss 0.5, the second share 0.5 and
        // miss 1.5, so the result is 1.5.
        if (miss < nearest) nearest = miss, way = passed + share;
        passed += size;
    }
    return way;
}
double lengthOf(const Road& road) { return wayAlong(road, road.corners.back()); }

// Visits the squares on both sides of the road's line, except those in the two fields it joins.
// Squares at a bend belong to two legs and are visited twice, so `visit` must bear repetition.
template <class Visit> void forEachSquare(const Road& road, Visit visit) {
    for (std::size_t i = 0; i + 1 < road.corners.size(); ++i) {
        const auto [lowX, highX] = std::minmax(road.corners[i].x, road.corners[i + 1].x);
        const auto [lowZ, highZ] = std::minmax(road.corners[i].z, road.corners[i + 1].z);
        // Starts one square lower, since a line along x = -15 has the squares -16 and -15 beside
        // it. The range also reaches past the ends of the leg, which fills the bends.
        for (int z = lowZ - 1; z <= highZ; ++z)
            for (int x = lowX - 1; x <= highX; ++x)
                if (const Square s{x, z}; !isInField(road.from, s) && !isInField(road.to, s)) visit(s);
    }
}
}  // namespace

// Keeps the plan by reference, so the plan must outlive the hub.
Hub::Hub(const LevelPlan& plan) : m_plan(plan) {
    addField();
    addRoads();
    if (plan.hub == ids::Level::PrismHollow) addVault();
    addPaths();
}

void Hub::addField() {
    const Square& c = centreOf(m_plan.hub);
    for (int z = c.z - HalfZ; z < c.z + HalfZ; ++z)
        for (int x = c.x - HalfX; x < c.x + HalfX; ++x) m_squares[{x, z}] = {0, false};
}

void Hub::addRoads() {
    for (const Road& road : Roads) {
        // The hub at the other end, or 0 if the road doesn't touch this hub. No hub has the id 0.
        const int next = road.from == m_plan.hub ? road.to : road.to == m_plan.hub ? road.from : 0;
        if (!next) continue;
        // Depends on the road alone, so both hubs split it at the same place.
        const double half = lengthOf(road) / 2;
        const u8 exit = u8(exitTowards(m_plan.hub, next) << ids::HubZone::ExitShift), crossing = 0x40;
        // This hub's half of the road gets the exit as its zone, the other half `crossing`.
        // Comparing the two conditions serves both directions, as the hub at the road's end owns
        // the squares beyond `half`. Square {-15, 13}, 1.5 along the road from 26 to 25, gets the
        // exit in hub 26 but `crossing` in hub 25.
        forEachSquare(road, [&](const Square& s) { m_squares[s] = {(wayAlong(road, s) < half) == (road.from == m_plan.hub) ? exit : crossing, true}; });
    }
}

// The neck fills z 30 and 31 between the field's edge and the vault. It counts as road, which
// gives it a roof and rock walls. The vault itself has 12 by 6 squares and no roof.
void Hub::addVault() {
    for (int z = VaultNeck.z; z < VaultMiddle.z - VaultHalfZ; ++z)
        for (int x : {VaultNeck.x - 1, VaultNeck.x}) m_squares[{x, z}] = {0, true};
    for (int z = VaultMiddle.z - VaultHalfZ; z < VaultMiddle.z + VaultHalfZ; ++z)
        for (int x = VaultMiddle.x - VaultHalfX; x < VaultMiddle.x + VaultHalfX; ++x) m_squares[{x, z}] = {0, false};
}

// Adds paths from the boss to the pads in the east, along these pads, and to the roads in the north and south.
void Hub::addPaths() {
    constexpr int PadsFrom = 5, PadsTo = 6, PadsReach = 5;
    const Square& c = centreOf(m_plan.hub);
    // The ranges count from the field's centre and include both ends. Squares that the hub lacks
    // are passed over, and so are road squares, which keep their own surface.
    const auto lay = [&](int fromX, int toX, int fromZ, int toZ) {
        for (int z = fromZ; z <= toZ; ++z)
            for (int x = fromX; x <= toX; ++x)
                if (const auto found = m_squares.find({c.x + x, c.z + z}); found != m_squares.end() && !found->second.road) found->second.path = true;
    };
    lay(-HalfX, PadsTo, -1, 0);
    // The pads in the east stand at x 4700 and up to 3500 from the middle in z. That is column 6
    // and the rows -5 to 4.
    lay(PadsFrom, PadsTo, -PadsReach, PadsReach - 1);
    for (const Road& road : Roads)
        for (const Square& end : {road.corners.front(), road.corners.back()}) {
            const int x = end.x - c.x, z = end.z - c.z;
            // Picks road ends on this field's north or south edge and lays two columns from the
            // middle row to them. In hub 26 the end {-15, 12} has x -4 and z 6, which gives the
            // columns -5 and -4 and the rows 0 to 5. Ends in the east or west have z 0 and are
            // left out.
            if (std::abs(x) < HalfX && std::abs(z) == HalfZ) lay(x - 1, x, std::min(z, 0), std::max(z, 0) - 1);
        }
}

Vec Hub::centre() const { return cornerOf(centreOf(m_plan.hub)); }
Hub::Place Hub::start() const { return {centre() + Vec{-1800, 0, 0}, FullTurn / 4}; }
Hub::Place Hub::boss() const { return {centre() + Vec{-4200, 0, 0}, FullTurn * 3 / 4}; }
Vec Hub::savePlace() const { return centre() + Vec{-4600, 0, 2700}; }

void Hub::addDoor(std::vector<HubThing>& things, int number, const Square& middle, bool south) const {
    // x of the first wing's hinge, counted from the door's middle; seen from inside the hub, the hinge is on the left
    const double side = south ? Cell : -Cell;
    // The barrier is as wide as the road, two squares, and so closes the whole doorway. Door 5 of
    // hub 26 has its hinge at square line -14, and the doorway covers the squares -16 and -15.
    things.push_back(
        {"door#" + std::to_string(number), ids::Model::Door, Scenery::Count, cornerOf(middle) + Vec{side, 0, 0}, south ? FullTurn / 2 : 0, 2 * Cell});
}

void Hub::addPads(std::vector<HubThing>& things) const {
    // In the order of the plan's pads. A plan can have at most five, or the loop reads past the
    // end.
    constexpr Vec Places[] = {{4700, 0, 1500}, {4700, 0, -1500}, {4700, 0, 3500}, {4700, 0, -3500}, {-2000, 0, -3300}};
    for (std::size_t i = 0; i < m_plan.pads.size(); ++i)
        things.push_back({"warppad#" + std::to_string(m_plan.pads[i]), ids::Model::None, Scenery::Pad, centre() + Places[i], FullTurn / 2});
    constexpr int Cups = 5, FirstCup = 100;
    // The cups' pads stand 1700 apart, from -3400 to 3400 around the vault's middle, inside its
    // half width of 4608. The condition matches that of `addVault`.
    for (int cup = 0; cup < Cups && m_plan.hub == ids::Level::PrismHollow; ++cup)
        things.push_back({"warppad#" + std::to_string(FirstCup + cup), ids::Model::None, Scenery::Pad,
                          cornerOf(VaultMiddle) + Vec{1700. * (cup - Cups / 2), 0, 900}, FullTurn / 4});
}

void Hub::addScenery(std::vector<HubThing>& things) const {
    constexpr int Apart = 3;
    // The plan's `scenery` must not be empty. Its first kind lines the field here and surrounds
    // the groves, and its last kind stands in their middle.
    const Scenery kind = m_plan.scenery.front().kind;
    const Square& c = centreOf(m_plan.hub);
    const auto add = [&](const Square& s) {
        // Roads break through the border, and their squares must stay clear. In hub 25, {-7, 17}
        // belongs to the road from 26, so nothing is put there.
        if (!m_squares.contains(s)) things.push_back({std::string(Scenery_Name(kind)), ids::Model::None, kind, cornerOf(s) + Vec{Cell / 2, 0, Cell / 2}});
    };
    for (int x = c.x - HalfX; x < c.x + HalfX; x += Apart)
        for (int z : {c.z - HalfZ - 1, c.z + HalfZ}) add({x, z});
    for (int z = c.z - HalfZ; z < c.z + HalfZ; z += Apart)
        for (int x : {c.x - HalfX - 1, c.x + HalfX}) add({x, z});
}

// Adds groups of solid scenery, away from all paths.
void Hub::addGroves(std::vector<HubThing>& things) const {
    // These places have to fit the lanes of `addPaths`. The groves at x 1600 reach to 1600 + 380 +
    // 70 = 2050, and a lane in the columns 3 and 4 starts at 2304.
    constexpr Vec Places[] = {{1600, 0, 3750}, {1600, 0, -3750}, {-1500, 0, 3900}, {-5500, 0, -3800}, {-5500, 0, 4000}},
                  Around[] = {{380, 0, 120}, {-330, 0, 230}, {-60, 0, -360}};
    constexpr double Stem = 70, TentWall = 200;
    for (const Vec& place : Places) {
        const auto plant = [&](Scenery kind, const Vec& at, int size) {
            const double radius = kind == Scenery::Tent ? TentWall : Stem;
            things.push_back({std::string(Scenery_Name(kind)), ids::Model::None, kind, centre() + place + at, at.x * 3, 0, size, radius});
        };
        plant(m_plan.scenery.back().kind, {}, m_plan.scenery.back().kind == Scenery::Spires ? 1024 : 4096);
        for (const Vec& at : Around) plant(m_plan.scenery.front().kind, at, 3600);
    }
}

void Hub::addHorizon(std::vector<HubThing>& things) const {
    constexpr int Count = 9;
    constexpr double AwayX = 10500, AwayZ = 9000, BesideRoad = 1500;
    for (int i = 0; i < Count; ++i) {
        // The odd ones are turned on by 0.3 of a step, which makes the gaps uneven.
        const double yaw = FullTurn / Count * (i + 0.3 * (i % 2));
        // An ellipse outside the field, whose edges are 6144 and 4608 from the centre.
        const Vec at{AwayX * std::sin(toRadians(yaw)), -40, AwayZ * std::cos(toRadians(yaw))};
        const auto isNear = [&](const auto& square) { return length(cornerOf(square.first) - centre() - at) < BesideRoad; };
        // Leaves a gap in the horizon where a road or the vault reaches it.
        if (std::ranges::any_of(m_squares, isNear)) continue;
        // `i * 2 % 5` runs through 0, 2, 4, 1, 3 and starts again, so neighbours differ in size,
        // between 7000 and 13000.
        things.push_back({std::string(Scenery_Name(m_plan.horizon)), ids::Model::None, m_plan.horizon, centre() + at, yaw * 5, 0, 7000 + 1500 * (i * 2 % 5)});
    }
}

std::vector<HubThing> Hub::things() const {
    std::vector<HubThing> all;
    addPads(all);
    all.push_back({"saveobj", ids::Model::SaveObject, Scenery::Count, savePlace()});
    // Prism Hollow has the plain name, and the others count from 1: hub 26 has `garage#1`.
    const std::string garage = m_plan.hub == ids::Level::PrismHollow ? "garage" : "garage#" + std::to_string(m_plan.hub - ids::Level::PrismHollow);
    all.push_back({garage, ids::Model::None, Scenery::Garage, centre() + Vec{-HalfX * Cell + 60, 0, 0}, FullTurn / 4});  // in front of the fence
    all.push_back({"den", ids::Model::None, Scenery::Den, centre() + Vec{-HalfX * Cell + 60, 0, 0}, FullTurn / 4});
    for (const Door& door : Doors)
        if (door.hub == m_plan.hub) addDoor(all, door.number, door.middle, door.south);
    addScenery(all);
    addGroves(all);
    addHorizon(all);
    return all;
}

// True if the square belongs to this hub or to another hub's field, so that no wall is needed towards the square.
bool Hub::isOpen(const Square& square) const {
    if (m_squares.contains(square)) return true;
    // A road is laid up to the next hub's field, whose squares aren't in `m_squares`. Without this
    // loop a wall would close the road's far end.
    for (int hub = ids::Level::PrismHollow; hub <= ids::Level::IronspireKeep; ++hub)
        if (isInField(hub, square)) return true;
    return false;
}

// Covers one square with 3 by 3 points, half a cell apart. x falls as `across` rises, while z
// rises with `down`.
static void addRoof(Ground& ground, const Vec& low, double height) {
    GroundBlock roof;
    for (int down = 0; down < 3; ++down)
        for (int across = 0; across < 3; ++across) roof.point[down][across] = low + Vec{Hub::Cell * (2 - across) / 2, height, Hub::Cell * down / 2};
    for (auto& row : roof.surface) row[0] = row[1] = {Material::Rock};
    ground.add(roof);
}

void Hub::pave(Ground& ground) const {
    // Also the height of the roof, so that it meets the tops of the walls.
    constexpr double RoadWall = 900;
    for (const auto& [square, floor] : m_squares) {
        const Vec low = cornerOf(square), high = low + Vec{Cell, 0, Cell};
        // A road's surface comes before a path's. The plan's `field` must be set, since plain
        // squares dereference it.
        ground.addField(low, high, Cell,
                        {floor.road   ? Material::Road
                         : floor.path ? m_plan.sides.surface
                                      : *m_plan.field},
                        FloorFlags, [&](const Vec&) { return floor.zone; });
        if (floor.road) addRoof(ground, low, RoadWall);  // The next hub may have another sky, so roads have a roof.
        const double height = floor.road ? RoadWall : m_plan.sides.wall;
        const Surface surface{floor.road ? Material::Rock : Material::Barrier};
        // Closes the square's side towards `next` with a wall, unless karts can drive there. The wall goes from left to right, seen from inside.
        const auto close = [&](const Square& next, const Vec& from, const Vec& to) {
            if (!isOpen(next)) ground.addWall(from, mix(from, to, 0.5), to, height, surface, WallFlags);
        };
        // The corners go round the square from low x and low z. Taking them in this order gives
        // `close` its direction from left to right on the four sides.
        const Vec a = low, b{high.x, 0, low.z}, c = high, d{low.x, 0, high.z};
        close({square.x, square.z - 1}, a, b);
        close({square.x + 1, square.z}, b, c);
        close({square.x, square.z + 1}, c, d);
        close({square.x - 1, square.z}, d, a);
    }
}
