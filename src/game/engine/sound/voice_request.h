// Voice lines of the racers.
#pragma once
#include "core/types.h"

struct Driver;
struct VoiceLine;

void VoiceLine_Request(i32 kind, i32 character, i32 value);                  // kind: ids::VoiceLine; value: character who is spoken to, or VoiceLineEveryone
void VoiceLine_RequestChecked(i32 kind, i32 character, i32 value);           // like `VoiceLine_Request`, but ignores numbers out of range
void VoiceLine_RequestForDriver(i32 kind, const Driver* driver, i32 value);  // a short cry may be in the voice of the driver's custom racer
VoiceLine* VoiceLine_TakeOldest();                                           // null if no line is waiting
void VoiceLine_Tick();  // call once a frame: while no streamed track plays, the mask greets the player, or the next waiting line begins
