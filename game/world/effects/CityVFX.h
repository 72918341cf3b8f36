#pragma once
#include "engine/object/Template.h"
#include "game/Game.h"

namespace zento {

// Shows fireworks over the city in about half of the races.
class CityVFX : public Component {
public:
    std::vector<Ref<SceneObject>> fireWorks; // possible positions; one of them is chosen at random
    Asset<Template> fireWorksObj;

    void Describe(Fields& fields) override;
    void FirstFrame() override;
};

} // namespace zento
