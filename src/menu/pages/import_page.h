// The page "Import track files": patches of the game disc become tracks.
#pragma once

void ImportPage_Open();
