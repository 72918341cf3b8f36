#include "game/core/PlayerDetails.h"

#include "engine/data/Files.h"
#include "engine/data/Preferences.h"
#include "engine/data/Secrets.h"
#include "game/core/GameData.h"

namespace zento {

void PlayerDetails::Save() { SaveRecord(GameData::playerDataFile, *this); }

void PlayerDetails::UpdatePlayerDetails(const std::string& emailId, const std::string& token, const std::string& patronId) {
    _emailId = emailId;
    _token = token;
    _patronId = patronId;
    Save();
}

void PlayerDetails::UpdatePlayerName(const std::string& name) {
    _userName = name;
    Save();
}

void PlayerDetails::SetAsPremiumUser(bool isPremium) {
    if (isPremiumUser == isPremium) return;
    isPremiumUser = isPremium;
    Save();
}

void PlayerDetails::UpdateFCMToken(const std::string& token) {
    if (_fcmToken != token) Preferences::Delete("fcmUpdated");
    _fcmToken = token;
    Save();
}

static void DescribeSecret(Fields& fields, const char* name, std::string& secret) {
    fields.Property(
        name, [&] { return Secrets::Encrypt(secret); }, [&](const std::string& encrypted) { secret = Secrets::Decrypt(encrypted).value_or(""); });
}

void PlayerDetails::Describe(Fields& fields) {
    DescribeSecret(fields, "_token", _token);
    DescribeSecret(fields, "_emailId", _emailId);
    DescribeSecret(fields, "_fcmToken", _fcmToken);
    fields("guestUser", guestUser)("_userName", _userName)("_patronId", _patronId);
    fields("_isOnBoardingComplete", _isOnBoardingComplete)("_isGarageOnBoardingComplete", _isGarageOnBoardingComplete);
    fields("isGameplayScreen", isGameplayScreen)("canShowOnboarding", canShowOnboarding)("isPremiumUser", isPremiumUser);
    fields("_currentGarageScene", _currentGarageScene);
}

} // namespace zento
