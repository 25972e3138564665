// The eight lists that an entry of a catalogue offers, and what their chosen items mean for a production.
#pragma once

#include <array>

#include "editor/production/formatinfo.h"

struct AdvancedSettings
{
    enum ListIndex
    {
        VideoEncoder,
        FrameRate,
        Resolution,
        VideoBitrate,
        AudioEncoder,
        SampleRate,
        Channels,
        AudioBitrate,
        ListCount
    };
    struct List
    {
        CString Chosen() const { return size_t(selected) < items.size() ? items[selected] : CString(); }

        CStringArray items;
        int selected = 0;
    };

    // With the entry's defaults. Without an encoder, the other three lists of that half are empty too.
    explicit AdvancedSettings(const FormatInfo& entry);

    // An item without a number, such as "Original", gives 0: the job decides.
    void Fill(ExportSettings& settings) const;

    std::array<List, ListCount> lists;
    CStringArray options;
};

// "1280*720"; 0 for what the text lacks.
CSize ParseResolution(const CString& text);
