#pragma once
#include "engine/data/Fields.h"
#include "game/online/records/AssetType.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

// A car, as the backend describes it to the menus and the garage.
//
// The parts of a car have numbers, and 0 means that the car doesn't have the part. Colours are texts such as "#FF6B2C" or "blue". "NONE"
// stands for no colour.
namespace zento {

// The relation between the player and a car.
enum class CarTypeEnum : int {
    Default = 0,          // the player owns the car
    OnLoan = 1,           // the player can drive the car for some days
    RentedOut = 2,        // the player owns the car, and another player drives it
    RentedIn = 3,         // the player drives the car of another player
    ListedForSale = 4,    // the player owns the car and offers it on the marketplace
    ListedForRent = 5,    // the player owns the car and offers it for rent
    SoldOut = 6,          // the car is no longer for sale
    IsLocked = 7,         // the player can buy the car
    GuestUserFreeCar = 8, // guests get the car when they verify an e-mail address
    IsSpinCar = 9,        // the player can win the car at the spin wheel
};

// The places on a car for accessories, such as the roof. The names belong to the backend.
enum class Car_Accessory_Or_Weapon_Categories : int { None = 0, c1 = 1, c2 = 2, c3 = 3, c4 = 4, c5 = 5 };
std::span<const engine::EnumName> NamesOf(Car_Accessory_Or_Weapon_Categories);

// ---- looks ----

struct NumberPlate {
    std::string num_Value;       // text on the plate
    int ut_value = 0;            // ZC that the player pays for another text
    std::string changeNumBtnTxt; // text of the button for changing the plate
    std::string changeStatus;    // "Y": the button is visible
    void Describe(engine::Fields& fields);
};

// A paint that changes its colour all the time.
struct Dynamic_CarBodyColor {
    std::vector<std::string> colors; // shown one after another; the first one follows the last one
    int colorStayTime = 0;           // seconds for which each colour stays
    int colorTransistionDelay = 0;   // seconds of the change to the next colour
    void Describe(engine::Fields& fields);
};

struct CarBody {
    // How the car is painted. "COLORED" uses `bodyColor`, "DYNAMIC" uses `dynamic`, and "NONE" uses the picture with the number `decalID`.
    // "INVISIBLE" is for the car with CarDetails::invisibility.
    std::string colorStatus;
    std::string bodyColor;
    Dynamic_CarBodyColor dynamic;
    int decalID = 0;
    int surfaceID = 0; // 0: matte; otherwise glossy
    void Describe(engine::Fields& fields);
};

struct WheelRim {
    std::string rimColor;
    int rimID = 0;              // number of the rim's model
    int rimSurfaceID = 0;       // 0: matte; 1: glossy
    std::string rimLiningColor; // colour of the strip around the rim; "NONE" if there is none
    void Describe(engine::Fields& fields);
};

// ---- loans, and cars that are rented out ----

struct CarMyStats {
    int totalRaces = 0;
    int winRatio = 0; // percent
    void Describe(engine::Fields& fields);
};

// A bar in the chart of the car's earnings in the last days.
struct CarEarnings {
    std::string xValue;   // label of the day
    int yValue = 0;       // height of the bar in percent
    int displayValue = 0; // earnings on that day
    void Describe(engine::Fields& fields);
};

// The offer to keep a loaned car for longer.
struct StatsActionExtends {
    int ut = 0;   // price in ZC
    int days = 0; // additional days
    void Describe(engine::Fields& fields);
};

// The button for a loaned car.
struct StatsAction {
    int type = 0;        // 1: the player can keep the car for good; 2: the player can extend the loan; 3: the button is disabled
    std::string btn_txt; // text of the button
    StatsActionExtends extend;
    void Describe(engine::Fields& fields);
};

struct CarStats {
    int progressValue = 0;          // ZC that the player has earned with the loaned car
    std::string progreesDisplayVal; // the same as text, such as "1200 / 30000 ZC"
    int progressMaxVal = 0;         // ZC that the player has to earn in order to keep the car
    std::string inDays;             // "Y": `remainingtime` is in days; otherwise it is in seconds
    int remainingtime = 0;          // time until the end of the loan or rent
    std::string name;               // the other player: the driver or the owner of the car
    int totalEarnings = 0;          // earnings of the car
    std::string myEarnings;         // the player's share of these earnings
    CarMyStats myStats;
    std::vector<CarEarnings> carEarnings;
    StatsAction carStatsAction;
    void Describe(engine::Fields& fields);
};

// ---- performance, as the garage shows it; `Attr` contains the values for the physics ----

struct AttributesValues {
    int percentage = 0;        // filled part of the bar
    std::string value;         // the value as text
    std::string improvedValue; // improvement since the car was new, as text; empty if there is none
    float gameValue = 0;       // not used
    float min_percentage = 0;  // mark on the bar: the value when the car was new
    float max_percentage = 0;  // mark on the bar: the best value that the car can reach
    void Describe(engine::Fields& fields);
};
struct AttributesVisValues {
    AttributesValues vis;
    void Describe(engine::Fields& fields);
};
struct CarAttributes {
    AttributesVisValues top_speedData, acceleration_Data, handling_Data, brake_Data;
    int weight = 0; // kg
    void Describe(engine::Fields& fields);
};

struct AIPercentage {
    int percentage = 0;
    void Describe(engine::Fields& fields);
};
// The skills of the car's AI chip. They grow with each race and are only shown in the garage.
struct CarAIMode {
    AIPercentage obstacle_aware_acceleration, optimal_steer_tracking, drift_control, r_p_monitering, a_c_management;
    void Describe(engine::Fields& fields);
};

// ---- level, damage and upgrades ----

// The level of the car. To raise it, the player needs blueprint cards of this car model, and pays.
struct CarXp {
    int c_lvl = 0;       // level
    int percentage = 0;  // share of the needed cards that the player has
    int min_bp = 0;      // cards that the player has
    int cur_bp = 0;      // same as `min_bp`
    int max_bp = 0;      // cards needed for the next level
    int zc = 0;          // price of the next level in ZC, or in QP for a tradable car
    std::string c_s_btn; // "Y": the next level can be bought now
    void Describe(engine::Fields& fields);
};

struct RepairSystem {
    int v = 0;           // damage in percent
    int ut = 0;          // price of the repair in ZC
    std::string c_s_btn; // "Y": the part can be repaired now
    void Describe(engine::Fields& fields);
};
struct CarRepair {
    RepairSystem tyre_repair, body_repair;
    void Describe(engine::Fields& fields);
};

struct UpgradePercentage {
    int current = 0;      // race points that the player has given to this upgrade
    int maximum = 0;      // maximum number of race points
    float percentage = 0; // filled part of the bar
    void Describe(engine::Fields& fields);
};
struct CarUpgrade {
    int race_point = 0; // race points that the player can still distribute among the upgrades
    UpgradePercentage body_durabality, luck_factor, ai_chip, tyre_durabality;
    void Describe(engine::Fields& fields);
};

// The charge of the battery. Each race uses up one charge. Only a charged car can win blueprint cards.
struct BatteryCharge {
    int max_chrg = 0;    // charges of a full battery
    int cur_chrg = 0;    // charges left
    int charge_time = 0; // seconds until the battery gains one charge; 0 if it is full
    void Describe(engine::Fields& fields);
};

struct UpgradeStats {
    int id = 0; // number of the model; 0 if the car doesn't have these lights
    std::string color;
    void Describe(engine::Fields& fields);
};
// Lights and effects that a car gets at higher levels.
struct UpgrVisualization {
    UpgradeStats ug; // light below the car
    int trails = 0;  // 1: the car leaves trails of light
    UpgradeStats rim_lights, led;
    void Describe(engine::Fields& fields);
};

struct CarDetails {
    std::string unit_id; // identifies the car in requests to the backend
    CarTypeEnum unit_status{};
    AssetType tradeable_type{};
    std::string car_name;
    std::string b_car_name; // not used
    std::string rarity;     // text, such as "Common"
    int car_ZC_price = 0;   // price in ZC, or in QP for a tradable car
    int car_LI_price = 0;
    std::string is_iap, product_id; // not used
    std::string buy_toast;          // description of the car
    std::string carCatergory;       // name of the category that the model belongs to
    int carCatID = 0;               // not used
    int baseCarID = 0;              // number of the car model; the content keys of its parts contain it
    NumberPlate n_plate;
    CarBody body;
    WheelRim rim;
    int sideSkirt = 0, spoiler = 0, roofRail = 0;
    std::string brakePadColor;
    int addLight = 0;                                    // additional headlights
    int frontShield = 0, backShield = 0, sideShield = 0; // armour
    int flames = 0;                                      // 1: the car can show flames
    int invisibility = 0;                                // 1: the car can become invisible
    int car_status = 0;                                  // not used
    CarStats stats;
    CarAttributes attr;
    CarAIMode ai;
    CarRepair repair;
    CarXp level;
    CarUpgrade upgr;
    BatteryCharge charge;
    std::optional<UpgrVisualization> upgr_visualization;
    std::string purchase_date, in_lock;                     // not used
    std::map<Car_Accessory_Or_Weapon_Categories, int> accr; // number of the mounted accessory, by its category
    int wp_id = 0;                                          // number of the mounted weapon
    void Describe(engine::Fields& fields);
};

} // namespace zento
