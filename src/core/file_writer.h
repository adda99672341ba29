// Writes the files that change often beside the game, so that no frame waits for the disk. Each has a slot that keeps only its newest content.
#pragma once
#include "core/files.h"
#include <functional>

enum class WriterSlot { State, SeenEffects, TurboGrant, TlsRooms, Appended, Count };
using WriteFunction = std::function<bool(Bytes data)>;  // runs on the writer's thread

bool BackgroundWriter_Enqueue(WriterSlot slot, WriteFunction write, Bytes data);  // false: it was refused, or written at once for want of a thread
bool BackgroundWriter_WaitIdle(int timeoutMs);                                    // true when everything is written
bool BackgroundWriter_LastResult(WriterSlot slot);

// At the end of a file, which is made with its folders when it is missing. A killed program has lost nothing of it, and soon a power cut neither.
bool File_Append(const std::string& path, std::string_view text);

// The old file or the new one, as File_WriteWhole. Where the folder takes no new file or the target can't be replaced, it is written in place.
FileError File_WriteReplaceOrDirect(const std::string& path, Bytes data);
