#include "game/race/IntroShowcaseName.h"

#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<IntroShowcaseName> introShowcaseName("IntroShowcaseName");

void IntroShowcaseName::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("nameText", nameText);
}

void IntroShowcaseName::Frame() {
    if (GameManager::IsRaceUnderWay()) World::Destroy(&object); // also for who comes back after his own finish
}

} // namespace zento
