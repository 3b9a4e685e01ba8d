#include "support/sample_folder.h"

std::string SampleFolder() {
    return INSTALLATION;
}
