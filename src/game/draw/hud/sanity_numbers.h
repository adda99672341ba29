// Numbers over the crates and fruit that still hide a location.
#pragma once

void SanityNumbers_Draw();
