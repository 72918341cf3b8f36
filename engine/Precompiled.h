#pragma once
// The headers that most source files need. CMake precompiles them to speed up the build.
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
