// Replaces a function that a loaded library imports, to simulate a fault of the system.
#pragma once

#include <windows.h>

// Returns whether the library imports the function.
bool ReplaceImports(const char* library, void* function, void* replacement);

template<class Function>
bool ReplaceImports(const char* library, Function* function, Function* replacement)
{
    return ReplaceImports(library, reinterpret_cast<void*>(function), reinterpret_cast<void*>(replacement));
}
