#include <exception>

#include "base/errors.h"
#include "launcher/launcher.h"
#include "platform/kernel.h"

int WINAPI WinMain(HINSTANCE, HINSTANCE, char*, int) {
    try {
        RunLauncher();
    } catch (const std::exception& error) {  // a catalog with a syntax error
        ErrorBox("%s", error.what());
    }
    return 0;
}
