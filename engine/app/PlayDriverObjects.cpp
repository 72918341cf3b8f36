/*
 * Turns the object names of a play script into scene objects, works out whether a tap on one would
 * arrive, and describes the active objects as a tree. FindActiveObject tests the objects of the
 * world's scenes with HasScriptName, which compares a name part by part from its end.
 * FindTouchPoint takes an object and names whatever is in the way with FullScriptName. Nothing is
 * cached, so a result holds only for the scenes as they are during the call.
 */
#include "engine/app/PlayDriverObjects.h"

#include "engine/app/Window.h"
#include "engine/object/World.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/VisibleText.h"
#include "engine/ui/Ui.h"
#include "engine/ui/UiRect.h"

#include <algorithm>

namespace engine {

// ---- names ----

static const std::vector<SceneObject*>& SiblingsOf(const SceneObject& object) {
    return object.Parent() ? object.Parent()->Children() : object.GetScene().Roots();
}

// Returns the object's name, with a number if it has siblings of the same name: "Cell[1]".
static std::string NameAmongSiblings(const SceneObject& object) {
    int index = 0;
    int sameNameCount = 0;
    for (const SceneObject* sibling : SiblingsOf(object)) {
        // Compares before counting, so the index is the number of siblings of the same name in
        // front of the object. Among Cell, Title, Cell, the last one gets index 1 and the count is
        // 2, hence "Cell[1]".
        if (sibling == &object) index = sameNameCount;
        if (sibling->name == object.name) ++sameNameCount;
    }
    return sameNameCount == 1 ? object.name : object.name + "[" + std::to_string(index) + "]";
}

std::string FullScriptName(const SceneObject& object) {
    const std::string parentName = object.Parent() ? FullScriptName(*object.Parent()) : "";
    return parentName + "/" + NameAmongSiblings(object);
}

// The name is a single part of a path, such as "Cell" or "Cell[1]".
static bool HasPlainOrNumberedName(const SceneObject& object, std::string_view name) {
    // The bare name also matches if several siblings share it, so "Cell" fits each of them and
    // FindActiveObject may find more than one.
    if (name == object.name) return true;
    return name.ends_with(']') && name == NameAmongSiblings(object);
}

bool HasScriptName(const SceneObject& object, std::string_view name) {
    const size_t lastSlash = name.rfind('/');
    if (lastSlash == std::string_view::npos) return HasPlainOrNumberedName(object, name);
    if (!HasPlainOrNumberedName(object, name.substr(lastSlash + 1))) return false;
    // A slash at the very start means that no part of the path is left, so the object must be a
    // root. For "/Menu/Play", the call for Play hands "/Menu" to its parent, and that call ends
    // here; "Menu/Play" ends with "Menu", which has no slash and matches at any depth.
    if (lastSlash == 0) return !object.Parent();
    return object.Parent() && HasScriptName(*object.Parent(), name.substr(0, lastSlash));
}

// ---- finding ----

static std::string ListCandidates(const std::vector<SceneObject*>& candidates) {
    constexpr size_t maxListed = 8;
    const size_t listedCount = std::min(candidates.size(), maxListed);
    std::string list;
    for (size_t i = 0; i < listedCount; ++i) {
        if (i > 0) list += ", ";
        list += FullScriptName(*candidates[i]);
    }
    // With 11 candidates, 8 are listed, followed by " and 3 more".
    if (candidates.size() > maxListed) list += " and " + std::to_string(candidates.size() - maxListed) + " more";
    return list;
}

FoundObject FindActiveObject(const std::string& name) {
    std::vector<SceneObject*> activeObjects;
    bool hasInactiveObject = false;
    const auto checkObject = [&](SceneObject& object) {
        if (!HasScriptName(object, name)) return;
        // Inactive matches don't make a name ambiguous; they only change the error text if no
        // active object matches.
        if (object.IsActive()) activeObjects.push_back(&object);
        else hasInactiveObject = true;
    };
    for (Scene* scene : World::Scenes())
        for (SceneObject* root : scene->Roots()) root->ForEachDescendant(checkObject);

    if (activeObjects.size() == 1) return {activeObjects.front(), {}};
    if (activeObjects.size() > 1) return {nullptr, name + " could be " + ListCandidates(activeObjects)};
    return {nullptr, hasInactiveObject ? name + " is not active" : "there is no " + name};
}

// ---- touching ----

static bool RespondsToTouch(const SceneObject& object) {
    const auto listensToTouch = [](Component* component) {
        const bool isListener = dynamic_cast<PressListener*>(component) || dynamic_cast<ClickListener*>(component) || dynamic_cast<DragListener*>(component);
        return isListener && component->IsRunning();
    };
    return std::any_of(object.Components().begin(), object.Components().end(), listensToTouch);
}

// If the touched object doesn't respond to touches, the closest parent that does receives the touch. Returns null if there is none.
static SceneObject* FindTouchReceiver(SceneObject* touchedObject) {
    SceneObject* receiver = touchedObject;
    while (receiver && !RespondsToTouch(*receiver)) receiver = receiver->Parent();
    return receiver;
}

TouchPoint FindTouchPoint(SceneObject& object) {
    const UiRect* rect = UiRect::On(object);
    if (!rect) return {{}, "it is no part of the user interface"};
    const Vector2 point = rect->ScreenRect().Centre();
    const Rect window{0, 0, float(Window::Width()), float(Window::Height())};
    if (!window.Contains(point)) return {point, "its middle is outside the window"};

    SceneObject* topmostObject = Ui::ObjectAt(point);
    if (!topmostObject) return {point, "nothing there takes a touch"};
    // The topmost object may be a part of the wanted one, such as the label on a button, or one of
    // its parents; neither counts as covering it.
    const bool isCovered = !topmostObject->IsChildOf(object) && !object.IsChildOf(*topmostObject);
    if (isCovered) return {point, "it is covered by " + FullScriptName(*topmostObject)};

    // The touch may end at a parent of the topmost object, so the receiver is the one whose
    // control must not be switched off.
    const SceneObject* receiver = FindTouchReceiver(topmostObject);
    if (!receiver) return {point, "nothing there takes a touch"};
    const Selectable* control = receiver->Get<Selectable>();
    if (control && !control->TakesInput()) return {point, FullScriptName(*receiver) + " is switched off"};
    if (Ui::WouldIgnoreTapAt(point)) return {point, "it has only just come there"};
    return {point, {}};
}

// ---- describing ----

static Value DescribeActive(const std::vector<SceneObject*>& objects) {
    Value list = Value::MakeList();
    for (SceneObject* object : objects) {
        // Skips the object together with everything below it.
        if (!object->IsActive()) continue;
        Value entry = Value::MakeObject();
        entry.Set("name", NameAmongSiblings(*object));
        if (const auto text = VisibleText(*object)) entry.Set("text", *text);
        Value children = DescribeActive(object->Children());
        // An object without active children gets no "children" entry at all.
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
