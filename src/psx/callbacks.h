// The functions that can be callbacks: those of this program whose address is used somewhere. Records with callbacks lie in the same memory
// as what comes from outside, so whoever runs one asks first.
#pragma once
#include "psx/console_ptr.h"

bool Callback_IsKnown(u32 raw);              // as Fn has it
[[noreturn]] void Callback_Refuse(u32 raw);  // ends the program

template <class Signature> const Fn<Signature>& Callback_Checked(const Fn<Signature>& callback) {
    if (!Callback_IsKnown(callback.raw)) Callback_Refuse(callback.raw);
    return callback;
}
