// The three sounds with which the game tells the player that he has gained something.
#pragma once

#include <memory>

class CSndBank;
class CSndInstance;

class CQuestSounds {
public:
    enum Sound { kNewItem, kNewDocument, kNewDiaryEntry, kCount };

    CQuestSounds();
    ~CQuestSounds();

    // From the installation, or its disc.
    void Load();
    // Silent without sound, or without its file.
    void Play(Sound sound);

private:
    std::unique_ptr<CSndBank> bank;
    CSndInstance* sounds[kCount] = {};
};
