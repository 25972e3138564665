/*
 * Prepares GoogleTest, starts the result log and returns the tests' status.
 */
#include <gtest/gtest.h>

#include "tests/support/resultlog.h"

int main(int count, char** arguments)
{
    testing::InitGoogleTest(&count, arguments);
    StartResultLog();
    return RUN_ALL_TESTS();
}
