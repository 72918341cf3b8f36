#pragma once
#include "engine/physics/Physics.h"
#include "game/core/GameManager.h"
#include "game/drivers/DriverServices.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarSettings.h"
#include "tests/support/TestWorld.h"

namespace zento {

// A race with the local car in it, as far as driving needs one. It drives with the tuning of the sample content.
class RaceCarWorld : public TestWorld {
public:
    GameManager* game = nullptr;
    AI_InputController* driver = nullptr; // whoever sets its inputs drives
    CarControl* car = nullptr;
    RigidBody* body = nullptr;

    RaceCarWorld() {
        game = &World::CreateObject("Game").Add<GameManager>();
        game->SetEnabled(false); // only the race's values are needed, not the work that it starts
        game->isAiControlled = true;
        AI_InputController::instance = driver = &World::CreateObject("Driver").Add<AI_InputController>();
    }
    ~RaceCarWorld() override { GameManager::_gameStatus = GameStatus::None; }

    // 1.9 x 1.2 x 4.3 m, with a bonnet.
    static std::shared_ptr<const MeshData> Hull() {
        auto mesh = std::make_shared<MeshData>();
        for (const float side : {-1.0f, 1.0f})
            for (const Vector2 point : {Vector2{-2.1f, 0.3f}, {-2.1f, 0.9f}, {-1.2f, 1.2f}, {0.1f, 1.2f}, {2.15f, 0.7f}, {2.15f, 0.3f}})
                mesh->vertices.push_back({{side * (point.y > 1 ? 0.6f : 0.93f), point.y, point.x}, Vector3::Up()});
        for (uint32_t i = 2; i < mesh->vertices.size(); ++i) mesh->parts.push_back({"", {0, i - 1, i}});
        return mesh;
    }

    // What a car's template and its builder make, without pictures and sounds.
    // `tunings` go over one another.
    CarControl& MakeCar(const std::vector<Value>& tunings, Vector3 position = {0, 0.02f, 0}, float heading = 0, float mass = 1500) {
        SceneObject& object = World::CreateObject("Car");
        object.tag = "Player";
        object.layer = Layer("Car");
        object.transform.SetPose(position, Quaternion::FromEuler(0, heading, 0));
        CarSettings* settings = nullptr;
        {
            const World::Construction construction;
            body = &object.Add<RigidBody>();
            body->mass = mass;
            settings = &object.Add<CarSettings>();
            FieldReader reader("the car's tuning");
            reader.isStrict = true;
            for (const Value& tuning : tunings) reader.Read(tuning, *settings);
            LogReadErrors(reader);
            SceneObject& hull = World::CreateObject("BaseCar_Collider", &object);
            hull.tag = "Player";
            hull.layer = Layer("Car");
            MeshCollider& collider = hull.Add<MeshCollider>();
            collider.mesh = Hull();
            collider.isConvex = true;
            collider.friction = 0.1f;
            SceneObject& models = World::CreateObject("WheelModels", &object);
            for (int i = 0; i < 4; ++i) {
                SceneObject& place = World::CreateObject(Join("Wheel_", i), &models);
                SceneObject& wheel = World::CreateObject(Join("Car_Wheel_", i), &place);
                World::CreateObject("RotatingObjects", &wheel);
                wheel.transform.SetLocalPosition({i % 2 == 0 ? 0.8f : -0.8f, 0.34f, i < 2 ? -1.3f : 1.3f});
                settings->tempList.push_back(&wheel);
            }
        }
        settings->AssignWheelColliders();
        car = &object.Add<CarControl>();
        car->Initialize(nullptr, nullptr);
        GameManager::_gameStatus = GameStatus::Race;
        return *car;
    }

    static Collider& MakeBox(const char* tag, Vector3 position, Vector3 size, Vector3 turn = {}) {
        SceneObject& object = World::CreateObject(tag);
        object.tag = tag;
        object.transform.SetPose(position, Quaternion::FromEuler(turn));
        BoxCollider& box = object.Add<BoxCollider>();
        box.size = size;
        return box;
    }

    float Speed() const { return body->Velocity().Length() * 3.6f; }
    // Degrees that the car points off its way; positive to the right.
    float SlideAngle() const {
        const Vector3 local = body->Rotation().Inverse() * body->Velocity();
        return local.Length() < 1 ? 0 : -std::atan2(local.x, local.z) * radiansToDegrees;
    }
};

} // namespace zento
