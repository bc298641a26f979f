#pragma once

#include <string>

// What "-version" and the windows about the program say of its licence.
std::string BuildAboutLicenseText();
