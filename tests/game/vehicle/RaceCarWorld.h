#pragma once
#include "engine/physics/Physics.h"
#include "game/core/GameManager.h"
#include "game/drivers/AI_InputController.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarSettings.h"
#include "tests/support/TestWorld.h"

#include <fstream>

namespace zento {

// A race in which the local player's car can drive. It has no track, no opponents and no screens. The car drives like those in the game,
// because it gets the same settings.
class RaceCarWorld : public TestWorld {
public:
    GameManager* game = nullptr;
    AI_InputController* driver = nullptr; // tests set its inputs to drive the car
    CarControl* car = nullptr;            // null until MakeCar is called
    RigidBody* body = nullptr;

    RaceCarWorld() {
        game = &World::CreateObject("Game").Add<GameManager>();
        game->SetEnabled(false); // tests only need its values; it would start a complete race
        game->isAiControlled = true;
        driver = &World::CreateObject("Driver").Add<AI_InputController>();
        AI_InputController::instance = driver;
    }
    ~RaceCarWorld() override { GameManager::_gameStatus = GameStatus::None; }

    // Creates a car from its source in content/source/cars/, but without meshes and sounds. The heading is in degrees.
    CarControl& MakeCar(int model, Vector3 position = {0, 0.02f, 0}, float heading = 0) {
        const Value source = ReadCarSource(Join(model, "-"));
        SceneObject& object = World::CreateObject("Car");
        object.tag = "Player";
        object.layer = LayerIndex("Car");
        object.transform.SetPose(position, Quaternion::FromEuler(0, heading, 0));

        CarSettings* settings = nullptr;
        {
            const World::ConstructionScope construction;
            body = &object.Add<RigidBody>();
            body->mass = source["mass"].ToFloat();
            body->isContinuous = true;
            settings = &object.Add<CarSettings>();
            ReadSettings(source, *settings);
            AddBodyCollider(source, object);
            AddWheelModels(source["wheels"], object, *settings);
        }
        settings->AssignWheelColliders();
        car = &object.Add<CarControl>();
        car->Initialize(nullptr, nullptr);
        GameManager::_gameStatus = GameStatus::Race;
        return *car;
    }

    // Creates a solid box whose name and tag are `tag`. The rotation is given by Euler angles in degrees.
    static Collider& MakeBox(const char* tag, Vector3 position, Vector3 size, Vector3 rotation = {}) {
        SceneObject& object = World::CreateObject(tag);
        object.tag = tag;
        object.transform.SetPose(position, Quaternion::FromEuler(rotation));
        BoxCollider& box = object.Add<BoxCollider>();
        box.size = size;
        return box;
    }

    float Speed() const { return body->Velocity().Length() * 3.6f; } // km/h
    // Returns the angle between the direction in which the car points and the direction in which it moves, in degrees. It is positive if the car
    // points to the right of its movement.
    float SlideAngle() const {
        const Vector3 localVelocity = body->Rotation().Inverse() * body->Velocity();
        const bool isMoving = localVelocity.Length() >= 1;
        return isMoving ? -std::atan2(localVelocity.x, localVelocity.z) * radiansToDegrees : 0;
    }

private:
    // Returns the content of the file in content/source/cars/ whose name starts with this text.
    static Value ReadCarSource(const std::string& nameStart) {
        for (const auto& file : std::filesystem::directory_iterator("content/source/cars")) {
            if (!file.path().filename().string().starts_with(nameStart)) continue;
            std::ifstream stream(file.path());
            return ParseJson(std::string(std::istreambuf_iterator<char>(stream), {})).value;
        }
        ADD_FAILURE() << "There is no " << nameStart;
        return {};
    }

    static float FrontWheelRadius(const Value& wheels) { return wheels["radius"].ToFloat(); }
    static float RearWheelRadius(const Value& wheels) { return wheels["rearRadius"].ToFloat(FrontWheelRadius(wheels)); }

    // The settings of all cars come first. Those of the model replace some of them.
    static void ReadSettings(const Value& source, CarSettings& settings) {
        settings.carWheels.setting.radiusFront = FrontWheelRadius(source["wheels"]);
        settings.carWheels.setting.radiusRear = RearWheelRadius(source["wheels"]);
        FieldReader reader("the car's tuning");
        reader.isStrict = true;
        reader.Read(ReadCarSource("tuning.json")["all"], settings);
        reader.Read(source["tuning"], settings);
        LogReadErrors(reader);
    }

    static void AddBodyCollider(const Value& source, SceneObject& car) {
        SceneObject& object = World::CreateObject("BaseCar_Collider", &car);
        object.tag = "Player";
        object.layer = LayerIndex("Car");
        MeshCollider& collider = object.Add<MeshCollider>();
        collider.mesh = CarBodyMesh(source["halfWidth"].ToFloat(), source["height"].ToFloat(), source["halfLength"].ToFloat());
        collider.isConvex = true;
        collider.friction = 0.1f;
    }

    // Returns the corners of a car body with a roof that is narrower than the rest.
    static std::shared_ptr<const MeshData> CarBodyMesh(float halfWidth, float height, float halfLength) {
        // The side view of the car. z goes from the rear (-1) to the front (1), and y is in metres.
        struct OutlinePoint {
            float z, y;
        };
        const OutlinePoint outline[] = {{-1, 0.3f}, {-0.97f, 0.9f}, {-0.6f, height}, {0, height}, {1, 0.7f}, {1, 0.3f}};
        auto mesh = std::make_shared<MeshData>();
        for (const float side : {-1.0f, 1.0f})
            for (const auto& [z, y] : outline) {
                const bool isRoof = y == height;
                const float x = side * halfWidth * (isRoof ? 0.65f : 1);
                mesh->vertices.push_back({{x, y, z * halfLength}, Vector3::Up()});
            }
        return mesh;
    }

    // Adds the objects that the car's settings need to place the wheel colliders: the rear wheels first, and in each pair the right one first.
    static void AddWheelModels(const Value& wheels, SceneObject& car, CarSettings& settings) {
        SceneObject& models = World::CreateObject("WheelModels", &car);
        for (int i = 0; i < 4; ++i) {
            const bool isRear = i < 2, isRight = i % 2 == 0;
            SceneObject& parent = World::CreateObject(Join("Wheel_", i), &models);
            SceneObject& wheel = World::CreateObject(Join("Car_Wheel_", i), &parent);
            World::CreateObject("RotatingObjects", &wheel);
            const float halfTrack = wheels["track"].ToFloat() / 2; // half the distance between the left and the right wheel
            const float radius = isRear ? RearWheelRadius(wheels) : FrontWheelRadius(wheels);
            const float z = wheels[isRear ? "rear" : "front"].ToFloat();
            wheel.transform.SetLocalPosition({isRight ? halfTrack : -halfTrack, radius, z});
            settings.tempList.push_back(&wheel);
        }
    }
};

} // namespace zento
