// The sounds of a widget. Nothing hands out a sound bank yet, so widgets are silent.
#include "widgets/widget_objet.h"

CSndInstance* CWidgetObjet::CreateSound(const char*, int32_t) {
    return nullptr;
}

void CWidgetObjet::PlaySound(CSndInstance*) {}

void CWidgetObjet::DeleteSound(CSndInstance*) {}
