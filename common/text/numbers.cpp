/*
 * Formats new GUIDs as text and draws numbers from std::rand within limits.
 */
#include "common/text/numbers.h"

#include <objbase.h>
#include <cstdlib>

CString NewGuidString()
{
    GUID id;
    if (FAILED(CoCreateGuid(&id))) return {};
    CString text = Format("%08lX-%04X-%04X-", id.Data1, id.Data2, id.Data3);
    for (int i = 0; i < 8; ++i) text += Format(i == 2 ? "-%02X" : "%02X", id.Data4[i]);
    return text;
}

int RandomInRange(int low, int high)
{
    // For 3 to 5, the remainder is 0 to 2.
    return high <= low ? low : low + std::rand() % (high - low + 1);
}
