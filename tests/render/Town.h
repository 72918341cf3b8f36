/*
 * Builds a fixed test scene in the World, using plain boxes so that no asset files are needed
 * here. The Town constructor does all the work: sun and camera first, then street, houses with
 * trees, and the car. Static scenery goes through AddStaticBox, while the car's parts use AddBox
 * with a parent. Town itself keeps only the materials that its houses and trees share, not
 * references to the created objects.
 */
#pragma once
#include "engine/math/Random.h"
#include "engine/object/World.h"
#include "engine/render/Camera.h"
#include "engine/render/Environment.h"
#include "engine/render/MeshView.h"
#include "engine/render/SunLight.h"

#include <cmath>

namespace engine {

inline std::shared_ptr<const Material> MakeMaterial(const char* hexColour, const char* shader = "flat") {
    Colour colour;
    Colour::Parse(hexColour, colour);
    return Material::Make(shader, colour);
}

// Adds an object that looks like a box. The position is relative to the parent.
inline MeshView& AddBox(SceneObject* parent, const char* name, Vector3 position, Vector3 size, const std::shared_ptr<const Material>& material) {
    // Without a parent, the position is also the world position.
    SceneObject& object = World::CreateObject(name, parent);
    object.transform.SetLocalPosition(position);
    MeshView& view = object.Add<MeshView>();
    view.SetMesh(MeshData::Box(size));
    view.SetAllMaterials(material);
    return view;
}

// Adds a box that is part of the scenery and doesn't move.
inline MeshView& AddStaticBox(const char* name, Vector3 position, Vector3 size, const std::shared_ptr<const Material>& material) {
    MeshView& view = AddBox(nullptr, name, position, size, material);
    view.isStatic = true;
    return view;
}

// A street with houses, trees and a car. All of them are made of boxes.
class Town {
public:
    explicit Town(int houseCount = 40) {
        // This needs a name: an unnamed temporary would end at once, but the scope has to last
        // while all the objects are added.
        const World::ConstructionScope construction;
        AddSun();
        AddCamera();
        AddStreet();
        for (int i = 0; i < houseCount; ++i) AddHouseWithTree(i);
        AddCar();
    }

private:
    static void AddSun() {
        SceneObject& sun = World::CreateObject("Sun");
        sun.transform.SetEuler({25, 130, 0});
        sun.Add<SunLight>();
    }

    static void AddCamera() {
        SceneObject& camera = World::CreateObject("Camera");
        camera.transform.SetPosition({3.5f, 2.6f, -7});
        // LookAt comes after SetPosition because the direction depends on where the camera stands.
        // The target is just above the origin, where the car is.
        camera.transform.LookAt({0, 0.8f, 0});
        camera.Add<Camera>();
    }

    static void AddStreet() {
        // The heights form layers: the ground's top is at y = 0, the road's at 0.02 and the
        // stripes' at 0.04. Tops at equal heights would flicker.
        AddStaticBox("Ground", {0, -0.5f, 150}, {600, 1, 500}, MakeMaterial("#6FA35B")).castsShadows = false;
        AddStaticBox("Road", {0, -0.48f, 150}, {12, 1, 500}, MakeMaterial("#4A4F6B")).castsShadows = false;
        const std::shared_ptr<const Material> stripe = MakeMaterial("#FFE9C4");
        for (int i = 0; i < 60; ++i) AddStaticBox("Stripe", {0, 0.03f, float(i) * 8 - 40}, {0.25f, 0.02f, 3}, stripe).castsShadows = false;
    }

    // The houses stand alternately at the left and right side of the road.
    void AddHouseWithTree(int index) const {
        const float side = index % 2 ? 1.0f : -1.0f;
        // The integer division gives both houses of a pair the same z: 0 and 1 stand at -20, 2 and
        // 3 at -3. The ground ends at z = 400, so 50 houses fit on it.
        const float z = float(index / 2) * 17 - 20;
        // Ranges from 5 to 15 and repeats after 11 houses. Index 2 gives 5 + 14 % 11 = 8.
        const float height = 5 + float(index * 7 % 11); // the heights look random
        // Boxes are placed by their centres, so half the height puts the base on the ground. The
        // modulus must match the size of wallMaterials.
        AddStaticBox("House", {side * 17, height / 2, z}, {10, height, 12}, wallMaterials[index % 5]);
        AddStaticBox("Roof", {side * 17, height + 0.3f, z}, {11, 0.6f, 13}, roofMaterial);
        AddStaticBox("Trunk", {side * 8.5f, 1, z + 8}, {0.4f, 2, 0.4f}, trunkMaterial);
        AddStaticBox("Leaves", {side * 8.5f, 3, z + 8}, {2.2f, 2.6f, 2.2f}, leavesMaterial);
    }

    static void AddCar() {
        SceneObject* car = &World::CreateObject("Car");
        car->transform.SetEuler({0, 20, 0});
        const std::shared_ptr<const Material> bodyMaterial = MakeMaterial("#FF6B2C", "paint");
        const std::shared_ptr<const Material> darkMaterial = MakeMaterial("#20243F", "paint");
        AddBox(car, "Body", {0, 0.6f, 0}, {1.8f, 0.6f, 4.2f}, bodyMaterial);
        AddBox(car, "Cabin", {0, 1.1f, -0.3f}, {1.5f, 0.5f, 2}, darkMaterial);
        for (const float z : {-1.3f, 1.3f})
            for (const float x : {-0.9f, 0.9f}) AddBox(car, "Wheel", {x, 0.35f, z}, {0.25f, 0.7f, 0.7f}, darkMaterial);

        // Not const, unlike the other materials, because its emission is set after it is made.
        const std::shared_ptr<Material> lampMaterial = Material::Make("flat", {0.9f, 0.1f, 0.1f, 1});
        lampMaterial->SetColour("_EmissionColor", {1.4f, 0.2f, 0.2f, 1});
        lampMaterial->SetKeyword("_EMISSION", true);
        for (const float x : {-0.65f, 0.65f}) AddBox(car, "Lamp", {x, 0.7f, -2.1f}, {0.35f, 0.14f, 0.06f}, lampMaterial);
    }

    const std::shared_ptr<const Material> wallMaterials[5] = {MakeMaterial("#F2784B"), MakeMaterial("#1CC8B7"), MakeMaterial("#FFC93C"),
                                                              MakeMaterial("#E8E3F0"), MakeMaterial("#8A5BD1")};
    const std::shared_ptr<const Material> roofMaterial = MakeMaterial("#5B3A66");
    const std::shared_ptr<const Material> trunkMaterial = MakeMaterial("#7A4B3A"), leavesMaterial = MakeMaterial("#3F9E6E");
};

} // namespace engine
