#include "engine/ui/Label.h"
#include "game/Game.h"

#include <cmath>
#include <cstdio>

namespace zento {

// Shows the current values of some fields of a component as text. Several demo scenes use it.
class FieldsDisplay : public Component {
public:
    Ref<SceneObject> watched;       // the object that has the component
    std::string component;          // type of the component
    std::vector<std::string> names; // the fields to show
    Ref<Label> label;

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("watched", watched)("component", component)("names", names)("label", label);
    }
    void Frame() override {
        Component* watchedComponent = FindWatchedComponent();
        if (!watchedComponent) {
            label->SetText("");
            return;
        }
        const Value values = WriteFields([&](Fields& fields) { watchedComponent->Describe(fields); });
        std::string text;
        for (const std::string& name : names)
            if (const Value* value = values.Find(name)) text += name + "  " + ToText(*value) + "\n";
        label->SetText(text);
    }

private:
    Component* FindWatchedComponent() const {
        if (!watched) return nullptr;
        for (Component* candidate : watched->Components())
            if (candidate->TypeName() == component) return candidate;
        return nullptr;
    }
    // Numbers have two decimals unless they are whole numbers.
    static std::string ToText(const Value& value) {
        if (value.IsList()) {
            std::string list;
            for (size_t i = 0; i < value.Size(); ++i) {
                if (i > 0) list += ", ";
                list += ToText(value[i]);
            }
            return list;
        }
        if (!value.IsNumber()) return value.ToText();
        char text[32];
        const double number = value.ToDouble();
        const bool isWholeNumber = number == std::round(number);
        std::snprintf(text, sizeof text, isWholeNumber ? "%.0f" : "%.2f", number);
        return text;
    }
};
static const RegisterComponent<FieldsDisplay> fieldsDisplay("FieldsDisplay");

} // namespace zento
