/*
 * Writes a track's checkpoints and computer-kart lanes into a level payload. The centre line's
 * checkpoints form a ring, and those of an optional shortcut are appended behind them as a side
 * branch. Each lane follows the track at a fixed side offset; lanes on the shortcut's side are
 * rerouted through it before they are stored. Lane points name their checkpoint by number, so both
 * halves must number the shortcut's checkpoints alike.
 */
#include "routes.h"
#include "core/ids/geometry.h"

namespace {
constexpr u8 NoPoint = 255;
constexpr u16 NoBranch = 0xFFFF;
constexpr std::size_t GapMiddle = 2;  // stations (points of the centre line) from the start of a gap in the wall to its middle

// Needs the main ring to be filled already, as it overwrites some of its `otherNext` and
// `otherPrevious`. With 40 track checkpoints and 4 shortcut rows, the new ones are 40 to 43: 40
// leads back to the checkpoint at the parting, 43 on to `ahead`. Numbers are stored in a byte and
// 255 means none, so the list may hold at most 255 checkpoints.
void addShortcutPoints(Payload& payload, At<Checkpoint> all, const Track& track, const Shortcut& shortcut) {
    const ShortcutPlan& plan = *track.plan().shortcut;
    const std::size_t first = std::size_t(track.checkpoints()), count = shortcut.rows();
    const std::size_t parting = 2 * track.rowAt(plan.from),
                      // `ahead`: number of the first checkpoint after the second gap's start
        ahead = std::size_t(track.checkpointAt(2 * track.rowAt(plan.to))) + 1;
    for (std::size_t i = 0; i < count; ++i) {
        Checkpoint& c = payload[all + (first + i)];
        c.position = toFile(shortcut.checkpoint(i));
        c.distance = u16((track.line.length - shortcut.distance(i)) / 8);
        c.next = u8(i + 1 < count ? first + i + 1 : ahead);
        c.previous = u8(i ? first + i - 1 : std::size_t(track.checkpointAt(parting)));
        c.otherNext = c.otherPrevious = NoPoint;
    }
    // The start and the middle of the gap can belong to different checkpoints; both get the
    // branch.
    for (std::size_t station : {parting, parting + 2}) payload[all + std::size_t(track.checkpointAt(station))].otherNext = u8(first);
    payload[all + ahead].otherPrevious = u8(first + count - 1);
}

void addCheckpoints(Payload& payload, At<LevelHeader> header, const Track& track, const std::optional<Shortcut>& shortcut) {
    const int count = track.checkpoints();
    const std::size_t all = std::size_t(count) + (shortcut ? shortcut->rows() : 0);
    const At<Checkpoint> list = payload.reserve<Checkpoint>(all);
    for (int i = 0; i < count; ++i) {
        const Station& s = track.line.station(std::size_t(track.firstStation(i)));
        Checkpoint& c = payload[list + std::size_t(i)];
        c.position = toFile(s.at);
        // Counts down along the lap in steps of 8 units: at 16000 of 80000 it is 8000.
        c.distance = u16((track.line.length - s.distance) / 8);
        c.next = u8((i + 1) % count);
        // Adding `count` first keeps the operand from being negative: with 40 checkpoints, 0 leads
        // back to 39.
        c.previous = u8((i + count - 1) % count);
        c.otherNext = c.otherPrevious = NoPoint;
    }
    if (shortcut) addShortcutPoints(payload, list, track, *shortcut);
    payload[header].checkpointCount = u32(all);
    payload.link(payload[header].checkpoints, list);
}

struct LanePoint {
    Vec at;
    double yaw;
    u8 zone;
    u16 flags = 0;
};

std::vector<LanePoint> laneOf(const Track& track, double side) {
    std::vector<LanePoint> lane;
    for (std::size_t i = 0; i < track.line.stations.size(); ++i) {
        const Station& s = track.line.station(i);
        LanePoint& point = lane.emplace_back(LanePoint{track.ground(s.distance, side), s.yaw, u8(track.checkpointAt(i))});
        // There are two stations to a row, hence `i / 2`. In an underwater row, only points below
        // height 0 are marked.
        if (track.isUnderWater(i / 2) && point.at.y < 0) point.flags = u16(NavFlag::WaterSplit | ids::Terrain::Water << NavFlag::TerrainShift);
    }
    return lane;
}

// The lane must be on the side of the shortcut's gaps.
void takeShortcut(std::vector<LanePoint>& lane, const Track& track, const Shortcut& shortcut) {
    constexpr std::size_t Around = 7;  // number of points over which the lane bends towards a gap
    constexpr int Smoothings = 3;
    const ShortcutPlan& plan = *track.plan().shortcut;
    // The range from `parting` up to but excluding `meeting` is replaced. For rows 10 and 30 that
    // is stations 22 to 62. Nothing wraps round the lane's ends here, so at least eight points
    // must lie before `parting` and eight from `meeting` on.
    const std::size_t parting = 2 * track.rowAt(plan.from) + GapMiddle, meeting = 2 * track.rowAt(plan.to) + GapMiddle + 1;
    // Must run before the erase, while lane indexes still equal station numbers. The squared share
    // makes the pull towards the edge fade quickly: about 0.73 next to the gap, 0.02 six points
    // away.
    for (std::size_t i = 1; i < Around; ++i) {
        const double share = 1 - double(i) / Around;
        for (std::size_t station : {parting - i, meeting + i - 1}) lane[station].at = mix(lane[station].at, track.edge(station, plan.left), share * share);
    }
    const std::vector<Vec> middle = shortcut.middle();
    std::vector<LanePoint> way;
    // The two end points of `middle` are left out. Two points share a checkpoint, so `i / 2`
    // continues the numbering after the track's own. The yaw of 0 is replaced in the last loop.
    for (std::size_t i = 1; i + 1 < middle.size(); ++i) way.push_back({middle[i], 0, u8(std::size_t(track.checkpoints()) + i / 2)});
    lane.erase(lane.begin() + std::ptrdiff_t(parting), lane.begin() + std::ptrdiff_t(meeting));
    lane.insert(lane.begin() + std::ptrdiff_t(parting), way.begin(), way.end());

    const std::size_t first = parting - Around, last = parting + way.size() + Around;
    for (int n = 0; n < Smoothings; ++n) {
        // Each pass reads from a copy, so that a point isn't averaged with neighbours already
        // moved in the same pass.
        const std::vector<LanePoint> before = lane;
        for (std::size_t i = first; i < last; ++i) lane[i].at = before[i].at * 0.5 + (before[i - 1].at + before[i + 1].at) * 0.25;
    }
    // Moved and inserted points need a new heading, taken from the neighbours on both sides once
    // all positions are final.
    for (std::size_t i = first; i < last; ++i) {
        const Vec ahead = lane[i + 1].at - lane[i - 1].at;
        lane[i].yaw = std::atan2(ahead.x, ahead.z) * FullTurn / (2 * std::numbers::pi);
    }
}

// `NavFlag` bits that make computer karts drift; 0 if there is no sharp bend at point `i`.
u16 driftMarks(const std::vector<LanePoint>& lane, std::size_t i) {
    constexpr std::size_t Around = 2;
    constexpr double Bend = 300;
    const std::size_t count = lane.size();
    // `remainder` picks the shorter way round: from `FullTurn` - 100 to 250 is a turn of 350, not
    // nearly a full turn back. The lane is a closed loop, so the indexes wrap.
    const double turn = std::remainder(lane[(i + Around) % count].yaw - lane[(i + count - Around) % count].yaw, FullTurn);
    if (std::abs(turn) < Bend) return 0;
    return u16(NavFlag::SkidFront | (turn > 0 ? NavFlag::DriftPlus : NavFlag::DriftMinus));
}

At<NavPath> addLane(Payload& payload, const std::vector<LanePoint>& lane) {
    const At<NavPath> path = payload.reserve<NavPath>();
    const At<NavFrame> frames = payload.reserve<NavFrame>(lane.size() + 1);  // the path's `end` points to the last frame, which isn't part of the lane
    payload[path].magic = NavMagic;
    payload[path].frameCount = i16(lane.size());
    payload.link(payload[path].end, frames + lane.size());
    for (std::size_t i = 0; i < lane.size(); ++i) {
        const LanePoint& point = lane[i];
        // The last point aims at the first, which closes the loop.
        const Vec ahead = lane[(i + 1) % lane.size()].at - point.at;
        const double flat = std::hypot(ahead.x, ahead.z), slope = std::atan2(ahead.y, flat) * FullTurn / (2 * std::numbers::pi);
        NavFrame& f = payload[frames + i];
        f.position = toFile(point.at);
        // The cast wraps negative yaws: -1024 becomes -64 and is stored as 192.
        f.yaw = u8(std::lround(point.yaw) >> 4);
        f.slope = u8(std::lround(slope / 16));  // a slope downhill is below 0 and stored as 128 to 255
        // The opposite sign of `slope`: for -160, `slope` holds 246 and `pitch` 10.
        f.pitch = u8(-std::lround(slope / 16));
        f.groundLength = f.airLength = i16(std::lround(length(ahead)));
        f.branch = NoBranch;
        f.flags = u16(point.flags | driftMarks(lane, i));
        f.zone = point.zone;
    }
    return path;
}
}  // namespace

void Routes_Add(Payload& payload, At<LevelHeader> header, const Track& track, const std::optional<Shortcut>& shortcut) {
    addCheckpoints(payload, header, track, shortcut);
    std::vector<At<NavPath>> lanes;
    for (double side : Track::LaneSides) {
        std::vector<LanePoint> lane = laneOf(track, side);
        // Positive sides are on the left. A lane at side 0 stays on the track in either case.
        if (shortcut && (track.plan().shortcut->left ? side > 0 : side < 0)) takeShortcut(lane, track, *shortcut);
        lanes.push_back(addLane(payload, lane));
    }
    payload.link(payload[header].lanes, payload.addList(lanes, false));
}
