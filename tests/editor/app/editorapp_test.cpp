/*
 * Asks a question in a running editor and answers it with the box's first button.
 */
#include "tests/editor/testeditor.h"

#include <gtest/gtest.h>

#include "editor/app/resource.h"
#include "editor/resource.h"
#include "tests/support/message.h"

TEST(EditorApp, ShowsMessagesInItsOwnBox)
{
    const TestEditor editor;
    AnswerQuestion(IDS_DELETE_SELECTED, IDC_MESSAGE_FIRST, "editor-message");
}
