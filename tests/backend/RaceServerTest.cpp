#include <gtest/gtest.h>

#include <cstdlib>

// Runs the backend's tests, in which simulated clients race each other. The output shows which of them have failed.
TEST(RaceServerTest, RacesOverLinesThatBreak) { EXPECT_EQ(std::system("node --test tests/backend/*.test.mjs 2>&1"), 0); }
