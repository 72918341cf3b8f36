#pragma once
#include "engine/object/Template.h"
#include "game/Game.h"

namespace zento {

// Places the ammunition crates in the developers' scene pickup_field. Races have none.
class AmmoHandler : public Component {
public:
    Asset<Template> ammoLootBox; // template of a crate
    int totalAmmoCrateCount = 0;
    std::vector<Ref<SceneObject>> ammoList;
    void FirstFrame() override;
    void Describe(Fields& fields) override;
};

} // namespace zento
