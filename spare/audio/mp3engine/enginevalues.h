// Parses the values of the MP3 engine's options. Invalid values throw an EngineError. Nothing here needs
// Windows.
#pragma once

#include <cstdint>
#include <exception>

#include "framework/text.h"

// A time whose unit divides the duration of a sample at every sample rate.
using EngineTime = int64_t;
constexpr EngineTime EngineSecond = 352800000;

// Ends a call of the engine. The entry point writes the message and returns an error code.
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

// Parses sums and differences of times in seconds, such as 1:30.5 or 3/4.
EngineTime ParseTimeOption(const CString& text, bool mustBePositive, const char* description);
double ParseDecibels(const CString& text);
int ParseHertz(const CString& text);
