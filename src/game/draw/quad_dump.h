// For developers: the blocks of every level that is loaded, as a table.
#pragma once

struct LevelMesh;

void DevDump_QuadTable(const LevelMesh& mesh);  // appends to the file that VEK_DEV_QUAD_DUMP names
