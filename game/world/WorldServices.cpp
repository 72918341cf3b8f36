/*
 * Gives a character this object's own position and rotation; the method is virtual, so a derived
 * class can place people differently.
 */
#include "game/world/WorldServices.h"

namespace zento {

static const RegisterComponent<CharacterHandler> characterHandler("CharacterHandler");

void CharacterHandler::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("characterType", characterType);
}

void CharacterHandler::AssignCharacters(SceneObject& character) {
    character.transform.SetPose(transform.Position(), transform.Rotation());
}

} // namespace zento
