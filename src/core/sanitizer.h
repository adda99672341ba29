// Defines `__SANITIZE_ADDRESS__` for compilers that don't.
#pragma once
#if !defined(__SANITIZE_ADDRESS__) && defined(__has_feature)
#if __has_feature(address_sanitizer)
#define __SANITIZE_ADDRESS__ 1
#endif
#endif
