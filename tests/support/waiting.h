// Waits for the results of an action. The computer may be slow at any time, so tests must not wait for a
// fixed time, but for the condition itself.
#pragma once

#include <functional>
#include <source_location>

#include "framework/text.h"

// Returns true as soon as the condition is true. Meanwhile, the windows of this thread get their messages.
// After a minute, the test fails with the caller's line, a picture of the screen is saved as "failure-TEST",
// and false is returned. Later calls in the same test then return false at once.
//
//     WaitUntil([&] { return !player.IsPlaying(); });
//     ASSERT_TRUE(WaitUntil("the dialog", [&] { return (dialog = FindDialog()) != nullptr; }));
//
bool WaitUntil(const std::function<bool()>& condition,
               const std::source_location& caller = std::source_location::current());
bool WaitUntil(const CString& what, const std::function<bool()>& condition,
               const std::source_location& caller = std::source_location::current());
