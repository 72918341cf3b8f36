/*
 * Names, reorders, turns and lowers the waypoints of a track, and collects them into a circuit.
 * The methods run as operations that Describe registers, not by themselves. Rename,
 * ChangePosition, SetYPosOnRoad and AddChildrens work on direct children, while
 * RenameAndFindRoadWidth and LookAtNextTransform take objects at all depths. Numbers and
 * directions follow the current order, so reverse the waypoints before naming or turning them.
 */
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
    // The layer mask is exposed as a list of layer names, so both directions need a conversion.
    fields.Property(
        "roadLayer", [this] { return LayerNames(roadLayer); }, [this](const std::vector<std::string>& names) { roadLayer = LayerMaskOf(names); });
    fields.Operation("Rename", &RenameChildrens::Rename, this).Operation("RenameAndFindRoadWidth", &RenameChildrens::RenameAndFindRoadWidth, this);
    fields.Operation("ChangePosition", &RenameChildrens::ChangePosition, this).Operation("LookAtNextTransform", &RenameChildrens::LookAtNextTransform, this);
    fields.Operation("SetYPosOnRoad", &RenameChildrens::SetYPosOnRoad, this);
}

std::vector<SceneObject*> RenameChildrens::Descendants() {
    std::vector<SceneObject*> descendants;
    object.ForEachDescendant([&](SceneObject& child) {
        if (&child != &object) descendants.push_back(&child);
    });
    return descendants;
}

void RenameChildrens::Rename() {
    for (int i = 0; i < object.ChildCount(); ++i) object.Child(i)->name = objectName + " " + std::to_string(i);
}

void RenameChildrens::RenameAndFindRoadWidth() {
    const auto hasTwoDigits = [](int number) { return number >= 10 && number <= 99; };
    if (!hasTwoDigits(width) || !hasTwoDigits(range)) return LogError(object.Path(), ": width and range must have two digits");
    const std::vector<SceneObject*> waypoints = Descendants();
    // `end` is inclusive and is limited to the last waypoint: with 8 waypoints and end = 20, last
    // is 7. Without waypoints it is -1, and the loop doesn't run.
    const int last = std::min(end, int(waypoints.size()) - 1);
    const std::string suffix = "_w" + std::to_string(width) + "_r" + std::to_string(range);
    for (int i = std::max(start, 0); i <= last; ++i) waypoints[size_t(i)]->name = aiWaypointsNameTemplate + std::to_string(i) + suffix;
}

void RenameChildrens::ChangePosition() {
    const int count = object.ChildCount();
    // Moves the last child to place i, behind those already moved: A B C becomes C A B, then C B
    // A.
    for (int i = 0; i < count; ++i) object.Child(count - 1)->SetSiblingIndex(i);
}

void RenameChildrens::LookAtNextTransform() {
    const std::vector<SceneObject*> waypoints = Descendants();
    for (size_t i = 0; i < waypoints.size(); ++i) {
        // The remainder closes the loop: of 3 waypoints, index 2 looks at 3 % 3 = 0.
        const SceneObject& next = *waypoints[(i + 1) % waypoints.size()];
        waypoints[i]->transform.LookAt(next.transform.Position());
    }
}

void RenameChildrens::SetYPosOnRoad() {
    for (SceneObject* waypoint : object.Children()) {
        // The ray follows the waypoint's own down direction, so a tilted waypoint also shifts
        // sideways. Without a hit it stays where it is.
        const auto road = Physics::RayCast(waypoint->transform.Position(), -waypoint->transform.Up(), Physics::maxCastDistance, roadLayer);
        if (road) waypoint->transform.SetPosition(road->point);
    }
}

void CheckPointAssistent::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("spawnPointDifference", spawnPointDifference);
    fields.Operation("AddChildrens", &CheckPointAssistent::AddChildrens, this);
}

void CheckPointAssistent::AddChildrens() {
    WaypointCircuit* circuit = object.Get<WaypointCircuit>();
    if (!circuit) return LogError(object.Path(), ": there is no circuit to fill");
    // Emptied first, so that running the operation again doesn't add the children twice.
    circuit->wayPoints.clear();
    for (SceneObject* child : object.Children()) circuit->wayPoints.push_back({.item = child});
}

} // namespace zento
