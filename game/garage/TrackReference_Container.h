#pragma once
#include "game/Game.h"
#include "game/core/content/AddressableManager.h"

namespace zento {

struct MapAttributes {
    std::string name, type, time;
    int races_held = 0, earned = 0, qty = 0;
    void Describe(Fields& fields) { fields("name", name)("type", type)("time", time)("races_held", races_held)("earned", earned)("qty", qty); }
};
struct MapDetails {
    int unit_id = 0, map_id = 0;
    MapAttributes mapAttributes;
    void Describe(Fields& fields) { fields("unit_id", unit_id)("map_id", map_id)("attr", mapAttributes); }
};

// A card that describes a map. The map's picture is loaded each time the card is shown.
class TrackReference_Container : public Component {
public:
    std::shared_ptr<const MapDetails> mapData;

    void Init(std::shared_ptr<const MapDetails> map);
    void Clear();
    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

private:
    Routine LoadPicture();

    Asset<Sprite> defaultBG_Image; // shown until the map's picture has been loaded
    Ref<Picture> trackBG_Image;
    Ref<Label> trackName_Text, trackType_Text, trackTime_Text, trackEarnedUT_Text, trackRacesHeld_Text, trackCount_Text;
    AssetHandle<Sprite> handler; // the loaded picture
    std::string keyName;         // content key of the picture; empty if there is no map
    int retryAttempt = 0;
    RoutineHandle pictureLoading;
};

} // namespace zento
