// The texts of the game.
#pragma once
#include "payload.h"

Blob Language_File();
