// What tells two builds of the program apart that call themselves the same.
#pragma once
#include "core/types.h"

u64 Plat_BuildMark();
