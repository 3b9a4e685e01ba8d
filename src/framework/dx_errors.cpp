#include "framework/dx_errors.h"

#include <span>
#include <string>

#include "base/orvex.h"
#include "platform/directx_errors.h"

namespace {

struct ErrorName {
    HRESULT code;
    const char* name;
};

#define ERROR_NAME(name, code) {code, #name},
constexpr ErrorName kDirectDrawErrors[] = {
    {DD_OK, "DD_OK"},
    DIRECTDRAW_ERRORS(ERROR_NAME) DIRECT3D_ERRORS(ERROR_NAME)  //
};
constexpr ErrorName kDirectInputErrors[] = {
    {DI_OK, "DI_OK"},
    DIRECTINPUT_ERRORS(ERROR_NAME)  //
};
#undef ERROR_NAME

// Some codes have several names; the last one is shown. A code without a name gives an empty text.
std::string Describe(const char* part, std::span<const ErrorName> names, const char* context, HRESULT code) {
    std::string text;
    for (const ErrorName& row : names) {
        if (row.code == code) {
            text = std::string(part) + " (" + row.name + ") : " + context + "\n";
        }
    }
    return text;
}

}  // namespace

void RaiseDirectDrawError(const char* context, HRESULT code) {
    throw Orvex::CDirectDrawException(Describe("Direct Draw", kDirectDrawErrors, context, code).c_str(), code);
}

void RaiseDirectInputError(const char* context, HRESULT code) {
    throw Orvex::CDirectInputException(Describe("Direct Input", kDirectInputErrors, context, code).c_str(), code);
}

void CheckDirectDraw(HRESULT result, const char* context) {
    if (FAILED(result)) {
        RaiseDirectDrawError(context, result);
    }
}
