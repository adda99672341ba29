// Fills the unused fields of levels and models with noise, since a real disc has unknown values there.
#pragma once
#include "archive_files.h"

void Spares_Fill(ArchiveFiles& files, u32 seed);
