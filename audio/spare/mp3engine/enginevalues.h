// The values of the MP3 engine's options. What makes no sense ends the call with an EngineError. Nothing here
// needs Windows.
#pragma once

#include <cstdint>
#include <exception>

#include "framework/text.h"

// A time in a unit of which a sample of every rate has a whole number.
using EngineTime = int64_t;
constexpr EngineTime EngineSecond = 352800000;

// Ends a call of the engine. The entry point writes the message and returns its failure.
class EngineError : public std::exception
{
public:
    explicit EngineError(CString message) : message(std::move(message)) {}
    const char* what() const noexcept override { return message.c_str(); }

private:
    CString message;
};

[[noreturn]] void EngineDie(CString message);

constexpr double LeastDecibels = -175, MostDecibels = 18;

// Terms such as 1:30.5 or 3/4, in seconds, with + or - between them.
EngineTime ParseTimeOption(const CString& text, bool mustBePositive, const char* description);
double ParseDecibels(const CString& text);
int ParseHertz(const CString& text);
