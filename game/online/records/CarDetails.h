#pragma once
#include "engine/data/Fields.h"
#include "game/online/records/AssetType.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

// One car as the backend describes it. Styles are numbers with 0 for none; colours are "#RRGGBB" or names, and "NONE"
// where there may be none.
namespace zento {

enum class CarTypeEnum : int {
    Default = 0, // owned
    OnLoan = 1,
    RentedOut = 2,
    RentedIn = 3,
    ListedForSale = 4,
    ListedForRent = 5,
    SoldOut = 6,
    IsLocked = 7,
    GuestUserFreeCar = 8,
    IsSpinCar = 9,
};

enum class Car_Accessory_Or_Weapon_Categories : int { None = 0, c1 = 1, c2 = 2, c3 = 3, c4 = 4, c5 = 5 };
std::span<const engine::EnumName> NamesOf(Car_Accessory_Or_Weapon_Categories);

struct NumberPlate {
    std::string num_Value; // the text on it
    int ut_value = 0;      // ZC for another one
    std::string changeNumBtnTxt, changeStatus;
    void Describe(engine::Fields& fields);
};

struct Dynamic_CarBodyColor {
    std::vector<std::string> colors;                  // one after another, without end
    int colorStayTime = 0, colorTransistionDelay = 0; // seconds
    void Describe(engine::Fields& fields);
};

struct CarBody {
    std::string colorStatus; // "NONE": the decal is the paint; "COLORED", "DYNAMIC", "INVISIBLE"
    std::string bodyColor;
    Dynamic_CarBodyColor dynamic;
    int decalID = 0;
    int surfaceID = 0; // 0 matte, else glossy
    void Describe(engine::Fields& fields);
};

struct WheelRim {
    std::string rimColor;
    int rimID = 0;
    int rimSurfaceID = 0; // 1 glossy, 0 matte
    std::string rimLiningColor;
    void Describe(engine::Fields& fields);
};

struct CarMyStats {
    int totalRaces = 0, winRatio = 0;
    void Describe(engine::Fields& fields);
};
struct CarEarnings {
    std::string xValue;
    int yValue = 0; // percent
    int displayValue = 0;
    void Describe(engine::Fields& fields);
};
struct StatsActionExtends {
    int ut = 0; // ZC
    int days = 0;
    void Describe(engine::Fields& fields);
};
struct StatsAction {
    int type = 0;
    std::string btn_txt;
    StatsActionExtends extend;
    void Describe(engine::Fields& fields);
};
struct CarStats {
    int progressValue = 0;
    std::string progreesDisplayVal;
    int progressMaxVal = 0; // the loaned car can be owned from here on
    std::string inDays;     // "Y": the remaining time is in days, else in seconds
    int remainingtime = 0;
    std::string name; // of the other party
    int totalEarnings = 0;
    std::string myEarnings;
    CarMyStats myStats;
    std::vector<CarEarnings> carEarnings;
    StatsAction carStatsAction;
    void Describe(engine::Fields& fields);
};

struct AttributesValues {
    int percentage = 0;
    std::string value, improvedValue;
    float gameValue = 0, min_percentage = 0, max_percentage = 0;
    void Describe(engine::Fields& fields);
};
struct AttributesVisValues {
    AttributesValues vis;
    void Describe(engine::Fields& fields);
};
struct CarAttributes {
    AttributesVisValues top_speedData, acceleration_Data, handling_Data, brake_Data;
    int weight = 0;
    void Describe(engine::Fields& fields);
};

struct AIPercentage {
    int percentage = 0;
    void Describe(engine::Fields& fields);
};
struct CarAIMode {
    AIPercentage obstacle_aware_acceleration, optimal_steer_tracking, drift_control, r_p_monitering, a_c_management;
    void Describe(engine::Fields& fields);
};

struct CarXp {
    int c_lvl = 0;
    int percentage = 0; // to the next level
    int min_bp = 0, cur_bp = 0, max_bp = 0;
    int zc = 0; // price of the next level: ZC, or QP for a tradable car
    std::string c_s_btn;
    void Describe(engine::Fields& fields);
};

struct RepairSystem {
    int v = 0;  // damage, percent
    int ut = 0; // ZC
    std::string c_s_btn;
    void Describe(engine::Fields& fields);
};
struct CarRepair {
    RepairSystem tyre_repair, body_repair;
    void Describe(engine::Fields& fields);
};

struct UpgradePercentage {
    int current = 0, maximum = 0;
    float percentage = 0;
    void Describe(engine::Fields& fields);
};
struct CarUpgrade {
    int race_point = 0; // free to give to the others
    UpgradePercentage body_durabality, luck_factor, ai_chip, tyre_durabality;
    void Describe(engine::Fields& fields);
};

struct BatteryCharge {
    int max_chrg = 0, cur_chrg = 0;
    int charge_time = 0; // seconds to the next step
    void Describe(engine::Fields& fields);
};

struct UpgradeStats {
    int id = 0; // above 0: there, in this variant
    std::string color;
    void Describe(engine::Fields& fields);
};
struct UpgrVisualization {
    UpgradeStats ug; // underglow
    int trails = 0;  // above 0: on
    UpgradeStats rim_lights, led;
    void Describe(engine::Fields& fields);
};

struct CarDetails {
    std::string unit_id;
    CarTypeEnum unit_status{};
    AssetType tradeable_type{};
    std::string car_name, b_car_name, rarity;
    int car_ZC_price = 0, car_LI_price = 0;
    std::string is_iap, product_id, buy_toast;
    std::string carCatergory;
    int carCatID = 0;
    int baseCarID = 0; // the model; its content keys are made of it
    NumberPlate n_plate;
    CarBody body;
    WheelRim rim;
    int sideSkirt = 0, spoiler = 0, roofRail = 0;
    std::string brakePadColor;
    int addLight = 0;
    int frontShield = 0, backShield = 0, sideShield = 0;
    int flames = 0;       // 1 or more: has them
    int invisibility = 0; // 1: the ghost car
    int car_status = 0;
    CarStats stats;
    CarAttributes attr;
    CarAIMode ai;
    CarRepair repair;
    CarXp level;
    CarUpgrade upgr;
    BatteryCharge charge;
    std::optional<UpgrVisualization> upgr_visualization;
    std::string purchase_date, in_lock;
    std::map<Car_Accessory_Or_Weapon_Categories, int> accr; // what is mounted, by category
    int wp_id = 0;                                          // weapon
    void Describe(engine::Fields& fields);
};

} // namespace zento
