#pragma once
// The white texture and the table of the console's colours, which stays bound to unit 1.
void Textures_Create();
void Textures_Destroy();
