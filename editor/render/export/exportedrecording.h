// A recording that an export makes under a name of its own. It then gets the project's quizzes and becomes
// the target, a plain recording or a self-playing file. Whatever is left of it goes with this object,
// but a whole recording that could not be packed is kept and named.
#pragma once

#include "recfile/quiz/quizitem.h"
#include "recfile/recordingformat.h"

class ExportedRecording
{
public:
    explicit ExportedRecording(const CString& target);
    ExportedRecording(const ExportedRecording&) = delete;
    ~ExportedRecording();

    const CString& WorkPath() const { return workPath; }
    // Both throw an ExportFailure.
    void Deliver(std::vector<QuizItem> quizzes) const;
    [[noreturn]] void Fail(RecordingError error = RecordingError::WriteFailed) const;

private:
    void Pack() const;
    CString QuizPath() const { return workPath + ".sqz"; }

    const CString target, workPath;
};
