// What the files of this folder share about file handles. A failure leaves its reason in errno.
#pragma once
#include "platform/plat.h"
#include <sys/types.h>

bool Posix_IsPath(const std::string& path);
std::string Posix_FolderAt(const std::string& path);  // with no link on the way there; empty: one of them doesn't count
bool Posix_IsName(const std::string& name);           // one level, and no way up
void Posix_CloseKeepingError(int handle);
bool Posix_IsRegular(int handle);
std::FILE* Posix_Stream(int handle, const char* mode);         // closes the handle when it fails
std::FILE* Posix_RegularStream(int handle, const char* mode);  // none when it is anything but a file
bool Posix_Sync(int handle);                                   // true also where the file system has no such thing
bool Posix_MoveNewAt(int folder, const std::string& from, const std::string& to);
PlatStat Posix_StatAt(int folder, const char* name);  // never follows a link
PlatLock Posix_Lock(int& handle, bool wait);          // a regular file; closed and -1 when it is not held
