#pragma once
#include "game/online/records/CarDetails.h"

namespace zento {

// Values for the physics of a car. Names with "cur" are the current values, which CarControl uses. Names with "max" are the values without
// damage, which cars have in the story mode. Names with "min" aren't used.
struct Phy {
    float min_rpm = 0, max_rpm = 0, cur_rpm = 0;              // speed of the wheels at full throttle, in revolutions per minute
    float min_t_s = 0, max_t_s = 0, cur_t_s = 0;              // top speed as players see it, in km/h
    double min_accl = 0, max_accl = 0, cur_accl = 0;          // motor torque in the first gear, in 1,000 Nm
    float min_s = 0, max_s = 0, cur_s = 0;                    // stiffness of the tyres' friction curve
    double min_n_d_fev = 0, max_n_d_fev = 0, cur_n_d_fev = 0; // maximum grip of the front tyres while the car isn't drifting
    double min_d_fev = 0, max_d_fev = 0, cur_d_fev = 0;       // maximum grip of the front tyres while the car is drifting
    float min_b_p = 0, max_b_p = 0, cur_b_p = 0;              // brake torque in Nm
    void Describe(engine::Fields& fields);
};
struct TS {
    Phy phy;
    void Describe(engine::Fields& fields) { fields("phy", phy); }
};
struct A {
    Phy phy;
    void Describe(engine::Fields& fields) { fields("phy", phy); }
};
struct H {
    Phy phy;
    void Describe(engine::Fields& fields) { fields("phy", phy); }
};
struct B {
    Phy phy;
    void Describe(engine::Fields& fields) { fields("phy", phy); }
};
// How a car drives. Each part only uses some of the values in `Phy`.
struct Attr {
    TS t_s; // top speed
    A a;    // acceleration
    H h;    // handling
    B b;    // brakes
    void Describe(engine::Fields& fields) { fields("t_s", t_s)("a", a)("h", h)("b", b); }
};

// The next four records have the same fields as NumberPlate, Dynamic_CarBodyColor, CarBody and WheelRim. See there for comments.
struct NPlate {
    std::string v, btn_txt, cs;
    void Describe(engine::Fields& fields) { fields("v", v)("btn_txt", btn_txt)("cs", cs); }
};
struct Dynamic {
    std::vector<std::string> c;
    int cst = 0, ctd = 0;
    void Describe(engine::Fields& fields) { fields("c", c)("cst", cst)("ctd", ctd); }
};
struct Body {
    std::string c_stat, c;
    std::optional<Dynamic> dynamic;
    int decal = 0, surf = 0;
    void Describe(engine::Fields& fields) { fields("c_stat", c_stat)("c", c)("dynamic", dynamic)("decal", decal)("surf", surf); }
};
struct Rim {
    std::string c;
    int sty = 0, surf = 0;
    std::string lin;
    void Describe(engine::Fields& fields) { fields("c", c)("sty", sty)("surf", surf)("lin", lin); }
};

// The car of a racer in a race. CarDetails has the same fields under longer names and reads the JSON text of this record.
struct Car_Details {
    std::string unit_id;
    AssetType car_type{};
    std::string car_name, car_cat;
    int car_cat_id = 0, b_car_id = 0;
    std::string rarity;
    int races_held = 0; // number of races that the car has taken part in
    std::optional<NPlate> n_plate;
    std::optional<Body> body;
    std::optional<Rim> rim;
    int skirt = 0, spoil = 0, rails = 0;
    std::string brake_c;
    int add_l = 0;
    Attr attr;
    CarRepair repair;
    std::optional<UpgrVisualization> upgr_visualization;
    std::map<Car_Accessory_Or_Weapon_Categories, int> accr;
    int wp_id = 0;
    int front_shield = 0, back_shield = 0, side_shield = 0;
    int flames = 0, invisibility = 0;
    void Describe(engine::Fields& fields);
};

// One vehicle of the traffic.
struct TrafficSpawnData {
    int i = 0; // number of the vehicle model; 20, 21 and 22 are police cars
    int l = 0; // 1: drives in the direction of the race; otherwise it comes towards the racers
    void Describe(engine::Fields& fields) { fields("i", i)("l", l); }
};

} // namespace zento
