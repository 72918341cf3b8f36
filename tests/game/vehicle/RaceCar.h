/*
 * Builds a drivable car from the JSON sources in content/source/cars and puts it into a minimal
 * race, where tests steer it through `driver` and measure its speed and slide. MakeCar combines
 * the shared tuning with the model's own, assembles the body, hull and wheel objects, and only
 * then starts the race status. Until it is called, `car` and `body` are null, so Speed and
 * SlideAngle must not be used before. A second call makes both point to the newer car.
 */
#pragma once
#include "engine/physics/Physics.h"
#include "game/core/GameManager.h"
#include "game/drivers/AI_InputController.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarSettings.h"
#include "tests/support/TestWorld.h"

#include <fstream>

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
    // The status is static, so without this the next test would still see a race.
    ~RaceCarWorld() override { GameManager::_gameStatus = GameStatus::None; }

    // Takes the first file whose name starts with `name`. MakeCar therefore includes the dash:
    // "1-" can't match a file that starts with "12-". If nothing matches, the test is marked as
    // failed, but the caller goes on with an empty value.
    static Value ReadSource(const std::string& name) {
        for (const auto& file : std::filesystem::directory_iterator("content/source/cars")) {
            if (!file.path().filename().string().starts_with(name)) continue;
            std::ifstream stream(file.path());
            return ParseJson(std::string(std::istreambuf_iterator<char>(stream), {})).value;
        }
        ADD_FAILURE() << "There is no " << name;
        return {};
    }

    // A box with a bonnet.
    static std::shared_ptr<const MeshData> Hull(float width, float height, float length) { // half the width and the length
        // Six outline points on each of the two sides give 12 vertices. Only corners are stored,
        // without triangles; MakeCar marks the collider that uses them as convex.
        auto mesh = std::make_shared<MeshData>();
        // In the outline, x runs from the rear (-1) to the front (1) and is scaled by `length`,
        // while y is used as it is. Points at the full height form the roof and are pulled in to
        // 65 %: with a half width of 1, the roof's corners are at 0.65. The exact comparison works
        // because `height` is copied into these points unchanged.
        for (const float side : {-1.0f, 1.0f})
            for (const Vector2 point : {Vector2{-1, 0.3f}, {-0.97f, 0.9f}, {-0.6f, height}, {0, height}, {1, 0.7f}, {1, 0.3f}})
                mesh->vertices.push_back({{side * width * (point.y == height ? 0.65f : 1), point.y, point.x * length}, Vector3::Up()});
        return mesh;
    }

    // One of the sample content's cars, without pictures and sounds, as its template and the builder make it.
    CarControl& MakeCar(int model, Vector3 position = {0, 0.02f, 0}, float heading = 0) {
        const Value source = ReadSource(Join(model, "-"));
        const Value& axles = source["wheels"];
        // A source without its own rear radius uses the front one for all wheels.
        const float radius = axles["radius"].ToFloat(), rearRadius = axles["rearRadius"].ToFloat(radius);
        SceneObject& object = World::CreateObject("Car");
        object.tag = "Player";
        object.layer = LayerIndex("Car");
        object.transform.SetPose(position, Quaternion::FromEuler(0, heading, 0));
        CarSettings* settings = nullptr;
        {
            // The block completes the settings, the hull and the wheel models before
            // AssignWheelColliders and CarControl, which come after it, make use of them.
            const World::ConstructionScope construction;
            body = &object.Add<RigidBody>();
            body->mass = source["mass"].ToFloat();
            body->isContinuous = true;
            settings = &object.Add<CarSettings>();
            settings->carWheels.setting.radiusFront = radius;
            settings->carWheels.setting.radiusRear = rearRadius;
            FieldReader reader("the car's tuning");
            reader.isStrict = true;
            // The order matters: the shared values are read first, so that a value in the model's
            // own tuning replaces them.
            reader.Read(ReadSource("tuning.json")["all"], *settings);
            reader.Read(source["tuning"], *settings);
            LogReadErrors(reader);
            SceneObject& hull = World::CreateObject("BaseCar_Collider", &object);
            hull.tag = "Player";
            hull.layer = LayerIndex("Car");
            MeshCollider& collider = hull.Add<MeshCollider>();
            collider.mesh = Hull(source["halfWidth"].ToFloat(), source["height"].ToFloat(), source["halfLength"].ToFloat());
            collider.isConvex = true;
            collider.friction = 0.1f;
            SceneObject& models = World::CreateObject("WheelModels", &object);
            for (int i = 0; i < 4; ++i) {
                SceneObject& place = World::CreateObject(Join("Wheel_", i), &models);
                SceneObject& wheel = World::CreateObject(Join("Car_Wheel_", i), &place);
                World::CreateObject("RotatingObjects", &wheel);
                const float side = axles["track"].ToFloat() / 2;
                // Index 0 is the rear right wheel, 1 the rear left, 2 the front right and 3 the
                // front left. With a track of 1.6, they are at x = 0.8 and -0.8. The height equals
                // the wheel's radius, so each wheel just touches the plane y = 0 of the car.
                wheel.transform.SetLocalPosition({i % 2 == 0 ? side : -side, i < 2 ? rearRadius : radius, axles[i < 2 ? "rear" : "front"].ToFloat()});
                // The list keeps the order of the indices, rear pair first, so the loop must not
                // be reordered on its own.
                settings->tempList.push_back(&wheel);
            }
        }
        // Needs the four wheel models in tempList, and therefore comes after the loop.
        settings->AssignWheelColliders();
        car = &object.Add<CarControl>();
        car->Initialize(nullptr, nullptr);
        GameManager::_gameStatus = GameStatus::Race;
        return *car;
    }

    // The tag also serves as the object's name. `size` is the full extent of the box, and `turn`
    // holds Euler angles.
    static Collider& MakeBox(const char* tag, Vector3 position, Vector3 size, Vector3 turn = {}) {
        SceneObject& object = World::CreateObject(tag);
        object.tag = tag;
        object.transform.SetPose(position, Quaternion::FromEuler(turn));
        BoxCollider& box = object.Add<BoxCollider>();
        box.size = size;
        return box;
    }

    // Converts metres per second to km/h: 10 m/s gives 36.
    float Speed() const { return body->Velocity().Length() * 3.6f; }
    // Degrees that the car points off its way; positive to the right.
    float SlideAngle() const {
        // Turns the velocity into the car's own axes, where z points forward and x to the right. A
        // car that moves equally fast forward and to the left has x = -1 and z = 1 in proportion;
        // atan2 gives -45, and the negation makes it 45, as the car points to the right of its
        // way. Below 1 m/s the direction means little, so the result is 0.
        const Vector3 local = body->Rotation().Inverse() * body->Velocity();
        return local.Length() < 1 ? 0 : -std::atan2(local.x, local.z) * radiansToDegrees;
    }
};

} // namespace zento
