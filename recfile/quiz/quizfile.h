// Quizzes in a project's .sqz file and in recordings.
#pragma once

#include "recfile/quiz/quizitem.h"

bool WriteQuizItems(const CString& path, const std::vector<QuizItem>& items);
// Both append. False, with the list as it was, when there are none or they are damaged.
bool ReadQuizItems(const CString& path, std::vector<QuizItem>& items, int64_t offset = 0);
bool ReadRecordingQuiz(const CString& recording, std::vector<QuizItem>& items, const CString& password = {});

// Puts a .sqz file behind a finished recording, in the place of an earlier one. Without the file the
// recording says that it has no quiz.
bool AppendQuizTrailer(const CString& recording, const CString& quizFile);
