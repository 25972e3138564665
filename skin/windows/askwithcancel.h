// Asks a disk that may not respond, such as a network drive, while the windows keep working. If it takes
// longer than a moment, a window shows the message, and the user can cancel.
#pragma once

#include <memory>
#include <optional>
#include <type_traits>

#include "framework/thread.h"
#include "skin/windows/progressdialog.h"

// Waits for the thread. Returns false as soon as the user cancels. Meanwhile, the window in front doesn't
// react to clicks.
bool WaitOrCancel(const CThread& worker, const CString& message);

// Calls the function on another thread and returns its result, or nothing if the user cancels. The function
// must own all it uses, because it continues alone then.
template<class Question, class Answer = std::invoke_result_t<Question>>
std::optional<Answer> AskWithCancel(const CString& message, Question question)
{
    const auto answer = std::make_shared<std::optional<Answer>>();
    CThread worker([=](std::stop_token) { answer->emplace(question()); });
    if (WaitOrCancel(worker, message)) return std::move(*answer);
    worker.Release();
    return std::nullopt;
}

// Shows a progress window without Cancel if this object exists longer than a moment.
class LateProgress : public CWnd
{
public:
    explicit LateProgress(const CString& message);

private:
    void OnTimer();

    ProgressDialog window;
};
