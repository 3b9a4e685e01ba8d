#include "screens/play/menu_jeu.h"

#include <optional>

#include "screens/play/int_save.h"

namespace {

using Exit = CMenuJeu::Exit;

constexpr struct {
    int32_t id;
    MenuButtons flag;
    Exit choice;
} kButtons[] = {{100101, kMenuResume, Exit::kResume},
                {100102, kMenuDocuments, Exit::kDocuments},
                {100103, kMenuSave, Exit::kSave},
                {100104, kMenuLeave, Exit::kLeave}};

class CIntMenuJeu : public CScreenInterface {
public:
    explicit CIntMenuJeu(uint32_t usable) : CScreenInterface(TemplateName("MJeu").text), usable(usable) {}

    void OnInit() override {
        for (const auto& button : kButtons) {
            UseHand({button.id});
            CWidgetObjet* widget = FindWidget(button.id);
            if (widget && !(usable & button.flag)) {
                widget->SetTextColor(kDisabledTextColour);
                widget->SetEnabled(false);
            }
        }
    }

    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override {
        for (const auto& button : kButtons) {
            if (type == kEventCommand && source->GetId() == button.id) {
                choice = button.choice;
                Finish(kDone);
            }
        }
        return CScreenInterface::OnEvent(source, type, param, extra);
    }

    std::optional<Exit> choice;

private:
    const uint32_t usable;
};

std::optional<Exit> RunMenuScreen(uint32_t buttons) {
    CIntMenuJeu menu(buttons);
    menu.DoModal();
    return menu.choice;
}

}  // namespace

Exit CMenuJeu::Run(Screen first, uint32_t buttons) {
    std::optional<Exit> choice = first == Screen::kSave ? Exit::kSave : RunMenuScreen(buttons);
    while (!choice || (choice == Exit::kSave && !RunSaveScreen())) {
        choice = RunMenuScreen(buttons);
    }
    return *choice;
}

bool CMenuJeu::RunSaveScreen() {
    CIntSave screen(CScreenInterface::TemplateName("Save").text, player, paladin ? kPaladin : kCelte);
    if (screen.DoModal() != CIntSave::kSlotChosen) {
        return false;
    }
    saveSlot = screen.slot;
    return true;
}
