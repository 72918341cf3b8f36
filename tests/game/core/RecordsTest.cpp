/*
 * Tests how records are read from JSON and what they derive from it. A race car is read into one
 * type, written again and read into another, so the two types have to agree on keys and formats. A
 * profile is read to check its shortened name and its balance.
 */
#include "game/Game.h"
#include "game/online/records/ProfileDetails.h"
#include "game/online/records/RaceCarRecords.h"
#include "tests/support/TestWorld.h"

namespace zento {

using RecordsTest = TestWorld;

TEST_F(RecordsTest, RaceCarReadsAsCar) {
    const char* json = R"({"unit_id": "u1", "car_type": 2, "b_car_id": 3, "n_plate": {"v": "ZEN 1"}, "body": {"c_stat": "DYNAMIC",
        "dynamic": {"c": ["#FF0000", "blue"], "cst": 2, "ctd": 1}, "surf": 1}, "rim": {"sty": 4, "lin": "NONE"}, "spoil": 2,
        "side_shield": 1, "invisibility": 1, "accr": {"2": 7}, "wp_id": 5, "attr": {"t_s": {"phy": {"cur_t_s": 200}}}})";
    Car_Details raceCar;
    ReadRecord(ParseJson(json).value, raceCar, "race");
    EXPECT_EQ(raceCar.attr.t_s.phy.cur_t_s, 200);
    CarDetails car;
    Value written = WriteRecord(raceCar);
    written.Remove("attr"); // the builder drops it: it has another shape here
    EXPECT_TRUE(ReadRecord(written, car, "car"));
    EXPECT_EQ(car.baseCarID, 3);
    EXPECT_EQ(car.tradeable_type, AssetType::TradableCars);
    EXPECT_EQ(car.n_plate.num_Value, "ZEN 1");
    EXPECT_EQ(car.body.dynamic.colors.size(), 2u);
    EXPECT_EQ(car.rim.rimID, 4);
    // The JSON key "2" has to be turned into the enum value c2.
    EXPECT_EQ(car.accr[Car_Accessory_Or_Weapon_Categories::c2], 7);
    EXPECT_EQ(car.wp_id, 5);
    EXPECT_FALSE(car.upgr_visualization);
}

TEST_F(RecordsTest, ProfileCutsNamesAndShowsBalances) {
    ProfileDetails profile;
    ReadRecord(ParseJson(R"({"nickname": "ÄÖÜ45678901234567890", "pic_url": "p1", "ut_balance": 9})").value, profile, "profile");
    // The name is cut from 20 to 15 characters. Characters count, not bytes: 15 bytes would hold
    // the three umlauts and just nine digits.
    EXPECT_EQ(profile.nickname(), "ÄÖÜ456789012345");
    EXPECT_EQ(profile.profilePicKey, "p1");
    // The 9 in the JSON must not be taken over as the balance.
    EXPECT_EQ(profile.ut_balance, 0);
    profile.UpdatePlayerUt(12.5f);
    EXPECT_EQ(profile.zc_balance_display, "12.5 ZC");
}

} // namespace zento
