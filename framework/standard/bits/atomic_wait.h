// Source files without precompiled headers find this file instead of the compiler's header of this name.
#include "framework/addresswait.h"
#include_next <bits/atomic_wait.h>
