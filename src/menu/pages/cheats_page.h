// The twelve cheats.
#pragma once

void CheatsPage_Open();
