// A click on a button often closes the button's screen. It is heard to its end all the same.
#pragma once

#include <memory>

class CSndBank;

// Keeps the bank for as long as something of it is heard.
void LetSoundsEnd(std::unique_ptr<CSndBank> bank);
void CutEndingSounds();
