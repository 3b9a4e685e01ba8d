// The dialogs of the options screen that list display drivers and sound devices.
#pragma once

#include "screens/screen_interface.h"

class CWidgetListBox;
class DisplayDriverEntry;

constexpr int32_t kTextNoSound = 142;

// Null for an index outside g_DisplayDrivers.
const DisplayDriverEntry* GetDisplayDriver(int32_t index);

// A list of devices, each with the index that the settings screen keeps.
class CIntCartes : public CScreenInterface {
public:
    // DoModal always returns kDone.
    void OnInit() override;
    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override;

    // A device that does not exist gives the first one, or none when there is none.
    void SelectIndex(int32_t index);

    int32_t chosenIndex;

protected:
    CIntCartes(const char* templateName, int32_t index, int32_t linesBefore)
        : CScreenInterface(templateName), chosenIndex(index), initialIndex(index), linesBefore(linesBefore) {}

    virtual void AddLines() = 0;

    static constexpr CellFormat kCell = {30, 15};

    CWidgetListBox* list = nullptr;

private:
    const int32_t initialIndex;
    const int32_t linesBefore;  // above that of device 0
};

class CIntCarteGraphique : public CIntCartes {
public:
    CIntCarteGraphique(const char* templateName, int32_t driver) : CIntCartes(templateName, driver, 0) {}

private:
    void AddLines() override;
};

// Its first line is no sound, index -1.
class CIntCarteSon : public CIntCartes {
public:
    CIntCarteSon(const char* templateName, int32_t device) : CIntCartes(templateName, device, 1) {}

private:
    void AddLines() override;
};
