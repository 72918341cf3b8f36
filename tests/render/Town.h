#pragma once
#include "engine/math/Random.h"
#include "engine/object/World.h"
#include "engine/render/Camera.h"
#include "engine/render/Environment.h"
#include "engine/render/MeshView.h"
#include "engine/render/SunLight.h"

#include <cmath>

namespace engine {

// A street with houses and a car, made in code, to look at and to measure.
struct Town {
    Camera* camera = nullptr;
    SceneObject* car = nullptr;

    static MeshView& Block(SceneObject* parent, const char* name, Vector3 position, Vector3 size, const std::shared_ptr<const Material>& material,
                           bool isStatic = true) {
        SceneObject& object = World::CreateObject(name, parent);
        object.transform.SetLocalPosition(position);
        MeshView& view = object.Add<MeshView>();
        view.SetMesh(MeshData::Box(size));
        view.SetAllMaterials(material);
        view.isStatic = isStatic;
        return view;
    }
    static std::shared_ptr<const Material> Paint(const char* colour, const char* shader = "flat") {
        Colour parsed;
        Colour::Parse(colour, parsed);
        return Material::Make(shader, parsed);
    }

    explicit Town(int houses = 40) {
        const World::ConstructionScope construction;
        SceneObject& sun = World::CreateObject("Sun");
        sun.transform.SetEuler({25, 130, 0});
        sun.Add<SunLight>();

        SceneObject& eye = World::CreateObject("Camera");
        eye.transform.SetPosition({3.5f, 2.6f, -7});
        eye.transform.LookAt({0, 0.8f, 0});
        camera = &eye.Add<Camera>();

        Block(nullptr, "Ground", {0, -0.5f, 150}, {600, 1, 500}, Paint("#6FA35B")).castsShadows = false;
        Block(nullptr, "Road", {0, -0.48f, 150}, {12, 1, 500}, Paint("#4A4F6B")).castsShadows = false;
        const std::shared_ptr<const Material> stripe = Paint("#FFE9C4"),
                                              walls[] = {Paint("#F2784B"), Paint("#1CC8B7"), Paint("#FFC93C"), Paint("#E8E3F0"), Paint("#8A5BD1")};
        const std::shared_ptr<const Material> roof = Paint("#5B3A66"), trunk = Paint("#7A4B3A"), leaves = Paint("#3F9E6E");
        for (int i = 0; i < 60; ++i) Block(nullptr, "Stripe", {0, 0.03f, float(i) * 8 - 40}, {0.25f, 0.02f, 3}, stripe).castsShadows = false;
        for (int i = 0; i < houses; ++i) {
            const float side = i % 2 ? 1.0f : -1.0f, z = float(i / 2) * 17 - 20, height = 5 + float(i * 7 % 11);
            Block(nullptr, "House", {side * 17, height / 2, z}, {10, height, 12}, walls[i % 5]);
            Block(nullptr, "Roof", {side * 17, height + 0.3f, z}, {11, 0.6f, 13}, roof);
            Block(nullptr, "Trunk", {side * 8.5f, 1, z + 8}, {0.4f, 2, 0.4f}, trunk);
            Block(nullptr, "Leaves", {side * 8.5f, 3, z + 8}, {2.2f, 2.6f, 2.2f}, leaves);
        }

        car = &World::CreateObject("Car");
        car->transform.SetEuler({0, 20, 0});
        const std::shared_ptr<const Material> paint = Paint("#FF6B2C", "paint"), dark = Paint("#20243F", "paint");
        Block(car, "Body", {0, 0.6f, 0}, {1.8f, 0.6f, 4.2f}, paint, false);
        Block(car, "Cabin", {0, 1.1f, -0.3f}, {1.5f, 0.5f, 2}, dark, false);
        for (int i = 0; i < 4; ++i) Block(car, "Wheel", {i % 2 ? 0.9f : -0.9f, 0.35f, i / 2 ? 1.3f : -1.3f}, {0.25f, 0.7f, 0.7f}, dark, false);
        const std::shared_ptr<Material> lamp = Material::Make("flat", {0.9f, 0.1f, 0.1f, 1});
        lamp->SetColour("_EmissionColor", {1.4f, 0.2f, 0.2f, 1});
        lamp->SetKeyword("_EMISSION", true);
        for (const float x : {-0.65f, 0.65f}) Block(car, "Lamp", {x, 0.7f, -2.1f}, {0.35f, 0.14f, 0.06f}, lamp, false);
    }
};

} // namespace engine
