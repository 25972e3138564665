/*
 * Writes one line to a results file for each event of a GoogleTest run: the planned number of
 * tests, the beginning and result of each test, and the end of the program. StartResultLog adds
 * the listener if RESULTS_FILE is set, and must be called before the tests run. A test with a
 * "began" line but no result was running when the process ended.
 */
#include "tests/support/resultlog.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

namespace {

class ResultLog : public testing::EmptyTestEventListener
{
public:
    explicit ResultLog(const char* path) : file(std::fopen(path, "w")) {}
    ~ResultLog() override
    {
        if (file) std::fclose(file);
    }

    void OnTestProgramStart(const testing::UnitTest& program) override
    {
        Write("planned", std::to_string(program.test_to_run_count()));
    }
    void OnTestStart(const testing::TestInfo& test) override { Write("began", NameOf(test)); }
    void OnTestEnd(const testing::TestInfo& test) override
    {
        const testing::TestResult& result = *test.result();
        // Failed is asked first, so a test that fails and then skips the rest counts as failed.
        Write(result.Failed() ? "failed" : result.Skipped() ? "skipped" : "passed", NameOf(test));
    }

    void OnTestProgramEnd(const testing::UnitTest&) override { Write("complete", ""); }

private:
    static std::string NameOf(const testing::TestInfo& test)
    {
        return std::string(test.test_suite_name()) + "." + test.name();
    }
    void Write(const char* what, const std::string& value)
    {
        // If the file couldn't be opened, the tests run without a log.
        if (!file) return;
        std::fprintf(file, "%s %s\n", what, value.c_str());
        // Lines still in the buffer would be lost in a crash.
        std::fflush(file);
    }

    FILE* const file;
};

} // namespace

void StartResultLog()
{
    const char* const path = std::getenv("RESULTS_FILE");
    if (!path) return;
    // The list of listeners owns the object and deletes it, which closes the file.
    testing::UnitTest::GetInstance()->listeners().Append(new ResultLog(path));
    // Some tests start their own program again, and that process must not write to the file.
#ifdef _WIN32
    _putenv("RESULTS_FILE=");
#else
    unsetenv("RESULTS_FILE");
#endif
}
