// No letter challenge is ever armed.
#include "ap/runtime/ap_trial.h"

void ApTrial_ForgetUnlessLevel(i32) {}
