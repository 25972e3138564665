// Replaces Wine's DLL of the same name, through which the real webcams of the computer are found. Tests must
// neither film the person in front of it nor depend on what is connected.
#include <windows.h>

extern "C" BOOL WINAPI capGetDriverDescriptionW(WORD, LPWSTR, int, LPWSTR, int)
{
    return FALSE;
}
extern "C" BOOL WINAPI capGetDriverDescriptionA(WORD, LPSTR, int, LPSTR, int)
{
    return FALSE;
}
