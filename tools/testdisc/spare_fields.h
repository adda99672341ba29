// What nobody needs of levels and models holds something on a real disc: here it is noise.
#pragma once
#include "archive_files.h"

void Spares_Fill(ArchiveFiles& files, u32 seed);
