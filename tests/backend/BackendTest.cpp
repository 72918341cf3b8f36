#include <gtest/gtest.h>

#include <cstdlib>

// Runs the tests in tests/backend/*.test.mjs. Their names are in the output.
TEST(BackendTest, AllTestsOfTheBackendPass) { EXPECT_EQ(std::system("node --test tests/backend/*.test.mjs 2>&1"), 0); }
