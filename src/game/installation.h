// Where the game is installed, and on which kind of disk.
#pragma once

// Fills the roots and the settings of shell/settings.h. False when the player has not got the disc that it asks for. An
// installation that cannot be played ends the program with its message.
bool OpenInstallation();

[[noreturn]] void ReportMissingInstallation();
