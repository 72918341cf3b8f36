#pragma once
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "tests/game/vehicle/RaceCarWorld.h"

namespace zento {

// The list of cars that weapons can aim at. Tests fill it.
struct TestEnemies : MultiplayerPlayersController {
    std::vector<Ref<SceneObject>> cars;
    std::vector<Ref<SceneObject>> CarsStillRacingExcept(int /*jo*/) const override { return cars; }
    void FirstFrame() override {} // the real one needs a track
};

// A large, flat road for tests of the weapons.
class CombatWorld : public RaceCarWorld {
public:
    CombatWorld() {
        AssetFiles::SetBuiltInFolder("build/content/all");
        MakeBox("Road", {0, -5, 0}, {6000, 10, 6000});
        game->isAiControlled = false;
    }

    template <class T> static T& InstantiateWeapon(int weaponId) {
        return *Template::Load(Join("cars/templates/Weapon_", weaponId, ".json"))->Instantiate()->Get<T>();
    }

    // Returns the number of objects in the world. Tests use it to find effects and projectiles that are never removed.
    static size_t CountObjects() {
        size_t count = 0;
        for (const Scene* scene : World::Scenes())
            for (SceneObject* root : scene->Roots()) root->ForEachDescendant([&](SceneObject&) { ++count; });
        return count;
    }
};

} // namespace zento
