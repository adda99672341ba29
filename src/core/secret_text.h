// Encrypts texts for files that others may read or copy, such as passwords of saved rooms. The key is with the user's secrets, outside the game's folder.
#pragma once
#include <string>
#include <string_view>

// owner: what the text is for, such as the server and player of a password. A text is only decrypted for the same owner, so a changed file can't send a
// password to another server.
std::string Secret_Protect(const std::string& text, std::string owner);    // "vek1:" and base64; empty if `text` is empty or can't be encrypted
std::string Secret_Unprotect(const std::string& text, std::string owner);  // empty unless this user's program has encrypted the text for the owner
// true if `text` looks like a result of `Secret_Protect`; only `Secret_Unprotect` shows whether `text` can be decrypted
bool Secret_IsProtected(const std::string& text);
bool Secret_IsKeyReadable();  // false: the key may exist, but can't be read at the moment; true also if there is no key yet
// 40 hexadecimal digits that only this user's programs can make from `text`, used as a key for seals; empty without the user's key
std::string Secret_NameOf(std::string_view text);
