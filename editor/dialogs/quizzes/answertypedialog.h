// Asks whether the answers of a new quiz or survey are selected or typed.
#pragma once

#include "editor/dialogs/quizzes/resource.h"
#include "editor/resource.h"
#include "framework/resources.h"
#include "recfile/quiz/quizitem.h"
#include "skin/skindialog.h"

class AnswerTypeDialog : public SkinDialog
{
public:
    explicit AnswerTypeDialog(HWND parent) : SkinDialog(IDD_ANSWER_TYPE, parent)
    {
        title = LoadText(IDS_TITLE_ANSWER_TYPE);
        Choice(IDC_ANSWER_SELECTION, choice);
    }

    int AnswerType() const { return choice == 0 ? SelectionAnswer : SimpleAnswer; }

private:
    int choice = 0;
};
