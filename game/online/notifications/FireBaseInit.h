#pragma once
#include "game/Game.h"

namespace zento {

// Starts the service of analytics, push messages and links, and makes and receives links.
class FireBaseInit : public Component {
public:
    static inline Ref<FireBaseInit> instance;
    bool firebaseInitialized = false; // analytics are dropped until then

    // A link that opens the game: `type` says where ("refer", "pr"). With a failure comes its reason in place of the address.
    void CreateDynamicLink(const std::string& type, const std::string& code, const std::string& description,
                           std::function<void(bool isSuccess, const std::string& link)> OnComplete);
    void OnDynamicLink(const std::string& link);

    // Of this build.
    std::string partnerSite = "https://zento.example/", linkDomain = "https://go.zento.example";
    std::string androidPackage = "example.zento", iosBundle = "example.zento", previewPicture = "https://zento.example/share.png";

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void Destroyed() override;

private:
    void OnServiceChecked(bool isAvailable, const std::string& problem);
};

} // namespace zento
