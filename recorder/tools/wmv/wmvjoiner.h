// Appends WMV files to each other without decoding them. Title and author are those of the first; the markers
// and script commands of all keep their places in the film.
#pragma once

#include "framework/progresscallback.h"
#include "framework/text.h"

// Why these files cannot be joined, for the user: one is unreadable or protected, or their streams differ.
// Empty when they can.
CString WmvJoinObstacle(const CStringArray& inputs);

// An older file of the output's name, which may be one of the inputs, is replaced only after success.
bool JoinWmvFiles(const CString& output, const CStringArray& inputs, const ProgressCallback& onProgress);
