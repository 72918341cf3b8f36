#pragma once
#include <string>

namespace zento {

// Returns a "mailto:" address that opens a new mail to the support team. The mail already contains details of the game and the device.
// `versionTitle` is the label in front of the version number.
std::string SupportMailUrl(const std::string& versionTitle, const std::string& userId);

} // namespace zento
