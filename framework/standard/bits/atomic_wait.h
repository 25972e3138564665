// Found before the compiler's header of this name by sources without the precompiled headers.
#include "framework/addresswait.h"
#include_next <bits/atomic_wait.h>
