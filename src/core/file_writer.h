// Writes files in the background, so that no frame waits for the disk. New content for a `WriterSlot` replaces content that still waits there. `File_Append`
// and `File_WriteReplaceOrDirect` write immediately.
#pragma once
#include "core/files.h"
#include <functional>

enum class WriterSlot { State, SeenEffects, TurboGrant, TlsRooms, Appended, Count };
using WriteFunction = std::function<bool(Bytes data)>;  // writes the data, usually on the writer's thread; returns false if that failed

bool BackgroundWriter_Enqueue(WriterSlot slot, WriteFunction write, Bytes data);  // false: nothing is queued; if there is no thread, `write` has run instead
bool BackgroundWriter_WaitIdle(int timeoutMs);                                    // true: no write is waiting or running; false: the time ran out before that
bool BackgroundWriter_LastResult(WriterSlot slot);

// Adds text to the end of a file, and makes a missing file with its folders. The text stays if the program is killed. Shortly afterwards it is also safe from a
// power cut.
bool File_Append(const std::string& path, std::string_view text);

// Like File_WriteWhole, but overwrites the file itself if the folder takes no new file or the old one can't be replaced.
FileError File_WriteReplaceOrDirect(const std::string& path, Bytes data);
