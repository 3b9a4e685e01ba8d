#pragma once

#include <string>
#include <vector>

// The texts of the boxes shown since the last call.
std::vector<std::string> TakeWarnings();

// The warning that a wrong line of a script gets.
std::vector<std::string> WarningAt(const std::string& path, int line, const std::string& message);
