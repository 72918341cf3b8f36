#include "game/drivers/TrackAuthoring.h"

#include "engine/physics/Physics.h"
#include "game/drivers/WaypointCircuit.h"

namespace zento {

static const RegisterComponent<RenameChildrens> renameChildrens("RenameChildrens");
static const RegisterComponent<CheckPointAssistent> checkPointAssistent("CheckPointAssistent");
static const RegisterComponent<BoundsSize> boundsSize("BoundsSize");

void RenameChildrens::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("objectName", objectName)("aiWaypointsNameTemplate", aiWaypointsNameTemplate)("start", start)("end", end)("width", width)("range", range);
    fields.Property(
        "roadLayer", [this] { return LayerNames(roadLayer); }, [this](const std::vector<std::string>& names) { roadLayer = LayerMaskOf(names); });
    fields.Operation("Rename", &RenameChildrens::Rename, this).Operation("RenameAndFindRoadWidth", &RenameChildrens::RenameAndFindRoadWidth, this);
    fields.Operation("ChangePosition", &RenameChildrens::ChangePosition, this).Operation("LookAtNextTransform", &RenameChildrens::LookAtNextTransform, this);
    fields.Operation("SetYPosOnRoad", &RenameChildrens::SetYPosOnRoad, this);
}

std::vector<SceneObject*> RenameChildrens::Below() {
    std::vector<SceneObject*> found;
    object.ForEachDescendant([&](SceneObject& one) {
        if (&one != &object) found.push_back(&one);
    });
    return found;
}

void RenameChildrens::Rename() {
    for (int i = 0; i < object.ChildCount(); ++i) object.Child(i)->name = objectName + " " + std::to_string(i);
}

void RenameChildrens::RenameAndFindRoadWidth() {
    const auto hasTwoDigits = [](int number) { return number >= 10 && number <= 99; };
    if (!hasTwoDigits(width) || !hasTwoDigits(range)) return LogError(object.Path(), ": width and range must have two digits");
    const std::vector<SceneObject*> points = Below();
    for (int k = std::max(start, 0); k <= end && k < int(points.size()); ++k)
        points[size_t(k)]->name = aiWaypointsNameTemplate + std::to_string(k) + "_w" + std::to_string(width) + "_r" + std::to_string(range);
}

void RenameChildrens::ChangePosition() {
    for (int i = 0; i < object.ChildCount(); ++i) object.Child(object.ChildCount() - 1)->SetSiblingIndex(i);
}

void RenameChildrens::LookAtNextTransform() {
    const std::vector<SceneObject*> points = Below();
    for (size_t i = 0; i < points.size(); ++i) points[i]->transform.LookAt(points[(i + 1) % points.size()]->transform.Position());
}

void RenameChildrens::SetYPosOnRoad() {
    for (SceneObject* point : object.Children())
        if (const auto road = Physics::RayCast(point->transform.Position(), -point->transform.Up(), Physics::maxCastDistance, roadLayer))
            point->transform.SetPosition(road->point);
}

void CheckPointAssistent::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("spawnPointDifference", spawnPointDifference);
    fields.Operation("AddChildrens", &CheckPointAssistent::AddChildrens, this);
}

void CheckPointAssistent::AddChildrens() {
    WaypointCircuit* circuit = object.Get<WaypointCircuit>();
    if (!circuit) return LogError(object.Path(), ": there is no circuit to fill");
    circuit->wayPoints.clear();
    for (SceneObject* child : object.Children()) circuit->wayPoints.push_back({.item = child});
}

} // namespace zento
