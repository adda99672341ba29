// The list of the track selection, and the box beside the list.
#pragma once
#include "core/types.h"

#include <string>
#include <vector>

struct TrackRowText {
    std::string name;
    bool selected, open;
};
inline constexpr i32 VisibleTracks = 9;

void TrackRows_Draw(const std::vector<TrackRowText>& rows, i32 first, i32 total, i32 offset);  // `rows`: the visible rows, from row `first` on

struct TrackPanel {  // the box to the right of the list, with details of the chosen track
    static constexpr i32 Left = 316, Top = 34, Width = 180, Height = 159, Middle = Left + Width / 2;
};
void TrackPanel_Draw(i32 offset);  // call after drawing the contents of the box: what is drawn first lies in front
