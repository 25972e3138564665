/*
 * Both functions build on a fresh GUID string; record ids lose its hyphens.
 */
#include "editor/project/content/recordid.h"

#include "common/text/numbers.h"

CString NewRecordId()
{
    CString id = NewGuidString();
    std::erase(id, '-');
    return id;
}

CString NewSetName()
{
    return NewGuidString();
}
