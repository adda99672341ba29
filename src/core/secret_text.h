// Texts that lie in a file which others may read or copy, as the passwords of saved rooms. The key is with the user's secrets, outside the game.
#pragma once
#include <string>

std::string Secret_Protect(const std::string& text);    // base64 behind a mark; empty stays empty, and so does what can't be protected
std::string Secret_Unprotect(const std::string& text);  // without the mark it is as it was; empty when it is another user's
