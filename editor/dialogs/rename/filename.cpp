/*
 * Tests a typed name for emptiness first and then for the characters that Windows forbids in file
 * names, with a message for each failure.
 */
#include "editor/dialogs/rename/filename.h"

#include "editor/resource.h"
#include "framework/app.h"

bool CheckFileName(const CString& name)
{
    if (name.empty()) {
        AfxMessageBox(IDS_NAME_NEEDED);
        return false;
    }
    if (name.find_first_of("\\/:*?\"<>|") == CString::npos) return true;
    AfxMessageBox("A name cannot contain any of these characters:  \\ / : * ? \" < > |");
    return false;
}
