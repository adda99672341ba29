// The page with the twelve cheats.
#pragma once

void CheatsPage_Open();
