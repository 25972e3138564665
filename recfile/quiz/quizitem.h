// Quizzes and surveys: questions that pause the playback at a given time. Nothing here needs Windows.
#pragma once

#include <cstdint>
#include <optional>

#include "framework/text.h"

// Projects and recordings store these numbers and those of QuizItem::Kind, so add new values only at the end.
enum QuizAnswerType
{
    SelectionAnswer,
    FillingAnswer,
    SimpleAnswer,
    LastQuizAnswerType = SimpleAnswer
};

// The index is the numbering of an item or a question. It is stored, too.
inline constexpr const char* QuizNumberingTexts[] = {"a., b., c., ...",
                                                     "a), b), c), ...",
                                                     "A., B., C., ...",
                                                     "A), B), C), ...",
                                                     "1., 2., 3., ...",
                                                     "1), 2), 3), ...",
                                                     "None"};

// The limits of the file format. Longer feedback is cut, and further items are dropped.
constexpr size_t MaxQuizItems = 1000, MaxQuizQuestions = 1000, MaxQuizAnswers = 127,
                 MaxAnswerFeedbackBytes = 127;

struct QuizAnswer
{
    CString text;
    CString feedback; // empty: the default text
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
    int answerType = SelectionAnswer; // as selected when the item was created
    CString name;
    int numbering = 0;
    CString feedback;
    bool feedbackAfterAll = false;
    std::vector<QuizQuestion> questions;
    bool operator==(const QuizItem&) const = default;
};

// Returns the bytes of a .sqz file. The last question of an item is dropped if it has no text.
CString StoreQuizItems(const std::vector<QuizItem>& items);
// Returns nothing if the bytes are damaged.
std::optional<std::vector<QuizItem>> LoadQuizItems(std::string_view bytes);
// Returns the items and questions that come before the damage.
std::vector<QuizItem> SalvageQuizItems(std::string_view bytes);
