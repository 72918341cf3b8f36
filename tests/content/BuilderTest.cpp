#include <gtest/gtest.h>

#include <cstdlib>

// Runs the tests of the content builder. Their names are in the output.
TEST(BuilderTest, BuilderReportsVisibleFaults) { EXPECT_EQ(std::system("node --test tests/content/*.test.mjs 2>&1"), 0); }
