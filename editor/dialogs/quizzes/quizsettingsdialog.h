// Sets the name, numbering and feedback of a quiz or survey. If the name can't be changed, it sets those of a
// question.
#pragma once

#include "recfile/quiz/quizitem.h"
#include "skin/skindialog.h"

class QuizSettingsDialog : public SkinDialog
{
public:
    QuizSettingsDialog(HWND parent, QuizItem item, bool nameEditable = true);

    QuizItem item;

private:
    bool OnInitDialog() override;
    void OnFeedbackAfterAll();

    const bool nameEditable;
};
