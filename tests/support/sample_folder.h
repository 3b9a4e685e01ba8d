#pragma once

#include <string>

// Where the build has put the sample adventure's installation; no slash at the end.
std::string SampleFolder();
