#pragma once
#include "engine/data/Fields.h"

#include <string>

namespace zento {

// The player's account, as it is saved on this device. The functions below save the record immediately, except for UpdatePlayerEmailID().
class PlayerDetails {
public:
    bool guestUser = false; // true if the player has no account of their own yet
    std::string _token;     // login token for the backend
    std::string _userName, _emailId;
    std::string _patronId;                                    // id of the player
    std::string _fcmToken;                                    // token for push messages
    bool _isOnBoardingComplete = true;                        // false while the player still has to finish the first race
    bool _isGarageOnBoardingComplete = true;                  // false while the player still has to finish the tour of the garage
    bool isGameplayScreen = false, canShowOnboarding = false; // not used, but saved
    bool isPremiumUser = false;
    int _currentGarageScene = 0; // the garage that the player has chosen; 0 is the built-in garage

    void UpdatePlayerDetails(const std::string& emailId, const std::string& token, const std::string& patronId);
    void UpdatePlayerName(const std::string& name);
    void SetAsPremiumUser(bool isPremium);
    void UpdateFCMToken(const std::string& token);
    void UpdatePlayerEmailID(const std::string& emailId) { _emailId = emailId; }

    void Describe(engine::Fields& fields); // encrypts the tokens and the e-mail address

private:
    void Save();
};

} // namespace zento
