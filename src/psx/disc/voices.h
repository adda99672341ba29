// Languages of the voices. Voices from other regions are imported once, from a disc image of that region in the assets folder, and kept there as files.
#pragma once
#include "core/types.h"
#include <string>

inline constexpr i32 VoiceLanguages = 8;  // number of languages; language 0 stands for the voices of the player's disc
extern i32 g_voiceLanguage;               // number of the language that the player has chosen, even if its voices aren't imported

i32 Voices_ClampLanguage(i32 language);
i32 Voices_ActiveLanguage(i32 speaker);
bool Assets_HasLanguageXnf(i32 language);   // true: the language's voices have been imported; false for language 0, which needs no import
bool Voices_HasRegionalDisc(i32 language);  // true: the assets folder has a disc image of the language's region

enum class VoiceImport { Done, NoDisc, Failed };
VoiceImport Voices_ImportRegional(i32 language);
VoiceImport Voices_PrepareLanguage(i32 language);  // copies the language's voices from a disc image if they are missing, and returns only afterwards
VoiceImport Voices_LanguageStatus(i32 language);   // result of the last Voices_PrepareLanguage for this language; Done if there was none
void Voices_InitLanguage();  // call once, at the start of the program: imports the chosen language's voices and the UK English ones, if they are missing

// Returns the code of the imported language to use for the track, such as "FRN"; `track` gets its number there. Doesn't check whether the imported files have
// this track. Null: the game's own track plays.
const char* Voices_MapTrack(i32 category, i32 index, i32* track);
std::string Voices_ManifestName(const char* code);
