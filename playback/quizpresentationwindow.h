// Asks the questions of a quiz or survey over the picture, one at a time, while playback waits. After the
// last question it shows the author's feedback, if there is any.
#pragma once

#include "framework/font.h"
#include "recfile/quiz/quizitem.h"
#include "skin/controls/flatbutton.h"

// The viewer's answers to one question, with an entry for each of its controls.
struct QuizResponse
{
    bool checked = false;
    CString text;
    bool operator==(const QuizResponse&) const = default;
};

class QuizPresentationWindow : public CWnd
{
public:
    enum ControlId
    {
        FeedbackBox = 14996,
        PreviousButton,
        NextButton,
        CommitButton,
        FirstAnswer = 15001
    };

    QuizPresentationWindow();

    // Creates a hidden window with the size of the parent. The captions are those of its three buttons.
    bool Create(HWND parent, const CStringArray& captions = {"Prev", "Next", "Submit"});
    // Copies the item and shows its first question. If the same item was hidden before it was committed,
    // continues with the answers so far. Set takeKeyboard to false for a preview that must not take the
    // keyboard focus.
    void ShowQuestion(const QuizItem& item, bool takeKeyboard = true);

    std::function<void()> onCommit; // called when the window has closed and playback can continue
    std::function<void()> onEscape; // The quiz itself ignores this key.

    // Only tests and unused code call these.

    // One entry for each question. Complete after Commit.
    const std::vector<std::vector<QuizResponse>>& Responses() const { return responses; }

private:
    bool PreTranslateMessage(MSG& message) override;
    void Begin(const QuizItem& newItem);
    void Navigate(int button);
    void CollectAnswers();
    CString Feedback() const;
    bool IsMirrored() const; // for a question that is written from right to left
    void BuildAnswerControls();
    void TakeKeyboard();
    void LayoutAnswerControls();
    void ChooseSize();
    int Sized(int pixels) const; // scales a length for the screen and for the size of the picture
    CRect ContentRect() const;
    CRect QuestionRect() const;
    void CreateFeedbackBox(const CString& feedback);
    CRect AnswersRect() const;
    int QuestionHeight() const; // of the whole text
    int AnswerHeight(const CWnd& answer, int width) const;
    int AnswersHeight() const;
    int RoomForText() const; // of the question and its answers
    void OnPaint();
    LRESULT PaintBackground(WPARAM wParam, LPARAM);
    LRESULT ColorControl(WPARAM wParam, LPARAM lParam);

    const QuizQuestion* Question() const
    {
        return !showsFeedback && index < item.questions.size() ? &item.questions[index] : nullptr;
    }

    QuizItem item;
    size_t index = 0;
    bool showsFeedback = false, isCommitted = true;
    bool hasJustCome = false; // The viewer has neither clicked nor pressed a key yet.
    double zoom = 1;
    CFont letters;
    CString commitCaption;
    std::vector<std::vector<QuizResponse>> responses;
    FlatButton buttons[3];
    CWnd feedbackBox;
    std::vector<std::unique_ptr<CWnd>> answers;
};
