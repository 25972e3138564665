// Replaces the product's folder by one with test versions of the DVD tools.
#pragma once

#include <gtest/gtest.h>

#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "editor/places.h"
#include "framework/wide.h"
#include "tests/support/folder.h"

// The member product is initialised before the constructor's body changes Places(), so it still
// holds the former program folder. The destructor puts that back before the member folder is
// destroyed.
struct DiscTools
{
    // The orders are described in tests/standin/disctool.cpp.
    explicit DiscTools(const CString& orders = {})
    {
        // CopyFileW creates no folders, so cdrtools must exist before tools are copied into it.
        for (const char* made : {"\\cdrtools", "\\Datas"})
            CreateDirectoryW(Wide(folder.path + made).c_str(), nullptr);
        for (const char* copied : {"\\author", "\\Datas\\formatimage"})
            EXPECT_TRUE(CopyFolderTree(product + copied, folder.path + copied));
        for (const char* file : {"\\outtitles.dat", "\\outtitles01.dat"}) Copy(product + file, file);
        // One program is put in place under four names. This comes after the author folder is
        // copied, because CopyFileW with FALSE replaces files of the same name; in the other
        // order, the product's own tools could end up on top.
        for (const char* tool : {"\\author\\dvdauthor.exe", "\\author\\Spumux.exe", "\\cdrtools\\mkisofs.exe",
                                 "\\cdrtools\\cdrecord.exe"})
            Copy(GetModuleFolder() + "\\disctool.exe", tool);
        Order(orders);
        Places().programFolder = folder.path;
    }
    ~DiscTools() { Places().programFolder = product; }

    void Copy(const CString& source, const char* name) const
    {
        CopyFileW(Wide(source).c_str(), Wide(folder.path + name).c_str(), FALSE);
    }
    // Also clears the journal.
    void Order(const CString& orders) const
    {
        EXPECT_TRUE(WriteTextToFile(folder.path + "\\orders", orders));
        EXPECT_TRUE(WriteTextToFile(folder.path + "\\journal", ""));
    }
    CString Journal() const { return ReadTextFile(folder.path + "\\journal"); }

    const CString product = Places().programFolder;
    TestFolder folder;
};
