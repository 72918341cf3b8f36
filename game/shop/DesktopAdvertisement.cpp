#include "engine/device/Ads.h"
#include "engine/time/Tween.h"
#include "engine/ui/Picture.h"
#include "game/Game.h"

namespace zento {

// Covers the game with a picture while an advertisement is showing. On a phone, the advertisement service does this itself.
class DesktopAdvertisement : public Component {
public:
    Ref<SceneObject> cover; // also blocks touches and clicks
    Ref<Picture> picture;
    std::vector<Asset<Sprite>> pictures; // each advertisement shows the next one

    void Created() override {
        for (const AdKind kind : {AdKind::Rewarded, AdKind::Interstitial}) {
            Ads::EventFor(kind, AdEvent::Displayed).Add(this, [this](const AdReport&) { Show(); });
            Ads::EventFor(kind, AdEvent::Hidden).Add(this, [this](const AdReport&) { cover->SetActive(false); });
        }
    }
    void Show() {
        if (!pictures.empty()) {
            picture->SetSprite(pictures[nextPicture % pictures.size()].value);
            ++nextPicture;
        }
        cover->SetActive(true);
        picture->transform.SetLocalScale(0.9f);
        TweenScale(picture->transform, 1, 0.25f).InRealTime();
    }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("cover", cover)("picture", picture)("pictures", pictures);
    }

private:
    size_t nextPicture = 0;
};
static const RegisterComponent<DesktopAdvertisement> desktopAdvertisement("DesktopAdvertisement");

} // namespace zento
