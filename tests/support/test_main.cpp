// The entry of every test program: headless, with a home folder of its own, so that ctest can run them side by side.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

// fontconfig keeps its caches until the process ends.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig";
}

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);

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
