#include "game/Game.h"

namespace zento {

// Where the target is, as seen from here.
class TestAngle : public Component {
public:
    Ref<Transform> target;
    Vector3 angle;

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("target", target)("angle", angle);
    }
    void Frame() override {
        if (target) angle = transform.ToLocalPoint(target->Position());
    }
};
static const RegisterComponent<TestAngle> testAngle("TestAngle");

// A routine that forgets its own handle.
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
