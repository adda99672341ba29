// Defines __SANITIZE_ADDRESS__ with every compiler. Not all have gcc's name for a build with the address sanitizer.
#pragma once
#if !defined(__SANITIZE_ADDRESS__) && defined(__has_feature)
#if __has_feature(address_sanitizer)
#define __SANITIZE_ADDRESS__ 1
#endif
#endif
