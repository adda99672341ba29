// No stream ever plays.
#include "psx/spu/xa_stream.h"

void Xa_Stop() {}
