/*
 * Changes the player's account record and writes it to the player data file. The update functions
 * set their fields and then call Save(), which passes the whole record on, so a change made
 * without saving is included in the next save. Describe() lists the fields and routes the
 * sensitive ones through encryption.
 */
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
    // The comparison must come before the assignment, or a changed token would never be noticed.
    if (_fcmToken != token) Preferences::Delete("fcmUpdated"); // the new token will be sent to the backend
    _fcmToken = token;
    Save();
}

// The lambdas hold a reference to the member itself, so encryption uses its value at the time of
// the call and decryption writes straight into it. Text that cannot be decrypted leaves the member
// empty.
static void DescribeEncrypted(Fields& fields, const char* name, std::string& secret) {
    const auto encrypt = [&secret] { return Secrets::Encrypt(secret); };
    const auto decrypt = [&secret](const std::string& encrypted) { secret = Secrets::Decrypt(encrypted).value_or(""); };
    fields.Property(name, encrypt, decrypt);
}

void PlayerDetails::Describe(Fields& fields) {
    DescribeEncrypted(fields, "_token", _token);
    DescribeEncrypted(fields, "_emailId", _emailId);
    DescribeEncrypted(fields, "_fcmToken", _fcmToken);
    fields("guestUser", guestUser)("_userName", _userName)("_patronId", _patronId);
    fields("_isOnBoardingComplete", _isOnBoardingComplete)("_isGarageOnBoardingComplete", _isGarageOnBoardingComplete);
    fields("isGameplayScreen", isGameplayScreen)("canShowOnboarding", canShowOnboarding)("isPremiumUser", isPremiumUser);
    fields("_currentGarageScene", _currentGarageScene);
}

} // namespace zento
