#pragma once
#include "engine/data/Fields.h"

#include <string>

namespace zento {

// The player on this device. Operations save the whole record at once.
class PlayerDetails {
public:
    bool guestUser = false;
    std::string _token; // of the login
    std::string _userName, _emailId;
    std::string _patronId; // at the marketplace
    std::string _fcmToken; // for push messages
    bool _isOnBoardingComplete = true, _isGarageOnBoardingComplete = true;
    bool isGameplayScreen = false;
    bool canShowOnboarding = false;
    bool isPremiumUser = false;
    int _currentGarageScene = 0; // 0: none, the car stands on the landing set

    void UpdatePlayerDetails(const std::string& emailId, const std::string& token, const std::string& patronId);
    void UpdatePlayerName(const std::string& name);
    void SetAsPremiumUser(bool isPremium);
    void UpdateFCMToken(const std::string& token);                               // a new one is sent to the backend again
    void UpdatePlayerEmailID(const std::string& emailId) { _emailId = emailId; } // does not save

    void Describe(engine::Fields& fields); // secrets are written encrypted

private:
    void Save();
};

} // namespace zento
