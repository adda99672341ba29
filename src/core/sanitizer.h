// __SANITIZE_ADDRESS__ in every compiler: not all have gcc's name for a build that the address sanitizer watches.
#pragma once
#if !defined(__SANITIZE_ADDRESS__) && defined(__has_feature)
#if __has_feature(address_sanitizer)
#define __SANITIZE_ADDRESS__ 1
#endif
#endif
