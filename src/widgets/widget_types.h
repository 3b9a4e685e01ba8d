// The widgets that templates can name.
#pragma once

#include <string_view>

class CSndBank;
class CWidgetObjet;

struct WidgetType {
    std::string_view keyword;
    CWidgetObjet* (*make)(CSndBank* soundBank);
};

// Null for a word that names none. Letters of any case.
const WidgetType* FindWidgetType(std::string_view keyword);
