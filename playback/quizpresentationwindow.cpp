/*
 * Shows the questions of a quiz one at a time over its parent window, collects the responses and
 * finally shows feedback. ShowQuestion starts an item through Begin, which prepares one list of
 * responses per question. Navigate stores what the controls contain, changes the page and calls
 * BuildAnswerControls, which creates the controls anew from the stored responses and lays them
 * out. The layout first chooses a zoom and a font, on which all its measurements depend. The first
 * commit leads to the feedback if there is some, and the next one ends the quiz.
 */
#include "playback/quizpresentationwindow.h"

#include <algorithm>
#include <cmath>

#include "common/text/strings.h"
#include "framework/direction.h"
#include "framework/wide.h"
#include "skin/controls/field.h"
#include "skin/skinhost.h"

namespace {

constexpr int Margin = 16, Gap = 8, TitleHeight = 28, RowHeight = 20, MostWidth = 640, MostHeight = 440;
constexpr int ButtonWidth = 76, ButtonHeight = 26;
// The size of a picture on which the text has its normal size.
constexpr int PlainWidth = 533, PlainHeight = 300;
// Measuring and painting share these flags, because otherwise lines could break at other places
// than measured.
constexpr UINT Wrapped = DT_WORDBREAK | DT_EDITCONTROL | DT_NOPREFIX;

// Returns the text before an answer. After "z", letters continue with "aa".
CString AnswerNumber(int numbering, size_t answer)
{
    // A numbering outside the table, or at its last entry, gives no text.
    if (numbering < 0 || numbering >= int(std::size(QuizNumberingTexts)) - 1) return {};
    const char first = QuizNumberingTexts[numbering][0], mark = QuizNumberingTexts[numbering][1];
    if (first == '1') return Format("%zu%c ", answer + 1, mark);
    // The letter is repeated, not counted on like a number: answer 25 is "z", 26 is "aa" and 27 is
    // "bb".
    return CString(answer / 26 + 1, char(first + answer % 26)) + mark + ' ';
}

void AppendLines(CString& text, const CString& lines, const char* gap = "\r\n")
{
    if (!lines.empty()) text += (text.empty() ? "" : gap) + lines;
}

// If an answer has no feedback, or no answer was given, returns the feedback of the question.
CString FeedbackOn(const QuizQuestion& question, const std::vector<QuizResponse>& responses)
{
    // Counts the chosen answers and those among them that have feedback of their own. With two
    // chosen and one of them with feedback, 1 < 2, so the feedback of the question is added too.
    CString chosen;
    size_t count = 0, personal = 0;
    for (size_t i = 0; i < responses.size(); ++i) {
        // This must come before the access to the answer: a typed question without answers has one
        // response, but nothing in its list of answers.
        if (!responses[i].checked) continue;
        const QuizAnswer& answer = question.answers[i];
        for (const CString& lines :
             {AnswerNumber(question.numbering, i) + answer.text, answer.feedback, answer.detail})
            AppendLines(chosen, lines);
        ++count;
        personal += !answer.feedback.empty() || !answer.detail.empty();
    }
    const CString usual = question.showFeedback && (count == 0 || personal < count) ? question.feedback : "";
    // The result must be empty when there is nothing to say. The text of the question alone would
    // make Navigate show a feedback page.
    if (personal == 0 && usual.empty()) return {};
    CString text = question.text;
    AppendLines(text, chosen);
    AppendLines(text, usual);
    return text;
}

} // namespace

QuizPresentationWindow::QuizPresentationWindow()
{
    OnMessage(WM_PAINT, &QuizPresentationWindow::OnPaint);
    OnMessage(WM_PRINTCLIENT, &QuizPresentationWindow::PaintBackground);
    OnMessage(WM_SIZE, &QuizPresentationWindow::LayoutAnswerControls);
    // Fields for typing send the first message. The read-only feedback box, check boxes and radio
    // buttons send the second.
    for (const UINT message : {WM_CTLCOLOREDIT, WM_CTLCOLORSTATIC})
        OnMessage(message, &QuizPresentationWindow::ColorControl);
    // Create numbers the three buttons upwards from PreviousButton, so their IDs must follow each
    // other in the order back, next, commit.
    OnCommandRange(PreviousButton, CommitButton, &QuizPresentationWindow::Navigate);
}

bool QuizPresentationWindow::Create(HWND parent, const CStringArray& captions)
{
    CRect place;
    GetClientRect(parent, &place);
    // The window starts hidden, and ShowQuestion makes it visible. WS_EX_CONTROLPARENT lets the
    // Tab key of the surrounding dialog reach the controls inside.
    if (!CWnd::Create({.style = WS_CHILD | WS_CLIPCHILDREN,
                       .exStyle = WS_EX_CONTROLPARENT,
                       .rect = place,
                       .parent = parent}))
        return false;
    for (int i = 0; i < 3; ++i)
        buttons[i].Create({.className = L"BUTTON",
                           .text = captions[i],
                           .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | WS_GROUP,
                           .parent = *this,
                           .id = PreviousButton + i});
    // The button also serves as "Continue" below the feedback, so its own caption must be kept for
    // later.
    commitCaption = captions[2];
    CreateFeedbackBox("");
    return true;
}

// A text field gets its reading direction when it is created.
void QuizPresentationWindow::CreateFeedbackBox(const CString& feedback)
{
    // The new box is hidden and has neither a place nor a font. BuildAnswerControls must follow to
    // provide these, except in Create, where the first question does it.
    feedbackBox.Destroy();
    feedbackBox.Create(
        {.className = L"EDIT",
         .text = feedback,
         .style = WS_CHILD | WS_TABSTOP | WS_GROUP | WS_BORDER | WS_VSCROLL | ES_MULTILINE | ES_READONLY,
         .exStyle = IsRightToLeft(Wide(feedback)) ? DWORD(WS_EX_RIGHT | WS_EX_RTLREADING) : 0,
         .parent = *this,
         .id = FeedbackBox});
    SkinField(feedbackBox);
}

void QuizPresentationWindow::ShowQuestion(const QuizItem& newItem, bool takeKeyboard)
{
    // An item that is shown again before its commit keeps its page and responses. After a commit,
    // even the same item starts from the beginning.
    if (isCommitted || item != newItem) Begin(newItem);
    const bool wasShown = IsWindowVisible(*this);
    SetWindowPos(*this, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_SHOWWINDOW);
    // If the focus is already inside, it stays where it is, so that a repeated call doesn't take
    // the user out of a text field.
    if (!takeKeyboard || (wasShown && IsChild(*this, GetFocus()))) return;
    TakeKeyboard();
    // Only choices need this protection. In a question with text fields, the space bar must work
    // at once.
    hasJustCome = Question() && Question()->answerType != SimpleAnswer && !answers.empty();
}

void QuizPresentationWindow::Begin(const QuizItem& newItem)
{
    item = newItem;
    index = 0;
    showsFeedback = isCommitted = false;
    responses.clear();
    answers.clear();
    for (const QuizQuestion& question : item.questions) {
        // Each question gets a list, even one of an unknown type, whose list stays empty.
        // Otherwise the responses would no longer have the same indexes as the questions.
        std::vector<QuizResponse>& own = responses.emplace_back();
        const bool typed = question.answerType == SimpleAnswer;
        if (question.answerType < SelectionAnswer || question.answerType > LastQuizAnswerType) continue;
        // Text fields start with the text of their answer, and choices start without a response.
        for (const QuizAnswer& answer : question.answers)
            own.push_back({.text = typed ? answer.text : CString()});
        // A typed question has at least one field. TakeKeyboard relies on it when it takes the
        // first answer.
        if (typed && own.empty()) own.emplace_back();
    }
    BuildAnswerControls();
}

// Enter leads to the next question, and commits after the last one. Without this, Enter and Esc would close
// the surrounding window.
bool QuizPresentationWindow::PreTranslateMessage(MSG& message)
{
    // Mouse clicks are watched only because they end the time in which the space bar is ignored.
    if ((message.message != WM_KEYDOWN && message.message != WM_LBUTTONDOWN) || !IsWindowVisible(*this))
        return false;
    // The viewer has wanted to pause the recording. On a button, this key would skip the question.
    if (message.wParam == VK_SPACE && message.message == WM_KEYDOWN && hasJustCome) return true;
    hasJustCome = false;
    if (message.message != WM_KEYDOWN || (message.wParam != VK_RETURN && message.wParam != VK_ESCAPE))
        return false;
    if (message.wParam == VK_ESCAPE) {
        if (onEscape) onEscape();
        return true;
    }
    // A key held down would otherwise run through all questions and commit them.
    if (HIWORD(message.lParam) & KF_REPEAT) return true;
    // Enter on the back button goes back. Anywhere else it goes on, and a disabled next button
    // means that only the commit is left.
    const bool turnsBack = GetDlgCtrlID(message.hwnd) == PreviousButton;
    Navigate(turnsBack ? PreviousButton : IsWindowEnabled(buttons[1]) ? NextButton : CommitButton);
    return true;
}

void QuizPresentationWindow::Navigate(int button)
{
    // This must come first, since BuildAnswerControls destroys the controls that contain the
    // responses.
    CollectAnswers();
    // While the feedback is shown, this stays empty, so the second press of the button commits.
    const CString feedback = button == CommitButton && !showsFeedback ? Feedback() : "";
    if (button == CommitButton && feedback.empty()) {
        // Set before onCommit runs, so that a call of ShowQuestion from there begins anew.
        isCommitted = true;
        Show(false);
        // A dialog would give the focus back to the hidden button.
        const HWND root = GetAncestor(*this, GA_ROOT), next = GetNextDlgTabItem(root, nullptr, FALSE);
        SetFocus(next ? next : root);
        if (onCommit) onCommit();
        return;
    }
    // From the feedback, the back button keeps the index and so returns to the question shown
    // before it.
    if (button == PreviousButton && index > 0 && !showsFeedback) --index;
    if (button == NextButton && index + 1 < item.questions.size()) ++index;
    showsFeedback = !feedback.empty();
    CreateFeedbackBox(feedback);
    BuildAnswerControls();
    TakeKeyboard();
}

void QuizPresentationWindow::CollectAnswers()
{
    // BuildAnswerControls creates one control per response, so both have the same index. Without
    // controls the loop doesn't run, and Question() may then be null.
    for (size_t i = 0; i < answers.size(); ++i) {
        if (Question()->answerType == SimpleAnswer)
            responses[index][i].text = answers[i]->GetText();
        else
            responses[index][i].checked = answers[i]->Send(BM_GETCHECK) == BST_CHECKED;
    }
}

CString QuizPresentationWindow::Feedback() const
{
    // Covers all questions, not only the current one, with an empty line between them. The general
    // feedback comes first.
    CString text = item.feedbackAfterAll ? item.feedback : "";
    for (size_t i = 0; i < item.questions.size(); ++i)
        AppendLines(text, FeedbackOn(item.questions[i], responses[i]), "\r\n\r\n");
    return text;
}

bool QuizPresentationWindow::IsMirrored() const
{
    // The text of the question decides on the direction for its answers too, so that all of them
    // are aligned alike.
    return Question() && IsRightToLeft(Wide(Question()->text));
}

void QuizPresentationWindow::BuildAnswerControls()
{
    answers.clear();
    const QuizQuestion* const question = Question();
    for (size_t i = 0; question && i < responses[index].size(); ++i) {
        const QuizResponse& response = responses[index][i];
        // Only the first answer starts a group. Thus the arrow keys move among the answers, and
        // choosing one radio button clears the others.
        WndCreate create{.style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | DWORD(i == 0 ? WS_GROUP : 0),
                         .parent = *this,
                         .id = FirstAnswer + int(i)};
        if (question->answerType == SimpleAnswer) {
            create.className = L"EDIT";
            create.text = response.text;
            create.style |= WS_BORDER | ES_MULTILINE | ES_AUTOVSCROLL;
            if (IsMirrored()) create.exStyle = WS_EX_RIGHT | WS_EX_RTLREADING;
            answers.emplace_back(std::make_unique<CWnd>())->Create(create);
            SkinField(*answers.back());
        } else {
            create.className = L"BUTTON";
            create.text = AnswerNumber(question->numbering, i) + LabelText(question->answers[i].text);
            create.style |= BS_MULTILINE |
                            (question->answerType == SelectionAnswer ? BS_AUTORADIOBUTTON : BS_AUTOCHECKBOX);
            if (IsMirrored()) {
                create.style |= BS_RIGHTBUTTON;
                create.text.insert(0, "\u200F"); // The Latin letter before the answer must not make it Latin.
            }
            answers.emplace_back(std::make_unique<FlatButton>())->Create(create);
            // Brings back the choice when the user returns to a question.
            answers.back()->Send(BM_SETCHECK, response.checked);
        }
    }
    feedbackBox.Show(showsFeedback);
    buttons[0].Enable(showsFeedback ? !item.questions.empty() : index > 0);
    buttons[1].Enable(question && index + 1 < item.questions.size());
    buttons[2].SetText(showsFeedback ? "Continue" : commitCaption);
    // Comes last, because the layout measures the texts of the new controls and depends on whether
    // feedback is shown.
    LayoutAnswerControls();
}

// Doesn't set the focus to a radio button, because that would select it.
void QuizPresentationWindow::TakeKeyboard()
{
    const bool typed = Question() && Question()->answerType == SimpleAnswer;
    SetFocus(typed ? HWND(*answers[0]) : HWND(buttons[IsWindowEnabled(buttons[1]) ? 1 : 2]));
}

int QuizPresentationWindow::Sized(int pixels) const
{
    return int(std::lround(Scale(pixels) * zoom));
}

// Limits the width, so that the lines are easy to read on large screens.
CRect QuizPresentationWindow::ContentRect() const
{
    const CRect client = ClientRect();
    // With no zoom and no scaling, a width of 1000 gives margins of (1000 - 640) / 2 = 180. At 600
    // that would be -20, so the fixed margin of 16 applies.
    return client.Shrunk(std::max(Sized(Margin), (client.Width() - Sized(MostWidth)) / 2),
                         std::max(Sized(Margin), (client.Height() - Sized(MostHeight)) / 2));
}

CRect QuizPresentationWindow::QuestionRect() const
{
    CRect rect = ContentRect();
    rect.top += Sized(TitleHeight + Gap);
    // The question may take half of the height, or more if the answers leave it. At a content
    // height of 440, half is (440 - 36) / 2 = 202 and the room for text is 354. Answers of 100 let
    // the question grow to 254; answers of 250 leave it 202, and OnPaint ends a longer text with
    // an ellipsis.
    rect.bottom =
        rect.top + std::min(QuestionHeight(), std::max(rect.Height() / 2, RoomForText() - AnswersHeight()));
    return rect;
}

int QuizPresentationWindow::QuestionHeight() const
{
    if (!Question()) return 0;
    const CClientDC dc(*this);
    const SelectGuard font(dc, letters);
    return dc.DrawText(Question()->text, ContentRect(), Wrapped | DT_CALCRECT);
}

int QuizPresentationWindow::RoomForText() const
{
    // These are the distances that QuestionRect and AnswersRect leave: below the title, between
    // question and answers, and above the buttons. A change there must be made here too.
    return ContentRect().Height() - Sized(TitleHeight + Gap + 2 * Gap + ButtonHeight + Gap);
}

CRect QuizPresentationWindow::AnswersRect() const
{
    const CRect content = ContentRect();
    return CRect(content.left, QuestionRect().bottom + Sized(2 * Gap), content.right,
                 content.bottom - Sized(ButtonHeight + Gap));
}

int QuizPresentationWindow::AnswerHeight(const CWnd& answer, int width) const
{
    if (Question()->answerType == SimpleAnswer) return Sized(4 * RowHeight);
    const CClientDC dc(*this);
    const SelectGuard font(dc, letters);
    return dc.WrappedHeight(answer.GetText(), width - Sized(24)) + Sized(12);
}

int QuizPresentationWindow::AnswersHeight() const
{
    // Measures the answers below each other in the full width, without the columns of the layout.
    // So it doesn't depend on QuestionRect, which calls it.
    const int width = ContentRect().Width();
    int height = 0;
    for (const auto& answer : answers) height += AnswerHeight(*answer, width);
    return height;
}

// Enlarges the text together with the picture below it, as long as the question and all answers fit.
void QuizPresentationWindow::ChooseSize()
{
    constexpr double Largest = 4, Step = 0.25;
    const CSize size = ClientRect().Size();
    // A window of 1066 x 900 allows the factors 2 and 3, of which the smaller one counts. The loop
    // below then goes down in quarters.
    zoom = std::clamp(std::min(double(size.cx) / Scale(PlainWidth), double(size.cy) / Scale(PlainHeight)),
                      1.0, Largest);
    const auto makeLetters = [this] { return MakeFont({}, Sized(96)); };
    CFont chosen = makeLetters();
    // After the swap, the old font lives until the end of this method, when the controls have
    // received the new one. Windows doesn't copy a font for a control.
    std::swap(letters, chosen); // the controls still use the previous font
    while (zoom > 1 && QuestionHeight() + AnswersHeight() > RoomForText()) {
        // The zoom and the font must change together, because the next measurement uses both. At 1
        // the loop ends even if the text doesn't fit, and the layout has to shorten the answers.
        zoom = std::max(1.0, zoom - Step);
        letters = makeLetters();
    }
    for (CWnd& button : buttons) button.Send(WM_SETFONT, WPARAM(HFONT(letters)));
    for (const auto& answer : answers) answer->Send(WM_SETFONT, WPARAM(HFONT(letters)));
    feedbackBox.Send(WM_SETFONT, WPARAM(HFONT(letters)));
}

void QuizPresentationWindow::LayoutAnswerControls()
{
    // WM_SIZE already arrives while the window is being created, before it has any controls.
    if (!feedbackBox.Exists()) return;
    ChooseSize();
    const CRect content = ContentRect();
    const CSize size(Sized(ButtonWidth), Sized(ButtonHeight));
    const int buttonsTop = content.bottom - size.cy,
              lefts[] = {int(content.left), int(content.left + size.cx + Sized(Gap)),
                         int(content.right - size.cx)};
    for (int i = 0; i < 3; ++i) buttons[i].Move(CRect({lefts[i], buttonsTop}, size));
    Invalidate();
    const CRect room = AnswersRect();
    // The feedback takes the place of the question and the answers together.
    if (showsFeedback) feedbackBox.Move(CRect(room.left, QuestionRect().top, room.right, room.bottom));
    // The calculation below needs at least one answer, for the limits of the rows and for the
    // division by them.
    if (answers.empty()) return;

    // If the answers don't fit below each other, they are arranged in columns.
    const int count = int(answers.size()), rows = std::clamp(room.Height() / Sized(RowHeight), 1, count);
    // Seven answers in a room for five rows need (7 + 5 - 1) / 5 = 2 columns, each with half of
    // the width.
    const int width = room.Width() / ((count + rows - 1) / rows);
    std::vector<int> heights;
    for (const auto& answer : answers) heights.push_back(AnswerHeight(*answer, width));
    // Long answers take the room that short ones leave.
    int most = room.Height();
    // Tells whether the column that begins with this answer fits when no answer is higher than the
    // current limit.
    const auto fits = [&](int first) {
        int height = 0;
        for (int i = first; i < std::min(first + rows, count); ++i) height += std::min(heights[i], most);
        return height <= room.Height();
    };
    // Lowers one common limit until every column fits. In a room of 100, heights of 20, 30 and 90
    // bring it down to 50: the short answers keep their height, and the long one gets the rest.
    for (int first = 0; first < count; first += rows)
        while (!fits(first)) --most;
    // In a very small window, answers keep the height of one row and may extend beyond the room.
    most = std::max(Sized(RowHeight), most);
    for (int i = 0, top = 0; i < count; ++i) {
        if (i % rows == 0) top = room.top;
        const int height = std::min(heights[i], most);
        // The columns are filled from top to bottom, so with five rows, answer 6 is the second one
        // in the second column. The height moves on in full, which leaves a small gap below each
        // control.
        answers[i]->Move(CRect({int(room.left) + i / rows * width, top}, {width, height - Scale(2)}));
        top += height;
    }
}

void QuizPresentationWindow::OnPaint()
{
    const SkinLook& look = SkinHost::Get().Look();
    const CPaintDC dc(*this);
    SkinHost::Get().FillDialogBackground(*this, dc);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look.staticTextColor);
    const SelectGuard font(dc, letters);
    if (Question())
        dc.DrawText(Question()->text, QuestionRect(),
                    Wrapped | DT_END_ELLIPSIS | (IsMirrored() ? DT_RIGHT : DT_LEFT));

    CRect title = ContentRect();
    title.bottom = title.top + Sized(TitleHeight);
    dc.FillSolidRect(CRect(title.left, title.bottom - Scale(1), title.right, title.bottom), look.accentColor);
    constexpr UINT line = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS;
    // The index counts from 0, so the second of five questions shows "2 / 5". A single question
    // needs no number.
    if (Question() && item.questions.size() > 1)
        dc.DrawText(Format("%zu / %zu", index + 1, item.questions.size()), title, line | DT_RIGHT);
    // The font is declared before its guard, so that it is deleted only after the guard has taken
    // it out of the device context.
    const CFont large = MakeFont({.points = 12, .weight = FW_BOLD}, Sized(96));
    const SelectGuard titleFont(dc, large);
    // Both sides are narrowed by the same amount, which leaves room for the number and keeps the
    // name in the middle.
    dc.DrawText(item.name, title.Shrunk(Sized(48), 0), line | DT_CENTER);
}

LRESULT QuizPresentationWindow::PaintBackground(WPARAM wParam, LPARAM)
{
    // Controls that let their parent show through can ask for its background with this message, as
    // DrawThemeParentBackground does. It is the same background as in OnPaint, so no edges appear
    // around them.
    SkinHost::Get().FillDialogBackground(*this, CDC(HDC(wParam)));
    return 0;
}

LRESULT QuizPresentationWindow::ColorControl(WPARAM wParam, LPARAM lParam)
{
    return LRESULT(SkinHost::Get().CtlColorTransparent(HDC(wParam), HWND(lParam)));
}
