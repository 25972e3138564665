// Writes the messages of the engine to a console: lines with fields, and a status line that is updated in
// place. Nothing here needs Windows.
#pragma once

#include <functional>

#include "spare/audio/mp3engine/tags/id3tag.h"
#include "spare/audio/mp3engine/tags/lametag.h"

class EngineConsole
{
public:
    // Wraps long texts at blanks. Without a label, the text continues the previous field.
    void ShowField(const CString& label, CString text);
    // A text that ends with a line feed remains, and the next one gets a new line.
    void ShowStatus(const CString& text);

    void ShowId3Tag(const Id3Tag& tag);
    void ShowLameTag(const LameTag& tag);

    std::function<void(const CString&)> write = [](const CString& text) { WriteToStandardError(text); };

private:
    static void WriteToStandardError(const CString& text);

    size_t statusWidth = 0; // 0 if there is no status line
};
