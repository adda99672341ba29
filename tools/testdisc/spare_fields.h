// Fills unused fields of levels and models with noise, since their values on a real disc are unknown.
#pragma once
#include "archive_files.h"

void Spares_Fill(ArchiveFiles& files, u32 seed);
