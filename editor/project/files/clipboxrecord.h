// An entry of the recordings list.
#pragma once

#include "framework/text.h"

struct ClipboxRecord
{
    CString id;   // 32 hexadecimal digits: NewRecordId
    CString path; // at most TimelineItem::LongestPath bytes
    bool operator==(const ClipboxRecord&) const = default;
};
