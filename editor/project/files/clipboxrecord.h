// An entry of the clip box.
#pragma once

#include "framework/text.h"

struct ClipboxRecord
{
    CString id;   // 32 hexadecimal digits from NewRecordId
    CString path; // at most TimelineItem::LongestPath bytes
    bool operator==(const ClipboxRecord&) const = default;
};
