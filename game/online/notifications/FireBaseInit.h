#pragma once
#include "game/Game.h"

namespace zento {

// Starts the service for analytics, push messages and dynamic links. Dynamic links open the game from a chat or web page; players invite
// friends with them. This class creates such links, and handles the link that the game was opened with.
class FireBaseInit : public Component {
public:
    static inline Ref<FireBaseInit> instance;
    bool firebaseInitialized = false; // true once the service has started; before that, analytics events are dropped

    // Creates a link that the player can share. `type` is "refer" for an invitation to the game, or "pr" for one to a private room, and
    // `code` is the referral code or room id. Chats show `description` in the preview of the link. The callback gets the link, or an error message.
    void CreateDynamicLink(const std::string& type, const std::string& code, const std::string& description,
                           std::function<void(bool isSuccess, const std::string& linkOrError)> OnComplete);
    // Passes the type and code of a link to the game manager, which opens the matching screen.
    void OnDynamicLink(const std::string& link);

    // ---- set in the template ----
    std::string partnerSite = "https://zento.example/";             // address that the links lead to; the type and code are appended
    std::string linkDomain = "https://go.zento.example";            // start of the short links
    std::string androidPackage = "example.zento";                   // name of the game in the store for Android
    std::string iosBundle = "example.zento";                        // name of the game in the store for iOS
    std::string previewPicture = "https://zento.example/share.png"; // picture that chats show beside a link

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void Destroyed() override;

private:
    void OnServiceStarted(bool isAvailable, const std::string& problem);
};

} // namespace zento
