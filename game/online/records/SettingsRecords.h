#pragma once
#include "engine/data/Fields.h"

#include <string>
#include <vector>

// Texts and settings that come from the backend and are stored on the device. StaticApiDataVersion says when to download them again.
namespace zento {

// A mail to the support team.
struct ContactUsApi {
    std::string to; // e-mail address
    std::string s;  // subject
    std::string b;  // beginning of the text
    void Describe(engine::Fields& fields);
};

// The player's settings, as the backend stores them.
struct UserGameSettings {
    int s = 0;       // 1: sound effects are on
    int m = 0;       // 1: music is on
    int e_s = 0;     // 1: the sound of the engine is on
    int t_c = 0;     // value of TouchControls
    std::string c_c; // positions of the touch controls, if the player has moved them
    void Describe(engine::Fields& fields);
};

// Phrases for the commentary during a race. One of them is chosen at random.
struct CommentryTexts {
    std::vector<std::string> drift, airborne, high_speed, near_miss, near_miss_police;
    void Describe(engine::Fields& fields);
};

struct SettingApiContent {
    std::string info, privacy_url, credits_url;
    std::string acc_delete; // "Y": the account can be deleted
    ContactUsApi contact_us;
    UserGameSettings settings;
    CommentryTexts commentry;
    void Describe(engine::Fields& fields);
};

// The page with links to the game's communities.
struct CommunityApiContent {
    std::string content; // text
    std::string d_url;   // Discord
    std::string f_url;   // Facebook
    std::string t_url;   // Twitter
    std::string in_url;  // Telegram
    void Describe(engine::Fields& fields);
};

// A video that explains the game.
struct Tutorials {
    std::string title, url;
    int dur = 0; // length in seconds
    void Describe(engine::Fields& fields);
};

struct HelpApiContent {
    std::string content; // text
    std::vector<Tutorials> tutorials;
    void Describe(engine::Fields& fields);
};

} // namespace zento
