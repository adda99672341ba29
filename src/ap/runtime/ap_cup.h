// The cup of the multiworld that is being driven.
#pragma once
#include "core/types.h"

i32 ApCup_CurrentIndex();  // -1 outside a cup
