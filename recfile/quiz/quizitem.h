// Quizzes and surveys: questions that stop the film at some time. Nothing here needs Windows.
#pragma once

#include <cstdint>
#include <optional>

#include "framework/text.h"

enum QuizAnswerType
{
    SelectionAnswer,
    FillingAnswer,
    SimpleAnswer
};

// By the numbering of an item or a question.
inline constexpr const char* QuizNumberingTexts[] = {
    "a.,b.,c.,...", "a),b),c),...", "A.,B.,C.,...", "A),B),C),...", "1.,2.,3.,...", "1),2),3),...", "None"};

// What a file can hold. Longer feedback is cut at a whole character, further records are left out.
constexpr size_t MaxQuizItems = 1000, MaxQuizQuestions = 1000, MaxQuizAnswers = 127,
                 MaxAnswerFeedbackBytes = 127;

struct QuizAnswer
{
    CString text;
    CString feedback; // empty: the usual one
    CString detail;
    bool operator==(const QuizAnswer&) const = default;
};

struct QuizQuestion
{
    CString text;
    int answerType = SelectionAnswer;
    int numbering = 0;
    CString feedback;
    bool showFeedback = false;
    std::vector<QuizAnswer> answers;
    bool operator==(const QuizQuestion&) const = default;
};

struct QuizItem
{
    enum Kind
    {
        Survey,
        Quiz
    };

    int64_t startMs = 0;
    int kind = Survey;
    int answerType = SelectionAnswer; // as it was chosen when the item was made
    CString name;
    int numbering = 0;
    CString feedback;
    bool feedbackAfterAll = false;
    std::vector<QuizQuestion> questions;
    bool operator==(const QuizItem&) const = default;
};

// The bytes of a .sqz file. An item's last question is left out when it has no text.
CString StoreQuizItems(const std::vector<QuizItem>& items);
// Nothing when they are damaged.
std::optional<std::vector<QuizItem>> LoadQuizItems(std::string_view bytes);
// Of damaged ones, the items and questions before the damage.
std::vector<QuizItem> SalvageQuizItems(std::string_view bytes);
