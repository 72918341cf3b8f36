#include "engine/render/Beam.h"

#include "engine/math/Scalar.h"
#include "engine/render/Ribbon.h"

namespace engine {

static const RegisterComponent<Beam> registration("Beam");

void Beam::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("points", points)("isInWorld", isInWorld)("width", width)("endWidth", endWidth)("colour", colour)("endColour", endColour)("material", material);
}

void Beam::Activated() { mesh = &RibbonMesh(object, material); }

void Beam::LateFrame() {
    if (!mesh) return;
    std::vector<RibbonPoint> ribbon;
    for (size_t i = 0; i < points.size(); ++i) {
        const float share = points.size() > 1 ? float(i) / float(points.size() - 1) : 0;
        ribbon.push_back({isInWorld ? points[i] : transform.ToWorldPoint(points[i]), Lerp(width, endWidth, share), Lerp(colour, endColour, share)});
    }
    DrawRibbon(*mesh, ribbon);
}

} // namespace engine
