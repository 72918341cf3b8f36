/*
 * Fills the records of the online services from JSON, both correct and malformed, and checks what
 * they hold afterwards. The result of ReadRecord tells whether the JSON fitted the record, and
 * WriteRecord turns a record back into JSON. That round trip lets one template test dozens of
 * record types without naming their members. The common rule is that a value of a wrong type may
 * cost its own member, but not the rest of the record.
 */
#include "game/Game.h"
#include "game/online/records/AdRecords.h"
#include "game/online/records/GarageRecords.h"
#include "game/online/records/LoginRecords.h"
#include "game/online/records/ProfileDetails.h"
#include "game/online/records/ProfileRecords.h"
#include "game/online/records/RaceCarRecords.h"
#include "game/online/records/RaceModeRecords.h"
#include "game/online/records/RewardRecords.h"
#include "game/online/records/SettingsRecords.h"
#include "game/online/records/TournamentRecords.h"
#include "tests/support/TestWorld.h"

namespace zento {

using RecordsTest = TestWorld;

// The cars of a race are sent as Car_Details. The builder of the cars needs CarDetails.
TEST_F(RecordsTest, CarDetailsCanBeReadFromARaceCar) {
    const char* json = R"({
        "unit_id": "u1",
        "car_type": 2,
        "b_car_id": 3,
        "n_plate": {"v": "ZEN 1"},
        "body": {"c_stat": "DYNAMIC", "dynamic": {"c": ["#FF0000", "blue"], "cst": 2, "ctd": 1}, "surf": 1},
        "rim": {"sty": 4, "lin": "NONE"},
        "spoil": 2,
        "side_shield": 1,
        "invisibility": 1,
        "accr": {"2": 7},
        "wp_id": 5,
        "attr": {"t_s": {"phy": {"cur_t_s": 200}}}
    })";
    Car_Details raceCar;
    ReadRecord(ParseJson(json).value, raceCar, "race");
    EXPECT_EQ(raceCar.attr.t_s.phy.cur_t_s, 200);

    // CarDetails is read from what Car_Details writes, not from the JSON above. A member that the
    // first record lost or wrote under a different key would be missing here.
    Value raceCarJson = WriteRecord(raceCar);
    raceCarJson.Remove("attr"); // this member has different types in the two records
    CarDetails car;
    EXPECT_TRUE(ReadRecord(raceCarJson, car, "car"));
    EXPECT_EQ(car.baseCarID, 3);
    EXPECT_EQ(car.tradeable_type, AssetType::TradableCars);
    EXPECT_EQ(car.n_plate.num_Value, "ZEN 1");
    EXPECT_EQ(car.body.dynamic.colors.size(), 2u);
    EXPECT_EQ(car.rim.rimID, 4);
    EXPECT_EQ(car.accr[Car_Accessory_Or_Weapon_Categories::c2], 7);
    EXPECT_EQ(car.wp_id, 5);
    EXPECT_FALSE(car.upgr_visualization);
}

TEST_F(RecordsTest, ProfileShortensLongNicknamesAndFormatsBalances) {
    ProfileDetails profile;
    // The nickname has 20 characters and is cut to 15. Each umlaut takes two bytes in UTF-8, so
    // those 15 characters are 18 bytes. A cut after 15 bytes would leave only 12 characters.
    ReadRecord(ParseJson(R"({"nickname": "ÄÖÜ45678901234567890", "pic_url": "p1", "ut_balance": 9})").value, profile, "profile");
    EXPECT_EQ(profile.nickname(), "ÄÖÜ456789012345");
    EXPECT_EQ(profile.profilePicKey, "p1");
    EXPECT_EQ(profile.ut_balance, 0); // not read from this record; UpdatePlayerUt sets the balance
    profile.UpdatePlayerUt(12.5f);
    EXPECT_EQ(profile.zc_balance_display, "12.5 ZC");
}

// Starts from a default record, so a member that the JSON lacks is written with its default value.
template <class Record> static Value ReadAndWrite(const Value& json) {
    Record record;
    FieldReader("test").Read(json, record);
    return WriteRecord(record);
}

// Replaces each member of a record in turn with values of a wrong type. All other members must still be read correctly.
template <class Record> static void ReadWithInvalidMembers() {
    // These containers are of the right kind for some members, but their contents are wrong. The
    // keys "1" and "odd" cover maps with numeric keys: one can be read as a number, the other
    // can't.
    const Value invalidList = Value::List{nullptr, 5, Value::MakeObject(), Value::MakeList()};
    const Value invalidObject = Value::Members{{"1", nullptr}, {"odd", 7}};
    // A default record supplies the names and the valid values, so members that are added to a
    // record later are tested without a change here. Members that WriteRecord omits from a default
    // record aren't replaced.
    const Value validJson = WriteRecord(Record());
    for (const Value& invalidValue : {Value(), Value(true), Value(-1e300), Value("odd"), Value(""), invalidList, invalidObject}) {
        ReadAndWrite<Record>(invalidValue); // must not crash
        for (const Value::Member& invalidMember : validJson.Entries()) {
            SCOPED_TRACE(Join(typeid(Record).name(), ": \"", invalidMember.key, "\" is ", WriteJson(invalidValue)));
            // Each round starts from a fresh copy, so only one known member is wrong at a time.
            Value json = validJson;
            json.Set(invalidMember.key, invalidValue);
            json.Set("unknown member", invalidValue);
            const Value result = ReadAndWrite<Record>(json);
            for (const Value::Member& member : validJson.Entries()) {
                // The replaced member may now hold a converted or a default value, so it isn't
                // compared.
                if (member.key == invalidMember.key) continue;
                EXPECT_TRUE(result[member.key] == member.value) << "\"" << member.key << "\" has changed";
            }
        }
    }
}
template <class... Records> static void ReadAllWithInvalidMembers() { (ReadWithInvalidMembers<Records>(), ...); }

TEST_F(RecordsTest, InvalidMemberOfARecordDoesNotAffectItsOtherMembers) {
    ReadAllWithInvalidMembers<ProfileDetails, FreeCoinsReward, AlertsData, StaticApiDataVersion, UTour, OTPVerifiedData, OwnedUnitIDs, Stats, Owned, CLeague,
                              Season, RaceHistory, MyWinnings, SettingApiContent, CommunityApiContent, HelpApiContent, DailyRewards, SpinWheelData, Mission,
                              Achievements, InboxList, Shop, LeaderBoardData, CarDetails, Car_Details, RaceModesEvent, PrivateRace, PowerupCount,
                              TournamentsInfoData, TournamentInfoData, OwnedUnits, CarUpgradeResult, AddOns, AdsSettings, AdsData, FlyingObjectAds_Data,
                              CrateData, StoryModeChapterData>();
}

TEST_F(RecordsTest, NestedRecordsAreReadInSpiteOfWrongTypes) {
    const char* json = R"({
        "winners": [{"p": "1", "n": 7, "extra": {}}, null, {"p": [2], "n": "Bo"}],
        "lb": {"type": "2", "i_d": 9, "sponsors": {"names": ["a", 1]}},
        "current_player": null,
        "position_list": "none"
    })";
    LeaderBoardData leaderboard;
    // Simple values are converted: the position "1" becomes a number and the name 7 becomes text.
    // The null entry keeps its place in the list, which is why Bo is at index 2.
    EXPECT_FALSE(ReadRecord(ParseJson(json).value, leaderboard, "get_leaderboard"));
    ASSERT_EQ(leaderboard.winnersList.size(), 3u);
    EXPECT_EQ(leaderboard.winnersList[0].position, 1);
    EXPECT_EQ(leaderboard.winnersList[0].name, "7");
    EXPECT_EQ(leaderboard.winnersList[2].name, "Bo");
    EXPECT_EQ(leaderboard.lb.lb_Id, "9");
    EXPECT_EQ(leaderboard.lb.sponsors.names, (std::vector<std::string>{"a", "1"}));
    // The whole reply yields a single complaint, not one for each member.
    EXPECT_EQ(complaints.size(), 1u);
}

TEST_F(RecordsTest, OptionalRecordIsOnlySetIfItIsInTheReply) {
    CrateData crate;
    // A record that the reply lacks stays unset instead of getting default values, so users must
    // check it before they access it.
    EXPECT_TRUE(ReadRecord(ParseJson(R"({"powerup": {"reward_value": "2"}, "blueprint_data": [{"i": 3}]})").value, crate, "crate_data"));
    EXPECT_EQ(crate.powerup->reward_value, "2");
    EXPECT_FALSE(crate.resource_data);
}

} // namespace zento
