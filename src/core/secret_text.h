// Texts that lie in a file which others may read or copy, as the passwords of saved rooms. The key is with the user's secrets, outside the game.
#pragma once
#include <string>

// Owner: what the text is for, as the server and the player of a password. It opens for no other, so that a file which was changed meanwhile tells it nobody.
std::string Secret_Protect(const std::string& text, std::string owner);    // base64 behind a mark; empty stays empty, and so does what can't be protected
std::string Secret_Unprotect(const std::string& text, std::string owner);  // without the mark it is as it was; empty when it is another's
