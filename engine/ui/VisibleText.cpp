/*
 * Checks for an input field first, then a label, and looks for a child label only if the object is
 * a Selectable.
 */
#include "engine/ui/VisibleText.h"

#include "engine/ui/InputField.h"
#include "engine/ui/Selectable.h"

namespace engine {

std::optional<std::string> VisibleText(SceneObject& object) {
    // A field without input yields its placeholder.
    if (const InputField* field = object.Get<InputField>()) return field->Text().empty() ? field->Placeholder() : field->ShownText();
    if (const Label* label = object.Get<Label>()) return label->PlainText();
    const bool isControl = object.Get<Selectable>() != nullptr;
    const Label* caption = isControl ? object.GetInChildren<Label>(false) : nullptr;
    if (caption) return caption->PlainText();
    return std::nullopt;
}

} // namespace engine
