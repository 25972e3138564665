// Waiting for what a test has caused. A machine may be slow at any moment, so no expectation follows a pause
// of a fixed length: wait for the condition itself.
#pragma once

#include <functional>
#include <source_location>

#include "framework/text.h"

// Returns true as soon as the condition holds. Until then the windows of the calling thread get their
// messages. After a minute it gives up and returns false; it has then failed the test, with the caller's
// line, and left a picture of the screen, "failure-TEST". Later waits of that test give up at once.
//
//     WaitUntil([&] { return !player.IsPlaying(); });
//     ASSERT_TRUE(WaitUntil("the dialog", [&] { return (dialog = FindDialog()) != nullptr; }));
//
bool WaitUntil(const std::function<bool()>& condition,
               const std::source_location& caller = std::source_location::current());
bool WaitUntil(const CString& what, const std::function<bool()>& condition,
               const std::source_location& caller = std::source_location::current());
