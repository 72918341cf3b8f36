#pragma once
#include "engine/data/Value.h"

#include <map>
#include <string>

namespace zento {

// A reply of the backend, as every callback gets it.
struct ResponseData {
    int statusCode = 0;
    engine::Value jObject;
    bool isError = false;
    bool isTimeOut = false;
    std::map<std::string, std::string> responseHeaders; // of use only inside the callback
};

} // namespace zento
