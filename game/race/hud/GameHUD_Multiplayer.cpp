/*
 * Drives the HUD of a multiplayer race by passing game state on to the ranking, mini map,
 * instrument, weapon and health widgets. Data comes in two ways: Frame polls the game status, the
 * input and the weapon, while the weapon's ammunition and health figures arrive through callbacks
 * that Activated stores in GameManager and Deactivated clears. The reload display is shared
 * between the two: a callback starts it, UpdateWeapon drains it frame by frame, and a delayed
 * action ends it. Widgets are tested before use, so a layout may leave some out.
 */
#include "game/race/hud/GameHUD_Multiplayer.h"

#include "engine/math/Scalar.h"
#include "engine/time/Time.h"
#include "engine/ui/UiTweens.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/core/GameManager.h"
#include "game/core/ui/LayoutParts.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/social/EmojiTaunt.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/camera/CameraControls.h"
#include "game/vehicle/controls/InputController.h"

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
    fields("bulletCoolDown", bulletCoolDown)("carHealthBar_GO", carHealthBar_GO);
    fields("playerHealthBar", playerHealthBar)("playerHealthBarGlow", playerHealthBarGlow);
    fields.Operation("OnClickShoot", &GameHUD_Multiplayer::OnClickShoot, this);
    fields.Operation("MoveCameraStart", &GameHUD_Multiplayer::MoveCameraStart, this).Operation("MoveCameraStop", &GameHUD_Multiplayer::MoveCameraStop, this);
}

// ---- opening and closing the screen ----

static void SetPanelX(UiRect* panel, float x) {
    if (panel) panel->SetAnchoredPosition({x, panel->AnchoredPosition().y});
}

void GameHUD_Multiplayer::Created() {
    constexpr float outsideScreen = -250; // the panels slide in when the ranking begins
    if (miniMap) SetPanelX(miniMap->miniMapMask, outsideScreen);
    if (ranking) SetPanelX(ranking->playerSortcontent, outsideScreen);
    // With the AI at the wheel the player's controls are switched off here, and nothing in these
    // methods switches them on again.
    if (GameManager::instance && GameManager::instance->isAiControlled)
        for (const auto& control : objectsToDisableForAIControls) SetActive(control, false);
    Screen_Base::Created();
}

void GameHUD_Multiplayer::FirstFrame() {
    if (miniMap) miniMap->LoadMapPictures();
}

// Deactivated must undo each registration made here. The nitrous subscription comes before the
// test for GameManager, so it is made even when there is no game object to take the callbacks.
void GameHUD_Multiplayer::Activated() {
    CarNitrous::nitrousUsage.Add(this, &GameHUD_Multiplayer::NitrousChangeSpeedometer);
    GameManager* game = GameManager::instance;
    if (!game) return;
    game->UpdateBulletCounterUI = WhileAlive(this, [this](int bulletsInMagazine, int ammunition, bool setActive, float secondsToCoolDown) {
        UpdateBulletCounterUI(bulletsInMagazine, ammunition, setActive, secondsToCoolDown);
    });
    game->UpdatePlayerHealthUI = WhileAlive(this, [this](float health) { DamagePlayerHealth(health); });
    game->SetBulletButtonInteractable = WhileAlive(this, [this] { SetBulletButtonState(); });
    // Has to follow the three assignments above, so that figures reported through those callbacks
    // reach this HUD.
    if (baseWeaponHandler) baseWeaponHandler->ShowAmmoAndHealth(); // they may have changed while the HUD was hidden
}

void GameHUD_Multiplayer::Deactivated() {
    // Resets the instruments directly, because once the subscription is removed no further nitrous
    // event would do it.
    NitrousChangeSpeedometer(0);
    CarNitrous::nitrousUsage.Remove(this);
    GameManager* game = GameManager::instance;
    if (!game) return;
    game->UpdateBulletCounterUI = nullptr;
    game->UpdatePlayerHealthUI = nullptr;
    game->SetBulletButtonInteractable = nullptr;
}

void GameHUD_Multiplayer::Show() {
    Screen_Base::Show();
    // The base class is shown on each call, but the setup below runs once: Hide does not clear the
    // flag, so reopening the screen keeps the state of the plates and missions.
    if (shown) return;
    shown = true;
    const bool hasNitrous = GameManager::instance->isNitrousEnabled && GameManager::_gameMode != GameMode::BATTLERACE;
    SetActive(nitrousBar, hasNitrous);
    SetActive(nitrousButton, hasNitrous);

    const bool isElimination = GameManager::_gameMode == GameMode::ELIMINATION;
    SetActive(timeLeft_GO, false);
    SetActive(timeLeftElimination_GO, isElimination);
    SetActive(lapPlate, !isElimination); // laps don't matter in an elimination race
    if (isElimination && timeLeftElimination_text) timeLeftElimination_text->SetText(ClockText(0));
    UpdateRaceTimer();

    const auto missions = MissionsTrackingScript::instance;
    if (missions && missionRow) missions->ShowMissionsInUI(*missionRow);
}

void GameHUD_Multiplayer::Hide(Action OnAnimComplete) {
    StopTimeWarning();
    Screen_Base::Hide(std::move(OnAnimComplete));
}

// The waiting actions in coolDown capture this object, so they must not outlive it.
void GameHUD_Multiplayer::Destroyed() {
    timerEndAudio.Stop();
    slideIn.Stop();
    eliminationTimerColor.Stop();
    coolDown.Stop();
}

// ---- every frame ----

void GameHUD_Multiplayer::Frame() {
    // Countdown, intro and recovery return early, which leaves the weapon and the instruments
    // untouched. The remaining statuses leave the switch with break or fall out of default, and so
    // go on to the two updates below it.
    switch (GameManager::_gameStatus) {
    case GameStatus::RaceCountDown: UpdateMiniMapIcons(); return;
    case GameStatus::Intro:
    case GameStatus::Recovery: return;
    case GameStatus::Race:
    case GameStatus::MultiplayerInGameReconnecting: UpdateRace(); break;
    default: intervals.Reset();
    }
    UpdateWeapon();
    if (instruments) instruments->UiUpdateWithTimeDelay();
}

// The track points are refreshed on each call, ahead of any ranking done in the same frame.
// Ranking, row movement and map icons are handed over as three separate steps, and intervals
// decides when each one runs; the ranking step also returns the local playerRank to it.
void GameHUD_Multiplayer::UpdateRace() {
    CheckAndUpdatePlayersTrackPoint();
    const auto rankPlayers = [this] {
        CalculatePlayerRanking();
        return playerRank;
    };
    const auto moveRows = [this] {
        if (ranking) ranking->DoTransitions(playerPositions);
    };
    const auto updateMap = [this] { UpdateMiniMapIcons(); };
    intervals.Update(rankPlayers, moveRows, updateMap);
    if (gameTimer) PulseClock(gameTimer->transform, blinkFactor);
    // Copies the scale that PulseClock has just set, so both texts pulse in step; placed before
    // that call, it would lag one frame behind.
    if (gameTimer && timeLeft && isTimeLeftON) timeLeft->transform.SetLocalScale(gameTimer->transform.LocalScale());
}

// ---- what the racers do ----

void GameHUD_Multiplayer::PowerUpsIconDisplayer(int jo, PowerUpType type) {
    if (ranking) ranking->ShowPowerUp(jo, type);
    // The local racer is known only through the mini map, so without one the instruments show no
    // power-up, though the ranking row still does.
    const bool isLocalRacer = miniMap && jo == miniMap->localJoinOrder;
    if (instruments && isLocalRacer) instruments->ShowPowerUp(type);
}

void GameHUD_Multiplayer::PlayersPingVisualization(int jo, int ping) {
    constexpr int maxNormalPing = 250; // ms
    PlayerRankItem* row = ranking ? ranking->Row(jo) : nullptr;
    // The limit itself still counts as normal: 250 ms leaves the mark off, 251 ms sets it.
    if (row) row->SetHighPing(ping > maxNormalPing);
}

void GameHUD_Multiplayer::EnableEmoji(int jo, int emojiID) {
    if (ranking) ranking->ShowEmoji(jo, emojiID);
}

void GameHUD_Multiplayer::DisableEmoji(int jo) {
    constexpr int noEmoji = -1;
    if (ranking) ranking->ShowEmoji(jo, noEmoji);
}

void GameHUD_Multiplayer::UpdateEmojiCheckPointTransform(int index) {
    const int count = int(checkPoints.size());
    if (!emojiTaunt || index < 0 || index >= count) return;
    // Adding count before the modulo keeps the result from going negative at the first checkpoint:
    // with 5 checkpoints, index 0 gives 4 and index 3 gives 2. An empty list never gets here,
    // since every index then fails the range test above.
    const int previousIndex = (index + count - 1) % count;
    emojiTaunt->UpdateCheckPointTransform(&checkPoints[size_t(index)]->object, &checkPoints[size_t(previousIndex)]->object);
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
    const bool isRacing = status == GameStatus::Race || status == GameStatus::MultiplayerInGameReconnecting;
    if (isRacing && baseWeaponHandler) baseWeaponHandler->FireBullet();
}

void GameHUD_Multiplayer::UpdateWeapon() {
    if (!baseWeaponHandler) return;
    const InputController* input = InputController::instance;
    const bool isTriggerPulled = input && (input->shootOnce || input->shootRepeat);
    // A held trigger asks again each frame, and the Aiming state is what spaces the shots.
    if (isTriggerPulled && baseWeaponHandler->weaponState == WeaponState::Aiming) baseWeaponHandler->FireBullet();

    const float reloadTime = baseWeaponHandler->weaponProperties.magReloadTime;
    // Empties the fill from 1 to 0 over reloadTime seconds: with 2 s and a frame of 0.02 s it
    // loses 0.01 per frame, so it takes 100 frames. The test for a positive time also keeps the
    // division valid.
    if (canReloadBullets && bulletCoolDown && reloadTime > 0) bulletCoolDown->SetFillAmount(bulletCoolDown->FillAmount() - Time::Delta() / reloadTime);
}

void GameHUD_Multiplayer::UpdateBulletCounterUI(int bulletInMag, int ammoCount, bool /*setActive*/, float timerToCoolDown) {
    if (bulletsInMagText) bulletsInMagText->SetText(std::to_string(bulletInMag));
    if (totalBulletsText) totalBulletsText->SetText(std::to_string(ammoCount));
    // Without ammunition there is no reload to wait for, so the pending action is dropped and the
    // display reset at once.
    if (ammoCount <= 0) {
        coolDown.Stop();
        ReloadMag();
        return;
    }
    if (timerToCoolDown <= 0 || !baseWeaponHandler) return;

    const WeaponState state = baseWeaponHandler->weaponState;
    const bool isTriggerHeld = InputController::instance && InputController::instance->shootRepeat;
    // While the trigger is held nothing is scheduled here, and an action already waiting stays in
    // place.
    if (state == WeaponState::BulletCoolDown && !isTriggerHeld) {
        CallAfterCoolDown(timerToCoolDown, [this] { SetBulletButtonState(); });
    } else if (state == WeaponState::MagReloading) {
        ShowBulletCoolDown(true);
        // Lets UpdateWeapon start draining the fill. That runs on magReloadTime while the end is
        // set by timerToCoolDown, so the fill reaches zero just as it is hidden only if the two
        // are equal.
        canReloadBullets = true;
        CallAfterCoolDown(timerToCoolDown, [this] { ReloadMag(); });
    }
}

// Replaces the previous action if it is still waiting.
void GameHUD_Multiplayer::CallAfterCoolDown(float seconds, const Action& action) {
    coolDown.Stop();
    coolDown = TweenSequence(this);
    coolDown.Wait(seconds).Call(action);
}

// Only resets the display and moves no bullets. The fill goes back to 1 so that the next reload
// starts from a full picture.
void GameHUD_Multiplayer::ReloadMag() {
    canReloadBullets = false;
    ShowBulletCoolDown(false);
    if (bulletCoolDown) bulletCoolDown->SetFillAmount(1);
}

void GameHUD_Multiplayer::ShowBulletCoolDown(bool isShown) {
    if (bulletCoolDown) bulletCoolDown->object.SetActive(isShown);
}

void GameHUD_Multiplayer::SetBulletButtonState() { SetActive(bulletCounterText, true); }

// ---- the health bar ----

void GameHUD_Multiplayer::DamagePlayerHealth(float health) {
    // Without a weapon handler there is no maximum to measure against, and a maximum of zero would
    // break the division; the bars then keep their last fill.
    if (!baseWeaponHandler || baseWeaponHandler->MaxPlayerHealth() <= 0) return;
    const float healthShare = Clamp(health / baseWeaponHandler->MaxPlayerHealth(), 0.0f, 1.0f);
    // Must be worked out before the bar is refilled below, as the old fill is the only record of
    // the previous health. Healing or an unchanged value therefore does not shake the camera.
    const bool hasLostHealth = playerHealthBar && healthShare < playerHealthBar->FillAmount();
    constexpr float shakeStrength = 0.7f, shakeFrequency = 0.7f;
    if (hasLostHealth) baseWeaponHandler->JitterCamera(shakeStrength, shakeFrequency);
    if (playerHealthBar) playerHealthBar->SetFillAmount(healthShare);
    if (!playerHealthBarGlow) return;
    playerHealthBarGlow->SetFillAmount(healthShare);
    // The two ramps cross at half health, where both are 1. A share of 0.75 gives red 0.5 and
    // green 1, and 0.25 gives red 1 and green 0.5; the clamps hold each channel at 1 on its own
    // side.
    const float red = Clamp(2 - 2 * healthShare, 0.0f, 1.0f), green = Clamp(2 * healthShare, 0.0f, 1.0f);
    playerHealthBarGlow->SetColour({red, green, 0, 1}); // green, then yellow at half health, then red
}

// ---- turning the camera ----

void GameHUD_Multiplayer::MoveCameraStart() {
    // The flag stays set until MoveCameraStop clears it, so each start needs its matching stop.
    if (CameraControls* camera = CameraControls::instance) camera->touchInRegion = true;
}

void GameHUD_Multiplayer::MoveCameraStop() {
    if (CameraControls* camera = CameraControls::instance) camera->touchInRegion = false;
}

} // namespace zento
