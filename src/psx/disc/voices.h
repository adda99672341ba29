// Languages of the voices. Those of other regions come from such a disc's image among the assets, once, and stay there as files.
#pragma once
#include "core/types.h"
#include <string>

inline constexpr i32 VoiceLanguages = 8;  // 0: as on the player's disc
extern i32 g_voiceLanguage;               // from the player's settings

i32 Voices_ClampLanguage(i32 language);
i32 Voices_ActiveLanguage(i32 speaker);
bool Assets_HasLanguageXnf(i32 language);   // its voices have been imported
bool Voices_HasRegionalDisc(i32 language);  // they could be

enum class VoiceImport { Done, NoDisc, Failed };
VoiceImport Voices_ImportRegional(i32 language);
VoiceImport Voices_PrepareLanguage(i32 language);  // imports what is missing
VoiceImport Voices_LanguageStatus(i32 language);   // of the last preparation
void Voices_InitLanguage();                        // at the start of the program

const char* Voices_MapTrack(i32 category, i32 index, i32* track);  // code of the language that has this track, null for none
std::string Voices_ManifestName(const char* code);
