// Test versions of the two programs for skin/: their colours, templates and texts.
#pragma once

#include <memory>

#include "skin/skinhost.h"
#include "tests/skin/resource.h"

class TestHost : public SkinHost
{
public:
    TestHost();
    ~TestHost() override;
    void ShowHelp() override { ++helpShown; }

    // Saves a picture for each program and scaling, for example NAME-editor.png and NAME-recorder-144.png.
    void TakePicture(HWND window, const CString& picture) const;

    CString name;
    int helpShown = 0;

private:
    std::unique_ptr<Gdiplus::Image> captionImage;
};

class EditorHost : public TestHost
{
public:
    EditorHost();
};

class RecorderHost : public TestHost
{
public:
    RecorderHost();
};
