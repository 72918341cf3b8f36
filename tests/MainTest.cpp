#include <gtest/gtest.h>

#include <cstdio>

int main(int argumentCount, char** arguments) {
    testing::InitGoogleTest(&argumentCount, arguments);
    const int result = RUN_ALL_TESTS();
    // GoogleTest reports success if the name given to `./test` matches no test.
    if (testing::UnitTest::GetInstance()->test_to_run_count() == 0) {
        std::fputs("No test has such a name.\n", stderr);
        return 1;
    }
    return result;
}
