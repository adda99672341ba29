// The page for importing tracks from patches of the game disc.
#pragma once

void ImportPage_Open();
