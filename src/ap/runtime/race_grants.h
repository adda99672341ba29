// Small gifts of the multiworld: a Turbo at the start of each race, boost for the reserves, and two items that show what is hidden without them.
#pragma once

bool ApSpoiler_PadPreviewsShown();  // rewards on the hubs' pads
bool ApSpoiler_BoxColoursShown();   // what an item box holds, by its colour
