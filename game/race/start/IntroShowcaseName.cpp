/*
 * Checks the state of the race in each frame and removes the whole object, not just its text, once
 * racing begins.
 */
#include "game/race/start/IntroShowcaseName.h"

#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<IntroShowcaseName> introShowcaseName("IntroShowcaseName");

void IntroShowcaseName::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("nameText", nameText);
}

void IntroShowcaseName::Frame() {
    if (GameManager::IsRaceUnderWay()) World::Destroy(&object);
}

} // namespace zento
