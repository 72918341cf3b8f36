#include <gtest/gtest.h>

#include <cstdlib>

// Scripted clients race each other; what failed stands in the output.
TEST(RaceServerTest, RacesOverLinesThatBreak) { EXPECT_EQ(std::system("node --test tests/backend/*.test.mjs 2>&1"), 0); }
