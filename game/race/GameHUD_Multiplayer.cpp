/*
 * Drives the race screen's life cycle, its frame loop, the weapon display and the health bars.
 * Activated puts callbacks into the GameManager and Deactivated takes them out, so ammunition and
 * health arrive as calls while the screen is active. Frame chooses by game status what runs:
 * during a race, UpdateRace first moves the racers along the checkpoints and then lets the
 * intervals decide when to sort them and move the rows. The weapon and the instruments follow in
 * the same frame. Show sets up the panels for the game mode and starts the clock, once per screen
 * object.
 */
#include "game/race/GameHUD_Multiplayer.h"

#include "engine/math/Scalar.h"
#include "engine/time/Time.h"
#include "engine/ui/UiTweens.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/core/GameManager.h"
#include "game/core/ui/LayoutParts.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/social/EmojiTaunt.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/InputController.h"

namespace zento {

static const RegisterComponent<GameHUD_Multiplayer> gameHudMultiplayer("GameHUD_Multiplayer");

void GameHUD_Multiplayer::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("ranking", ranking)("miniMap", miniMap)("instruments", instruments);
    fields("gameTimer", gameTimer)("timeLeft_GO", timeLeft_GO)("timeLeft_Rect", timeLeft_Rect)("timeLeft", timeLeft)("timeLeftTitle", timeLeftTitle);
    fields("lapPlate", lapPlate)("timeLeftElimination_GO", timeLeftElimination_GO)("timeLeftElimination_text", timeLeftElimination_text);
    fields("nitrousButton", nitrousButton)("nitrousBar", nitrousBar)("missionRow", missionRow)("emojiTaunt", emojiTaunt);
    fields("objectsToDisableForAIControls", objectsToDisableForAIControls);
    fields("crossHairUIParent", crossHairUIParent)("crossHairUIImage", crossHairUIImage);
    fields("bulletBtn_GO", bulletBtn_GO)("bulletCounterText", bulletCounterText)("bulletsInMagText", bulletsInMagText)("totalBulletsText", totalBulletsText);
    fields("bulletCoolDown", bulletCoolDown)("carHealthBar_GO", carHealthBar_GO)("playerHealthBar", playerHealthBar)("playerHealthBarGlow",
                                                                                                                     playerHealthBarGlow);
    fields.Operation("OnClickShoot", &GameHUD_Multiplayer::OnClickShoot, this);
    fields.Operation("MoveCameraStart", &GameHUD_Multiplayer::MoveCameraStart, this).Operation("MoveCameraStop", &GameHUD_Multiplayer::MoveCameraStop, this);
}

// ---- showing it ----

void GameHUD_Multiplayer::Created() {
    constexpr float left = -250; // out of the picture, until the places are there
    // Keep this x equal to `left` in GamePlayUIAnimation, which puts both panels there again
    // before it slides them in. The y from the template stays.
    for (UiRect* panel : {miniMap ? miniMap->miniMapMask.Get() : nullptr, ranking ? ranking->playerSortcontent.Get() : nullptr})
        if (panel) panel->SetAnchoredPosition({left, panel->AnchoredPosition().y});
    if (GameManager::instance && GameManager::instance->isAiControlled)
        for (const auto& control : objectsToDisableForAIControls) SetActive(control, false);
    Screen_Base::Created();
}

void GameHUD_Multiplayer::FirstFrame() {
    if (miniMap) miniMap->LoadMapPictures();
}

void GameHUD_Multiplayer::Activated() {
    // Nitrous has a list of listeners, so this one is added and later removed by its owner. The
    // GameManager's callbacks below are single slots, and setting one replaces what was there.
    CarNitrous::nitrousUsage.Add(this, &GameHUD_Multiplayer::NitrousChangeSpeedometer);
    GameManager* game = GameManager::instance;
    if (!game) return;
    game->UpdateBulletCounterUI = WhileAlive(this, [this](int bulletsInMagazine, int ammunition, bool setActive, float secondsToCoolDown) {
        UpdateBulletCounterUI(bulletsInMagazine, ammunition, setActive, secondsToCoolDown);
    });
    game->UpdatePlayerHealthUI = WhileAlive(this, [this](float health) { DamagePlayerHealth(health); });
    game->SetBulletButtonInteractable = WhileAlive(this, [this] { SetBulletButtonState(); });
    // This comes after the slots are filled, so that what the weapon reports through them arrives
    // here.
    if (baseWeaponHandler) baseWeaponHandler->ShowAmmoAndHealth(); // what happened while this was hidden
}

void GameHUD_Multiplayer::Deactivated() {
    // The speedometer goes back to type 0 before the listener is removed, because a nitrous that
    // ends while the screen is inactive is not reported here.
    NitrousChangeSpeedometer(0);
    CarNitrous::nitrousUsage.Remove(this);
    GameManager* game = GameManager::instance;
    if (!game) return;
    // From here on the slots are empty, so whoever calls them has to check them first.
    game->UpdateBulletCounterUI = nullptr;
    game->UpdatePlayerHealthUI = nullptr;
    game->SetBulletButtonInteractable = nullptr;
}

void GameHUD_Multiplayer::Show() {
    Screen_Base::Show();
    // The rest is for the first Show. A later one, after another screen had covered this one, must
    // not register the race timer again or hide a time-left panel that is already in use.
    if (std::exchange(shown, true)) return;
    // In a BATTLERACE the nitrous controls stay hidden even if nitrous is enabled.
    const bool hasNitrous = GameManager::instance->isNitrousEnabled && GameManager::_gameMode != GameMode::BATTLERACE;
    SetActive(nitrousBar, hasNitrous);
    SetActive(nitrousButton, hasNitrous);
    const bool isElimination = GameManager::_gameMode == GameMode::ELIMINATION;
    SetActive(timeLeft_GO, false);
    SetActive(timeLeftElimination_GO, isElimination);
    SetActive(lapPlate, !isElimination); // the line doesn't count there
    // Stands there until the first tick of the race timer writes the real time.
    if (isElimination && timeLeftElimination_text) timeLeftElimination_text->SetText(ClockText(0));
    UpdateRaceTimer();
    if (const auto missions = MissionsTrackingScript::instance; missions && missionRow) missions->ShowMissionsInUI(*missionRow);
}

void GameHUD_Multiplayer::Hide(Action OnAnimComplete) {
    // This also clears isTimeLeftON, so the next tick within the warning time starts the sound and
    // the animation anew.
    EndWarning();
    Screen_Base::Hide(std::move(OnAnimComplete));
}

void GameHUD_Multiplayer::Destroyed() {
    timerEndAudio.Stop();
    // The sequences work on this screen's labels and panels, and the step at the end of coolDown
    // calls a method through `this`, so none of them may outlive it.
    for (Sequence* running : {&sq, &eliminationTimerColor, &coolDown}) running->Stop();
}

// ---- every frame ----

void GameHUD_Multiplayer::Frame() {
    // During the countdown just the map icons move, and in Intro and Recovery nothing does, not
    // even the weapon. While reconnecting, the race goes on as usual. In the other states the
    // intervals are reset, but the weapon and the instruments below still run.
    switch (GameManager::_gameStatus) {
    case GameStatus::RaceCountDown: return UpdateMiniMapIcons();
    case GameStatus::Intro:
    case GameStatus::Recovery: return;
    case GameStatus::Race:
    case GameStatus::MultiplayerInGameReconnecting: UpdateRace(); break;
    default: intervals.Reset();
    }
    UpdateWeapon();
    if (instruments) instruments->UiUpdateWithTimeDelay();
}

void GameHUD_Multiplayer::UpdateRace() {
    // The progress has to be updated before the sorting, which compares the checkpoints and
    // distances it writes. It runs each time, while the sorting and the moves of the rows wait for
    // their intervals.
    CheckAndUpdatePlayersTrackPoint();
    const auto rankPlayers = [this] {
        CalculatePlayerRanking();
        return playerRank;
    };
    const auto showPlaces = [this] {
        if (ranking) ranking->DoTransitions(playerPositions);
    };
    intervals.Update(rankPlayers, showPlaces, [this] { UpdateMiniMapIcons(); });
    // blinkFactor is 0 until ShowTimeLeft sets it to 1. The time-left label copies the scale of
    // the clock, so that the two beat together.
    if (gameTimer) PulseClock(gameTimer->transform, blinkFactor);
    if (gameTimer && timeLeft && isTimeLeftON) timeLeft->transform.SetLocalScale(gameTimer->transform.LocalScale());
}

// ---- what the racers do ----

void GameHUD_Multiplayer::PowerUpsIconDisplayer(int jo, PowerUpType type) {
    if (ranking) ranking->ShowPowerUp(jo, type);
    // The instruments belong to the local car, so they show just its own power-ups. SetUpTrack
    // puts the local join order into the map.
    if (instruments && miniMap && jo == miniMap->playersJoinOrder) instruments->ShowPowerUp(type);
}

void GameHUD_Multiplayer::PlayersPingVisualization(int jo, int ping) {
    constexpr int slow = 250;
    // A ping of exactly 250 still counts as normal, 251 is high. A racer without a row is skipped.
    if (PlayerRankItem* row = ranking ? ranking->Row(jo) : nullptr) row->SetHighPing(ping > slow);
}

void GameHUD_Multiplayer::EnableEmoji(int jo, int emojiID) {
    if (ranking) ranking->ShowEmoji(jo, emojiID);
}
void GameHUD_Multiplayer::DisableEmoji(int jo) {
    constexpr int none = -1;
    if (ranking) ranking->ShowEmoji(jo, none);
}

void GameHUD_Multiplayer::UpdateEmojiCheckPointTransform(int index) {
    const int count = int(checkPoints.size());
    if (!emojiTaunt || index < 0 || index >= count) return;
    // Passes the checkpoint and the one before it on the loop. Adding count keeps the remainder
    // from going negative: with 8 checkpoints, index 0 gives (0 + 8 - 1) % 8 = 7.
    emojiTaunt->UpdateCheckPointTransform(&checkPoints[size_t(index)]->object, &checkPoints[size_t((index + count - 1) % count)]->object);
}

void GameHUD_Multiplayer::NitrousChangeSpeedometer(int type) {
    if (instruments) instruments->NitrousChangeSpeedometer(type);
}

void GameHUD_Multiplayer::ResetToNormalSize() {
    if (ranking) ranking->ResetToNormalSize();
}

// ---- the weapon ----

void GameHUD_Multiplayer::OnClickShoot() {
    const GameStatus status = GameManager::_gameStatus;
    // A shot from the button is accepted while reconnecting too, since the race goes on locally.
    const bool isRacing = status == GameStatus::Race || status == GameStatus::MultiplayerInGameReconnecting;
    if (isRacing && baseWeaponHandler) baseWeaponHandler->FireBullet();
}

void GameHUD_Multiplayer::UpdateWeapon() {
    if (!baseWeaponHandler) return;
    const InputController* input = InputController::instance;
    if (input && (input->shootOnce || input->shootRepeat) && baseWeaponHandler->weaponState == WeaponState::Aiming) baseWeaponHandler->FireBullet();
    const float reloadTime = baseWeaponHandler->weaponProperties.magReloadTime;
    // Drains the picture from 1 to 0 over the reload time: with 2 s and a frame of 0.02 s it loses
    // 0.01 per frame. The check of reloadTime also prevents a division by zero.
    if (canReloadBullets && bulletCoolDown && reloadTime > 0) bulletCoolDown->SetFillAmount(bulletCoolDown->FillAmount() - Time::Delta() / reloadTime);
}

void GameHUD_Multiplayer::UpdateBulletCounterUI(int bulletInMag, int ammoCount, bool, float timerToCoolDown) {
    if (bulletsInMagText) bulletsInMagText->SetText(std::to_string(bulletInMag));
    if (totalBulletsText) totalBulletsText->SetText(std::to_string(ammoCount));
    // With no ammunition left there is nothing to reload, so a running wait is dropped and the
    // cool-down picture put away.
    if (ammoCount <= 0) {
        coolDown.Stop();
        return ReloadMag();
    }
    if (timerToCoolDown <= 0 || !baseWeaponHandler) return;
    // Stops the wait before, so that just the latest step is carried out. The inner function
    // copies `step` because it runs after this method has returned.
    const auto afterwards = [&](void (GameHUD_Multiplayer::*step)()) {
        coolDown.Stop();
        coolDown = TweenSequence(this);
        coolDown.Wait(timerToCoolDown).Call([this, step] { (this->*step)(); });
    };
    const bool isShooting = InputController::instance && InputController::instance->shootRepeat;
    if (baseWeaponHandler->weaponState == WeaponState::BulletCoolDown && !isShooting) afterwards(&GameHUD_Multiplayer::SetBulletButtonState);
    if (baseWeaponHandler->weaponState != WeaponState::MagReloading) return;
    ShowBulletCoolDown(true);
    canReloadBullets = true;
    // The end of the reload comes from timerToCoolDown, whereas UpdateWeapon drains the picture by
    // magReloadTime. If the two differ, the picture disappears before it is empty or stays empty
    // for a while.
    afterwards(&GameHUD_Multiplayer::ReloadMag);
}

void GameHUD_Multiplayer::ReloadMag() {
    canReloadBullets = false;
    ShowBulletCoolDown(false);
    // UpdateWeapon just subtracts, so the picture has to be full again before the next reload.
    if (bulletCoolDown) bulletCoolDown->SetFillAmount(1);
}

void GameHUD_Multiplayer::ShowBulletCoolDown(bool isShown) {
    if (bulletCoolDown) bulletCoolDown->object.SetActive(isShown);
}

// Serves both as the GameManager's callback and as the step after a bullet's cool-down. What it
// does is show the counter object.
void GameHUD_Multiplayer::SetBulletButtonState() { SetActive(bulletCounterText, true); }

void GameHUD_Multiplayer::DamagePlayerHealth(float health) {
    if (!baseWeaponHandler || baseWeaponHandler->MaxPlayerHealth() <= 0) return;
    // `health` is what is left, not the damage. With 30 of 120 the share is 0.25: the bars are a
    // quarter full and the glow has red 1 and green 0.5. At a half both are 1, which is yellow.
    const float share = Clamp(health / baseWeaponHandler->MaxPlayerHealth(), 0.0f, 1.0f);
    // Compares with what the bar still shows, so it has to come before the loop that overwrites
    // it. A gain in health doesn't shake the camera.
    if (playerHealthBar && share < playerHealthBar->FillAmount()) baseWeaponHandler->JitterCamera(0.7f, 0.7f); // a hit is felt
    for (const auto& bar : {playerHealthBar, playerHealthBarGlow})
        if (bar) bar->SetFillAmount(share);
    // From red through yellow to green.
    if (playerHealthBarGlow) playerHealthBarGlow->SetColour({Clamp(2 - 2 * share, 0.0f, 1.0f), Clamp(2 * share, 0.0f, 1.0f), 0, 1});
}

// ---- the view ----

void GameHUD_Multiplayer::MoveCameraStart() {
    // The flag stays set until MoveCameraStop, so the two operations have to be used as a pair.
    if (CameraControls* camera = CameraControls::instance) camera->touchInRegion = true;
}
void GameHUD_Multiplayer::MoveCameraStop() {
    if (CameraControls* camera = CameraControls::instance) camera->touchInRegion = false;
}

} // namespace zento
