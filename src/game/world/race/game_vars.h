// Game variables that a restart of the level and the start of a replay find as they were when the program began.
#pragma once

void GameVars_RestoreBlock();
