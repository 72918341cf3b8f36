#include "engine/ui/Label.h"
#include "game/Game.h"

#include <cmath>
#include <cstdio>

namespace zento {

// Shows fields of a component while it works.
class FieldsDisplay : public Component {
public:
    Ref<SceneObject> watched;
    std::string component;
    std::vector<std::string> names;
    Ref<Label> label;

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("watched", watched)("component", component)("names", names)("label", label);
    }
    void Frame() override {
        Component* shown = Find();
        if (!shown) return label->SetText("");
        const Value values = WriteFields([&](Fields& fields) { shown->Describe(fields); });
        std::string text;
        for (const std::string& name : names)
            if (const Value* value = values.Find(name)) text += name + "  " + Show(*value) + "\n";
        label->SetText(text);
    }

private:
    Component* Find() const {
        if (watched)
            for (Component* candidate : watched->Components())
                if (candidate->TypeName() == component) return candidate;
        return nullptr;
    }
    static std::string Show(const Value& value) {
        if (value.IsList()) {
            std::string text;
            for (size_t i = 0; i < value.Size(); ++i) text += (i ? ", " : "") + Show(value[i]);
            return text;
        }
        if (!value.IsNumber()) return value.ToText();
        char text[32];
        const double number = value.ToDouble();
        std::snprintf(text, sizeof text, number == std::round(number) ? "%.0f" : "%.2f", number);
        return text;
    }
};
static const RegisterComponent<FieldsDisplay> fieldsDisplay("FieldsDisplay");

} // namespace zento
