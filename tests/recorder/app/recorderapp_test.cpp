#include "tests/recorder/testrecorder.h"

#include <gtest/gtest.h>

#include "recorder/app/resource.h"
#include "recorder/resource.h"
#include "tests/support/message.h"

TEST(RecorderApp, ShowsMessagesInItsOwnBox)
{
    const TestRecorder recorder;
    AnswerQuestion(IDS_CANCEL_PROGRESS, IDC_MESSAGE_FIRST, "recorder-message");
}
