/*
 * Rebuilds a ribbon from the list of points in each LateFrame, so changes to the points, widths or
 * colours show without any further call. Activated has to fetch the mesh first.
 */
#include "engine/render/Beam.h"

#include "engine/math/Scalar.h"
#include "engine/render/Ribbon.h"

namespace engine {

static const RegisterComponent<Beam> registration("Beam");

void Beam::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("points", points)("isInWorld", isInWorld)("width", width)("endWidth", endWidth)("colour", colour)("endColour", endColour)("material", material);
}

void Beam::Activated() { mesh = &GetOrAddRibbonMesh(object, material); }

void Beam::LateFrame() {
    if (!mesh) return;
    std::vector<RibbonPoint> ribbon;
    for (size_t i = 0; i < points.size(); ++i) {
        // Three points get the fractions 0, 0.5 and 1, whatever their spacing. A single point gets
        // 0, which avoids a division by zero.
        const float fraction = points.size() > 1 ? float(i) / float(points.size() - 1) : 0;
        RibbonPoint point;
        point.position = isInWorld ? points[i] : transform.ToWorldPoint(points[i]);
        point.width = Lerp(width, endWidth, fraction);
        point.colour = Lerp(colour, endColour, fraction);
        ribbon.push_back(point);
    }
    UpdateRibbon(*mesh, ribbon);
}

} // namespace engine
