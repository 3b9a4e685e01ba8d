#include "base/catalog.h"

#include <algorithm>

#include "base/text_words.h"
#include "platform/crt.h"

bool CCatalog::NextEntryLine(std::u16string& line) {
    if (isWide) {
        return ReadLineW(line);
    }
    std::string narrow;
    if (!ReadLine(narrow)) {
        return false;
    }
    line = isUtf8 ? plat::ShownText(narrow) : CWStr(narrow.c_str()).text;
    return true;
}

bool CCatalog::CheckMagic() {
    std::u16string line;
    return NextEntryLine(line) && line.starts_with(u"VASK_CATALOG");
}

void CCatalog::RaiseSyntaxError() {
    RaiseScriptError(FormatText("Catalog %s", path).c_str(), lineCounter, "Erreur de syntaxe.");
}

bool CCatalog::Load(const char* newPath) {
    entries.DeleteAll();
    maxId = 0;
    if (!Open(newPath) || !CheckMagic()) {
        return false;
    }
    std::u16string line;
    while (NextEntryLine(line)) {
        if (line[0] < u'0' || line[0] > u'9') {
            continue;
        }
        const char16_t* rest = NextWordW(line.c_str());
        CWStr quoted;
        if (!rest || !GetQuotedW(rest, quoted)) {
            RaiseSyntaxError();
        }
        std::replace(quoted.text, quoted.text + quoted.length, u'|', u'\n');
        const int32_t id = static_cast<int32_t>(DecimalValue(line.c_str()));
        entries.Insert(new CCatalogEntry(id, quoted));
        maxId = std::max(maxId, id);
    }
    return true;
}

bool CCatalog::GetString(int32_t id, CWStr& out) const {
    const CNode* entry = id >= 0 && id <= maxId ? entries.FindById(id) : nullptr;
    out = entry ? static_cast<const CCatalogEntry*>(entry)->text : CWStr();
    return entry != nullptr;
}

CWStr CCatalog::GetString(int32_t id, const char16_t* builtIn) const {
    CWStr text;
    return GetString(id, text) ? text : CWStr(builtIn);
}
