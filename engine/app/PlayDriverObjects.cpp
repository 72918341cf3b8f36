#include "engine/app/PlayDriverObjects.h"

#include "engine/app/Window.h"
#include "engine/object/World.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/VisibleText.h"
#include "engine/ui/Ui.h"
#include "engine/ui/UiRect.h"

#include <algorithm>

namespace engine {

static const std::vector<SceneObject*>& Siblings(const SceneObject& object) {
    return object.Parent() ? object.Parent()->Children() : object.GetScene().Roots();
}

static std::string OwnName(const SceneObject& object) {
    int number = 0, namesakes = 0;
    for (const SceneObject* sibling : Siblings(object)) {
        if (sibling == &object) number = namesakes;
        namesakes += sibling->name == object.name;
    }
    return namesakes == 1 ? object.name : object.name + "[" + std::to_string(number) + "]";
}

std::string ScriptName(const SceneObject& object) { return (object.Parent() ? ScriptName(*object.Parent()) : std::string()) + "/" + OwnName(object); }

bool IsNamed(const SceneObject& object, std::string_view name) {
    const size_t slash = name.rfind('/');
    const std::string_view last = slash == std::string_view::npos ? name : name.substr(slash + 1);
    if (last != object.name && (!last.ends_with(']') || last != OwnName(object))) return false;
    if (slash == std::string_view::npos) return true;
    if (slash == 0) return !object.Parent();
    return object.Parent() && IsNamed(*object.Parent(), name.substr(0, slash));
}

FoundObject FindActiveObject(const std::string& name) {
    std::vector<SceneObject*> active;
    bool isInactive = false;
    for (Scene* scene : World::Scenes())
        for (SceneObject* root : scene->Roots())
            root->ForEachDescendant([&](SceneObject& object) {
                if (!IsNamed(object, name)) return;
                if (object.IsActive()) active.push_back(&object);
                else isInactive = true;
            });
    if (active.size() == 1) return {active.front(), {}};
    if (active.empty()) return {nullptr, isInactive ? name + " is not active" : "there is no " + name};
    std::string error = name + " could be";
    constexpr size_t mostListed = 8;
    for (size_t i = 0; i < std::min(active.size(), mostListed); ++i) error += (i ? ", " : " ") + ScriptName(*active[i]);
    if (active.size() > mostListed) error += " and " + std::to_string(active.size() - mostListed) + " more";
    return {nullptr, error};
}

static bool TakesTouch(SceneObject& object) {
    return std::any_of(object.Components().begin(), object.Components().end(), [](Component* component) {
        return component->IsRunning() &&
               (dynamic_cast<PressListener*>(component) || dynamic_cast<ClickListener*>(component) || dynamic_cast<DragListener*>(component));
    });
}

TouchPoint FindTouchPoint(SceneObject& object) {
    const UiRect* rect = UiRect::On(object);
    if (!rect) return {{}, "it is no part of the user interface"};
    const Vector2 point = rect->ScreenRect().Centre();
    if (!Rect{0, 0, float(Window::Width()), float(Window::Height())}.Contains(point)) return {point, "its middle is outside the window"};
    SceneObject* hit = Ui::ObjectAt(point);
    if (!hit) return {point, "nothing there takes a touch"};
    if (!hit->IsChildOf(object) && !object.IsChildOf(*hit)) return {point, "it is covered by " + ScriptName(*hit)};
    while (hit && !TakesTouch(*hit)) hit = hit->Parent();
    if (!hit) return {point, "nothing there takes a touch"};
    const Selectable* control = hit->Get<Selectable>();
    if (control && !control->TakesInput()) return {point, ScriptName(*hit) + " is switched off"};
    if (Ui::WouldIgnoreTapAt(point)) return {point, "it has only just come there"};
    return {point, {}};
}

static Value DescribeActive(const std::vector<SceneObject*>& objects) {
    Value list = Value::MakeList();
    for (SceneObject* object : objects) {
        if (!object->IsActive()) continue;
        Value entry = Value::MakeObject();
        entry.Set("name", OwnName(*object));
        if (const auto text = VisibleText(*object)) entry.Set("text", *text);
        Value children = DescribeActive(object->Children());
        if (children.Size() > 0) entry.Set("children", std::move(children));
        list.Append(std::move(entry));
    }
    return list;
}

Value DescribeActiveObjects() {
    Value scenes = Value::MakeList();
    for (const Scene* scene : World::Scenes()) {
        Value entry = Value::MakeObject();
        entry.Set("scene", scene->name);
        entry.Set("objects", DescribeActive(scene->Roots()));
        scenes.Append(std::move(entry));
    }
    return scenes;
}

} // namespace engine
