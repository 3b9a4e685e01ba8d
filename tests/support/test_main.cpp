// The entry of every test program: headless, with a home folder of its own, so that ctest can run them side by side.
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

// fontconfig keeps its caches until the process ends.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig";
}

namespace {

int RunHere() {
    std::string home = (std::filesystem::temp_directory_path() / "brennock-test-XXXXXX").string();
    if (!mkdtemp(home.data())) {
        return 1;
    }
    setenv("PLAT_HOME", home.c_str(), 1);
    setenv("PLAT_HEADLESS", "1", 1);
    const int result = RUN_ALL_TESTS();
    std::error_code ignored;
    std::filesystem::remove_all(home, ignored);
    return result;
}

// The engine's globals are made for one run of the program, so each test gets a process of its own, as under ctest.
int RunEachAlone() {
    const testing::UnitTest& program = *testing::UnitTest::GetInstance();
    int count = 0;
    std::string failed;
    for (int i = 0; i < program.total_test_suite_count(); ++i) {
        const testing::TestSuite& suite = *program.GetTestSuite(i);
        for (int j = 0; j < suite.total_test_count(); ++j, ++count) {
            const std::string name = std::string(suite.name()) + '.' + suite.GetTestInfo(j)->name();
            const pid_t child = fork();
            if (child == 0) {
                GTEST_FLAG_SET(filter, name);
                return RunHere();
            }
            int status = 1;
            waitpid(child, &status, 0);
            failed += status == 0 ? "" : "\n  " + name;
        }
    }
    std::printf("%d tests ran, each alone. %s%s\n", count,
                failed.empty() ? "All passed." : "These failed:", failed.c_str());
    return failed.empty() ? 0 : 1;
}

}  // namespace

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    const bool isWholeProgram = GTEST_FLAG_GET(filter) == "*" && !GTEST_FLAG_GET(list_tests);
    return isWholeProgram ? RunEachAlone() : RunHere();
}
