// Builds a level's ground from its plan, and finds places on that ground.
#pragma once
#include "ground.h"
#include "level.h"

class Track {
public:
    explicit Track(const LevelPlan& plan);

    static constexpr int Starts = 9;
    static constexpr double LaneSides[] = {-300, 0, 300};

    const LevelPlan& plan() const { return m_plan; }
    void pave(Ground& ground) const;
    Station start(int place) const;
    // `distance`: from the finish line, along the centre line; `side`: to the left of the centre line
    Vec ground(double distance, double side) const;
    Vec beyondWall(double distance, double side) const;
    Vec edge(std::size_t station, bool left) const;  // the end of the ground on which karts can drive, on the left or on the right side
    std::size_t rowAt(double lap) const { return std::size_t(std::lround(lap * double(line.rows()))) % line.rows(); }

    // There is a checkpoint every `m_rowsEach` rows of blocks.
    int checkpoints() const;
    u8 checkpointNear(const Vec& at) const;
    int firstStation(int checkpoint) const { return checkpoint * m_rowsEach * 2; }
    int checkpointAt(std::size_t station) const { return int(station) / 2 / m_rowsEach; }
    bool isUnderWater(std::size_t row) const;  // true: a pool covers at least a part of the row

    Line line;

private:
    void narrowSharpTurns();
    using Edges = std::vector<double>;  // edges of the columns, as distances to the left of the centre line
    Edges edgesAt(std::size_t station) const;
    double hillHeight(double distance, bool left, double out) const;
    double lift(std::size_t row, double share) const;                           // height that a ramp adds; `share`: part of the row's length, 0 to 1
    Vec point(std::size_t row, int step, double side, double above = 0) const;  // `step`: 0 at the row's start, 1 in its middle, 2 at its end
    void paveRow(Ground& ground, std::size_t row) const;
    void paveSide(Ground& ground, std::size_t row, bool left) const;
    void paveInside(Ground& ground) const;
    void pavePool(Ground& ground, std::size_t row) const;
    void paveTurboPad(Ground& ground, std::size_t row) const;
    void paveSea(Ground& ground) const;
    void paveRampEnd(Ground& ground, const Ramp& ramp) const;
    int padAt(std::size_t row) const;  // `ids::PadByte`; 0: none
    bool hasGap(std::size_t row, bool left) const;
    bool isBesideShortcut(std::size_t row, bool left) const;
    std::size_t rampRows(const Ramp& ramp) const;

    const LevelPlan& m_plan;
    std::vector<Surface> m_columns;  // from left to right; a column is half a block wide
    int m_rowsEach;
};
