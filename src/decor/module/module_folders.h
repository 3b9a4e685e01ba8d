#pragma once

#include <string>

// Where the files of modules are looked for, in this order. Both end with their separator.
struct ModuleFolders {
    std::string first;
    std::string second;
};
