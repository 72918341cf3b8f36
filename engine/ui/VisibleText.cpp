#include "engine/ui/VisibleText.h"

#include "engine/ui/InputField.h"
#include "engine/ui/Selectable.h"

namespace engine {

std::optional<std::string> VisibleText(SceneObject& object) {
    if (const InputField* field = object.Get<InputField>()) return field->Text().empty() ? field->Placeholder() : field->Text();
    if (const Label* label = object.Get<Label>()) return label->PlainText();
    if (object.Get<Selectable>())
        if (const Label* caption = object.GetInChildren<Label>(false)) return caption->PlainText();
    return {};
}

} // namespace engine
