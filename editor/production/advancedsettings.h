// The eight lists of a catalogue entry, and the settings that result from the selected items.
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

    // Selects the defaults of the entry. If it has none for the frame rate, selects one that suits the
    // project. Without an encoder, the other three lists for pictures or sound are also empty.
    explicit AdvancedSettings(const FormatInfo& entry, double projectRate = 0);

    // An item without a number, such as "Original", results in 0. The job then chooses the value.
    void Fill(ExportSettings& settings) const;

    std::array<List, ListCount> lists;
    CStringArray options;
};

// Parses "1280*720". Missing numbers are 0.
CSize ParseResolution(const CString& text);
