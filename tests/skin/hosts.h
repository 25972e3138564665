// The two programs as the kit sees them: their looks, their templates and their texts.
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

    // A picture for each look and scale: NAME-editor.png, NAME-recorder-144.png.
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
