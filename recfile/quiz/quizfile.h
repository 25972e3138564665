// Reads and writes quizzes in recordings and in the .sqz file of a project.
#pragma once

#include "recfile/quiz/quizitem.h"

[[nodiscard]] bool WriteQuizItems(const CString& path, const std::vector<QuizItem>& items);
// Both append to the list. They return false and leave it unchanged if the quizzes are missing or damaged.
bool ReadQuizItems(const CString& path, std::vector<QuizItem>& items, int64_t offset = 0);
bool ReadRecordingQuiz(const CString& recording, std::vector<QuizItem>& items, const CString& password = {});

// Appends a .sqz file to a finished recording and replaces an earlier one. Without the file, the recording is
// marked as having no quiz.
[[nodiscard]] bool AppendQuizTrailer(const CString& recording, const CString& quizFile);
