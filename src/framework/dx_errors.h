// A failed DirectX call ends here: the exception's text names the error and where it happened.
#pragma once

#include "platform/types.h"

[[noreturn]] void RaiseDirectDrawError(const char* context, HRESULT code);
[[noreturn]] void RaiseDirectInputError(const char* context, HRESULT code);

// Raises the error of a DirectDraw call that failed.
void CheckDirectDraw(HRESULT result, const char* context);
