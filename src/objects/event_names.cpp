#include "objects/event_names.h"

#include "base/errors.h"
#include "base/text_file.h"

void ReadEventNames(const char* path, CNodeList& names) {
    static constexpr KeywordRow kEventLine[] = {{"EVENT", "us"}};

    CTextFile file(path);
    std::string line;
    if (!file.Open()) {
        RaiseWarning("%s:\nliste des événements introuvable...", path);
        return;
    }
    if (!file.ReadLine(line) || !EqualIgnoringCase(line, "SCRIPT_EVENTS")) {
        RaiseWarning("%s", UnknownFormMessage(path).c_str());
        return;
    }
    while (file.ReadLine(line)) {
        if (const auto event = CTextFile::MatchKeyword(kEventLine, line.c_str())) {
            names.Insert(new CNode(event->values.Text(1), event->values.Int(0), 0));
        } else {
            RaiseWarning("%s,\n\n[ligne %u]: %s", path, file.lineCounter, "Erreur de syntaxe.");
        }
    }
}
