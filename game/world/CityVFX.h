#pragma once
#include "engine/object/Template.h"
#include "game/Game.h"

namespace zento {

// Fireworks over the city, in every other race.
class CityVFX : public Component {
public:
    std::vector<Ref<SceneObject>> fireWorks; // places for them
    Asset<Template> fireWorksObj;

    void Describe(Fields& fields) override;
    void FirstFrame() override;
};

} // namespace zento
