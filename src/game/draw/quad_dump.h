// For developers: writes a table of the blocks of each loaded level, with their kinds, boxes and textures.
#pragma once

struct LevelMesh;

void DevDump_QuadTable(const LevelMesh& mesh);  // appends to the file that the environment variable VEK_DEV_QUAD_DUMP names
