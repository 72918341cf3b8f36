#pragma once
#include "engine/data/Value.h"

#include <map>
#include <string>

namespace zento {

// A reply of the backend, as NetworkManager passes it to callbacks.
struct ResponseData {
    int statusCode = 0;    // of HTTP
    engine::Value jObject; // the JSON object in the reply
    bool isError = false;
    bool isTimeOut = false;
    std::map<std::string, std::string> responseHeaders;
};

} // namespace zento
