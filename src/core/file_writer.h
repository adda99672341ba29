// Writes files in the background, so that no frame waits for the disk. The functions that return a FileError, and `File_Append`, write immediately.
#pragma once
#include "core/files.h"
#include <functional>

enum class WriterSlot { State, SeenEffects, TurboGrant, TlsRooms, Flushed, Count };
using WriteFunction = std::function<bool(Bytes data)>;  // writes the data, usually on the writer's thread; returns false if that failed

// New data replaces data that still waits in this slot. False: nothing is queued
bool BackgroundWriter_Enqueue(WriterSlot slot, WriteFunction write, Bytes data);
bool BackgroundWriter_WaitIdle(int timeoutMs);  // false: the time ran out first
bool BackgroundWriter_LastResult(WriterSlot slot);

// Creates a missing file with its folders. The text is safe if the program is killed, and shortly afterwards also from a power cut.
bool File_Append(const std::string& path, std::string_view text);

// Replaces a file without waiting for the disk. The data is as safe as that of `File_Append`.
FileError File_WriteQuickly(const std::string& path, Bytes data);

// Like `File_WriteWhole`, but overwrites the file in place if it can't be replaced.
FileError File_WriteReplaceOrDirect(const std::string& path, Bytes data);
