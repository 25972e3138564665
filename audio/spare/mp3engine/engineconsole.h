// What the engine tells on a console: lines of fields, and a status line that is rewritten in its place.
// Nothing here needs Windows.
#pragma once

#include <functional>

#include "audio/spare/mp3engine/tags/id3tag.h"
#include "audio/spare/mp3engine/tags/lametag.h"

class EngineConsole
{
public:
    // Long texts are broken at their blanks. Without a label the text stands below the one before.
    void ShowField(const CString& label, CString text);
    // A text that ends with a line feed stays, and the next one gets a line of its own.
    void ShowStatus(const CString& text);

    void ShowId3Tag(const Id3Tag& tag);
    void ShowLameTag(const LameTag& tag);

    std::function<void(const CString&)> write = [](const CString& text) { WriteToStandardError(text); };

private:
    static void WriteToStandardError(const CString& text);

    size_t statusWidth = 0; // 0 when no status line is open
};
