#include "game/garage/TrackReference_Container.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<TrackReference_Container> trackReference("TrackReference_Container");

void TrackReference_Container::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("defaultBG_Image", defaultBG_Image)("trackBG_Image", trackBG_Image)("trackName_Text", trackName_Text)("trackType_Text", trackType_Text);
    fields("trackTime_Text", trackTime_Text)("trackEarnedUT_Text", trackEarnedUT_Text)("trackRacesHeld_Text", trackRacesHeld_Text);
    fields("trackCount_Text", trackCount_Text);
    fields.Property(
        "mapData", [this] { return mapData ? *mapData : MapDetails(); }, [this](const MapDetails& map) { mapData = std::make_shared<const MapDetails>(map); });
}

void TrackReference_Container::Init(std::shared_ptr<const MapDetails> map) {
    mapData = std::move(map);
    const MapAttributes& values = mapData->mapAttributes;
    trackName_Text->SetText(values.name);
    trackType_Text->SetText(values.type);
    trackTime_Text->SetText(values.time);
    trackEarnedUT_Text->SetText(std::to_string(values.earned));
    trackRacesHeld_Text->SetText(std::to_string(values.races_held));
    trackCount_Text->SetText(std::to_string(values.qty));
    keyName = "Map_" + std::to_string(mapData->map_id);
}

void TrackReference_Container::Activated() {
    if (mapData && keyName.empty()) Init(mapData);
    fetch.Stop();
    retryAttempt = 0;
    fetch = StartRoutine(Fetch());
}
void TrackReference_Container::Deactivated() { fetch.Stop(); }

Routine TrackReference_Container::Fetch() {
    constexpr float firstDelay = 0.1f, retryAttemptDelay = 2; // s
    constexpr int retries = 3;
    co_await RealSeconds(firstDelay);
    while (!keyName.empty()) {
        handler.Release();
        handler = AddressableManager::instance->LoadAssetHandler<Sprite>(keyName);
        co_await handler;
        if (handler.HasSucceeded()) {
            trackBG_Image->SetSprite(handler.Result());
            co_return;
        }
        if (retryAttempt == retries) {
            GameManager::instance->ShowAddressableException("Make sure you have proper internet and enough available space");
            co_return;
        }
        ++retryAttempt;
        co_await RealSeconds(retryAttemptDelay);
    }
}

void TrackReference_Container::Clear() {
    fetch.Stop();
    retryAttempt = 0;
    keyName.clear();
    mapData = nullptr;
    trackBG_Image->SetSprite(defaultBG_Image.value);
    handler.Release();
    handler = {};
}

} // namespace zento
