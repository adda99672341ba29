// Writes a table with the blocks of every loaded level, for developers.
#pragma once

struct LevelMesh;

void DevDump_QuadTable(const LevelMesh& mesh);  // appends to the file that the environment variable VEK_DEV_QUAD_DUMP names
