// Small gifts of the multiworld: a Turbo at the start of each race, boost for the reserves, and two items that reveal hidden rewards.
#pragma once

bool ApSpoiler_PadPreviewsShown();  // the hubs' pads show their rewards
bool ApSpoiler_BoxColoursShown();   // the colour of an item box shows what it holds
