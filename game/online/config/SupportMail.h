#pragma once
#include <string>

namespace zento {

// The address that opens a mail to the makers, which tells of the device.
std::string SupportMailUrl(const std::string& versionTitle, const std::string& userId);

} // namespace zento
