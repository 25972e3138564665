// Sets the name, numbering and feedback of a quiz or survey, or those of a question if the name is fixed.
#pragma once

#include "recfile/quiz/quizitem.h"
#include "skin/typingdialog.h"

class QuizSettingsDialog : public TypingDialog
{
public:
    QuizSettingsDialog(HWND parent, QuizItem item, bool nameEditable = true);

    QuizItem item;

private:
    bool OnInitDialog() override;
    bool HasNewText() override;
    void OnFeedbackAfterAll();

    const CString formerName, formerFeedback;
    const bool nameEditable;
    CString keptFeedback;
};
