#include "game/Game.h"

namespace zento {

// Shows the position of a target relative to this object.
class TestAngle : public Component {
public:
    Ref<Transform> target;
    Vector3 angle; // despite the name, the target's position in local coordinates

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("target", target)("angle", angle);
    }
    void Frame() override {
        if (target) angle = transform.ToLocalPoint(target->Position());
    }
};
static const RegisterComponent<TestAngle> testAngle("TestAngle");

// Tests that a routine can clear its own handle while it is running.
class SensorTest1 : public Component {
public:
    RoutineHandle routine;

    void FirstFrame() override { routine = StartRoutine(Wait()); }

private:
    Routine Wait() {
        co_await Seconds(3);
        routine = {};
    }
};
static const RegisterComponent<SensorTest1> sensorTest1("SensorTest1");

} // namespace zento
