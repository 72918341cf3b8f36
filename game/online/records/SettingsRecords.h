#pragma once
#include "engine/data/Fields.h"

#include <string>
#include <vector>

// Texts and switches of the backend that are kept on the device.
namespace zento {

struct ContactUsApi {
    std::string to, s, b; // address, subject, start of the text
    void Describe(engine::Fields& fields);
};

// Only 1 is on.
struct UserGameSettings {
    int s = 0, m = 0, e_s = 0; // sound, music, engine
    int t_c = 0;               // TouchControls
    std::string c_c;           // the player's own layout of the touch controls
    void Describe(engine::Fields& fields);
};

// Phrases of the race commentary.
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

struct CommunityApiContent {
    std::string content, d_url, f_url, t_url, in_url;
    void Describe(engine::Fields& fields);
};

struct Tutorials {
    std::string title, url;
    int dur = 0; // seconds
    void Describe(engine::Fields& fields);
};

struct HelpApiContent {
    std::string content;
    std::vector<Tutorials> tutorials;
    void Describe(engine::Fields& fields);
};

} // namespace zento
