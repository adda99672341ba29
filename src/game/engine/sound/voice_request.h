// What racers want to say. Most lines are played by chance, and none soon after the last one of the same character.
#pragma once
#include "core/types.h"

struct Driver;
struct VoiceLine;

void VoiceLine_Request(i32 kind, i32 character, i32 value);                  // ids::VoiceLine; value: who shall hear it
void VoiceLine_RequestChecked(i32 kind, i32 character, i32 value);           // nothing for numbers that do not exist
void VoiceLine_RequestForDriver(i32 kind, const Driver* driver, i32 value);  // by its character, or in its custom racer's own voice
VoiceLine* VoiceLine_TakeOldest();                                           // of those that wait; null: none does
void VoiceLine_Tick();                                                       // once a frame: plays what waits
