#pragma once
#include "engine/content/Content.h"
#include "engine/object/SceneLoading.h"
#include "game/core/GameDataManager.h"
#include "game/core/ManageScenes.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/OnlineServices.h"
#include "game/online/rest/NetworkManager.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

namespace zento {

// The landing scene. The player Ann is logged in to the real backend and connected to the friends server.
class LandingWorld : public TestWorld {
public:
    Backend backend;
    MySocketManager* client = nullptr;

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        Content::Start(backend.Url() + "/content/catalog.json");
        ManageScenes::CurrentScene = Scenes::Skydashrs_X;
        ManageScenes::PreviousScene = Scenes::Skydashrs_X;
        StartupOverride::startAction = [] {}; // skip the game's own login: it is done below
        ASSERT_TRUE(SceneLoading::LoadNow("Skydashrs_X"));
        Step();
        NetworkManager::instance->UpdateConfigValues(backend.Url() + "/api/", backend.Url(), "/friends");

        const Value login = Post("play_as_guest", {{"device_id", "test"}});
        GameDataManager::instance->playerData->UpdatePlayerDetails("", login["token"].ToText(), login["gid"].ToText());
        Post("update_referralandnickname", {{"nickname", "Ann"}});
        const Value dashboard = Post("get_dashboarddetails");
        GameDataManager::instance->UpdateCarDetails(WriteJson(dashboard["selected_car"]["car_details"]));

        client = MySocketManager::instance;
        client->Connect_FriendsList_Socket();
        ASSERT_TRUE(StepUntil([&] { return client->isFriendsSocketActive; }));
    }
    void TearDown() override {
        StartupOverride::startAction = nullptr;
        World::Clear();
        Content::Reset();
    }

    // Sends a request as Ann, runs frames until the reply arrives, and returns its JSON.
    Value Ask(const std::string& path, HttpFields fields) {
        HttpRequest request{.url = backend.Url() + path, .form = std::move(fields), .isPost = true};
        request.headers = {{"Authorization", GameDataManager::instance->Token()}};
        const HttpCall call = Http::Send(std::move(request));
        EXPECT_TRUE(StepUntil([&] { return call.IsDone(); }));
        return ParseJson(call.Reply().body).value;
    }
    // Calls an endpoint of the game's REST API.
    Value Post(const std::string& endpoint, HttpFields fields = {}) { return Ask("/api/" + endpoint, std::move(fields)); }

    // Closes the client's connections, and runs frames until the condition is true. Doesn't wait for the reply to its own request,
    // because the client may have reconnected before that reply arrives.
    bool CloseConnectionsAndWaitUntil(const std::function<bool()>& condition) {
        const HttpCall call = Http::Send({.url = backend.Url() + "/admin/lines", .form = {{"cut", "1"}}, .isPost = true});
        return StepUntil(condition);
    }
};

} // namespace zento
