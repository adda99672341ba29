// Makes the file with the game's texts.
#pragma once
#include "payload.h"

Blob Language_File();
