#include <gtest/gtest.h>

#include <cstdio>

int main(int argumentCount, char** arguments) {
    testing::InitGoogleTest(&argumentCount, arguments);
    const int result = RUN_ALL_TESTS();
    if (testing::UnitTest::GetInstance()->test_to_run_count() > 0) return result;
    std::fputs("No test has such a name.\n", stderr);
    return 1;
}
