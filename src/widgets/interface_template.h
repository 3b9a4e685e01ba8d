// The text file that an interface is built from: sections of words, one for the root and one for each widget.
#pragma once

#include <vector>

#include "widgets/template_line.h"
#include "widgets/widget_types.h"

struct TemplateSection {
    const WidgetType* type;  // null: the root
    CTemplateLine line;
};

struct InterfaceTemplate {
    std::vector<TemplateSection> sections;  // in the order of the file; none is empty
    bool isVirtual = false;                 // the interface has no picture of its own
};

// False when the file does not open. A file that ends without END lacks its last section.
bool ReadInterfaceTemplate(const char* path, InterfaceTemplate& out);
