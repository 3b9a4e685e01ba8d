// The words, numbers and quoted texts that script lines are made of.
#pragma once

#include <cstdint>

#include "base/str.h"

void TrimLeftInPlace(char* text);  // leaves a text of white space alone
void TrimRightInPlace(char* text);
void TrimLeftInPlaceW(char16_t* text);
void TrimRightInPlaceW(char16_t* text);

// Each gives null when there is no such place.
const char* FindSpace(const char* text);
const char* SkipSpaces(const char* text);
const char* NextWord(const char* text);  // behind the current word, if the text starts with one
const char16_t* FindSpaceW(const char16_t* text);
const char16_t* SkipSpacesW(const char16_t* text);
const char16_t* NextWordW(const char16_t* text);

// The leading run of letters, with `lettersOnly` false also of digits and underscores.
void GetWord(const char* text, CStr& out, bool lettersOnly);
void CopyWord(const char* text, char* out, int32_t size, bool lettersOnly);  // at most size - 1 characters

// What stands between the first two double quotes. False when one of them is missing.
bool GetQuoted(const char* text, CStr& out);
bool GetQuotedW(const char16_t* text, CWStr& out);
bool CopyQuoted(const char* text, char* out, int32_t size);  // at most size - 1 characters
bool QuotedLength(const char* text, int32_t& length);
// A copy of the text in double quotes that begins right here; `text` then stands behind it. Null when none does. The
// caller deletes it with delete[].
char* TakeQuoted(const char*& text);

// The decimal number behind leading white space. False when no digit comes first (or '-', where allowed).
bool ParseInt(const char* text, int32_t& number, bool allowNegative);
// An optional minus sign and decimal digits, modulo 2 to the power 32, up to the first other character.
uint32_t DecimalValue(const char* text);
uint32_t DecimalValue(const char16_t* text);
