#include "game/race/IntroShowcaseName.h"

#include "game/drivers/TrafficCarManager.h"

namespace zento {

static const RegisterComponent<IntroShowcaseName> introShowcaseName("IntroShowcaseName");

void IntroShowcaseName::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("nameText", nameText);
}

void IntroShowcaseName::Frame() {
    if (TrafficCarManager::DoOthersDrive()) World::Destroy(&object); // also for who comes back after his own finish
}

} // namespace zento
