#include "game/multiplayer/MySocketManager.h"

namespace zento {

void MySocketManager::CloseSocketConnection() {}
void MySocketManager::EmitToServerAfterIntroComplete() {}
void MySocketManager::EmitExtraScorePercentages(float, float, float, int) {}
void MySocketManager::EmitOnPowerUpCollection(PowerUpType, int, int) {}
void MySocketManager::EmitPoliceTarget(int, int, float) {}
void MySocketManager::EmitICarFX(int, int) {}
void MySocketManager::EmitOnWeaponFire(const std::string&) {}
void MySocketManager::EmitMissionsSync(const std::string&, Action) {}
void MySocketManager::EmitFinalAchievementData(const std::string&) {}
void MySocketManager::EmitAfterLapCompletion(int) {}

} // namespace zento
