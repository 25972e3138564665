// Sets the name, numbering and feedback of a quiz or survey, or those of a question if the name is fixed.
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
    CString keptFeedback;
};
