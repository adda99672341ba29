// Writes files that change often in the background, so that no frame waits for the disk. Each file has a slot that keeps only its newest content.
#pragma once
#include "core/files.h"
#include <functional>

enum class WriterSlot { State, SeenEffects, TurboGrant, TlsRooms, Appended, Count };
using WriteFunction = std::function<bool(Bytes data)>;  // runs on the writer's thread

bool BackgroundWriter_Enqueue(WriterSlot slot, WriteFunction write, Bytes data);  // false: refused, or without a thread written immediately
bool BackgroundWriter_WaitIdle(int timeoutMs);                                    // true: nothing waits to be written any more; false: the time is over
bool BackgroundWriter_LastResult(WriterSlot slot);

// Writes at the end of a file, and makes a missing one with its folders. The text is safe if the program is killed, and soon after also from a power cut.
bool File_Append(const std::string& path, std::string_view text);

// Leaves the old file or the new one, like File_WriteWhole. If the folder takes no new file or the target can't be replaced, the target itself is overwritten.
FileError File_WriteReplaceOrDirect(const std::string& path, Bytes data);
