// Encrypts texts for files that others may read, such as passwords.
#pragma once
#include <string>
#include <string_view>

// owner: what the text is for, such as a server and player. A text is decrypted only for its owner, so a changed file can't send a password to another server.
std::string Secret_Protect(const std::string& text, std::string owner);    // empty if `text` is empty or can't be encrypted
std::string Secret_Unprotect(const std::string& text, std::string owner);  // empty if `text` can't be decrypted for this owner
// shows only what `text` looks like, not whether it can be decrypted
bool Secret_IsProtected(const std::string& text);
bool Secret_IsKeyReadable();  // false: a key may exist, but can't be read at the moment
// 40 hexadecimal digits that only this user's programs can make from `text`; empty without a key
std::string Secret_NameOf(std::string_view text);
