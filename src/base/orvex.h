// What the framework throws when the display, the input or the clock fails.
#pragma once

#include <stdexcept>
#include <string>

#include "platform/types.h"

namespace Orvex {

struct CException : std::runtime_error {
    explicit CException(const std::string& message) : std::runtime_error(message) {}
};

struct CDirectXException : CException {
    HRESULT code;

    CDirectXException(const char* message, HRESULT code) : CException(message), code(code) {}
};

struct CDirectDrawException : CDirectXException {
    using CDirectXException::CDirectXException;
};

struct CDirectInputException : CDirectXException {
    using CDirectXException::CDirectXException;
};

}  // namespace Orvex
