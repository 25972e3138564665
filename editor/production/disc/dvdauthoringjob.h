// Runs the outside tools that make a DVD. They are not shipped: the user puts dvdauthor.exe and Spumux.exe
// into the product's folder "author", mkisofs.exe and cdrecord.exe into "cdrtools".
#pragma once

#include <functional>

#include "framework/text.h"

class DvdAuthoringJob
{
public:
    static constexpr int LongestLabel = 32; // bytes

    static bool IsAvailable() { return MissingTool(false, false).empty(); }
    // A sentence for the user; empty when all that such a disc needs is there.
    static CString MissingTool(bool makeImage, bool burn);
    static CString TemplatePath();

    // The function is called again and again while a tool runs. When it throws, the tool is ended.
    explicit DvdAuthoringJob(std::function<void()> whileWaiting = [] {})
        : whileWaiting(std::move(whileWaiting))
    {
    }

    // Each returns when its tool has ended, and throws an ExportFailure with the tool's last words when that
    // has failed. The logs stay among the temporary files.
    void RunDvdAuthor(const CString& folder, const CString& xml);
    void MakeIsoImage(const CString& image, const CString& label, const CString& folder);
    void BurnDisc(const CString& drive, const CString& image);
    void RunSpumux(const CString& definition, const CString& input, const CString& output);

private:
    struct Tool;
    static const Tool DvdAuthor, MkIsoFs, CdRecord, Spumux;

    void Run(const Tool& tool, const CStringArray& arguments, const CString& input = {},
             const CString& output = {});

    const std::function<void()> whileWaiting;
};
