#pragma once
#include "engine/math/Quaternion.h"

#include <LinearMath/btTransform.h>

// The border between the game's left-handed frame and Bullet's right-handed one: z points the other way.
namespace engine {

inline btVector3 ToBullet(Vector3 v) { return {v.x, v.y, -v.z}; }
inline Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), -v.z()}; }
inline btQuaternion ToBullet(const Quaternion& q) { return {-q.x, -q.y, q.z, q.w}; }
inline Quaternion FromBullet(const btQuaternion& q) { return {-q.x(), -q.y(), q.z(), q.w()}; }
inline btTransform ToBullet(Vector3 position, const Quaternion& rotation) { return btTransform(ToBullet(rotation), ToBullet(position)); }
// Angular velocities turn the other way than the mirror image of their axis.
inline btVector3 SpinToBullet(Vector3 v) { return {-v.x, -v.y, v.z}; }
inline Vector3 SpinFromBullet(const btVector3& v) { return {-v.x(), -v.y(), v.z()}; }
inline btVector3 SizeToBullet(Vector3 v) { return {v.x, v.y, v.z}; }

} // namespace engine
