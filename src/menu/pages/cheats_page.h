// The page "Cheats" of the options.
#pragma once

void CheatsPage_Open();
