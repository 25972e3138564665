// A temporary recording that an export creates. It then gets the quizzes of the project and becomes the
// target, which is a plain recording or a self-playing file. Destroying the object deletes it, except if
// only the quizzes or the player could not be added. Then it is kept and the message contains its path.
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
    // Both throw an ExportFailure. The progress is 1 when only the final name of the target is missing.
    void Deliver(std::vector<QuizItem> quizzes, const std::function<void(double part)>& onProgress) const;
    [[noreturn]] void Fail(RecordingError error = RecordingError::WriteFailed) const;

private:
    void Pack(const std::function<void(double part)>& onProgress) const;
    CString QuizPath() const { return workPath + ".sqz"; }

    const CString target, workPath;
};
