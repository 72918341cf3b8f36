#pragma once
#include "engine/math/Quaternion.h"

#include <LinearMath/btTransform.h>

// Converts between the game's left-handed coordinates and Bullet's right-handed ones. Bullet's z axis points backwards.
namespace engine {

inline btVector3 ToBullet(Vector3 v) { return {v.x, v.y, -v.z}; }
inline Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), -v.z()}; }
inline btQuaternion ToBullet(const Quaternion& q) { return {-q.x, -q.y, q.z, q.w}; }
inline Quaternion FromBullet(const btQuaternion& q) { return {-q.x(), -q.y(), q.z(), q.w()}; }
inline btTransform ToBullet(Vector3 position, const Quaternion& rotation) { return btTransform(ToBullet(rotation), ToBullet(position)); }

// Mirroring the z axis reverses rotations about the x and y axes, but not about the z axis.
inline btVector3 AngularVelocityToBullet(Vector3 v) { return {-v.x, -v.y, v.z}; }
inline Vector3 AngularVelocityFromBullet(const btVector3& v) { return {-v.x(), -v.y(), v.z()}; }

// Converts a size, or a factor for each axis. These have no direction, so no sign changes.
inline btVector3 SizeToBullet(Vector3 v) { return {v.x, v.y, v.z}; }

} // namespace engine
