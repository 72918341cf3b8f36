#pragma once
// What nearly every source uses. Sources still include what they need.
#include "engine/data/Fields.h"
#include "engine/data/Log.h"
#include "engine/math/Random.h"
#include "engine/math/Scalar.h"
#include "engine/object/World.h"
#include "engine/time/Time.h"

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>
