#include "engine/time/Time.h"
#include "game/devtools/prototypes/QtlProtectileTarget.h"

namespace zento {

static const RegisterComponent<QtlProtectileTarget> protectileTarget("QtlProtectileTarget");

// Moves the QtlProtectileTarget of the same object back and forth.
class TargetPatrol : public Component {
public:
    float reach = 12; // metres; the target turns around at this distance from its first position

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("reach", reach);
    }
    void FirstFrame() override { startPosition = transform.Position(); }
    void Frame() override {
        auto* target = object.Get<QtlProtectileTarget>();
        if (!target) return;
        const Vector3 fromStart = transform.Position() - startPosition;
        const bool isMovingAway = Dot(fromStart, target->velocity) > 0;
        if (fromStart.Length() > reach && isMovingAway) target->velocity = target->velocity * -1;
        transform.SetPosition(transform.Position() + target->velocity * Time::Delta());
    }

private:
    Vector3 startPosition;
};
static const RegisterComponent<TargetPatrol> targetPatrol("TargetPatrol");

} // namespace zento
