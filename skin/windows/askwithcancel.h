// Asks a disk that may not respond, such as a network drive, while the windows keep working. If it takes
// longer than a moment, a window shows the message, and the user can cancel.
#pragma once

#include <memory>
#include <optional>
#include <type_traits>

#include "framework/thread.h"
#include "skin/windows/progressdialog.h"

// Waits until the handle is signalled. Returns false as soon as the user cancels. Until the window with the
// message appears, the user's clicks and keys stay in the queue. From then on, they have no effect.
bool WaitOrCancel(HANDLE end, const CString& message);

// Calls the function on another thread and returns its result, or nothing if the user cancels. The function
// must own all it uses, because it continues alone then. If it takes a std::stop_token, Cancel stops that.
template<class Question>
auto AskWithCancel(const CString& message, Question question)
{
    const auto ask = [question](const std::stop_token& stop) {
        if constexpr (std::is_invocable_v<Question, std::stop_token>)
            return question(stop);
        else
            return question();
    };
    using Answer = decltype(ask(std::stop_token()));
    const auto answer = std::make_shared<std::optional<Answer>>();
    CThread worker([=](const std::stop_token& stop) { answer->emplace(ask(stop)); });
    if (!worker.Handle()) return std::optional<Answer>(ask({})); // it couldn't be started
    if (WaitOrCancel(worker.Handle(), message)) return std::move(*answer);
    worker.Release();
    return std::optional<Answer>();
}
