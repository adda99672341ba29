// A shortcut beside a track: a narrow road that begins and ends at gaps in the wall.
#pragma once
#include "track.h"

class Shortcut {
public:
    explicit Shortcut(const Track& track);  // the track's plan must have a shortcut

    void pave(Ground& ground) const;
    std::vector<Vec> middle() const;  // two points for each row of ground blocks, and one at the end

    // Each row has a checkpoint, whose number comes after those of the track.
    std::size_t rows() const { return m_sections.size() / 2; }
    Vec checkpoint(std::size_t row) const { return m_sections[2 * row][Points / 2]; }
    // from the finish line; grows evenly between the two gaps
    double distance(std::size_t row) const;

private:
    static constexpr std::size_t Points = 5;  // number of points across the road, from its left edge to its right edge
    using Section = std::array<Vec, Points>;
    Section gap(std::size_t row, bool entrance) const;

    const Track& m_track;
    const ShortcutPlan& m_plan;
    std::vector<Section> m_sections;
};
