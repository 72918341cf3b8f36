#include "engine/render/DynamicMesh.h"
#include "engine/render/ParticleEffect.h"
#include "game/devtools/testdrive/SampleCar.h"

#include <array>

namespace zento::testdrive {

// Leaves marks and smoke where tyres slide. It stands at the world's origin, with the mesh on the same object.
class TyreTraces : public Component {
public:
    Ref<SampleCar> car;
    std::vector<Ref<ParticleEffect>> smoke; // one a wheel; moved there
    float slipFrom = 0.2f;                  // radians; below it tyres roll
    float width = 0.22f;                    // m
    float stepLength = 0.3f;                // m between two edges of a mark
    int longest = 600;                      // pieces kept, over all wheels

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("car", car)("smoke", smoke)("slipFrom", slipFrom)("width", width)("stepLength", stepLength)("longest", longest);
    }
    void FirstFrame() override {
        mesh = object.Get<DynamicMesh>();
        if (!mesh) return LogError(object.Path(), ": tyre traces need a DynamicMesh beside them");
        mesh->vertices.resize(size_t(longest) * 4);
        for (uint32_t piece = 0; piece < uint32_t(longest); ++piece)
            for (const uint32_t corner : {0u, 2u, 1u, 1u, 2u, 3u}) mesh->indices.push_back(piece * 4 + corner);
    }
    void LateFrame() override {
        if (!mesh || !car) return;
        for (size_t i = 0; i < car->wheels.size() && i < ends.size(); ++i) {
            const WheelCollider* wheel = car->wheels[i];
            const bool slides = wheel && wheel->GroundContact() && std::abs(wheel->GroundContact()->sidewaysSlip) > slipFrom && std::abs(car->Speed()) > 8;
            if (slides) Extend(ends[i], *wheel);
            else ends[i].isOpen = false;
            if (i < smoke.size() && smoke[i]) Smoke(*smoke[i], slides ? wheel : nullptr);
        }
    }

private:
    struct End { // of a mark that is being drawn
        bool isOpen = false;
        Vector3 left, right, middle;
        float strength = 0;
    };

    void Extend(End& end, const WheelCollider& wheel) {
        const WheelContact& contact = *wheel.GroundContact();
        const Vector3 point = contact.point + contact.normal * 0.015f;
        if (end.isOpen && Distance(point, end.middle) < stepLength) return;
        const Vector3 way = end.isOpen ? point - end.middle : wheel.transform.Forward();
        const Vector3 side = Cross(contact.normal, way).Normalized() * (width / 2);
        const End next{true, point - side, point + side, point, Clamp01((std::abs(contact.sidewaysSlip) - slipFrom) * 4 + 0.25f)};
        if (end.isOpen) AddPiece(end, next, contact.normal);
        end = next;
    }
    void AddPiece(const End& from, const End& to, Vector3 normal) {
        MeshData::Vertex* corners = &mesh->vertices[size_t(nextPiece) * 4];
        const uint32_t start = Colour::White().WithAlpha(from.strength).ToBytes(), finish = Colour::White().WithAlpha(to.strength).ToBytes();
        corners[0] = {from.left, normal, {0, 0}, start};
        corners[1] = {from.right, normal, {1, 0}, start};
        corners[2] = {to.left, normal, {0, 1}, finish};
        corners[3] = {to.right, normal, {1, 1}, finish};
        nextPiece = (nextPiece + 1) % longest; // the oldest goes
        mesh->MarkChanged();
    }
    static void Smoke(ParticleEffect& effect, const WheelCollider* wheel) {
        if (wheel) effect.transform.SetPosition(wheel->GroundContact()->point);
        if (bool(wheel) == effect.IsEmitting()) return;
        if (wheel) effect.Play();
        else effect.Stop();
    }

    Ref<DynamicMesh> mesh;
    std::array<End, 4> ends;
    int nextPiece = 0;
};
const RegisterComponent<TyreTraces> tyreTraces("TyreTraces");

} // namespace zento::testdrive
