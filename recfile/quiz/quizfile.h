// Reads and writes quizzes in recordings and in the .sqz file of a project.
#pragma once

#include "recfile/quiz/quizitem.h"

[[nodiscard]] bool WriteQuizItems(const CString& path, const std::vector<QuizItem>& items);
// Appends to the list. Returns false and leaves it unchanged if the quizzes are missing or damaged.
bool ReadRecordingQuiz(const CString& recording, std::vector<QuizItem>& items, const CString& password = {});

// Appends a .sqz file to a finished recording and replaces an earlier one. Without the file, the recording is
// marked as having no quiz.
[[nodiscard]] bool AppendQuizTrailer(const CString& recording, const CString& quizFile);

// Only tests and unused code call this.

// Reads a .sqz file like ReadRecordingQuiz.
bool ReadQuizItems(const CString& path, std::vector<QuizItem>& items, int64_t offset = 0);
