// For developers: writes a table of a level's blocks.
#pragma once

struct LevelMesh;

void DevDump_QuadTable(const LevelMesh& mesh);  // appends to the file that the environment variable VEK_DEV_QUAD_DUMP names
