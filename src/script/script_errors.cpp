#include "script/script_errors.h"

#include "base/errors.h"

void ReportScriptError(const char* path, uint32_t line, const char* message) {
    RaiseWarning("%s,\n\n[ligne %u]: %s", path, line, message);
}

void FailScript() {
    RaiseError(1, "Script narratif: erreur fatale");
}
