#include "engine/time/Time.h"
#include "game/devtools/prototypes/QtlProtectileTarget.h"

namespace zento {

static const RegisterComponent<QtlProtectileTarget> target("QtlProtectileTarget");

// Moves the target beside it by its velocity, and back again from each end of its beat.
class TargetPatrol : public Component {
public:
    float reach = 12; // m to either side of where it began

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("reach", reach);
    }
    void FirstFrame() override { middle = transform.Position(); }
    void Frame() override {
        auto* moved = object.Get<QtlProtectileTarget>();
        if (!moved) return;
        const Vector3 away = transform.Position() - middle;
        if (away.Length() > reach && Dot(away, moved->velocity) > 0) moved->velocity = moved->velocity * -1;
        transform.SetPosition(transform.Position() + moved->velocity * Time::Delta());
    }

private:
    Vector3 middle;
};
static const RegisterComponent<TargetPatrol> targetPatrol("TargetPatrol");

} // namespace zento
