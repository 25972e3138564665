// Runs the external tools that create a DVD. They aren't shipped: the user must copy dvdauthor.exe and
// Spumux.exe to the program's folder "author", and mkisofs.exe and cdrecord.exe to "cdrtools".
#pragma once

#include <functional>

#include "framework/text.h"

class DvdAuthoringJob
{
public:
    static constexpr int LongestLabel = 32; // bytes

    static bool IsAvailable() { return MissingTool(false, false).empty(); }
    // Returns a message if a tool is missing that this disc needs, and otherwise an empty text.
    static CString MissingTool(bool makeImage, bool burn);
    static CString TemplatePath();

    // The function is called repeatedly while a tool is running. If it throws, the tool is terminated.
    //
    // The tools run in this folder and get only the names of the files in it. They don't understand full
    // paths with letters that the language of Windows lacks.
    explicit DvdAuthoringJob(
        std::function<void()> whileWaiting = [] {}, const CString& folder = {})
        : whileWaiting(std::move(whileWaiting)), workFolder(folder)
    {
    }

    // These functions return when the tool has ended. If it fails, they throw an ExportFailure with its last
    // output. The logs remain in the temporary folder.
    void RunDvdAuthor(const CString& folder, const CString& xml);
    // The image contains what is in these folders.
    void MakeIsoImage(const CString& image, const CString& label, const CStringArray& folders);
    // Each file becomes a track of the disc. If `verbose` is set, the log contains every step.
    void BurnDisc(const CString& drive, const CStringArray& files, bool eject = true, bool verbose = false);

    // Only tests and unused code call these.

    void RunSpumux(const CString& definition, const CString& input, const CString& output);

private:
    struct Tool;
    static const Tool DvdAuthor, MkIsoFs, CdRecord, Spumux;

    void Run(const Tool& tool, const CStringArray& arguments, const CString& input = {},
             const CString& output = {});

    CString NameFor(const CString& path) const;

    const std::function<void()> whileWaiting;
    const CString workFolder;
};
