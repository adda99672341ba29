// Voice lines of the racers. Most are played by chance, and none soon after the character's last one.
#pragma once
#include "core/types.h"

struct Driver;
struct VoiceLine;

void VoiceLine_Request(i32 kind, i32 character, i32 value);                  // kind: ids::VoiceLine; value: the player who hears the line, or VoiceLineEveryone
void VoiceLine_RequestChecked(i32 kind, i32 character, i32 value);           // does nothing for numbers out of range
void VoiceLine_RequestForDriver(i32 kind, const Driver* driver, i32 value);  // spoken by the driver's character, or in the voice of the driver's custom racer
VoiceLine* VoiceLine_TakeOldest();                                           // null if no line is waiting
void VoiceLine_Tick();                                                       // once a frame; plays lines that are waiting
